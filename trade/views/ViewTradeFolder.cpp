/*
 * Wraps the window with the order buckets in a trade page. The window is created with the page,
 * gets its set of views at the first update from the group that the page stands in, and receives
 * the trade actions in place of the base class.
 */
#include "trade/views/ViewTradeFolder.h"

#include "shell/IMainFrame.h"

IMPLEMENT_DYNCREATE(CViewTradeFolder, CViewStrategyTitleBase)

BEGIN_MESSAGE_MAP(CViewTradeFolder, CViewStrategyTitleBase)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SHOWWINDOW()
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
END_MESSAGE_MAP()

namespace {

constexpr UINT FolderTemplateId = 11085, FolderBucketsId = 6934;

}

CViewTradeFolder::CViewTradeFolder()
    : CViewStrategyTitleBase(FolderTemplateId)
{
}

int CViewTradeFolder::OnCreate(CREATESTRUCT* create)
{
    if (CViewStrategyTitleBase::OnCreate(create) == -1 || !m_buckets.Create(*this, FolderBucketsId))
        return -1;
    auto* frame = GetQotViewFace() ? GetQotViewFace()->GetMainFrame(this) : nullptr;
    // The frame number keeps the buckets of several main frames apart; without a frame it is 0.
    m_buckets.SetInstance(CString(FormatText("%d", frame ? frame->FrameNumber() : 0)));
    m_buckets.SetHostedInFolder(GetQotViewFace());
    return 0;
}

void CViewTradeFolder::OnDestroy()
{
    m_buckets.DestroyWindow();
    CViewStrategyTitleBase::OnDestroy();
}

void CViewTradeFolder::OnInitialUpdate()
{
    CViewStrategyTitleBase::OnInitialUpdate();
    // A set that was chosen before is kept, and only its page is activated again.
    if (m_buckets.GetTradeViewSet() != CQotBucketWnd::NoSet)
        return m_buckets.GetTabs().ActivateShownPage();
    int set = CQotBucketWnd::GetSetOfGroup(GetQotViewFace() ? GetQotViewFace()->GetGroupIndex() : GroupNone);
    if (set != CQotBucketWnd::NoSet)
        m_buckets.SelectTradeViewSet(set);
}

// While the orders are shown, the bar above collects for them.
void CViewTradeFolder::OnShowWindow(BOOL isShown, UINT status)
{
    // Windows passes a status of 0 when ShowWindow was called for this page itself. Other values
    // come from a change to the parent, such as minimising, and leave the inner page alone.
    if (auto* page = m_buckets.GetTabs().GetShownPage(); page && status == 0)
        page->ShowWindow(isShown ? SW_SHOWNA : SW_HIDE);
}

LRESULT CViewTradeFolder::OnTradeAction(WPARAM action, LPARAM payload)
{
    return m_buckets.SendMessage(WM_TRADE_ACTION, action, payload);
}
