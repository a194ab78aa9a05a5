#include "panes/quote/QuotePaneWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"
#include "services/StockMgr.h"
#include "services/TitleList.h"
#include "shell/IMainFrame.h"
#include "ui/grid/FieldRoles.h"
#include "util/ProgramLog.h"

#include <numeric>

namespace {

constexpr int SelectorGap = 6;

void Place(CWnd& control, const CRect& rect)
{
    control.MoveWindow(rect);
    control.ShowWindow(rect.IsRectEmpty() ? SW_HIDE : SW_SHOWNA);
}

}

// ---- Columns ----------------------------------------------------------------------------------------------------

bool CQuotePaneWnd::ReloadTitleList()
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return false;
    CTitleList* titles = nullptr;
    if (auto* hub = GetStockMgr())
        hub->CreateTitleList(settings->GetTitleListID(), &titles);
    m_titles.reset(titles);
    if (auto count = m_titles ? m_titles->GetCount() + (settings->GetShowMessageField() ? 1 : 0) : 0;
        m_titles && settings->GetColumnWidthCount() != count)
        settings->ResetColumnWidths(count);
    m_feed.SetShownFields([this](int field) { return IsFieldValid(field); });
    m_showsKBars = IsFieldValid(FieldKBar);
    return m_titles != nullptr;
}

