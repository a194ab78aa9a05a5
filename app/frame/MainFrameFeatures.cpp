/*
 * Passes messages and requests from the rest of the program to the objects in m_features. Window
 * messages reach the frame's base class first and the features afterwards, while
 * PreTranslateMessage asks in the opposite order. The remaining methods look a feature up by its
 * class or interface and forward the call; those that look up an interface accept its absence and
 * then do nothing or return nullptr or false.
 */
#include "app/frame/autoplay/AutoPlayFeature.h"
#include "app/frame/MainFrame.h"
#include "app/frame/transfer/TransferFeature.h"
#include "shell/FeatureRoles.h"

// What the frame hands to its features.

BOOL CMainFrame::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // Handling a message can destroy the frame, and m_features with it, so the guard is asked
    // before the features are. They are told even if the base class has handled the message, and
    // either answer makes it handled.
    WindowGuard alive(this);
    bool isHandled = CXTPMDIFrameWnd::OnWndMsg(message, wParam, lParam, result);
    return (alive && m_features.RouteMessage({ message, wParam, lParam }, *result)) || isHandled;
}

BOOL CMainFrame::PreTranslateMessage(MSG* message)
{
    // A feature that claims the message ends the chain: || then skips the base class, and with it
    // the frame's accelerator keys.
    return m_features.Ask(&CFrameFeature::PreTranslateMessage, *message)
        || CXTPMDIFrameWnd::PreTranslateMessage(message);
}

void CMainFrame::StopCountdownTimer()
{
    if (auto* autoPlay = m_features.Find<CAutoPlayFeature>())
        autoPlay->Stop();
}

bool CMainFrame::ImportPackageFile(const CString& path)
{
    return m_features.Find<CTransferFeature>()->ImportPackageFile(path);
}

bool CMainFrame::ImportSymbolListFile(const CString& path)
{
    return m_features.Find<CTransferFeature>()->ImportSymbolListFile(path);
}

CWnd* CMainFrame::GetInspectorBar()
{
    auto* inspector = m_features.Find<IInspectorFeature>();
    return inspector ? inspector->GetInspectorBar() : nullptr;
}

void CMainFrame::HideInspector(int flag)
{
    if (auto* inspector = m_features.Find<IInspectorFeature>())
        inspector->HideInspector(flag);
}

IWVSymbolAlertInspector* CMainFrame::GetAlertInspector()
{
    auto* inspector = m_features.Find<IAlertInspectorFeature>();
    return inspector ? inspector->GetAlertInspector() : nullptr;
}

void CMainFrame::HideAlertInspector()
{
    if (auto* inspector = m_features.Find<IAlertInspectorFeature>())
        inspector->HideAlertInspector();
}

CToolMgr* CMainFrame::GetToolMgr()
{
    auto* tools = m_features.Find<IToolsFeature>();
    return tools ? tools->GetToolMgr() : nullptr;
}

bool CMainFrame::FillTradePaneFromQuote(CStockKey* symbol, int field, bool onlyAsks, int argument, int value)
{
    auto* trade = m_features.Find<ITradeFeature>();
    return trade && trade->FillTradePaneFromQuote(symbol, field, onlyAsks, argument, value);
}

bool CMainFrame::SendPriceToTradePane(CStockKey* symbol, double price, int side, bool onlyAsks)
{
    auto* trade = m_features.Find<ITradeFeature>();
    return trade && trade->SendPriceToTradePane(symbol, price, side, onlyAsks);
}

void CMainFrame::OpenOrderDialog(COrder* order)
{
    if (auto* trade = m_features.Find<ITradeFeature>())
        trade->OpenOrderDialog(order);
}

void CMainFrame::OnTradeViewShown(bool isShown)
{
    if (auto* trade = m_features.Find<ITradeFeature>())
        trade->OnTradeViewShown(isShown);
}
