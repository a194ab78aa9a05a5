#pragma once

#include "charts/engine/ChartFrame.h"
#include "charts/engine/TAInfoLine.h"
#include "libs/alerts/SymbolAlertMgr.h"
#include "libs/controls/ToolTip.h"
#include "pages/pane/TitleSymbolEntry.h"
#include "pages/pane/ToolPaneBase.h"

class CKChartModeData;
class CKChartPaneWnd;
class CStockKey;
class DataNotify;

// A chart window of the K-line pane, of any kind. This base has the title line with all that the mouse does there, the
// keys, painting and printing; a kind brings its data, layout and drawing. The pane owns it, and settings and key.
class CTABaseWnd : public CToolPaneBase {
public:
    DECLARE_DYNAMIC(CTABaseWnd)

    CTABaseWnd();

    // ---- From the pane
    virtual void RefreshAll() = 0; // loads anew: after creation, for another symbol or frequency, after a login
    virtual void ReleaseData() = 0; // the pane's key is about to end
    virtual void OnDataNotify(const DataNotify& notify) = 0; // of any symbol
    virtual void ReloadKeepView() { RefreshAll(); } // data came while it was hidden
    // The pane's settings are others than `old`, but not its symbol or frequency.
    virtual void OnModeDataChanged(const CKChartModeData& old) { RefreshAll(); }
    void RecalcLayout(); // size, font or colors are others

    bool ScrollBars(int bars); // below 0 towards older ones; whether it moved
    virtual void OnScroll(int code, int position); // by the range that it gave the pane's scroll bar
    virtual void OnVScroll(int code, int position) { }
    virtual bool HasVerticalScrollBar() const { return false; }
    virtual void OnZoomCommand(UINT command) = 0;
    virtual void ToggleMagnify() { }
    virtual void SwitchFocusArea(bool isForward) { }
    virtual bool OnKey(UINT key); // while no drawing tool is current; whether it was one of its own
    virtual void HideTips();

    virtual void DrawTo(CDC& dc); // all of it, for paper and pictures

    CKChartPaneWnd* GetPane() const;
    CKChartModeData* GetModeData() const;
    CStockKey* GetStockKey() const;
    int GetFrequency() const; // that the symbol has, nearest to the chosen one
    bool CanShowData() const; // not ticks or minutes of a symbol that the user sees only after the close
    bool IsOverSymbol(CPoint point) const { return m_title.line.GetNameRect().PtInRect(point); }
    virtual CStockKey* FindNamedSymbol(CPoint point) const; // whose name lies there; null: none

    bool ScrollToBar(int bar) override;
    bool CanUseTool(int tool = CurrentTool) const override;
    CFontSize GetToolFontSize() const override;

protected:
    // A symbol with its badge, prices and alert mark, as last drawn.
    struct TitleLine {
        size_t place = 0; // among those of the window
        CRect rect;
        TAInfoLine line;
    };
    void DrawTitleLine(CDC& dc, TitleLine& title, TAInfoLine::Content content, bool isNameHot);

    struct Tip {
        CString text;
        CRect area;
        bool operator==(const Tip&) const = default;
    };
    static Tip GetBadgeTip(const TitleLine& title, CStockKey* key); // empty without a badge
    virtual Tip FindTip(CPoint point) const { return GetBadgeTip(m_title, GetStockKey()); }

    // All below the title line, over the background, as far as it lies in the clip.
    virtual void DrawChart(CDC& dc, const CRect& clip) = 0;
    virtual void FillInfoHeader(TAInfoLine::Content& content) const = 0; // with the bar that the title line tells of
    virtual int GetPageBars() const = 0; // that fill the window
    virtual void Arrange() = 0;
    virtual void OnViewChanged() = 0; // shows the view as it is now
    virtual bool MoveView(int bars) = 0; // whether it moved
    virtual bool MoveViewTo(int bar) = 0; // just far enough to show it

    ChartLook GetLook() const;
    // With the title line and the value axis that the settings ask for. Remembers where the title line is.
    ChartFrame LayOutFrame(std::span<const double> weights);
    void InvalidateTitle() { InvalidateRect(m_title.rect, FALSE); }
    bool HasFiguresOnNewestClose() const; // which new data moves
    void LoadBarsOfFigures();
    void ShowLoadedBars(); // ends each load: the view, figures and inspector stand on other bars now
    virtual void LoadBackTo(int date) { } // without moving the view
    bool ChangeBarWidth(UINT zoomCommand, bool showsAll); // of the settings; false: it stays

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnDestroy();

private:
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSize(UINT type, int width, int height);
    void OnMouseLeave();
    void DrawPiece(CDC& dc, const CRect& clip);
    void DrawAlertMark(CDC& dc, const TitleLine& title, const CString& symbol);
    void SetHover(bool isOverSymbol);
    void UpdateTip(CPoint point);

    TitleLine m_title;
    CTitleSymbolEntry m_symbolEntry;
    CQOToolTip m_toolTip;
    Tip m_tip;
    SymbolAlertMarks m_alertMarks; // of the title lines, as the alert manager knows them
    bool m_isHovered = false;
    CString m_pressedSymbol; // by its name; the chart may go on to another before the second click

    DECLARE_MESSAGE_MAP()
};
