/*
 * Sets up a grid with its own look, header and pictures, fits its columns to their content, and
 * shows a notice in the footer while the rows may be out of date. AdjustColWidth and GrowColumns
 * both go through FitColumns, which takes a width from MeasureColumn and leaves it to the column
 * to accept it. The notice lives in m_trouble: ShowTrouble stores it and switches the footer, and
 * OnDraw paints it.
 */
#include "libs/tradegrid/QotReportCtrl.h"

#include "libs/tradegrid/ActionCells.h"
#include "libs/tradegrid/StockTradeRec.h"
#include "platform/toolkit/core/ImageManager.h"

IMPLEMENT_DYNCREATE(CQotReportCtrl, CXTPReportControl)

namespace {

constexpr UINT PicturesId = 74;
constexpr int GridPictureSize = 16;
constexpr int CellMargin = 10;
constexpr int SortMarkWidth = 14;
constexpr int MeasuredRows = 200; // from the top row on
constexpr UINT OutOfDateText = 37491;
constexpr COLORREF TroubleText = RGB(160, 0, 0);
constexpr COLORREF TroubleBackground = RGB(255, 240, 200);

}

CQotReportCtrl::CQotReportCtrl()
{
    SetPaintManager(new CQotRepPaintMgr);
    SetReportHeader(new CCustomReportHeader(this));
}

BOOL CQotReportCtrl::Create(CWnd* parent, UINT id, const CRect& rect, DWORD style)
{
    auto* images = new CXTPImageManager;
    auto strip = LoadPicture(ResourceKind::Bitmap, PicturesId).picture;
    // Picture i is cut at x = 16 * i, so PictureClose (10) starts at 160; the enum must keep the
    // order of the strip. If the strip fails to load, the loop is skipped and the grid is created
    // without these pictures.
    for (int i = 0; strip && i < ReportPictureCount; ++i) {
        CRect cell(CPoint(i * GridPictureSize, 0), CSize(GridPictureSize, GridPictureSize));
        images->SetPicture(strip.Cut(cell, RGB(192, 192, 192)), static_cast<UINT>(i));
    }
    SetImageManager(images);
    images->Release();
    if (!CXTPReportControl::Create(style, rect, parent, id))
        return FALSE;
    EnableToolTips();
    return TRUE;
}

BOOL CQotReportCtrl::ReplacePlaceholder(CWnd* parent, UINT id)
{
    // The rectangle has to be read before the placeholder is destroyed, and the placeholder must
    // go before Create so that two controls don't share the id.
    CRect rect;
    if (auto* placeholder = parent->GetDlgItem(static_cast<int>(id))) {
        placeholder->GetWindowRect(rect);
        parent->ScreenToClient(rect);
        placeholder->DestroyWindow();
    }
    return Create(parent, id, rect);
}

void CQotReportCtrl::Clear()
{
    GetRecords()->RemoveAll();
    SetVirtualMode(nullptr, 0);
}

CXTPReportRecord* CQotReportCtrl::AddRecord2(CXTPReportRecord* record, BOOL appends, int index)
{
    // An index that holds no record makes this an append too, so a replacement can't get lost.
    if (appends || !GetRecords()->GetAt(index))
        return AddRecord(record);
    GetRecords()->RemoveAt(index);
    return GetRecords()->InsertAt(index, record);
}

void CQotReportCtrl::HandleFocusRow(CXTPReportRecord* record)
{
    // A record without a row, such as one added since the last Populate, leaves the focus where it
    // was.
    if (auto* row = GetRows()->Find(record))
        SetFocusedRow(row);
}

CString CQotReportCtrl::GetRowName(int row) const
{
    auto* shown = GetRows()->GetAt(row);
    auto* order = shown ? CStockTradeRec::OrderOf(shown->GetRecord()) : nullptr;
    return !order ? CString() : order->bucketKey.IsEmpty() ? order->tag : order->bucketKey;
}

void CQotReportCtrl::CheckAllItems(BOOL isChecked, int column)
{
    for (int i = 0; i < GetRecords()->GetCount(); ++i)
        CheckItem(GetRecords()->GetAt(i), column, isChecked);
}

void CQotReportCtrl::CheckItem(CXTPReportRecord* record, int column, BOOL isChecked)
{
    if (auto* item = record ? record->GetItem(column) : nullptr; item && item->IsEditable()) {
        item->SetChecked(isChecked);
        RedrawControl();
    }
}

void CQotReportCtrl::ToggleCheckItem(CXTPReportRecord* record, int column)
{
    if (auto* item = record ? record->GetItem(column) : nullptr)
        CheckItem(record, column, !item->IsChecked());
}

void CQotReportCtrl::MarkAsOld(const CString& reason)
{
    ShowTrouble(GetString(OutOfDateText) + reason);
}

