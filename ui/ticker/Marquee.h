#pragma once

#include "platform/afx.h"
#include "ui/ticker/MarqueeData.h"
#include "ui/ticker/MarqueeItem.h"
#include "ui/ticker/MarqueeLine.h"
#include "util/FontSize.h"

#include <deque>

// A line of short items that runs from right to left without an end. The pointer halts it on an item, and drags it.
// Kinds derive from it: they supply the items and answer clicks on them. It moves by a timer that rests while nobody
// sees the line.
class CMarquee : public CWnd {
public:
    DECLARE_DYNAMIC(CMarquee)

    BOOL Create(CWnd* parent, UINT id); // visible, without a size yet

    void SetScrollState(bool isOn); // a line that is switched off stands still
    bool SetHold(bool isHeld) { return std::exchange(m_isHeld, isHeld); } // the old value
    void Suspend(bool isSuspended); // while the pane shows something else
    int SetSpeed(int level) { return m_data.SetSpeed(level); } // as CMarqueeData
    void SetStoredSpeed(int speed); // as CMarqueeData::LevelOfStored; other values change nothing
    const CMarqueeData& GetData() const { return m_data; }

    void ResetItems(); // an empty line, which fills again from the right
    void RemeasureAll();
    void RemeasureAndRedraw(); // after a change of fonts or colors

    // The whole visible line, also into another context.
    void PaintTo(CDC& dc);

protected:
    struct Hit {
        int item = -1;
        int part = 0;
        explicit operator bool() const { return part != 0; }
        bool operator==(const Hit&) const = default;
    };

    // The next item when the end of the line comes into view; null: there is none now.
    virtual std::unique_ptr<CMarqueeItem> TakeNextItem() = 0;
    virtual MarqueeFonts GetFonts() const = 0;
    MarqueeFonts FitFonts(CFontSize wanted) const; // no taller than the line
    // The pane's own menu.
    virtual void OnBackgroundMenu(CPoint screen) = 0;
    // What a press does at once, in place of halting the line until the release. False: nothing.
    virtual bool OnItemPressed(const CMarqueeItem& item, int part, bool isDoubleClick) { return false; }
    virtual void OnItemReleased(const CMarqueeItem& item, int part) { }
    // True when the item has a menu of its own, or none.
    virtual bool OnItemMenu(const CMarqueeItem& item, int part, CPoint screen) { return false; }

    Hit HitTest(CPoint point) const;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

private:
    bool CanRun() const;
    void UpdateTimer();
    void Step();
    bool AppendItem();
    void Refresh();
    void UpdateWidths();
    void MoveContent(int distance);
    CRect GetBand() const; // where the items stand; a ticker may be as tall as a pane
    void SetHot(Hit hit);
    void TrackPointer(std::optional<CPoint> point);
    void Press(CPoint point, bool isDoubleClick);
    void EndPress();

    void OnDestroy();
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSize(UINT type, int width, int height);
    void OnTimer(UINT_PTR id);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point) { Press(point, false); }
    void OnLButtonDblClk(UINT flags, CPoint point) { Press(point, true); }
    void OnLButtonUp(UINT flags, CPoint point);
    void OnRButtonDown(UINT flags, CPoint point) { EndPress(); }
    void OnCancelMode() { EndPress(); }
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnContextMenu(CWnd* window, CPoint screen);
    BOOL OnToolTipText(UINT id, NMHDR* header, LRESULT* result);
    DECLARE_MESSAGE_MAP()

    CMarqueeData m_data;
    std::deque<std::unique_ptr<CMarqueeItem>> m_items;
    MarqueeLine m_line;
    bool m_isOn = false;
    bool m_isSuspended = false;
    bool m_isHeld = false;
    bool m_isTicking = false;

    std::optional<CPoint> m_pointer; // while it is over the line
    Hit m_hot;
    Hit m_pressed;
    std::optional<int> m_dragX;
    CString m_tipText;
};
