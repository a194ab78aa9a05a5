/*
 * Hosts the order form in two kinds of child window: a bar with a row of market pages, and an
 * upright holder for a single market. The bar's setters store what is wanted and call Configure,
 * which turns it into the form's options, but to no effect until CreateBar has made the holder and
 * then the form. From then on the bar passes orders, page changes and focus to the form, and a
 * page chosen there is reported to the owner.
 */
#include "libs/orders/forms/TradeBar.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderForm.h"
#include "libs/orders/TradeUtility.h"
#include "platform/toolkit/xml/PropExchange.h"

namespace {

constexpr UINT BarId = 11073;

BOOL CreateHolder(CWnd& holder, DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return holder.CreateEx(
        WS_EX_CONTROLPARENT, AfxRegisterWndClass(0), "", style | WS_CHILD | WS_CLIPCHILDREN, rect, parent, id);
}

void Fill(CWnd& holder, COrderForm* form)
{
    CRect area;
    holder.GetClientRect(&area);
    // A size message can arrive before the form or its window exists, as during CreateEx; then
    // there is nothing to move.
    if (form && form->m_hWnd)
        form->MoveWindow(area);
}

}

IMPLEMENT_DYNCREATE(CTradeBarLayout, CObject)
IMPLEMENT_DYNAMIC(CTradeBar, CWnd)
IMPLEMENT_DYNAMIC(CKBTradeBar, CTradeBar)
IMPLEMENT_DYNAMIC(CKBTradeBarS2, CKBTradeBar)
IMPLEMENT_DYNAMIC(CMiniTradeBase, CWnd)

BEGIN_MESSAGE_MAP(CTradeBar, CWnd)
ON_WM_SIZE()
ON_WM_SETFOCUS()
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CMiniTradeBase, CWnd)
ON_WM_SIZE()
END_MESSAGE_MAP()

std::vector<int> CTradeBarLayout::GetTradeTypes(DWORD support) const
{
    std::vector<int> types { BarStock, BarOddLot, BarEmerging, BarFutures, BarFutures2, BarOption, BarOption2,
        BarOverseas };
    std::erase_if(types, [&](int type) { return !(SupportBitOfBar(type) & support); });
    return types;
}

CTradeBar::CTradeBar() = default;

CTradeBar::~CTradeBar()
{
    // Done here, while the members still exist: the base destructor would destroy the window only
    // after m_form is gone.
    DestroyWindow();
}

void CTradeBar::SetLayoutHandler(CTradeBarLayout* layout, const char* tsid)
{
    m_layout.reset(layout);
    m_tsid = tsid;
    Configure();
}

void CTradeBar::SetSupportTrade(DWORD support)
{
    // A service's type has one bit for all of its securities and one for all of its contracts; it never has theirs.
    constexpr DWORD Detailed = GX_SUPPORT_OPTION | GX_SUPPORT_OPTION2 | GX_SUPPORT_EMERGING | GX_SUPPORT_ODD;
    m_support = support;
    // GX_SUPPORT_STOCK alone thus gains the emerging and odd-lot bits, while GX_SUPPORT_STOCK with
    // GX_SUPPORT_ODD is taken as it stands, without emerging stocks.
    if (!(support & Detailed)) {
        m_support |= support & GX_SUPPORT_STOCK ? GX_SUPPORT_EMERGING | GX_SUPPORT_ODD : 0u;
        m_support |= support & GX_SUPPORT_FUTURES ? GX_SUPPORT_OPTION | GX_SUPPORT_OPTION2 : 0u;
    }
    Configure();
}

void CTradeBar::SetTrade(int barType)
{
    // Kept for a form without a window, which opens on it if it has that page. With a window, the
    // page is reset only if it is not the one shown already.
    m_firstType = barType;
    ChangeTrade(barType, barType != GetTrade());
}

void CTradeBar::EnableQuote(BOOL enable)
{
    m_showsQuote = enable;
    Configure();
}

void CTradeBar::EnableIndicator(BOOL enable)
{
    m_showsLinks = enable;
    Configure();
}

std::vector<int> CTradeBar::GetTradeTypes() const
{
    auto ofService = DealMgr()->GetConfigObject(m_tsid).supportTrade;
    // A service whose mask is 0 narrows nothing; otherwise a page needs its bit in both masks.
    auto support = ofService ? m_support & ofService : m_support;
    return m_layout ? m_layout->GetTradeTypes(support) : CTradeBarLayout().GetTradeTypes(support);
}

void CTradeBar::Configure()
{
    if (!m_form)
        return;
    COrderForm::Options options { IsForKeyboard() ? COrderForm::Shape::KeyboardRow : COrderForm::Shape::Row,
        GetTradeTypes(), m_showsQuote, m_showsLinks, m_isMultiOrder || m_placement == InBucket, m_window };
    // A form with a window takes the new options in place. One without gets its window here, as
    // soon as the holder has one and there is a page to show, so a later setter can succeed where
    // an earlier try found no pages.
    if (m_form->m_hWnd)
        m_form->SetOptions(options);
    else if (m_hWnd && !options.pages.empty())
        m_form->Create(
            *this, m_tsid, std::ranges::count(options.pages, m_firstType) ? m_firstType : options.pages[0], options);
    Fill(*this, m_form.get());
}

BOOL CTradeBar::CreateBar(DWORD style, const RECT& rect, CWnd* parent, UINT id, const TradePlace& place)
{
    if (!parent || !CreateHolder(*this, style, rect, parent, id))
        return FALSE;
    // Made after the holder, so the size message sent during CreateHolder finds no form; Configure
    // fills the area instead.
    m_form = std::make_unique<COrderForm>(place);
    m_form->onPageChosen = [this] {
        if (auto* owner = GetOwner())
            owner->SendMessage(
                WM_TRADE_ACTION, static_cast<WPARAM>(ActionTradeChanged), reinterpret_cast<LPARAM>(m_hWnd));
    };
    Configure();
    return m_form->m_hWnd != nullptr;
}

