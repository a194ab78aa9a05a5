#include "app/dialogs/AppMenuListBox.h"

#include "app/frame/AppMenu.h"
#include "libs/text/Texts.h"
#include "platform/win/adapt.h"
#include "util/DialogParts.h"

namespace {

constexpr UINT UpdatedText = 37106;
constexpr int ProgramIconSize = 32, Gap = 6, LineHeight = 17;

}

BEGIN_MESSAGE_MAP(CAppMenuListBox, CListBox)
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

void CAppMenuListBox::AddProgram(const CAppMenuItem& program)
{
    UINT icon = program.command ? UINT(IDI_APPLICATION) : ProgramIconId;
    m_rows.push_back({ LoadIcon(icon, ProgramIconSize, ProgramIconSize),
        { program.name, GetString(texts::Version) + ": " + program.version,
            GetString(UpdatedText) + ": " + program.installDate } });
    SetItemHeight(0, static_cast<UINT>(ProgramIconSize + 3 * LineHeight + 3 * Gap));
    AddString(program.name);
}

void CAppMenuListBox::DrawItem(DRAWITEMSTRUCT* draw)
{
    if (draw->itemID >= m_rows.size())
        return;
    auto& dc = *CDC::FromHandle(draw->hDC);
    auto& row = m_rows[draw->itemID];
    CRect place = draw->rcItem;
    dc.FillSolidRect(place, theme::Adapt(theme::Field));
    dc.DrawIconEx(
        place.CenterPoint().x - ProgramIconSize / 2, place.top + Gap, row.icon, ProgramIconSize, ProgramIconSize);
    place.top += ProgramIconSize + 2 * Gap;
    dc.SetTextColor(theme::Adapt(theme::Text));
    for (auto& line : row.lines) {
        dc.DrawText(line, place, DT_CENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
        place.top += LineHeight;
    }
}
