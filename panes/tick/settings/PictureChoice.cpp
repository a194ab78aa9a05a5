/*
 * Swaps a run of dialog buttons for owner-drawn icons and lets one of them be checked at a time;
 * button id, picture and tip all follow from the same index.
 */
#include "panes/tick/settings/PictureChoice.h"

namespace {

constexpr CSize ChoicePictureSize { 64, 64 };

}

void CPictureChoice::Create(CWnd& dialog, Source source)
{
    m_firstButton = source.firstButton;
    if (!m_pictures.GetSafeHandle())
        m_pictures.Create(source.pictures, ChoicePictureSize.cx, 0, RGB(0, 0, 0));
    for (int index = 0; auto& icon : m_icons) {
        int id = m_firstButton + index;
        CRect place;
        // The old button gives its place and is destroyed before the icon takes over its id, so
        // the id never names two windows.
        dialog.GetDlgItem(id)->GetWindowRect(place);
        dialog.ScreenToClient(place);
        dialog.GetDlgItem(id)->DestroyWindow();
        icon.Create("", WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_OWNERDRAW, place, &dialog, static_cast<UINT>(id));
        icon.SetImage(&m_pictures, index, ChoicePictureSize);
        icon.SetTipText(GetString(source.firstTip + static_cast<UINT>(index++)));
    }
    dialog.EnableToolTips();
}

void CPictureChoice::Select(int index)
{
    // An index outside the row, such as -1, leaves no icon checked.
    for (int each = 0; auto& icon : m_icons)
        icon.SetCheck(each++ == index);
}

int CPictureChoice::GetSelected() const
{
    auto found = std::ranges::find_if(m_icons, [](auto& icon) { return icon.GetCheck() != 0; });
    return found == m_icons.end() ? -1 : static_cast<int>(found - m_icons.begin());
}

std::optional<int> CPictureChoice::IndexOf(int id) const
{
    // With a first button of 1103, id 1105 gives 2, and 1108 is already past the fifth.
    int index = id - m_firstButton;
    return index >= 0 && index < std::ssize(m_icons) ? std::optional(index) : std::nullopt;
}
