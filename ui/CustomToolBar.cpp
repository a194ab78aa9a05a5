/*
 * Stores a bar in a settings section and reads it back: the commands as a comma-separated list
 * such as 7,0,9, and the place of the text as a number.
 */
#include "ui/CustomToolBar.h"

#include "libs/files/RegConfig.h"
#include "util/TextLists.h"

std::optional<CustomToolBar> CustomToolBar::Load(const CRegConfig& settings, const CString& section)
{
    constexpr int Missing = -1;
    int option = settings.Load(section, "TextOpt", Missing);
    // Save writes this entry for an empty bar too, so its absence means that none was stored.
    if (option == Missing)
        return {};
    CUIntArray commands;
    SplitToUIntArray(settings.Load(section, "Data", ""), commands);
    return CustomToolBar { { commands.begin(), commands.end() },
        option == TextAtRight || option == TextBelow ? option : NoText };
}

void CustomToolBar::Save(CRegConfig& settings, const CString& section) const
{
    CString list;
    for (UINT command : commands)
        list.AppendFormat(list.IsEmpty() ? "%u" : ",%u", command);
    settings.Save(section, "Data", list.GetString());
    settings.Save(section, "TextOpt", textOption);
}
