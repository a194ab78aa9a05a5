#include "panes/quote/QuotePaneWnd.h"

#include "libs/controls/FontRef.h"
#include "panes/quote/QuoteModeData.h"
#include "shell/IMainFrame.h"
#include "ui/grid/FieldRoles.h"
#include "util/ProgramLog.h"

// ---- Columns ----------------------------------------------------------------------------------------------------

bool CQuotePaneWnd::ReloadTitleList()
{
    if (!GetQuoteModeData())
        return false;
    auto isLoaded = m_columns.Load();
    m_feed.SetShownFields([this](int field) { return m_columns.Contains(field); });
    return isLoaded;
}

void CQuotePaneWnd::ReloadColumnSet(bool resets)
{
    auto* settings = GetQuoteModeData();
    if (!settings || !ReloadTitleList())
        return;
    settings->SetFirstCol(-1);
    m_columns.Freeze();
    if (resets)
        m_columns.ShowLevel(0);
    // Rows don't stay in the order of a column that is gone.
    if (auto field = m_sorter.GetSort().field;
        resets || (field != CQuoteModeData::NoSortColumn && !m_columns.Contains(field))) {
        m_sorter.Reset();
        ReloadRows(false);
    }
    ConfigureGrids();
    Layout(true);
    if (resets)
        KeepCursorVisible();
    m_widths.FitAll(true);
    StartTitleLevelTimer();
}

void CQuotePaneWnd::SetTitleLevel(int level)
{
    m_columns.ShowLevel(level);
    m_grids.ShowTitleLevel();
}

void CQuotePaneWnd::ConfigureGrids()
{
    if (!GetQuoteModeData())
        return;
    m_grids.ShowColumns();
    SetTitleLevel(m_columns.GetLevel());
    m_grids.ShowRows();
}

bool CQuotePaneWnd::IsSortShown()
{
    auto field = m_sorter.GetSort().field;
    if (m_columns.Contains(field))
        return true;
    WriteProgramLog(LogInformation, "CQuotePaneWnd::IsFieldValid(%d) reset sort!", field);
    m_sorter.Reset();
    return false;
}

// ---- Places -----------------------------------------------------------------------------------------------------

bool CQuotePaneWnd::IsCaptionShown() const
{
    auto* settings = GetQuoteModeData();
    return settings && settings->GetShowTitle() && settings->GetStoredListID().GetType() != ListExplicit;
}

int CQuotePaneWnd::GetCaptionHeight() const
{
    if (!m_captionFont || !IsCaptionShown())
        return 0;
    return std::max(m_captionFont->GetHeight() + 4, m_listChooser.GetHeight());
}

CRect CQuotePaneWnd::GetGridAreaRect() const
{
    CRect area;
    GetClientRect(area);
    area.top = std::min<int>(area.bottom, GetCaptionHeight() + (IsMainFrameDispMode2(this) ? 1 : 0));
    return m_warrants ? GetWarrantPlaces(area).table : area;
}

void CQuotePaneWnd::OnSize(UINT type, int width, int height)
{
    Default();
    if (type != SIZE_MINIMIZED && width > 0 && height > 0 && IsInitialized())
        Layout(false);
}

void CQuotePaneWnd::Layout(bool subscribes)
{
    auto* settings = GetQuoteModeData();
    if (!settings || !m_textFont)
        return;
    Invalidate(FALSE);
    LayoutCaption();
    if (!m_columns.GetTitles() || GetGridCount() == 0)
        return;
    if (m_sorter.GetSort().field != CQuoteModeData::NoSortColumn)
        IsSortShown();
    if (m_grids.FitRows(GetGridAreaRect()) || subscribes)
        SubscribeVisibleRows();
    m_widths.FitMissing();
    RelayoutAfterWidthChange();
}

void CQuotePaneWnd::OnColumnWidthsChanged()
{
    m_grids.ShowColumnWidths();
    RelayoutAfterWidthChange();
}

void CQuotePaneWnd::RelayoutAfterWidthChange()
{
    auto* settings = GetQuoteModeData();
    if (!settings || GetGridCount() == 0)
        return;
    auto geometry = GetGeometry();
    // Columns that were shifted out of view come back once all fit: no arrow would bring them.
    if (!geometry.hasArrows && settings->GetFirstCol() > m_columns.GetFrozenCount()) {
        settings->SetFirstCol(m_columns.GetFrozenCount());
        ConfigureGrids();
    }
    m_sideControls.Place(geometry);
    m_grids.Arrange(geometry);
    if (m_warrants) {
        CRect client;
        GetClientRect(client);
        m_warrants->Place(GetWarrantPlaces(client));
    }
    SyncGrids();
    m_sideControls.EnableArrows(m_grids.FindHiddenColumns());
    Invalidate(FALSE);
}

void CQuotePaneWnd::LayoutCaption()
{
    auto isShown = IsCaptionShown();
    CRect free;
    GetClientRect(free);
    free.left = m_listChooser.Place(isShown);
    free.bottom = GetCaptionHeight();
    auto showsButtons = isShown && !IsMainFrameDispMode2(this);
    CClientDC dc(this);
    m_caption.Arrange(dc, *m_textFont, free, showsButtons && FindEditableList(), showsButtons);
}
