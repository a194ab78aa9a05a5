#pragma once

#include "libs/tradegrid/ReportHeader.h"
#include "libs/tradegrid/RepPaintMgr.h"
#include "platform/toolkit/report/ReportControl.h"

// Beside the notifications of the toolkit's grid.
constexpr UINT QOT_NM_REPORT_BUTTON = 1376; // with a QOT_NM_REPORTBUTTON
constexpr UINT QOT_NM_REPORT_CHOICE = 1377; // a cell's choice has changed

struct QOT_NM_REPORTBUTTON : XTP_NM_REPORTRECORDITEM {
    UINT action = 0;
};

// The pictures of buttons and headers.
enum ReportPicture : int {
    PictureTick = 0,
    PictureDelete = 1,
    PictureSend = 2,
    PictureSearch = 3,
    PictureCancel = 4,
    PictureReduce = 5,
    PictureWithdraw = 6,
    PictureEdit = 7,
    PictureTickAll = 8,
    PictureReprice = 9,
    PictureClose = 10,
    PictureSettings = 11,
    PictureDetail = 12,
    ReportPictureCount,
};

// The grid of the trade windows. It comes with a CCustomReportHeader and a CQotRepPaintMgr.
class CQotReportCtrl : public CXTPReportControl {
public:
    DECLARE_DYNCREATE(CQotReportCtrl)

    static constexpr UINT UsualId = 6947;
    static constexpr DWORD UsualStyle = WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP;

    CQotReportCtrl();

    using CXTPReportControl::Create;
    BOOL Create(CWnd* parent, UINT id = UsualId, const CRect& rect = {}, DWORD style = UsualStyle);
    BOOL ReplacePlaceholder(CWnd* parent, UINT id); // a control of a dialog: takes its place and id

    void Clear(); // the records; the columns stay
    // At the end, or in place of the record at `index`.
    CXTPReportRecord* AddRecord2(CXTPReportRecord* record, BOOL appends = TRUE, int index = -1);
    void HandleFocusRow(CXTPReportRecord* record);
    CString GetRowName(int row) const override; // of a prepared order or a tracked strategy

    // Columns are named by their item index. Boxes that can't be edited stay as they are.
    void CheckAllItems(BOOL isChecked, int column);
    void CheckItem(CXTPReportRecord* record, int column, BOOL isChecked);
    void ToggleCheckItem(CXTPReportRecord* record, int column);

    // Columns take the width of their content and a margin; `widened` names one that gets more, -1 all of them.
    void AdjustColWidth(bool fits = true, std::pair<int, int> widened = { -1, 10 });
    // Only of those that have become too narrow, so that the user's next click meets what he sees.
    void GrowColumns();

    // A line below the rows says so.
    void MarkAsOld(const CString& reason);
    void MarkAsCurrent() { ShowTrouble({}); }
    const CString& GetTrouble() const { return m_trouble; } // why the rows may be out of date

    void SetColorSet(const ReportColors& colors);
    CQotRepPaintMgr* GetLook() const { return dynamic_cast<CQotRepPaintMgr*>(GetPaintManager()); }
    bool m_followsColors = true; // those of its page

    void OnDraw(CDC* dc) override;

private:
    void ShowTrouble(const CString& text);
    int MeasureColumn(CDC& dc, CXTPReportColumn& column);
    void FitColumns(std::pair<int, int> widened, bool narrows);

    CString m_trouble;
};
