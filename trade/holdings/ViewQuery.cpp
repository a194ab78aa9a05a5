/*
 * Hosts one child view, chosen by the view data: a report with a layout of its own, or a statement
 * from the broker's configuration. New view data, stored trade types and a login without content
 * all lead to CreateContent, which replaces m_content. Sizes, colors and the choice of an account
 * are handed on to it. It is null when nothing fits or the view can't be created, so each of these
 * steps checks it first.
 */
#include "trade/holdings/ViewQuery.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/toolkit/xml/PropExchange.h"
#include "shell/Messages.h"
#include "trade/holdings/ModeViewStockHolding.h"
#include "trade/holdings/StatementView.h"
#include "trade/reports/QuickReportPane.h"
#include "util/TextLists.h"

IMPLEMENT_DYNCREATE(CViewQuery, CViewBase)

BEGIN_MESSAGE_MAP(CViewQuery, CViewBase)
ON_WM_SIZE()
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

namespace {

constexpr UINT EmptyTemplate = 11053;

// The commands that have views of their own.
constexpr std::pair<int, ReportLayout> Layouts[]
    = { { 203, LayoutStockOrders }, { 204, LayoutStockFills }, { 206, LayoutStockHoldings },
          { 403, LayoutFutOptOrders }, { 404, LayoutFutOptFills }, { 407, LayoutPositions }, { 408, LayoutEquity },
          { 505, LayoutOverseasFills }, { 507, LayoutOverseasHoldings }, { 524, LayoutOverseasOrders } };

std::unique_ptr<CWnd> MakeContent(int data, IReportView::Setup& setup)
{
    // The list above goes before the configuration: 206 finds its layout there, while 224 isn't in
    // it and is looked for among the statements. The layout is written into the caller's setup,
    // which CreateView receives afterwards.
    if (auto found = std::ranges::find(Layouts, data, &std::pair<int, ReportLayout>::first);
        found != std::end(Layouts)) {
        setup.layout = found->second;
        if (setup.layout == LayoutOverseasHoldings)
            return std::make_unique<CModeViewHKStockHolding>();
        auto view = MakeReportView(setup.layout);
        if (auto* holdings = dynamic_cast<CModeViewStockHolding*>(view.get()))
            holdings->OfferAllColumns();
        return view;
    }
    auto statement = Statement::Find(DealMgr()->GetConfigObject().GetText("Statements"), data);
    return statement ? std::make_unique<CStatementView>(*statement) : nullptr;
}

}

CViewQuery::CViewQuery()
    : CViewBase(EmptyTemplate)
{
}

void CViewQuery::SetViewData(int data)
{
    if (data == GetViewData())
        return;
    CViewBase::SetViewData(data);
    CreateContent();
}

void CViewQuery::DoPropExchange(CXTPPropExchange* exchange)
{
    CString types;
    // Nothing is written when the page is stored. When it is loaded, the content is made again,
    // since the trade types reach a view only through its setup.
    if (exchange->IsStoring() || !PX_String(exchange, "TradeTypes", types))
        return;
    CUIntArray numbers;
    SplitToIntArray(types, numbers);
    m_tradeTypes.assign(numbers.begin(), numbers.end());
    CreateContent();
}

void CViewQuery::CreateContent()
{
    IReportView::Setup setup { .place = GetPlace(), .tradeTypes = m_tradeTypes };
    // Without a window of its own the page has no parent to offer, so any content is dropped.
    m_content = m_hWnd ? MakeContent(GetViewData(), setup) : nullptr;
    if (!m_content || !dynamic_cast<IReportView&>(*m_content).CreateView(this, setup))
        return m_content.reset();
    ModifyStyle(0, WS_CLIPCHILDREN);
    FitContent();
    m_content->ShowWindow(SW_SHOWNA);
}

void CViewQuery::EnableDeal(const char*, BOOL)
{
    // A page without content tries again at a login, as the broker's configuration may describe
    // its table by then.
    if (auto* view = dynamic_cast<IReportView*>(m_content.get()))
        view->RefreshAfterTradeLogin();
    else
        CreateContent();
}

void CViewQuery::SetQueryData(COrder* order)
{
    // The kind goes with the number, because accounts of two markets can have the same number.
    if (order)
        SelectAccount(order->account, AccountKindOf(order->market));
}

bool CViewQuery::SelectAccount(const CString& id, int kind)
{
    if (auto* lists = dynamic_cast<CReportPanel*>(m_content.get()))
        return lists->SelectAccount(id, kind);
    auto* view = dynamic_cast<CAccountView*>(m_content.get());
    return view && view->SelectAccount(id, kind);
}

void CViewQuery::FitContent()
{
    CRect client;
    GetClientRect(client);
    // An empty client area, as of a minimized window, leaves the content at its last size.
    if (m_content && m_content->m_hWnd && !client.IsRectEmpty())
        m_content->MoveWindow(client);
}

void CViewQuery::OnSize(UINT type, int width, int height)
{
    CViewBase::OnSize(type, width, height);
    FitContent();
}

LRESULT CViewQuery::OnColorsChanged(WPARAM wParam, LPARAM lParam)
{
    return m_content ? m_content->SendMessage(WM_PANE_COLORSCHANGED, wParam, lParam) : 0;
}
