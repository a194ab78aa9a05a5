#pragma once

#include "libs/tradegrid/Cells.h"

// What the buttons of rows do. Each number is also that of the string with its name.
enum RowAction : UINT {
    RowCancel = 6901,
    RowReduce = 6902,
    RowReprice = 6903,
    RowClosePosition = 6904,
    RowDelete = 6905,
    RowCancelPreOrder = 6906,
    RowSend = 6907,
    RowOrder = 6908,
    RowSubscribe = 6909,
    RowDetail = 6914,
    RowEdit = 6917,
    RowWithdraw = 6918,
    RowChangeSymbol = 6952,
};

// One button of a cell: a ReportPicture, or a text.
struct CArgs {
    UINT command = 0;
    int picture = -1;
    bool isEnabled = true;
    CString text;
};
inline CArgs CTextArgs(UINT command, const CString& text, bool isEnabled = true)
{
    return { command, -1, isEnabled, text };
}
using CActionArgs = std::vector<CArgs>;
using CActionTextArgs = CActionArgs;

// Buttons side by side. A click on an enabled one tells the grid's parent with QOT_NM_REPORT_BUTTON.
class CQotRecItemButton : public CQotBaseRecItem {
public:
    DECLARE_DYNCREATE(CQotRecItemButton)

    explicit CQotRecItemButton(CActionArgs actions = {});

    CActionArgs& GetActions() { return m_actions; }
    CRect GetButtonRect(const CRect& cell, std::size_t index) const;
    const CArgs* HitTestButton(const CRect& cell, CPoint point) const;

    int GetItemWidth(CDC& dc, CXTPReportColumn* column) override;
    void OnDrawCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override;
    BOOL OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args) override;
    void OnMouseMove(UINT flags, CPoint point, XTP_REPORTRECORDITEM_CLICKARGS* args) override;

private:
    CActionArgs m_actions;
};
using CQotRecItemButtonText = CQotRecItemButton;
using CQotRecItemSingleButton = CQotRecItemButton;