void CQotReportCtrl::ShowTrouble(const CString& text)
{
    // The exchange stores the new text and compares the old one with it, so repeating the same
    // notice doesn't lay out the footer again.
    if (std::exchange(m_trouble, text) != text)
        ShowFooter(!text.IsEmpty());
}

void CQotReportCtrl::OnDraw(CDC* dc)
{
    // The toolkit draws first; the notice then covers whatever it put in the footer.
    CXTPReportControl::OnDraw(dc);
    if (m_trouble.IsEmpty())
        return;
    CRect footer = GetFooterRectangle();
    dc->FillSolidRect(footer, TroubleBackground);
    footer.DeflateRect(CellMargin / 2, 0);
    CContextObjHandler font(dc, GetPaintManager()->GetTextFont());
    CColorText color(dc, TroubleText);
    dc->SetBkMode(TRANSPARENT);
    dc->DrawText(m_trouble, footer, AlignLeft | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
}

int CQotReportCtrl::MeasureColumn(CDC& dc, CXTPReportColumn& column)
{
    int width = dc.GetTextExtent(column.GetCaption()).cx + (column.GetSortOrder() ? SortMarkWidth : 0);
    // A virtual grid computes what it shows, so it is asked for no more; the others may not be populated yet.
    int first = IsVirtualMode() ? GetTopRowIndex() : 0;
    // The end is exclusive and takes in one row beyond the page, which may be partly visible: with
    // top row 40 and 20 rows a page, rows 40 to 60 are measured.
    int end = IsVirtualMode() ? std::min(GetRows()->GetCount(), first + GetPageRows() + 1)
                              : std::min(GetRecords()->GetCount(), MeasuredRows);
    auto measure = [&](CXTPReportRecord& record) {
        auto* item = record.GetItem(&column);
        // Bold text is wider, so each cell is measured in the font chosen by its own flag.
        CContextObjHandler font(
            &dc, item && item->IsBold() ? GetPaintManager()->GetBoldFont() : GetPaintManager()->GetTextFont());
        if (auto* own = dynamic_cast<CQotBaseRecItem*>(item))
            width = std::max(width, own->GetItemWidth(dc, &column));
        else if (item)
            width = std::max<int>(width, dc.GetTextExtent(item->GetCaption(&column)).cx);
    };
    for (int i = first; i < end; ++i) {
        // A virtual grid has one record for all rows. OnPrepareCell must fill its cell for row i
        // before it is measured, or the width would be that of another row.
        auto* record = IsVirtualMode() ? GetVirtualRecord() : GetRecords()->GetAt(i);
        if (IsVirtualMode()) {
            XTP_REPORTRECORDITEM_DRAWARGS args { this, nullptr, GetRows()->GetAt(i), record->GetItem(&column),
                &column };
            OnPrepareCell(&args);
        }
        measure(*record);
        // Children count whether or not their parent is expanded, so opening it doesn't cut them
        // off. Deeper levels are not measured.
        for (int child = 0; record->HasChildren() && child < record->GetChilds()->GetCount(); ++child)
            measure(*record->GetChilds()->GetAt(child));
    }
    return width + (&column == GetTreeColumn() ? 2 * GetPaintManager()->m_treeIndent : 0);
}

void CQotReportCtrl::AdjustColWidth(bool fits, std::pair<int, int> widened)
{
    if (fits)
        FitColumns(widened, true);
}

void CQotReportCtrl::GrowColumns()
{
    FitColumns({ -1, 0 }, false);
}

void CQotReportCtrl::FitColumns(std::pair<int, int> widened, bool narrows)
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetPaintManager()->GetTextFont());
    BeginUpdate();
    for (int i = 0; i < GetColumns()->GetCount(); ++i) {
        auto* column = dynamic_cast<CQotReportCol*>(GetColumns()->GetAt(i));
        // Hidden columns, and those whose width the user has changed, are left alone.
        if (!column || !column->IsVisible() || !column->FollowsContent())
            continue;
        bool isWidened = widened.first < 0 || widened.first == column->GetItemIndex();
        // The larger of the margin and the extra width counts, not their sum. For a content of 50,
        // { -1, 10 } gives 50 + 10 + 2 = 62 everywhere, while { 3, 30 } gives 82 to column 3 and
        // 62 to the others.
        int width = MeasureColumn(dc, *column) + std::max(CellMargin, isWidened ? widened.second : 0) + 2;
        if (narrows)
            column->FitTo(width);
        else
            column->GrowTo(width);
    }
    EndUpdate();
}

void CQotReportCtrl::SetColorSet(const ReportColors& colors)
{
    if (auto* look = GetLook())
        look->SetColorSet(colors);
    RedrawControl();
}