BOOL CTradeBar::TradeBarCreate(CWnd* parent, const TradePlace& place)
{
    return CreateBar(WS_VISIBLE, CRect(), parent, BarId, place);
}

CSize CTradeBar::GetMinMaxSize(int width)
{
    return COrderForm::GetBarSize(width);
}

BOOL CTradeBar::ChangeTrade(int barType, BOOL resets)
{
    if (!GetActiveTradeDlgInterface())
        return FALSE;
    // The service's support may have changed since the last call, so the pages are worked out anew
    // before one is chosen.
    Configure();
    auto types = GetTradeTypes();
    return m_form->ShowPage(barType == BarDefault && !types.empty() ? types.front() : barType, resets);
}

BOOL CTradeBar::ChangeTrade(int barType, const char* tsid)
{
    // The exchange stores the new id and hands back the old one, so the form is told only of a
    // real change. Without a form window the id is still kept for its creation.
    if (tsid && *tsid && std::exchange(m_tsid, tsid) != tsid && GetActiveTradeDlgDealHelper())
        m_form->EnableDeal(tsid, TRUE);
    return ChangeTrade(barType);
}

BOOL CTradeBar::SetOrder(const COrder& order, BOOL takesFocus, int priceRule)
{
    // The page is turned first, since the form takes only orders that suit it; a refusal at one
    // step skips the rest.
    return GetActiveTradeDlgInterface()
        && ChangeTrade(CTradeUtility::PageOf(order, m_form->GetOrder(), m_form->GetStockPage()))
        && m_form->SetOrder(&order, takesFocus, priceRule);
}

int CTradeBar::GetTrade() const
{
    return m_form && m_form->m_hWnd ? m_form->GetPage() : m_firstType;
}

void CTradeBar::ZoltTabChanged()
{
    if (GetActiveTradeDlgInterface())
        m_form->DropStatus();
}

void CTradeBar::DoPropExchange(CXTPPropExchange* exchange)
{
    int type = GetTrade();
    // The current page is also the default, so a store without the entry leaves it as it is.
    PX_Int(exchange, "Trade", type, type);
    if (exchange->IsLoading())
        SetTrade(type);
}

CTradeBarCtxInterface* CTradeBar::GetActiveTradeDlgInterface()
{
    return m_form && m_form->m_hWnd ? m_form.get() : nullptr;
}

CDealHelper* CTradeBar::GetActiveTradeDlgDealHelper()
{
    return m_form && m_form->m_hWnd ? m_form.get() : nullptr;
}

void CTradeBar::OnSize(UINT, int, int)
{
    Fill(*this, m_form.get());
}

void CTradeBar::OnSetFocus(CWnd*)
{
    if (GetActiveTradeDlgInterface())
        m_form->BeginTyping();
}

void CKBTradeBar::EnableDeal(const char* tsid, BOOL enable, int)
{
    if (auto* helper = GetActiveTradeDlgDealHelper())
        helper->EnableDeal(tsid, enable);
}

BOOL CKBTradeBar::ChangeTrade(GX_DEAL market)
{
    auto types = GetTradeTypes();
    // Takes the first page, in the bar's order, whose kind is the market; FALSE if there is none.
    auto type = std::ranges::find(types, market, DealKindOfBar);
    return type != types.end() && CTradeBar::ChangeTrade(*type);
}

CMiniTradeBase::CMiniTradeBase(int barType, const TradePlace& place)
    : m_type(barType)
    , m_form(std::make_unique<COrderForm>(place))
{
}

CMiniTradeBase::~CMiniTradeBase()
{
    DestroyWindow();
}

BOOL CMiniTradeBase::Create(CWnd* parent)
{
    if (!CreateHolder(*this, WS_VISIBLE, CRect(CPoint(), COrderForm::UprightSize), parent, BarId)
        || !m_form->Create(*this, DealMgr()->GetActServiceTSID(), m_type,
            { .shape = COrderForm::Shape::Upright,
                .pages = { m_type },
                .showsLinks = false,
                .window = FormatText(" tab %d", m_type) }))
        return FALSE;
    // The size message of CreateHolder came before the form had a window, so the form is placed
    // now.
    Fill(*this, m_form.get());
    return TRUE;
}

void CMiniTradeBase::EnableDeal(const char* tsid, BOOL isConnected)
{
    m_form->EnableDeal(tsid, isConnected);
}

CStockAttr* CMiniTradeBase::GetStockAttr() const
{
    return m_form->GetKey();
}

const COrder* CMiniTradeBase::GetOrder() const
{
    return m_form->GetOrder();
}

BOOL CMiniTradeBase::SetOrder(const COrder* order, BOOL takesFocus, int priceRule)
{
    return m_form->SetOrder(order, takesFocus, priceRule);
}

void CMiniTradeBase::Activate(BOOL takesFocus)
{
    m_form->Refresh();
    if (takesFocus)
        m_form->ChoosePage(m_type);
}

void CMiniTradeBase::OnSize(UINT, int, int)
{
    Fill(*this, m_form.get());
}

std::unique_ptr<CMiniTradeBase> CCreateMiniDialog::CreateMiniDlg(CWnd* parent, int barType, const TradePlace& place)
{
    // Refused before any window is made. Should Create fail, the unique_ptr destroys the page and
    // with it a holder already made.
    if (DealKindOfBar(barType) == GX_DEAL_NONE)
        return nullptr;
    auto page = std::make_unique<CMiniTradeBase>(barType, place);
    return page->Create(parent) ? std::move(page) : nullptr;
}
