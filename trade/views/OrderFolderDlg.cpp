#include "trade/views/OrderFolderDlg.h"

#include "libs/login/QOSProxy.h"
#include "services/StockMgr.h"
#include "trade/views/TradeLayoutOwner.h"

IMPLEMENT_DYNAMIC(COrderFolderDlg, CPinnedDlg)

BEGIN_MESSAGE_MAP(COrderFolderDlg, CPinnedDlg)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

namespace {

constexpr UINT TemplateId = 25173, BucketsId = 9911;
constexpr CSize ScreenPercent { 92, 60 };

}

COrderFolderDlg::COrderFolderDlg()
    : CPinnedDlg(TemplateId, true)
{
}

BOOL COrderFolderDlg::OnInitDialog()
{
    CPinnedDlg::OnInitDialog();
    m_buckets.SetInstance("X");
    if (m_buckets.Create(*this, BucketsId))
        m_buckets.SelectTradeViewSet(CQotBucketWnd::StockSet);
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    return FALSE;
}

void COrderFolderDlg::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    CPinnedDlg::OnDestroy();
}

void COrderFolderDlg::OnSize(UINT type, int width, int height)
{
    CPinnedDlg::OnSize(type, width, height);
    if (m_buckets.m_hWnd && type != SIZE_MINIMIZED)
        m_buckets.MoveWindow(GetContentRect());
}

bool COrderFolderDlg::Show(CWnd* owner)
{
    if (!ProvideIn(owner, ScreenPercent))
        return false;
    if (!IsWindowVisible())
        AccountChoice(GetChosenService(this), m_buckets.GetFormPlace(), {}).Open();
    Reveal();
    return true;
}

void COrderFolderDlg::Toggle(CWnd* owner)
{
    if (IsOpenIn(owner))
        Hide();
    else
        Show(owner);
}

void COrderFolderDlg::Hide()
{
    if (m_hWnd)
        ShowWindow(SW_HIDE);
}

LRESULT COrderFolderDlg::OnTradeAction(WPARAM action, LPARAM payload)
{
    return m_buckets.SendMessage(WM_TRADE_ACTION, action, payload);
}

// A logout hides it.
LRESULT COrderFolderDlg::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (kind == QOS_TradeService && payload && !reinterpret_cast<const QosTSState*>(payload)->on)
        Hide();
    return 0;
}
