/*
 * Offers a status bar made of panes with text, icon, tooltip or an embedded window, and a base for
 * such windows that blends into the bar. The bar owns its panes, and each pane points back to it
 * so that a changed property can trigger layout or repainting. Pointers to panes stay good when
 * others are added, but end when SetIndicators rebuilds the list or the bar is destroyed. As a
 * site layout the bar also takes its strip from the space its command bars hand out. Derived bars
 * can replace the drawing and react to clicks.
 */
#pragma once

#include "platform/toolkit/core/ImageManager.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "platform/toolkit/core/XtDefs.h"

#include <memory>
#include <vector>

class CXTPStatusBar;

// Each style is a single bit, so they can be combined and SetStyle can tell which ones changed.
constexpr UINT SBPS_NOBORDERS = 0x100;
constexpr UINT SBPS_DISABLED = 0x04000000;
constexpr UINT SBPS_STRETCH = 0x08000000;

class CXTPStatusBarPane : public CObject {
public:
    DECLARE_DYNAMIC(CXTPStatusBarPane)

    explicit CXTPStatusBarPane(CXTPStatusBar* bar)
        : m_bar(bar)
    {
    }

    UINT GetID() const { return m_id; }
    // Changes only the number used for lookup, commands and tooltips; the text loaded for the old
    // id stays.
    void SetID(UINT id) { m_id = id; }
    const CString& GetText() const { return m_text; }
    void SetText(const char* text);
    int GetWidth() const { return m_width; } // of the content
    void SetWidth(int width);
    UINT GetStyle() const { return m_style; } // SBPS_*
    void SetStyle(UINT style);
    BOOL IsEnabled() const { return !(m_style & SBPS_DISABLED); }
    // Goes through SetStyle, so the other bits survive and the pane is repainted only if its state
    // really changes.
    void SetEnabled(BOOL enabled) { SetStyle(enabled ? m_style & ~SBPS_DISABLED : m_style | SBPS_DISABLED); }
    BOOL IsVisible() const { return m_isVisible; }
    void SetVisible(BOOL visible);
    void BestFit(); // as wide as text and icon
    void SetTextColor(COLORREF color); // CLR_NONE: the theme's
    void SetBackColor(COLORREF color);
    COLORREF GetTextColor() const { return m_textColor; }
    void SetMargins(const CRect& margins);
    const CRect& GetMargins() const { return m_margins; }
    void SetFont(const LOGFONT* font); // null: the bar's
    CFont* GetFont() const;
    void SetIconIndex(UINT iconId); // of the image manager; 0: none
    UINT GetIconIndex() const { return m_iconId; }
    // Read afresh at each tooltip hit test, so no repaint is needed; an empty text means no tip.
    void SetTooltip(const char* tip) { m_tooltip = tip; }
    const CString& GetTooltip() const { return m_tooltip; }
    HWND GetWindow() const { return m_window; }
    const CRect& GetRect() const { return m_rect; }

private:
    friend class CXTPStatusBar;
    CXTPStatusBar* m_bar;
    UINT m_id = 0;
    CString m_text;
    CString m_tooltip;
    int m_width = 0;
    UINT m_style = 0;
    BOOL m_isVisible = TRUE;
    COLORREF m_textColor = CLR_NONE;
    COLORREF m_backColor = CLR_NONE;
    CRect m_margins { 4, 1, 4, 1 };
    std::unique_ptr<CFont> m_font;
    UINT m_iconId = 0;
    // DT_VCENTER works only together with DT_SINGLELINE. An ampersand is shown as it is, and text
    // too long for the pane ends in an ellipsis.
    UINT m_format = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;
    // Null for a pane that draws its own text and icon. The window is not destroyed along with the
    // pane.
    HWND m_window = nullptr;
    // In client coordinates of the bar and with the margins included; empty while the pane is
    // hidden or not yet laid out.
    CRect m_rect;
};

class CXTPStatusBar : public CWnd, public CXTPSiteLayout {
public:
    DECLARE_DYNCREATE(CXTPStatusBar)

