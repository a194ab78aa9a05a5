#pragma once

#include "platform/afx.h"
#include "platform/dlg/dialog.h"

#include <vector>

// Shares of the window's growth, 0 to 1.
struct CXTResizePoint {
    constexpr CXTResizePoint(double horizontal, double vertical)
        : x(horizontal)
        , y(vertical)
    {
    }
    double x;
    double y;
};

// Moves and stretches the children of a window that changes its size. Second base of dialogs and forms.
class CXTResize {
public:
    // `window` is the one whose children are moved.
    explicit CXTResize(CWnd* window)
        : m_window(window)
    {
    }
    virtual ~CXTResize() = default;

    // How far the corners of a control follow the growth: (0,0)-(1,0) stretches across, (1,1)-(1,1) sticks to the lower
    // right. By id the rule also holds for a window that takes the control's place. Before or after Init.
    void SetResize(int id, CXTResizePoint topLeft, CXTResizePoint bottomRight);
    void SetResize(CWnd* control, CXTResizePoint topLeft, CXTResizePoint bottomRight);
    void SetResize(int id, double left, double top, double right, double bottom)
    {
        SetResize(id, { left, top }, { right, bottom });
    }
    void SetResize(CWnd* control, double left, double top, double right, double bottom)
    {
        SetResize(control, { left, top }, { right, bottom });
    }
    void RemoveAllControls() { m_items.clear(); }
    void RemoveControl(int id);

    // Takes the present places as those of the present size. Calling it again does no harm.
    virtual void Init();
    // Places the controls for the present size.
    void Resize();

    // Of the window with its frame; by default the size it had in Init.
    void SetMinSize(CSize size) { m_minimumSize = size; }
    CSize GetMinSize() const { return m_minimumSize; }

protected:
    bool IsInitialized() const { return m_isInitialized; }
    void LimitSize(MINMAXINFO& info) const;

private:
    struct Item {
        int id = 0;
        HWND window = nullptr; // null: found by id
        CXTResizePoint topLeft;
        CXTResizePoint bottomRight;
        CRect place;
        CSize windowSize; // of the client area to which the place belongs
        bool hasPlace = false; // false until the control exists
    };
    CWnd* FindControl(const Item& item) const;
    void Add(Item item);
    void TakePlace(Item& item);

    CWnd* m_window;
    std::vector<Item> m_items;
    CSize m_size; // of the client area at the last layout
    CSize m_minimumSize;
    CSize m_maximumSize;
    bool m_isInitialized = false;
};

// A dialog whose controls follow its size. On top level its template is the smallest size and a grip shows; as a child
// it may get smaller.
class CXTResizeDialog : public CDialog, public CXTResize {
public:
    DECLARE_DYNCREATE(CXTResizeDialog)

    CXTResizeDialog()
        : CXTResize(this)
    {
    }
    explicit CXTResizeDialog(UINT templateId, CWnd* parent = nullptr)
        : CDialog(templateId, parent)
        , CXTResize(this)
    {
    }

    BOOL OnInitDialog() override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnSize(UINT type, int width, int height);
    void OnGetMinMaxInfo(MINMAXINFO* info);
    UINT OnNcHitTest(CPoint screen);
    DECLARE_MESSAGE_MAP()

private:
    bool HasGrip() const;
    CRect GetGripRect() const;
};
