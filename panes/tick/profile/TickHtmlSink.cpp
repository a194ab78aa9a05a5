/*
 * Lends one web view among the web tabs of a tick page. A tab borrows it with Lend, asks for a
 * page by number with ShowPage and returns it with GiveBack, which parks it hidden under the page
 * window, where the next Lend finds it by its control id. The view learns its tab from its parent
 * window, so changing the parent changes whose symbol, font and settings it uses. Free functions
 * build the page address and pass keys and activation to the page's host.
 */
#include "panes/tick/profile/TickHtmlSink.h"

#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradedSymbol.h"
#include "libs/text/Texts.h"
#include "pages/pane/PaneWnd.h"
#include "pages/XmlConfig.h"
#include "panes/tick/TickChildren.h"
#include "panes/tick/TickModeData.h"
#include "services/StockMgr.h"
#include "util/TextLists.h"
#include "web/WebAddress.h"

IMPLEMENT_DYNCREATE(CTickHtmlSink, CHtmlViewWnd)

BEGIN_MESSAGE_MAP(CTickHtmlSink, CHtmlViewWnd)
ON_MESSAGE(WM_HTML_ACTIVATED, OnActivated)
END_MESSAGE_MAP()

namespace {

constexpr UINT SinkId = 7544;
constexpr int PageAddressItem = 7;
constexpr const char* UntypedSymbol = "TPFI.TW";
constexpr const char* StoredValue = "TickSubMode";

constexpr std::pair<int, int> Pages[] = {
    { ChildInstitutions, 3 },
    { ChildMargin, 4 },
    { ChildRevenue, 41 },
    { ChildMajorTraders, 5 },
    { ChildFinancials, 7 },
    { ChildCalendar, 8 },
    { ChildDirectors, 10 },
    { ChildBasicInfo, 11 },
    { ChildDividends, 12 },
    { ChildCapital, 13 },
    { ChildPerformance, 14 },
    { ChildHoldings, 39 },
    { ChildValuation, 19 },
    { ChildForecast, 20 },
    { ChildRatings, 18 },
    { ChildOwnership, 21 },
    { ChildDistributions, 40 },
    { ChildControlDetail, 45 },
    { ChildMajorDetail, 46 },
    { ChildNetValue, 55 },
};

}

int GetWebPageOfChild(int childType)
{
    auto found = std::ranges::find(Pages, childType, [](auto& entry) { return entry.first; });
    return found == std::end(Pages) ? 0 : found->second;
}

CString MakeTickPageAddress(int page, const CStockKey& key, const CTickModeData& settings, int childType)
{
    auto symbol = GetTradedSymbol(key);
    bool isTyped = symbol != UntypedSymbol;
    // The one untyped symbol is sent with -1 for both types, whatever its key holds.
    int type = isTyped ? key.GetSymbolType() : -1, subType = isTyped ? key.GetSubType() : -1;
    auto number = [](int value) { return CString(std::to_string(value)); };
    auto address = FillAddressTemplate(GetConfigUrl(PageAddressItem), { number(page), number(type), number(subType) });
    // An empty address must stay empty, so no flag is added to it; without panes chosen for
    // rotation the flag is left out too.
    if (!address.IsEmpty() && !settings.GetSelectRotatePaneIDs().empty()) {
        auto configured = GetConfiguredChildTypes(key.GetSymbolType(), key.GetSubType());
        address += std::ranges::count(configured, childType) ? "&support=1" : "&support=0";
    }
    return ExpandWebAddress(address, symbol);
}

bool PassTabKey(const CTickChildWnd& tab, const MSG& message)
{
    auto* host = tab.GetTickHost();
    auto key = static_cast<UINT>(message.wParam);
    bool isTabKey = message.message == WM_KEYDOWN && (key == VK_BACK || key == VK_SPACE || key == VK_UP);
    // Only a key the host accepts is reported as handled; otherwise the message goes on to its
    // window.
    return host && isTabKey && host->OnChildKey(key);
}

