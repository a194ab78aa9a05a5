/*
 * Lets a column follow its content until its wanted width differs from the one last set here,
 * which FollowsContent takes as the user's choice.
 */
#include "libs/tradegrid/ReportColumn.h"

IMPLEMENT_DYNCREATE(CQotReportCol, CXTPReportColumn)
IMPLEMENT_DYNCREATE(CQotRepColCheck, CQotReportCol)
IMPLEMENT_DYNCREATE(CQotRepColBS, CQotReportCol)
IMPLEMENT_DYNCREATE(CQotRepColOT, CQotReportCol)
IMPLEMENT_DYNCREATE(CQotRepColPrice, CQotReportCol)
IMPLEMENT_DYNCREATE(CQotRepColVol, CQotReportCol)

void CQotReportCol::Init(int itemIndex, const CString& caption, int width, BOOL isAutoSize, int icon, BOOL isSortable,
    int alignment, BOOL isEditable, BOOL isVisible, BOOL followsContent)
{
    SetItemIndex(itemIndex);
    SetCaption(caption);
    SetAutoSize(isAutoSize);
    SetIconID(icon);
    SetSortable(isSortable);
    SetAlignment(alignment);
    SetEditable(isEditable);
    SetVisible(isVisible);
    m_followsContent = followsContent;
    SetWidth(width);
    m_fittedWidth = m_contentWidth = GetWantedWidth();
}

void CQotReportCol::FitTo(int width)
{
    m_contentWidth = width;
    if (IsAutoSize()) {
        // An auto-size column keeps its wanted width and gets a higher limit: wanting 60 with a
        // content of 90, it stays at 60 and may stretch to 90.
        SetMaxWidth(std::max(width, GetWantedWidth()));
        width = GetWantedWidth();
    }
    SetWidth(width);
    m_fittedWidth = GetWantedWidth();
}

void CQotReportCol::GrowTo(int width)
{
    // Compares with the last content width, not the width on screen.
    if (width > m_contentWidth)
        FitTo(width);
}
