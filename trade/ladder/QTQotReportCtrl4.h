#pragma once

#include "libs/controls/SmallControls.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "platform/win/seen.h"
#include "trade/ladder/LadderFace.h"

enum LadderCommand : UINT {
    CancelBuys = 25100,
    BuyNow = 25101, // at market, stocks at the upper limit
    SellNow = 25104,
    CancelSells = 25105,
    BuyAtTyped = 25106,
    SellAtTyped = 25107,
    PriceBox = 25108,
    ToggleCentre = 25109,
    BuyAtBid = 25110,
    BuyAtAsk = 25111,
    SellAtBid = 25112,
    SellAtAsk = 25113,
    CancelMitBuys = 25115,
    CancelMitSells = 25116,
};

// A cell as it stood under the press.
struct LadderPlace {
    int line = -1; // on the screen
    int column = -1;
    int row = -1, price = 0; // as in a LadderLine
    CString priceText;

    bool IsSameCell(const LadderPlace& other) const { return line == other.line && column == other.column; }
};
enum class LadderClick { Order, Delete, RightButton };

class ILadderGridOwner {
public:
    virtual void OnLadderClick(const LadderPlace& place, LadderClick click) = 0;
    virtual void OnPressLost() = 0; // one that would have done something, and only woke the window
    virtual void OnLadderCommand(UINT command) = 0;
    virtual void OnLadderScrolled() = 0;

protected:
    ~ILadderGridOwner() = default;
};

// Rows that fill the height, and two lines of buttons below them.
class CQTQotRepPaintMgr4 : public CQotRepPaintMgr {
public:
    DECLARE_DYNCREATE(CQTQotRepPaintMgr4)

    void SetBarHeight(int height) { m_headerHeight = height; }
    int GetRowHeight(CDC* dc, CXTPReportRow* row, int width) override;
    int GetFooterHeight(CXTPReportControl*, CDC*, int) override { return 2 * m_headerHeight; }
};

// The grid of a price ladder: it draws the lines that it is given and tells what the mouse does to them. Its toolkit
// rows are the rows of the prices.
class CQTQotReportCtrl4 : public CQotReportCtrl {
public:
    DECLARE_DYNCREATE(CQTQotReportCtrl4)

    BOOL CreateLadder(CWnd* parent, UINT id, ILadderGridOwner* owner);
    void ApplySettings(const CQTModeData4& settings);
    void SetBarHeight(int height);
    void SetMarketButtons(bool isStock);
    void SetCentred(bool isCentred);
    void SetRowCount(int count);
    // From the top row on. Only what has changed is painted again.
    void ShowLines(std::vector<LadderLine> lines);
    // Whether the pointer has just come to a price: then no row may move below it.
    bool IsAiming() const;
    bool ShowsRow(int row) const { return std::ranges::count(m_lines, row, &LadderLine::row) > 0; }
    bool ShowsPrice(int price) const { return std::ranges::count(m_lines, price, &LadderLine::price) > 0; }
    int GetPreferredHeight();

    CString GetTypedPrice() const;
    void ForgetPrices() // that were typed or pressed
    {
        m_priceBox.SetWindowText("");
        m_pressed = m_lastPress = {};
        m_prices.Forget();
    }
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    void OnPrepareCell(XTP_REPORTRECORDITEM_DRAWARGS* args) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnSize(UINT type, int width, int height);
    int OnMouseActivate(CWnd* top, UINT hitTest, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT, CPoint point) { EndPress(point, LeftButton); }
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnRButtonDown(UINT flags, CPoint point);
    void OnRButtonUp(UINT, CPoint point) { EndPress(point, RightButton); }
    void OnRButtonDblClk(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnCancelMode();
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnTimer(UINT_PTR id);
    void OnKeyDown(UINT, UINT, UINT) { } // its parent takes the keys, and with Ctrl they mean nothing
    void OnSetFocus(CWnd* old);
    void OnKillFocus(CWnd* next);
    DECLARE_MESSAGE_MAP()

private:
    struct LinePrice {
        int price;
        CString text;

        bool operator==(const LinePrice&) const = default;
    };
    struct Flash {
        int price, column;
        std::int64_t end;
    };

    void ShowColumns(const CQTModeData4& settings);
    int MeasureTime();
    void FitColumns();
    void LayOutBars();
    LadderPlace FindPlace(CPoint point);
    LadderPlace FindPressed(CPoint point);
    void InvalidateChanges(const std::vector<LadderLine>& old);
    CRect GetCellRect(int line, int column) const;
    void RedrawColumn(int column);
    bool IsInSpread(const LadderPlace& from, int row) const;
    bool IsHovered(int line, int column) const;
    void SetHover(const LadderPlace& place);
    void NotePointer(const LadderPlace& place) { m_pointedAt = place.price ? GetSteadyTime() : 0; }
    void NoteOwnMove() { m_lastPress = {}, m_prices.Settle(); } // the user has moved the rows himself
    enum Button { LeftButton, RightButton };
    std::optional<LadderClick> FindClick(const LadderPlace& place, Button button) const; // what one press there means
    bool HasEffect(const LadderPlace& place, LadderClick click) const;
    bool BeginPress(CPoint point, Button button); // false: the press only woke the window
    void EndPress(CPoint point, Button button);
    void StartFlash(const LadderPlace& place, LadderClick click);
    bool IsFlashing(int line, int column) const;

    ILadderGridOwner* m_owner = nullptr;
    std::vector<LadderLine> m_lines;
    int m_shownTop = -1;
    std::vector<CXTButton> m_buttons;
    CFocusEdit m_priceBox;

    LadderPlace m_hover, m_pressed, m_lastPress;
    std::int64_t m_pointedAt = 0; // when the pointer last moved to a price, or pressed one
    SeenValue<std::vector<LinePrice>> m_prices; // of the lines
    std::vector<Flash> m_flashes;
    bool m_isAwakening = false;
    bool m_hasOnlyWoken = false; // the last press: a second one that follows at once is the user's first here

    bool m_ordersByDoubleClick = true, m_cancelsByRightClick = false, m_isKeyboardOn = false;
    bool m_isCentred = false, m_hasWheel = false;
    int m_spreadCount = 1, m_spreadTicks = 1; // one order without a spread
};