void CQuotePaneWnd::ReloadColumnSet(bool resets)
{
    auto* settings = GetQuoteModeData();
    if (!settings || !ReloadTitleList())
        return;
    settings->SetFirstCol(-1);
    SetupFrozenColumns();
    if (resets)
        m_titleLevel = 0;
    // Rows don't stay in the order of a column that is gone.
    if (resets
        || (m_sorter.GetSort().field != CQuoteModeData::NoSortColumn && !IsFieldValid(m_sorter.GetSort().field))) {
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

void CQuotePaneWnd::SetupFrozenColumns()
{
    auto* settings = GetQuoteModeData();
    if (!settings || !m_titles)
        return;
    auto startsWithCodeAndName
        = m_titles->GetFieldID(0, 0) == market::FieldId && IsSymbolLabelField(m_titles->GetFieldID(0, 1));
    m_frozenColumns = startsWithCodeAndName ? 2 : 1;
    if (settings->GetFirstCol() < m_frozenColumns || settings->GetFirstCol() >= m_titles->GetCount() - 1)
        settings->SetFirstCol(m_titles->GetCount() < 2 ? 0 : m_frozenColumns);
}

void CQuotePaneWnd::SetTitleLevel(int level)
{
    auto* settings = GetQuoteModeData();
    m_columnFields.clear();
    if (!settings || !m_titles)
        return;
    m_titleLevel = level < m_titles->GetLevelCount() ? level : 0;
    for (int column = 0; column < m_titles->GetCount(); ++column)
        m_columnFields.push_back(m_titles->GetFieldID(m_titleLevel, column));
    if (settings->GetShowMessageField())
        m_columnFields.push_back(FieldMessage);
    for (auto& grid : m_grids) {
        grid->SetTitleLevel(m_titleLevel);
        grid->RefreshColumnTitles(m_titleLevel);
    }
    RedrawGrids();
}

int CQuotePaneWnd::GetColumnField(int column) const
{
    return column >= 0 && column < std::ssize(m_columnFields) ? m_columnFields[column] : 0;
}

bool CQuotePaneWnd::IsFieldValid(int field, bool resetsSort)
{
    auto* settings = GetQuoteModeData();
    if (!settings || !m_titles)
        return false;
    if (field == FieldMessage && settings->GetShowMessageField())
        return true;
    for (int level = m_titles->GetLevelCount() - 1; level >= 0; --level) {
        for (int column = 0; column < m_titles->GetCount(); ++column) {
            if (m_titles->GetFieldID(level, column) == field)
                return true;
        }
    }
    if (resetsSort) {
        WriteProgramLog(LogInformation, "CQuotePaneWnd::IsFieldValid(%d) reset sort!", field);
        m_sorter.Reset();
    }
    return false;
}

// ---- Grids ------------------------------------------------------------------------------------------------------

CQuoteGrid* CQuotePaneWnd::GetGrid(int index) const
{
    return index >= 0 && index < GetGridCount() ? m_grids[index].get() : nullptr;
}

void CQuotePaneWnd::CreateGrids()
{
    DestroyGrids();
    auto* settings = GetQuoteModeData();
    for (int index = 0; settings && index < settings->GetRow() * settings->GetColumn(); ++index) {
        auto grid = std::make_unique<CQuoteGrid>(static_cast<IQuoteGridPane&>(*this));
        if (!grid->Create(this, ID_QUOTE_FIRSTGRID + static_cast<UINT>(index)))
            return DestroyGrids();
        m_grids.push_back(std::move(grid));
    }
}

void CQuotePaneWnd::DestroyGrids()
{
    for (auto& grid : std::exchange(m_grids, {}))
        grid->DestroyWindow();
}

void CQuotePaneWnd::InitNewGrids()
{
    m_titleLevel = 0;
    ConfigureGrids();
    Layout(true);
}

void CQuotePaneWnd::ConfigureGrids()
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    settings->SetGridAlign(CQuoteModeData::AlignFromFirst);
    CUIntArray widths;
    for (auto width : settings->GetColumnWidths())
        widths.Add(width);
    for (auto& grid : m_grids) {
        grid->SetListHolder(&m_list);
        grid->ShowHeader(settings->GetShowHeader() != 0);
        grid->BuildColumns(widths);
        grid->SetFixedColumnCount(m_frozenColumns);
        grid->SetAlign(settings->GetGridAlign());
        grid->SetFirstScrollColumn(settings->GetFirstCol());
    }
    SetTitleLevel(m_titleLevel);
    PushRowsToGrids();
}

void CQuotePaneWnd::RedrawGrids()
{
    for (auto& grid : m_grids)
        grid->Invalidate(FALSE);
}

// ---- Places -----------------------------------------------------------------------------------------------------

bool CQuotePaneWnd::IsCaptionShown() const
{
    auto* settings = GetQuoteModeData();
    return settings && settings->GetShowTitle() && settings->GetStoredListID().GetType() != ListExplicit;
}

int CQuotePaneWnd::GetCaptionHeight(bool isForced) const
{
    if (!m_captionFont || !(isForced || IsCaptionShown()))
        return 0;
    return std::max(m_captionFont->GetHeight() + 4, m_listSelector.GetClosedHeight());
}

CRect CQuotePaneWnd::GetGridAreaRect() const
{
    CRect area;
    GetClientRect(area);
    area.top = std::min<int>(area.bottom, GetCaptionHeight() + (IsMainFrameDispMode2(this) ? 1 : 0));
    return m_warrants ? GetWarrantPlaces(area).table : area;
}

bool CQuotePaneWnd::NeedsColumnArrows() const
{
    constexpr int GridGap = 2;
    auto* settings = GetQuoteModeData();
    if (!settings)
        return false;
    auto& widths = settings->GetColumnWidths();
    auto room = GetGridAreaRect().Width() / settings->GetColumn() - GridGap;
    if (NeedsVScroll())
        room -= QuotePaneGeometry::StripWidth;
    return std::accumulate(widths.begin(), widths.end(), std::int64_t()) > room;
}

QuotePaneGeometry CQuotePaneWnd::GetGeometry() const
{
    auto* settings = GetQuoteModeData();
    if (!settings || m_grids.empty())
        return {};
    return {
        .area = GetGridAreaRect(),
        .blockRows = settings->GetRow(),
        .blockColumns = settings->GetColumn(),
        .isRowMajor = settings->GetBlockOrder() != 0,
        .headerHeight = m_grids.front()->GetHeaderHeight(),
        .isCompact = IsMainFrameDispMode2(this),
        .hasScrollBar = NeedsVScroll(),
        .hasArrows = NeedsColumnArrows(),
        .hasSortButton = settings->GetShowSubTitle() && m_rows.GetSectionCount() > 0,
    };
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
    if (!m_titles || m_grids.empty())
        return;
    if (m_sorter.GetSort().field != CQuoteModeData::NoSortColumn)
        IsFieldValid(m_sorter.GetSort().field, true);

    auto gridHeight = QuotePaneGeometry::GetGridHeight(GetGridAreaRect().Height(), settings->GetRow());
    auto rowsPerGrid = gridHeight > 0 ? m_grids.front()->GetVisibleRowCount(gridHeight) : 0;
    auto start = GetPaging(rowsPerGrid).ClampScreenStart(GetScreenStart());
    subscribes |= rowsPerGrid != m_rowsPerGrid || start != GetScreenStart();
    m_rowsPerGrid = rowsPerGrid;
    settings->SetScreenStart(start);
    if (subscribes)
        SubscribeVisibleRows();
    m_widths.FitMissing();
    RelayoutAfterWidthChange();
}

void CQuotePaneWnd::OnColumnWidthsChanged()
{
    for (auto& grid : m_grids) {
        for (int column = 0; auto width : GetQuoteModeData()->GetColumnWidths())
            grid->SetColumnWidth(column++, static_cast<int>(width));
        grid->SetAlign(CQuoteModeData::AlignFromFirst);
        grid->SetFirstScrollColumn(GetQuoteModeData()->GetFirstCol());
    }
    RelayoutAfterWidthChange();
}

void CQuotePaneWnd::RelayoutAfterWidthChange()
{
    auto* settings = GetQuoteModeData();
    if (!settings || m_grids.empty())
        return;
    auto geometry = GetGeometry();
    // Columns that were shifted out of view come back once all fit: no arrow would bring them.
    if (!geometry.hasArrows && settings->GetFirstCol() > m_frozenColumns) {
        settings->SetFirstCol(m_frozenColumns);
        ConfigureGrids();
    }
    LayoutSideControls(geometry);
    ArrangeGrids(geometry);
    if (m_warrants) {
        CRect client;
        GetClientRect(client);
        m_warrants->Place(GetWarrantPlaces(client));
    }
    SyncGrids();
    UpdateArrowButtons();
    Invalidate(FALSE);
}

void CQuotePaneWnd::LayoutCaption()
{
    auto isShown = IsCaptionShown();
    auto hasCategories = !m_categorySelector.IsEmpty();
    m_categorySelector.Place(0, isShown && hasCategories);
    m_listSelector.Place(isShown && hasCategories ? m_categorySelector.GetPlace().right + SelectorGap : 0, isShown);

    CRect free;
    GetClientRect(free);
    free.left = m_listSelector.GetPlace().right;
    free.bottom = GetCaptionHeight();
    auto showsButtons = isShown && !IsMainFrameDispMode2(this);
    CClientDC dc(this);
    m_caption.Arrange(dc, *m_textFont, free, showsButtons && FindEditableList(), showsButtons);
}

void CQuotePaneWnd::LayoutSideControls(const QuotePaneGeometry& geometry)
{
    Place(m_leftArrow, geometry.GetLeftArrowRect());
    Place(m_rightArrow, geometry.GetRightArrowRect());
    Place(m_scrollBar, geometry.GetScrollBarRect());
    Place(m_sortModeButton, geometry.GetSortButtonRect());
    Place(m_rotateButton, geometry.GetRotateButtonRect());
}

void CQuotePaneWnd::ArrangeGrids(const QuotePaneGeometry& geometry)
{
    for (int blockRow = 0; blockRow < geometry.blockRows; ++blockRow) {
        for (int blockColumn = 0; blockColumn < geometry.blockColumns; ++blockColumn) {
            if (auto* grid = GetGrid(geometry.GetGridIndex(blockRow, blockColumn))) {
                grid->MoveWindow(geometry.GetGridRect(blockRow, blockColumn));
                grid->Layout();
            }
        }
    }
    RedrawGrids();
}

void CQuotePaneWnd::UpdateArrowButtons()
{
    auto* grid = GetGrid(0);
    auto first = grid ? grid->GetFirstScrollColumn() : 0;
    GridColumn column;
    if (!grid || grid->GetColumnCount() <= m_frozenColumns + 1 || !grid->GetColumnInfo(first, column)) {
        m_leftArrow.EnableWindow(FALSE);
        m_rightArrow.EnableWindow(FALSE);
        return;
    }
    CUIntArray widths;
    grid->GetColumnWidths(widths);
    auto frozenWidth = std::accumulate(widths.begin(), widths.begin() + m_frozenColumns, 0);
    auto laterWidth = std::accumulate(widths.begin() + first + 1, widths.end(), 0);
    auto room = grid->GetHeaderRect().Width();
    auto isPartlyCovered = column.rect.right - column.width < frozenWidth && frozenWidth + column.width < room;
    m_leftArrow.EnableWindow(first > m_frozenColumns || isPartlyCovered);
    m_rightArrow.EnableWindow(column.rect.right + laterWidth > room);
}
