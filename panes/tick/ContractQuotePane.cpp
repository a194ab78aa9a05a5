/*
 * Runs a tick page reduced to its quote child, under the control of the pane that holds it. The
 * constructor fixes the layout and hides tabs, indicators and benchmarks; fonts arrive later by
 * message. Symbol links and context menus that the name menu doesn't take are handed to the
 * parent.
 */
#include "panes/tick/ContractQuotePane.h"

#include "panes/tick/quotes/TickQuoteWnd.h"
#include "shell/Messages.h"

IMPLEMENT_DYNCREATE(CContractQuotePaneWnd, CTickPaneWnd)

BEGIN_MESSAGE_MAP(CContractQuotePaneWnd, CTickPaneWnd)
ON_MESSAGE(WM_PANE_TAKEFONTS, OnTakeFonts)
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

CContractQuotePaneWnd::CContractQuotePaneWnd()
{
    const std::vector<UINT> onlyQuote { ChildQuote };
    m_settings.Normalize();
    m_settings.SetListID(CListID(ListExplicit, ""));
    m_settings.SetLayout(LayoutSingle);
    m_settings.SetSubchart(ChildQuote);
    m_settings.SetRotatePaneIDs(onlyQuote);
    m_settings.SetSelectRotatePaneIDs(onlyQuote);
    m_settings.SetShowTab(0);
    m_settings.SetShowInd(0);
    m_settings.SetShowBenchmark(false);
}

LRESULT CContractQuotePaneWnd::OnTakeFonts(WPARAM settings, LPARAM)
{
    // The message carries a pointer that is read during the call, so the settings must live until
    // it returns. Only size and faces are copied; the layout stays.
    auto& fonts = *reinterpret_cast<const CModeData*>(settings);
    m_settings.SetFontSize(fonts.GetFontSize());
    m_settings.SetTextFontFace(fonts.GetTextFontFace());
    m_settings.SetDigitFontFace(fonts.GetDigitFontFace());
    Refresh();
    return 0;
}

CRuntimeClass* CContractQuotePaneWnd::GetChildClass(int type) const
{
    return type == ChildQuote ? RUNTIME_CLASS(CTickQuoteWnd) : nullptr;
}

// For the other panes it is the chain that speaks.
void CContractQuotePaneWnd::LinkSymbolToPage(const CString& symbol, bool opens, bool follows)
{
    // Under a parent of another type the link is dropped.
    if (auto* pane = dynamic_cast<CPaneWnd*>(GetParent()))
        pane->BroadcastSymbol(CString(symbol), opens, follows);
}

// The chain's menu may end this pane, so it opens once this is over.
void CContractQuotePaneWnd::OnContextMenu(CWnd*, CPoint point)
{
    if (!TrackNameMenu(point))
        GetParent()->PostMessage(WM_CONTEXTMENU, reinterpret_cast<WPARAM>(GetSafeHwnd()), MAKELPARAM(point.x, point.y));
}
