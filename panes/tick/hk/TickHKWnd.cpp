/*
 * Holds the Hong Kong page's view as a child window that fills the tab, and passes on to it what
 * the tab is told about symbol, fonts, colors, size, printing and tools. The view is made when the
 * tab is first shown, so until then the other methods find m_moduleView null and do nothing.
 */
#include "panes/tick/hk/TickHKWnd.h"

#include "libs/quotes/StockKey.h"
#include "panes/tick/hk/HKModuleViewWnd.h"
#include "shell/Messages.h"

IMPLEMENT_DYNCREATE(CTickHKWnd, CTickChildWnd)

BEGIN_MESSAGE_MAP(CTickHKWnd, CTickChildWnd)
ON_WM_SIZE()
END_MESSAGE_MAP()

namespace {

constexpr UINT ModuleViewId = 9116;

}

CString CTickHKWnd::GetSymbol() const
{
    CString id;
    if (auto* key = GetStockKey())
        key->GetID(id);
    return id;
}

void CTickHKWnd::MakeModuleView()
{
    CRect client;
    GetClientRect(&client);
    auto view = std::make_unique<CHKModuleViewWnd>();
    if (!view->Create(nullptr, "", WS_CHILD | WS_VISIBLE, client, this, ModuleViewId))
        return;
    // From here on the window owns itself. If creation fails, the pointer stays null and the next
    // showing tries again.
    m_moduleView = view.release();
    // Symbol and settings go in before OnInitialView, so that the page starts with those of its
    // host.
    m_moduleView->SetHostSymbol(GetSymbol());
    if (auto* settings = GetModeData())
        m_moduleView->GetPageWnd().TakeHostSettings(*settings);
    m_moduleView->OnInitialView();
}

void CTickHKWnd::OnShowChild(bool isShown)
{
    if (isShown && !m_moduleView)
        return MakeModuleView();
    // The symbol is set before the view is activated, so it becomes active with the current one.
    if (isShown)
        m_moduleView->SetHostSymbol(GetSymbol());
    if (m_moduleView)
        m_moduleView->OnActivateView(isShown);
}

void CTickHKWnd::OnSymbolChange()
{
    // An empty symbol is ignored, and the page keeps the one it has.
    if (auto symbol = GetSymbol(); m_moduleView && !symbol.IsEmpty())
        m_moduleView->SetHostSymbol(symbol);
}

void CTickHKWnd::OnReload()
{
    if (m_moduleView)
        m_moduleView->GetPageWnd().Reload();
}

void CTickHKWnd::OnColorChange()
{
    if (m_moduleView)
        m_moduleView->SendMessage(WM_PANE_COLORSCHANGED);
}

void CTickHKWnd::TakeHostSettings()
{
    if (!m_moduleView || !GetModeData())
        return;
    m_moduleView->GetPageWnd().TakeHostSettings(*GetModeData());
    m_moduleView->GetPageWnd().OnFontsChanged();
}

void CTickHKWnd::Print(CDC* dc, int scale)
{
    if (m_moduleView)
        m_moduleView->GetPageWnd().Paint(dc, scale);
}

void CTickHKWnd::OnSize(UINT, int width, int height)
{
    // A size of zero, as when minimized, leaves the view at its last size.
    if (m_moduleView && width > 0 && height > 0)
        m_moduleView->MoveWindow(0, 0, width, height);
}

CTickChildWnd* CTickHKWnd::GetToolTargetChild()
{
    // The page hands out a plain window; one that isn't a tick child gives null.
    return m_moduleView ? dynamic_cast<CTickChildWnd*>(m_moduleView->GetPageWnd().GetToolTarget()) : nullptr;
}

void CTickHKWnd::OnToolStateChanged(bool isToolTarget)
{
    if (auto* chart = GetToolTargetChild())
        chart->OnToolStateChanged(isToolTarget);
}
