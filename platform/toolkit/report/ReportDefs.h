#pragma once

#include "platform/ctl/common.h"
#include "platform/toolkit/core/XtDefs.h"

// What the classes of the report grid hand to each other and to their users.

class CXTPPropExchange;
class CXTPReportColumn;
class CXTPReportColumns;
class CXTPReportControl;
class CXTPReportHeader;
class CXTPReportPaintManager;
class CXTPReportRecord;
class CXTPReportRecordItem;
class CXTPReportRecords;
class CXTPReportRow;

// ---- Notifications ----------------------------------------------------------------------------------------------

// Besides NM_CLICK, NM_DBLCLK, NM_RCLICK, NM_RDBLCLK and NM_KEYDOWN. All come with an XTP_NM_REPORTRECORDITEM.
constexpr UINT XTP_NM_REPORT_CHECKED = -53; // the check box of a cell was clicked
constexpr UINT XTP_NM_REPORT_HYPERLINK = -54;
constexpr UINT XTP_NM_REPORT_SORTORDERCHANGED = -56; // by a click on a header
constexpr UINT XTP_NM_REPORT_VALUECHANGED = -57; // an edited value was taken over
constexpr UINT XTP_NM_REPORT_GETITEMMETRICS = -61; // with an XTP_NM_REPORTITEMMETRICS
constexpr UINT NM_KEYDOWN = -15;

// Receivers may write into it.
struct XTP_NM_REPORTRECORDITEM {
    NMHDR hdr;
    CXTPReportRow* row = nullptr; // null: the header or the empty area
    CXTPReportRecordItem* item = nullptr;
    CXTPReportColumn* column = nullptr;
    int hyperlink = -1;
    POINT pt; // client coordinates
    UINT key = 0; // of NM_KEYDOWN; 0 keeps the grid from handling it
};

// ---- Drawing ----------------------------------------------------------------------------------------------------

struct XTP_REPORTRECORDITEM_DRAWARGS {
    CXTPReportControl* control = nullptr;
    CDC* dc = nullptr;
    CXTPReportRow* row = nullptr;
    CXTPReportRecordItem* item = nullptr;
    CXTPReportColumn* column = nullptr;
    CRect rect;
    int textAlign = 0; // DT_*
};

struct XTP_REPORTRECORDITEM_METRICS {
    CString text;
    CFont* font = nullptr;
    COLORREF foreground = 0;
    COLORREF background = CLR_NONE; // CLR_NONE: that of the row
    bool keepsGround = false; // also in the dark, since the user chose it
};

struct XTP_NM_REPORTITEMMETRICS {
    NMHDR hdr;
    XTP_REPORTRECORDITEM_DRAWARGS* args = nullptr;
    XTP_REPORTRECORDITEM_METRICS* metrics = nullptr;
};

// ---- Clicks and editing -----------------------------------------------------------------------------------------

struct XTP_REPORTRECORDITEM_ARGS {
    CXTPReportControl* control = nullptr;
    CXTPReportRow* row = nullptr;
    CXTPReportColumn* column = nullptr;
    CXTPReportRecordItem* item = nullptr;
    CRect rect; // of the cell
};

struct XTP_REPORTRECORDITEM_CLICKARGS : XTP_REPORTRECORDITEM_ARGS {
    CPoint pt; // client coordinates
    int hyperlink = -1;
    CPoint pressed; // where the click began
};

constexpr int xtpReportGridNone = 0;
constexpr int xtpReportGridSolid = 4;
