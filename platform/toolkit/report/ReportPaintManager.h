#pragma once

#include "platform/toolkit/core/PaintManager.h"
#include "platform/toolkit/report/ReportDefs.h"

class CXTPReportGroupRow;

// How a grid looks. Records may set its colors just before a cell's text is drawn.
class CXTPReportPaintManager : public CObject {
public:
    DECLARE_DYNCREATE(CXTPReportPaintManager)

    CXTPReportPaintManager();

    CXTPPaintManagerColor m_textColor;
    CXTPPaintManagerColor m_backColor;
    CXTPPaintManagerColor m_highlightColor; // behind selected rows
    CXTPPaintManagerColor m_highlightTextColor;
    CXTPPaintManagerColor m_hyperlinkColor;
    CXTPPaintManagerColor m_gridLineColor;
    CXTPPaintManagerColor m_greyColor; // notes and disabled texts
    CXTPPaintManagerColor m_captionTextColor; // of column headers
    CXTPPaintManagerColor m_headerColor;
    CXTPPaintManagerColor m_groupColor;
    CXTPPaintManagerColor m_groupTextColor;

    int m_headerHeight = 0; // 0: as the caption font needs
    int m_rowHeight = 0; // 0: as the text font needs
    int m_treeIndent = 16;
    int m_maximumPreviewLines = 2;
    CString m_noItemsText;
    CString m_sortByText; // before the column's caption in the header's tip

    void SetTextFont(const LOGFONT& font);
    void SetCaptionFont(const LOGFONT& font);
    CFont* GetTextFont() { return &m_textFont; }
    CFont* GetBoldFont() { return &m_boldFont; }
    CFont* GetCaptionFont() { return &m_captionFont; }
    // After the program's fonts or colors changed.
    virtual void RefreshMetrics();

    virtual COLORREF GetControlBackColor(CXTPReportControl* control) { return m_backColor; }
    virtual int GetRowHeight(CDC* dc, CXTPReportRow* row, int width);
    virtual int GetHeaderHeight(CXTPReportControl* control, CDC* dc, int width);
    virtual int GetFooterHeight(CXTPReportControl* control, CDC* dc, int width);
    int GetPreviewHeight(CDC* dc, const CString& text, int width);

    virtual void FillHeader(CDC* dc, const CRect& rect);
    virtual void DrawColumn(CDC* dc, CXTPReportColumn* column, CXTPReportHeader* header, CRect rect);
    virtual void DrawSortTriangle(CDC* dc, CPoint centre, BOOL isAscending);
    virtual void DrawDropMarker(CDC* dc, int x, int top, int bottom);
    virtual void FillFooter(CDC* dc, const CRect& rect);

    // Behind all cells of a row; they may fill theirs anew.
    virtual void FillRow(CDC* dc, CXTPReportRow* row, const CRect& rect);
    virtual void DrawGroupRow(CDC* dc, CXTPReportGroupRow* row, CRect rect);
    virtual void DrawExpandBox(CDC* dc, const CRect& rect, BOOL isExpanded);
    virtual void DrawCheckBox(CDC* dc, const CRect& rect, BOOL isChecked, BOOL isEnabled);
    // The text of a cell with its links, whose rectangles it notes.
    virtual void DrawItemCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics);
    virtual void DrawHorizontalLine(CDC* dc, int x, int y, int width);
    virtual void DrawVerticalLine(CDC* dc, int x, int y, int height);
    virtual void DrawFocusedRow(CDC* dc, const CRect& rect);
    virtual void DrawNoItems(CDC* dc, CRect rect);

private:
    static int MeasureLine(CDC* dc, CFont* font, int& cached);

    CFont m_textFont;
    CFont m_boldFont;
    CFont m_captionFont;
    int m_textHeight = 0;
    int m_captionHeight = 0;
};
