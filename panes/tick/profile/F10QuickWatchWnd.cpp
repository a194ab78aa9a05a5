/*
 * Hosts the company profile view inside a tab of a tick page and keeps it in step with the page.
 * The tab creates the view in OnCreate and sizes it with itself; showing the tab activates the
 * view, then applies the page's font and symbol. Colour changes and reloads are posted to the view
 * as messages, while the view passes tab keys and activation back through the tab it holds by
 * reference.
 */
#include "libs/quotes/StockKey.h"
#include "panes/tick/profile/TickHtmlSink.h"
#include "panes/tick/TickModeData.h"
#include "shell/Messages.h"
#include "web/profile/F10ProfileView.h"

// The profile inside a tick page, whose keys for changing tabs go on working.
class CTickF10ProfileView : public CF10ProfileView {
public:
    explicit CTickF10ProfileView(CTickChildWnd& child)
        : m_child(child)
    {
        m_control.SetNoticeParent(TRUE);
    }

    BOOL PreTranslateMessage(MSG* message) override { return PassTabKey(m_child, *message); }

protected:
    // The tab owns the view by value, so a base version that deletes the window object must not
    // run.
    void PostNcDestroy() override { } // a member

private:
    LRESULT OnActivated(WPARAM, LPARAM) { return ActivatePaneOf(m_child); }

    CTickChildWnd& m_child;

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CTickF10ProfileView, CF10ProfileView)
ON_MESSAGE(WM_HTML_ACTIVATED, OnActivated)
END_MESSAGE_MAP()

// The tab that shows the company profile of the page's symbol.
class CF10QuickWatchWnd : public CTickChildWnd {
public:
    DECLARE_DYNCREATE(CF10QuickWatchWnd)

    void OnShowChild(bool isShown) override
    {
        CTickChildWnd::OnShowChild(isShown);
        if (!m_view.GetSafeHwnd())
            return;
        m_view.OnActivateView(isShown);
        if (!isShown)
            return;
        OnFontChange();
        OnSymbolChange();
    }

    void OnSymbolChange() override
    {
        // Without a key the symbol stays empty. Comparing with the symbol on display keeps a
        // repeated showing of the tab from setting the same one again.
        CString symbol, shown;
        if (auto* key = GetStockKey())
            key->GetID(symbol);
        m_view.GetActiveSymbol(shown);
        if (m_view.GetSafeHwnd() && symbol != shown)
            m_view.SetSymbol(symbol);
    }

    void OnFontChange() override
    {
        if (m_view.GetSafeHwnd() && GetModeData())
            m_view.ApplyParentFont(GetModeData()->m_font);
    }

    void OnRwDataNotify(const DataNotify&, bool) override { } // the view hears them itself
    void OnColorChange() override { m_view.PostMessage(WM_PANE_COLORSCHANGED); }
    void OnReload() override { m_view.PostMessage(WM_PANE_RELOAD); }
    void Print(CDC* dc, int scale) override { m_view.PrintTo(dc, scale); }

private:
    int OnCreate(const CREATESTRUCT* create)
    {
        constexpr UINT ViewId = 7542;
        if (CTickChildWnd::OnCreate(create) == -1)
            return -1;
        // Returning -1 makes MFC give up creating the tab, so a tab created successfully has its
        // view window.
        return m_view.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, {}, this, ViewId) ? 0 : -1;
    }

    void OnSize(UINT type, int width, int height)
    {
        if (type != SIZE_MINIMIZED && width && height && m_view.GetSafeHwnd())
            m_view.MoveWindow(0, 0, width, height);
    }

    CTickF10ProfileView m_view { *this };

    DECLARE_MESSAGE_MAP()
};

IMPLEMENT_DYNCREATE(CF10QuickWatchWnd, CTickChildWnd)

BEGIN_MESSAGE_MAP(CF10QuickWatchWnd, CTickChildWnd)
ON_WM_CREATE()
ON_WM_SIZE()
END_MESSAGE_MAP()
