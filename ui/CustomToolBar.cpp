#include "ui/CustomToolBar.h"

#include "libs/files/RegConfig.h"
#include "util/TextLists.h"

namespace {

CString GetSection(int index)
{
    return CString(FormatText("CustomBar%d", index));
}

}

CustomToolBar CustomToolBar::Load(const CRegConfig& settings, int index)
{
    CUIntArray commands;
    SplitToUIntArray(settings.Load(GetSection(index), "Data", ""), commands);
    int option = settings.Load(GetSection(index), "TextOpt", NoText);
    return { { commands.begin(), commands.end() }, option == TextAtRight || option == TextBelow ? option : NoText };
}

void CustomToolBar::Save(CRegConfig& settings, int index) const
{
    CString list;
    for (UINT command : commands)
        list.AppendFormat(list.IsEmpty() ? "%u" : ",%u", command);
    settings.Save(GetSection(index), "Data", list.GetString());
    settings.Save(GetSection(index), "TextOpt", textOption);
}
