#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "panes/tick/TickChildWnd.h"
#include "ui/table/RowScrollBar.h"
#include "ui/table/RowView.h"
#include "ui/table/ValueCell.h"

// A tick child of rows that may scroll. It keeps the scroll bar, the keys, the notices and the printing, and tells
// its kind when to read anew. The operations of the kinds are called only while the child is shown, with a symbol,
// fonts and colors, and no notice in its place.
class CTickRowsWnd : public CTickChildWnd {
public:
    DECLARE_DYNAMIC(CTickRowsWnd)

    void OnShowChild(bool isShown) override;
    void OnSymbolChange() override { Restart(Start::NewSymbol); }
    void OnReload() override { Restart(Start::Reloaded); }
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnFontChange() override { Rearrange(); }
    void OnColorChange() override;
    void OnDraw(CDC* dc) override;
    void Print(CDC* dc, int scale) override;

    const RowView& GetView() const { return m_view; }

protected:
    static constexpr int ControlSize = 16; // of the scroll bar and the buttons below it

    enum class Start {
        Shown,
        NewSymbol, // or a new day
        Reloaded,
        Corrected, // the user should keep the place
    };

    // What stands in place of the rows.
    struct Notice {
        enum Style { Centered, AtTop, Heading };
        CString text; // empty: none
        Style style = Centered;
    };

    CTickRowsWnd(UINT scrollBarId, RowView::Kind kind);

    // Subscribes, and forgets all that was derived. Arrange and a repaint follow.
    virtual void LoadRows(CStockKey& key, Start start) = 0;
    // The symbol's quote, a data set or an item, or a table of all symbols. It repaints what has changed.
    virtual void TakeChange(CStockKey& key, const DataNotify& notify) = 0;
    // Fits the view, the columns and the controls to the size and the fonts.
    virtual void Arrange(CStockKey& key) = 0;
    virtual void DrawContent(CDC* dc, CStockKey& key) = 0; // on the filled background

    virtual bool IsSupported(CStockKey& key) { return IsChildTypeAvailable(); }
    virtual Notice GetNotice(CStockKey& key) { return {}; }
    virtual bool NeedsLiveData() const { return false; } // says so to a user who gets the symbol only after its close
    virtual int GetPageStep() const { return m_view.GetPageRows() - 1; }
    virtual void OnUserScrolled(bool hasMoved) { }
    virtual bool CreateControls() { return true; }

    void Restart(Start start);
    void Rearrange(); // and repaint
    CStockKey* GetShownKey() const; // null when the kinds have nothing to do

    CRect GetInnerRect() const; // a pixel from each edge
    UINT GetColorStyle() const; // pictures in the colors of a style follow one another
    CellMetrics GetMetrics(bool isSmaller = false) const;
    CellPainter GetPainter(CDC* dc, bool isSmaller = false) const;

    // Controls are made hidden, are hidden behind a notice, and are printed.
    bool CreateScrollBar(CRowScrollBar& bar, UINT id, bool isHorizontal = false); // beside the one of the rows
    bool CreateButton(CButton& button, UINT id, DWORD style = 0, UINT textId = 0);
    bool CreateToolButton(CQOTwoStateBtn& button, UINT id, int picture, UINT tipId);
    // Stacks the buttons from the bottom of the strip, the first lowest, and the scroll bar above them.
    void PlaceStrip(CRect strip, std::initializer_list<CWnd*> buttons, bool hasScrollBar = true);
    void ReturnFocus();
    // The tip of the place under the mouse, by a number of its own; -1: none. The text may change under it.
    void ShowTip(int place, const CRect& area, const CString& text, UINT flags, CPoint point);

    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    LRESULT OnLoginNotify(WPARAM, LPARAM);

    static constexpr int LeastFontSteps = -5;
    int m_fontSteps = 0; // from the page's font, which would cut figures, to a smaller one

    RowView m_view;
    CRowScrollBar m_scrollBar;
    CQOToolTip m_toolTip;
    int m_controlTextColor = ColorPlain;

private:
    enum class Cover { None, Nothing, Unsupported, ClosedData, Notice };

    Cover FindCover();
    void ApplyColors(CWnd& control) const;
    void DrawOwnNotice(CDC* dc, const Notice& notice);

    UINT m_scrollBarId;
    Cover m_cover = Cover::Nothing;
    std::vector<CWnd*> m_controls;
    std::unique_ptr<CBrush> m_background;
    int m_tipPlace = -1;

    DECLARE_MESSAGE_MAP()
};
