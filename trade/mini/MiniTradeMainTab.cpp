/*
 * Keeps an order form for each market the user may see and decides which one is shown.
 * ApplyTradeState compares the markets with the present pages, has MakePages rebuild them where
 * needed, and turns to the page remembered for the user. The tab items and m_pages must keep the
 * same order, because the selected index is used for both. Create has to come first, since the
 * remembered pages are filed under its place.
 */
#include "trade/mini/MiniTradeMainTab.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderForm.h"
#include "libs/orders/TradeUtility.h"
#include "libs/quotes/StockKey.h"
#include "trade/frame/QuoteToOrder.h"

IMPLEMENT_DYNAMIC(CMiniTradeMainTab, CQotMainTab)

BEGIN_MESSAGE_MAP(CMiniTradeMainTab, CQotMainTab)
ON_WM_DESTROY()
END_MESSAGE_MAP()

namespace {

constexpr UINT TabId = 6945;
constexpr CSize TabPadding { 5, 3 }; // so that the tabs of all markets fit
constexpr UINT FirstCaption = 62640, OddLotCaption = 62648;
constexpr auto LastPage = "page", StockPage = "page for stocks";

UINT GetCaptionOf(int barType)
{
    // Captions follow the bar types in sequence, so type 2 has 62642; the odd lot has an id
    // outside that sequence.
    return barType == BarOddLot ? OddLotCaption : FirstCaption + static_cast<UINT>(barType);
}

}

// Sub-brokerage needs an account of its own. The other tabs also tell the user what he could trade.
std::vector<int> GetMiniTradeTypes(DWORD service, DWORD accounts)
{
    if (!(accounts & GX_SUPPORT_OVERSEAS))
        service &= ~DWORD { GX_SUPPORT_OVERSEAS };
    std::vector<int> types { BarStock, BarFutures, BarOption, BarFutures2, BarOption2, BarEmerging, BarOverseas,
        BarOddLot };
    // Erasing keeps the order of the list, which becomes the order of the tabs.
    std::erase_if(types, [&](int type) { return !(SupportBitOfBar(type) & service); });
    return types;
}

BOOL CMiniTradeMainTab::Create(CWnd& host, const TradePlace& place)
{
    m_place = place;
    SetPadding(TabPadding);
    return Create(WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, CRect(), &host, TabId);
}

// A form may be waiting for its order to return, so it outlives its window.
void CMiniTradeMainTab::OnDestroy()
{
    // Only the items go here; m_pages still owns the forms.
    DeleteAllItems();
    CQotMainTab::OnDestroy();
}

std::vector<int> CMiniTradeMainTab::GetTypes() const
{
    std::vector<int> types;
    for (auto& page : m_pages)
        types.push_back(page->GetTradeType());
    return types;
}

void CMiniTradeMainTab::MakePages(const std::vector<int>& types)
{
    // Forms whose market remains are moved back with what they contain; the others are deleted
    // when this vector ends. The items are removed before that, so none is left for a deleted
    // form.
    auto before = std::exchange(m_pages, {});
    DeleteAllItems();
    for (int type : types) {
        // The null test is needed because each form taken over leaves an empty pointer behind.
        auto known = std::ranges::find_if(before, [=](auto& page) { return page && page->GetTradeType() == type; });
        auto page = known != before.end() ? std::move(*known) : CCreateMiniDialog::CreateMiniDlg(this, type, *m_place);
        // Skipped before either list grows, so item and page indexes stay equal.
        if (!page)
            continue;
        page->SetHost(GetParent());
        page->GetForm().findForm = [this](int type) {
            return SelectPage(type == BarStock ? GetStockPage() : type) ? &GetShownPage()->GetForm() : nullptr;
        };
        InsertView(GetItemCount(), GetString(GetCaptionOf(type)), page.get());
        m_pages.push_back(std::move(page));
    }
}

void CMiniTradeMainTab::ApplyTradeState(const CString& tsid, bool isConnected)
{
    m_service = tsid;
    auto types
        = GetMiniTradeTypes(DealMgr()->GetConfigObject(tsid).supportTrade, DealMgr()->GetAccountSupportTrade(tsid));
    // While disconnected, existing forms stay even if the markets differ. The first set is made in
    // any case.
    bool hasOthers = types != GetTypes() && (isConnected || m_pages.empty());
    if (hasOthers)
        MakePages(types);
    auto user = DealMgr()->GetLogins(m_service).GetPlaces().GetUser();
    // The exchange stands first because || would skip it whenever hasOthers is true, and m_user
    // would keep the former user.
    if (std::exchange(m_user, user) != user || hasOthers)
        ShowLastPage();
    for (auto& page : m_pages)
        page->EnableDeal(tsid, isConnected);
}

