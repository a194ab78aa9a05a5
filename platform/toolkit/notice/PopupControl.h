#pragma once

#include "platform/toolkit/core/XtDefs.h"

#include <optional>

class CXTPPopupControl;

enum XTPPopupState { xtpPopupClosed, xtpPopupExpanding, xtpPopupShown, xtpPopupCollapsing };

constexpr int xtpPopupNoAnimation = 0; // all others fade

// What a notice shows, in the order added: a text, an icon or a filled rectangle at its place.
class CXTPPopupItem : public CObject {
public:
    DECLARE_DYNAMIC(CXTPPopupItem)

    CXTPPopupItem(const CRect& rect, const CString& text, COLORREF color = RGB(0, 0, 0), int id = 0)
        : m_kind(Kind::Text)
        , m_rect(rect)
        , m_id(id)
        , m_text(text)
        , m_color(color)
        , m_isClickable(id != 0)
    {
    }
    CXTPPopupItem(const CRect& rect, HICON icon, CSize size, int id = 0, BOOL isButton = FALSE)
        : m_kind(Kind::Icon)
        , m_rect(rect)
        , m_id(id)
        , m_icon(icon)
        , m_iconSize(size)
        , m_isClickable(id != 0 || isButton)
        , m_isButton(isButton)
    {
    }
    CXTPPopupItem(const CRect& rect, COLORREF fill, COLORREF border)
        : m_kind(Kind::Fill)
        , m_rect(rect)
        , m_color(fill)
        , m_border(border)
    {
    }

    int GetID() const { return m_id; }
    const CRect& GetRect() const { return m_rect; }
    void SetRect(const CRect& rect) { m_rect = rect; }
    const CString& GetText() const { return m_text; }
    void SetText(const CString& text) { m_text = text; }
    void SetTextColor(COLORREF color) { m_color = color; }
    void SetTextAlignment(UINT format) { m_format = format; } // DT_*
    void SetTextFont(const LOGFONT& font);
    void SetBold(BOOL isBold);
    void SetClickable(BOOL on) { m_isClickable = on; }
    // As high as the text needs at its width.
    void CalculateHeight();

private:
    friend class CXTPPopupControl;
    friend class CXTPPopupPaintManager;
    enum class Kind { Text, Icon, Fill };

    CFont* GetFont();
    BOOL IsUsable() const { return m_isClickable && m_kind != Kind::Fill; }

    Kind m_kind;
    CXTPPopupControl* m_control = nullptr;
    CRect m_rect;
    int m_id = 0;
    CString m_text;
    COLORREF m_color = 0;
    COLORREF m_border = 0;
    UINT m_format = DT_WORDBREAK | DT_NOPREFIX;
    HICON m_icon = nullptr;
    CSize m_iconSize;
    std::unique_ptr<CFont> m_font;
    BOOL m_isClickable = FALSE;
    BOOL m_isButton = FALSE;
};

class CXTPPopupPaintManager : public CObject {
public:
    DECLARE_DYNCREATE(CXTPPopupPaintManager)

    virtual CFont* GetTextFont(); // of items without their own
    virtual void DrawBackground(CDC* dc, const CRect& rect);
    virtual void DrawItem(CDC* dc, CXTPPopupItem* item, BOOL isHot, BOOL isPressed);
};

// A notice that fades in above the windows and never takes the focus. It gives way to dialogs and to windows that keep
// clear, and waits where they leave no room, unless it is urgent. The owner hears of clicks and states by
// WM_XTP_NOTICE, and may delete the object when it hears that it has closed. The program may place windows inside.
class CXTPPopupControl : public CWnd {
public:
    DECLARE_DYNCREATE(CXTPPopupControl)

    CXTPPopupControl();
    ~CXTPPopupControl() override;

    CXTPPopupItem* AddItem(CXTPPopupItem* item); // owned
    void RemoveAllItems();
    int GetItemCount() const { return static_cast<int>(m_items.size()); }
    CXTPPopupItem* GetItem(int index) const;
    CXTPPopupItem* FindItem(int id) const;

    void SetShowDelay(UINT milliseconds) { m_showDelay = milliseconds; } // 0: until it is closed
    void SetAnimateDelay(UINT milliseconds) { m_animateDelay = milliseconds; }
    void SetPopupAnimation(int style) { m_animation = style; }
    void SetTransparency(int alpha) { m_alpha = alpha; } // 255: opaque
    void SetPopupSize(CSize size) { m_size = size; }
    // The lower right corner on the screen. Without one, or while that place isn't free, it stands in that of the area,
    // beside the other notices.
    void SetPopupPos(std::optional<CPoint> corner) { m_corner = corner; }
    void SetPopupArea(const CRect& area) { m_area = area; } // empty: the owner's screen
    void SetAllowMove(BOOL on) { m_isMovable = on; }
    void SetUrgent(bool isUrgent) { m_isUrgent = isUrgent; } // without a free place it stands where it hides least
    void SetPaintManager(CXTPPopupPaintManager* manager); // owned
    CXTPPopupPaintManager* GetPaintManager() const { return m_paintManager.get(); }

    BOOL Show(CWnd* owner);
    BOOL DestroyWindow() override;
    void Close(); // with its animation
    int GetPopupState() const { return m_state; }

protected:
    virtual BOOL Create(CWnd* owner, const CRect& place);
    virtual void OnClick(CXTPPopupItem* item) { Notify(1, reinterpret_cast<LPARAM>(item)); }
    virtual void OnShow();
    virtual void OnExpanding();
    virtual void OnCollapsing();
    // 1: an item was clicked, 2: the state changed. The object may be gone afterwards.
    virtual void Notify(int code, LPARAM param);
    void SetPopupState(XTPPopupState state);
    void HideNow();
    bool HasPointer() const;
    bool HasRoom() const; // for its size, beside what keeps clear
    // Takes a free place for its size, or hides until there is one. Also called when other windows have
    // moved, and once a second.
    virtual void GiveWay();

    void OnPaint();
    void OnTimer(UINT_PTR id);
    LRESULT OnOthersMoved(WPARAM, LPARAM);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnCaptureChanged(CWnd* window);
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    DECLARE_MESSAGE_MAP()

private:
    CXTPPopupItem* HitTest(CPoint point) const;
    CRect GetArea() const;
    std::optional<CRect> FindPlace();
    void StartFade(XTPPopupState state);
    void Fade();

    std::vector<std::unique_ptr<CXTPPopupItem>> m_items;
    std::unique_ptr<CXTPPopupPaintManager> m_paintManager;
    HWND m_owner = nullptr;
    XTPPopupState m_state = xtpPopupClosed;
    UINT m_showDelay = 5000;
    UINT m_animateDelay = 500;
    int m_animation = 1;
    int m_alpha = 255;
    DWORD m_fadeStart = 0;
    CSize m_size { 170, 130 };
    std::optional<CPoint> m_corner;
    CRect m_area;
    std::vector<CRect> m_gaveWayTo; // it looks for a better place when these have changed
    BOOL m_isMovable = FALSE;
    bool m_isUrgent = false;
    CXTPPopupItem* m_hot = nullptr;
    CXTPPopupItem* m_pressed = nullptr;
    std::optional<CPoint> m_grip;
    bool m_isDragged = false;
};
