/*
 * Arranges the headlines and the text of a news pane one above the other. ShowParts creates and
 * deletes the two windows as the display type asks, and GetLayout divides the area by the heights
 * kept in the pane's settings. When the user moves the bar, OnAction writes the new heights back
 * there.
 */
#include "news/pane/NewsSplitWnd.h"

#include "news/pane/NewsDetailWnd.h"
#include "news/pane/NewsModeData.h"
#include "news/pane/NewsPaneWnd.h"
#include "news/pane/NewsTitleWnd.h"
#include "shell/AppValues.h"
#include "ui/grid/GridColors.h"

namespace {

// Searches on every call and keeps no pointer, so a deleted part can't be left behind in a member.
template <class Part> Part* FindPart(const CQOSplitWnd& split)
{
    for (int index = 0; index < split.GetPaneWndCount(); ++index) {
        if (auto* part = dynamic_cast<Part*>(split.GetPaneWnd(index)))
            return part;
    }
    return nullptr;
}

}

CNewsTitleWnd* CNewsSplitWnd::GetTitles() const
{
    return FindPart<CNewsTitleWnd>(*this);
}

CNewsDetailWnd* CNewsSplitWnd::GetText() const
{
    return FindPart<CNewsDetailWnd>(*this);
}

CPaneLayout CNewsSplitWnd::GetLayout(bool hasTitles, bool hasText) const
{
    CRect client;
    GetClientRect(client);
    auto& values = m_pane.GetSettings()->values;
    CPaneLayout layout;
    // At least 1 each way, because the window is created with an empty rectangle.
    layout.SetSize(std::max<int>(client.Width(), 1), std::max<int>(client.Height(), 1));
    layout.SplitVertical(hasTitles, hasText, values.TopSize, values.DownSize);
    return layout;
}

// Adds the missing parts first, lays out all that exist, then deletes the unwanted ones and lays
// out again. From headlines alone to text alone, the area goes from one pane to two and back to
// one.
bool CNewsSplitWnd::ShowParts(bool hasTitles, bool hasText)
{
    // Nothing to add or remove, so the bar stays where it is.
    if (hasTitles == (GetTitles() != nullptr) && hasText == (GetText() != nullptr))
        return true;
    auto add = [&](CRuntimeClass* part, int place) {
        SetPaneClass(part);
        return CreatePaneWindow(place, CRect(), GetNextPaneID(), &m_pane) != FALSE;
    };
    // The area has as many panes as there are windows at any time.
    bool isMade = (!hasTitles || GetTitles() || add(RUNTIME_CLASS(CNewsTitleWnd), 0))
        && (!hasText || GetText() || add(RUNTIME_CLASS(CNewsDetailWnd), 1));
    if (!isMade)
        return false;
    SetArea(GetLayout(GetTitles() != nullptr, GetText() != nullptr));
    if (!hasTitles && GetTitles())
        DeletePane(GetTitles());
    if (!hasText && GetText())
        DeletePane(GetText());
    SetArea(GetLayout(hasTitles, hasText));
    for (int index = 0; index < GetPaneWndCount(); ++index)
        GetPaneWnd(index)->ShowWindow(SW_SHOW);
    PlacePanes();
    SaveLastArea();
    return true;
}

void CNewsSplitWnd::UpdateColors()
{
    if (auto* colors = GetColorSetOf(this))
        SetBarColor(colors->GetColor(ColorGridBackground));
    if (GetTitles())
        GetTitles()->UpdateColors();
    if (GetText())
        GetText()->UpdateLook();
}

// Two rows of headlines, so 36 for rows of 18; 0 without headlines.
int CNewsSplitWnd::GetDragLimit() const
{
    return GetTitles() ? GetTitles()->GetGrid().GetRowHeight() * 2 : 0;
}

void CNewsSplitWnd::OnAction(int action)
{
    if (action != SplitActionBarMoved)
        return;
    // Heights in pixels, say 300 and 100, which GetLayout passes on at the next layout.
    m_pane.GetSettings()->values.TopSize = m_area.GetPaneRect(0).Height();
    m_pane.GetSettings()->values.DownSize = m_area.GetPaneRect(1).Height();
    m_pane.MarkChanged();
}