LRESULT ActivatePaneOf(const CTickChildWnd& tab)
{
    if (auto* pane = tab.GetTickHost() ? tab.GetTickHost()->GetHostPane() : nullptr)
        pane->ActivatePaneFrame();
    return 1;
}

CTickHtmlSink::CTickHtmlSink()
{
    m_followsCss = true;
    m_control.SetNoticeParent(TRUE);
}

CTickHtmlSink* CTickHtmlSink::Lend(CTickChildWnd& tab)
{
    auto* page = tab.GetTickPane();
    if (!page)
        return nullptr;
    // The search covers the page's own children, so a view still lent to another tab is not found
    // and a second would be made: the earlier tab must give it back first.
    auto* sink = dynamic_cast<CTickHtmlSink*>(page->GetDlgItem(SinkId));
    if (!sink) {
        sink = new CTickHtmlSink;
        if (!sink->Create(nullptr, "", WS_CHILD | WS_CLIPCHILDREN, {}, &tab, SinkId))
            return nullptr;
    }
    CRect client;
    tab.GetClientRect(&client);
    sink->m_control.SetHtmlExternal(sink);
    sink->SetParent(&tab);
    sink->MoveWindow(client);
    sink->ShowWindow(SW_SHOW);
    return sink;
}

void CTickHtmlSink::GiveBack()
{
    // Read before SetParent below, since the tab is found through the parent.
    auto* tab = GetTab();
    StopPageData();
    m_control.SetHtmlExternal(nullptr); // its page goes on unseen
    ShowWindow(SW_HIDE);
    if (auto* page = tab ? tab->GetTickPane() : nullptr)
        SetParent(page);
}

void CTickHtmlSink::ShowPage(int page)
{
    auto* tab = GetTab();
    auto* key = tab ? tab->GetStockKey() : nullptr;
    if (!key || !tab->GetModeData())
        return;
    StopPageData();
    auto symbol = GetTradedSymbol(*key);
    // Assigning a fresh value also clears whatever else the last page left in m_page.
    m_page = { .symbol = symbol };
    m_font = tab->GetModeData()->m_font;
    // A symbol the hub cannot look up gets a short notice in place of a page, and the address is
    // emptied.
    if (int isEntitled = 0; GetSymbolHub()->LookUpSymbolClass(symbol, &isEntitled)) {
        m_address = MakeTickPageAddress(page, *key, *tab->GetModeData(), tab->GetChildType());
        return NavigateControl(m_address, false);
    }
    m_address.Empty();
    m_control.SetHTML(
        WrapHtml(GetCssText(), "<body><P class=\"t10\">" + GetString(texts::NoProfilePage) + "</P></body>"));
}

void CTickHtmlSink::ApplyPageFont()
{
    if (auto* settings = GetTab() ? GetTab()->GetModeData() : nullptr) {
        m_font = settings->m_font;
        OnStyleChanged();
    }
}

void CTickHtmlSink::SetPaneValue(const CString& name, const CString& value)
{
    auto* settings = GetTab() ? GetTab()->GetModeData() : nullptr;
    // Storing an unchanged value stops here, so no change is announced when nothing changed.
    if (!settings || name != StoredValue || settings->GetHtmlSetting() == value)
        return;
    settings->SetHtmlSetting(value);
    GetTab()->NotifyPageChanged();
}

void CTickHtmlSink::GetPaneValue(const CString& name, CString& value)
{
    if (auto* settings = GetTab() ? GetTab()->GetModeData() : nullptr; settings && name == StoredValue)
        value = settings->GetHtmlSetting();
}

BOOL CTickHtmlSink::PreTranslateMessage(MSG* message)
{
    return GetTab() && PassTabKey(*GetTab(), *message);
}

LRESULT CTickHtmlSink::OnActivated(WPARAM, LPARAM)
{
    return GetTab() ? ActivatePaneOf(*GetTab()) : 0;
}