    CXTPStatusBar();
    ~CXTPStatusBar() override;

    using CWnd::Create;
    // The default id is the one by which an MFC frame finds its status bar.
    BOOL Create(CWnd* parent, DWORD style = WS_CHILD | WS_VISIBLE, UINT id = AFX_IDW_STATUS_BAR);
    // The string of each id is its first text; 0 is the message pane, which stretches.
    BOOL SetIndicators(const UINT* ids, int count);

    CXTPStatusBarPane* AddIndicator(UINT id, int index = -1);
    int GetPaneCount() const { return static_cast<int>(m_panes.size()); }
    CXTPStatusBarPane* GetPane(int index) const
    {
        // Null for an index out of range, so results of a failed search can be passed in
        // unchecked.
        return index >= 0 && index < GetPaneCount() ? m_panes[index].get() : nullptr;
    }
    CXTPStatusBarPane* FindPane(UINT id) const { return GetPane(CommandToIndex(id)); }
    int CommandToIndex(UINT id) const;
    CXTPStatusBarPane* HitTest(CPoint point) const;
    BOOL SetPaneText(int index, const char* text);
    void GetItemRect(int index, RECT* rect) const;
    // The window fills the pane; it stays its owner's.
    BOOL AddControl(CWnd* window, UINT id);

    // Takes theme, icons and tips from there.
    void SetCommandBars(CXTPCommandBars* bars);
    CXTPCommandBars* GetCommandBars() const { return m_bars; }
    CXTPImageManager* GetImageManager() const;
    int GetHeight() const; // as high as font and icons need

    CXTPPaintManager* GetPaintManager() const;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
    void OnSiteLayout(CRect& rest) override; // along the lower edge

protected:
    // Gets the full pane including its margins. An override can still use the two helpers below
    // for background and text, but must take off the margins itself.
    virtual void DrawPane(CDC* dc, CXTPStatusBarPane* pane, CRect rect);
    void DrawPaneBackground(CDC* dc, CXTPStatusBarPane* pane, CRect rect);
    void DrawPaneText(CDC* dc, CXTPStatusBarPane* pane, CRect rect);
    virtual void FillBackground(CDC* dc, CRect rect);
    virtual void OnPaneClick(CXTPStatusBarPane*) { } // its command follows
    // Windows sends another button-up after a double click, so the click path runs for it as well.
    virtual void OnPaneDblClk(CXTPStatusBarPane*) { }

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnPaint();
    // Draw fills the whole client area first, so erasing beforehand would only cause flicker.
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSize(UINT type, int width, int height);
    void OnDestroy();
    void OnLButtonUp(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    LRESULT OnSetText(WPARAM, LPARAM lParam); // the message pane's
    LRESULT OnGetText(WPARAM wParam, LPARAM lParam);
    LRESULT OnGetTextLength(WPARAM, LPARAM);
    LRESULT OnIdleUpdate(WPARAM, LPARAM);
    LRESULT OnPrintClient(WPARAM wParam, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    // Panes call the private LayOut and RedrawPane from their setters.
    friend class CXTPStatusBarPane;
    void LayOut();
    void RedrawPane(const CXTPStatusBarPane* pane);
    CXTPStatusBarPane* GetMessagePane() const;
    void Draw(CDC* dc, const CRect& clip);

    std::vector<std::unique_ptr<CXTPStatusBarPane>> m_panes;
    // Not owned. While it is null, icons come from the shared image manager and the bar has to be
    // placed by its parent.
    CXTPCommandBars* m_bars = nullptr;
};

// A window that lives in a pane and paints itself in the bar's colors.
class CXTPStatusBarPaneWnd : public CWnd {
public:
    DECLARE_DYNCREATE(CXTPStatusBarPaneWnd)

    CXTPStatusBar* GetStatusBar() const;

protected:
    // Can also be called from a derived window's own painting, to restore what lies behind its
    // content.
    void FillBackground(CDC* dc);
    BOOL OnEraseBkgnd(CDC* dc);
    DECLARE_MESSAGE_MAP()
};