void CMiniTradeMainTab::ShowLastPage()
{
    int stocks = GetStockPage(), first = DealKindOfBar(firstPage) == GX_DEAL_STOCK ? stocks : firstPage;
    // A remembered market may have no tab now; ShowPage then fails and the stock page is tried.
    if (!ShowPage(RecallPage(LastPage).value_or(first))) // it comes back with its client
        ShowPage(stocks);
}

CMiniTradeBase* CMiniTradeMainTab::GetShownPage() const
{
    int index = GetCurSel();
    return index >= 0 && index < std::ssize(m_pages) ? m_pages[index].get() : nullptr;
}

CTradeBarCtxInterface* CMiniTradeMainTab::GetShownForm() const
{
    return GetShownPage() ? &GetShownPage()->GetForm() : nullptr;
}

CString CMiniTradeMainTab::GetShownSymbol() const
{
    CString symbol;
    if (auto* key = GetShownPage() ? GetShownPage()->GetStockAttr() : nullptr)
        key->GetID(symbol);
    return symbol;
}

bool CMiniTradeMainTab::SelectPage(int barType)
{
    // ShowPage alone leaves the memory untouched, which ShowLastPage relies on; turning here is
    // remembered for this run.
    bool isShown = ShowPage(barType);
    if (isShown)
        RememberPage(false);
    return isShown;
}

bool CMiniTradeMainTab::ShowPage(int barType)
{
    auto found = std::ranges::find(m_pages, barType, &CMiniTradeBase::GetTradeType);
    if (found == m_pages.end())
        return false;
    SetCurSel(static_cast<int>(found - m_pages.begin()));
    return true;
}

void CMiniTradeMainTab::RememberPage(bool isChosen) const
{
    auto* page = GetShownPage();
    if (!page)
        return;
    auto& places = DealMgr()->GetLogins(m_service).GetPlaces();
    auto type = FormatText("%d", page->GetTradeType());
    places.Set(m_place->name, LastPage, type, isChosen ? m_place->GetLife() : PlaceMemory::ThisRun);
    // Written for stock pages only, so a turn to futures doesn't disturb it and GetStockPage still
    // answers with lots or odd lots as last used.
    if (DealKindOfBar(page->GetTradeType()) == GX_DEAL_STOCK) // 50 shares are none of lots the next morning either
        places.Set(m_place->name, StockPage, type, PlaceMemory::EveryRun);
}

std::optional<int> CMiniTradeMainTab::RecallPage(const char* which) const
{
    auto page = DealMgr()->GetLogins(m_service).GetPlaces().Get(m_place->name, which);
    return page.IsEmpty() ? std::nullopt : std::optional(atoi(page));
}

int CMiniTradeMainTab::GetStockPage() const
{
    return RecallPage(StockPage).value_or(firstPage == BarOddLot ? BarOddLot : BarStock);
}

bool CMiniTradeMainTab::SetOrder(const COrder& given, int priceRule)
{
    // Page and order are taken before the switch, because StayInShares and PageOf judge the new
    // order by the one shown until now.
    auto* last = GetShownPage();
    auto* shown = last ? last->GetOrder() : nullptr;
    auto order = StayInShares(given, priceRule, shown);
    // Also asked before the switch. The new form gets the keyboard only if the page changes and
    // the old form had it, so an order coming from elsewhere doesn't pull the focus here.
    bool hadKeyboard = last && last->IsChild(GetFocus());
    if (!SelectPage(CTradeUtility::PageOf(order, shown, GetStockPage())))
        return false;
    bool isOther = last != GetShownPage();
    return GetShownPage()->SetOrder(&order, isOther && hadKeyboard, priceRule);
}

CSize CMiniTradeMainTab::GetWantedSize() const
{
    return { COrderForm::UprightSize.cx, COrderForm::UprightSize.cy + GetStripThickness() };
}

void CMiniTradeMainTab::OnItemClick(CXTPTabManagerItem* item)
{
    auto* before = GetShownPage();
    CQotMainTab::OnItemClick(item);
    // Follows the base class, which changes the selection, as it stores the page then shown. A
    // click on the same tab doesn't activate the form again.
    RememberPage(true);
    if (GetShownPage() && GetShownPage() != before)
        GetShownPage()->Activate(TRUE);
    if (onPageChosen)
        onPageChosen();
}
