/*
 * Shows the firm's page about a symbol and keeps the symbol, the quote line and the recorded
 * address in step with it. A new symbol goes through SetSymbol, which binds it, records its
 * address and then shows the page; a link inside the page comes back through OnTopLevelNavigate
 * and the page's own reports, which bind and record without loading again. m_page.address is empty
 * from ShowPage until the page has reported or completed, and this tells the view's own navigation
 * from a followed link. While the view is hidden m_key is null, and a page outdated by a login
 * waits for the next activation.
 */
#include "web/profile/F10ProfileView.h"

#include "libs/controls/FontRef.h"
#include "libs/login/QOSProxy.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/PageCommands.h"
#include "pages/pane/SymbolCommands.h"
#include "pages/XmlConfigMgr.h"
#include "services/HongKongPage.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/TextLists.h"
#include "web/profile/ProfileAddress.h"
#include "web/WebAddress.h"

IMPLEMENT_DYNCREATE(CF10ProfileView, CHtmlViewWnd)

namespace {

constexpr UINT StripId = 9655;
constexpr UINT CmdCopyPage = 6117, CmdAddShownToList = 6123;
constexpr int ProfileItem = 8;
constexpr const char* ProfileChild = "27"; // of the tick page
constexpr UINT TitleText = 58401;

CString MakeAddress(const CString& symbol)
{
    CStockAttr attributes(symbol);
    // For this one symbol both types are sent as -1, whatever its attributes say.
    bool hasType = symbol != GetString(texts::RateWithoutVolumes);
    auto number = [&](int value) { return CString(std::to_string(hasType ? value : -1)); };
    return FillAddressTemplate(ExpandWebAddress(GetConfigUrl(ProfileItem)),
        { symbol, number(attributes.GetSymbolType()), number(attributes.GetSubType()) });
}

}

BEGIN_MESSAGE_MAP(CF10ProfileView, CHtmlViewWnd)
ON_WM_CREATE()
ON_MESSAGE(WM_RW_NOTIFY, OnDataMessage)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginMessage)
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_COMMAND(CmdAddToList, OnAddToList)
ON_COMMAND(CmdAddShownToList, OnAddToList)
ON_COMMAND_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnNeighbour)
ON_UPDATE_COMMAND_UI_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnUpdateNeighbour)
ON_UPDATE_COMMAND_UI(page_command::Copy, OnUpdateDisabled)
ON_UPDATE_COMMAND_UI(CmdCopyPage, OnUpdateDisabled)
END_MESSAGE_MAP()

int CF10ProfileView::OnCreate(const CREATESTRUCT* create)
{
    // Without a document the strip exists but is hidden, so the other methods can move and
    // invalidate it without a test. If it can't be created, neither is the view.
    DWORD style = WS_CHILD | (GetDocument() ? WS_VISIBLE : 0);
    return m_strip.Create(nullptr, "", style, {}, this, StripId) ? CHtmlViewWnd::OnCreate(create) : -1;
}

void CF10ProfileView::ResizeControl(int width, int height)
{
    int top = GetDocument() ? m_strip.GetHeight() : 0;
    m_strip.MoveWindow(0, 0, width, top);
    // The page gets what the strip leaves: at a height of 300 and a strip of 20 it starts at 20
    // and is 280 high. A window lower than the strip gives it 0, not a negative height.
    m_control.MoveWindow(0, top, width, std::max(0, height - top));
}

// ---- The symbol and its page --------------------------------------------------------------------------------------

void CF10ProfileView::OnInitialView()
{
    auto parts = ProfileAddress::Parse(GetDocument()->GetWebAddress());
    // An address without a list leaves the one that was used last.
    if (!parts.list.IsEmpty())
        s_list = parts.list;
    if (parts.symbol.IsEmpty() && parts.IsOfStock()) { // it was opened from a page without one
        parts.symbol = AppValues().ReplaceUrlMacros("[ZOLT.DEFSYMBOL0]");
        parts.address = ToBrowserAddress(MakeAddress(parts.symbol));
    }
    BindSymbol(parts.symbol);
    ShowPage(parts.address);
}

void CF10ProfileView::BindSymbol(const CString& symbol)
{
    // This must be compared before m_symbol is overwritten. Only a document tells the frame, and
    // only of a symbol that is new and not empty.
    bool isAnother = GetDocument() && !symbol.IsEmpty() && symbol != m_symbol;
    m_symbol = m_page.symbol = CString(symbol);
    if (isAnother && GetFrame())
        GetFrame()->SetCurrentSymbolText(m_symbol);
    // The key is made anew even for the same symbol; activation and changes of the exchange data
    // count on that.
    m_key = GetSymbolHub()->CreateStockKey(m_symbol, 1);
    if (m_key)
        m_key->UpdateQuote();
    m_strip.Invalidate();
}

bool CF10ProfileView::IsProfileSupported() const
{
    CString children;
    int isEntitled = 0;
    return m_key && GetXmlConfigMgr()
        && GetXmlConfigMgr()->GetTickModeMgr().GetModeList(m_key->GetSymbolType(), m_key->GetSubType(), children)
        && std::ranges::count(SplitText(children, ','), CString(ProfileChild))
        && GetSymbolHub()->LookUpSymbolClass(m_symbol, &isEntitled);
}

void CF10ProfileView::ShowPage(const CString& address)
{
    StopPageData();
    m_address = address;
    // Everything the last page reported is dropped here, its address above all, so that the
    // navigation below isn't taken for a followed link.
    m_page = { .symbol = m_symbol };
    if (m_symbol.IsEmpty() || IsProfileSupported())
        NavigateControl(address, false);
    else
        ShowUnsupported();
}

void CF10ProfileView::ShowUnsupported()
{
    m_control.SetHTML(GetString(texts::NoProfilePage));
    if (auto* font = m_font.GetFontRef())
        m_control.SendMessageToDescendants(
            WM_SETFONT, reinterpret_cast<WPARAM>(font->GetFont()->GetSafeHandle()), TRUE, TRUE);
}

void CF10ProfileView::SetSymbol(const CString& symbol)
{
    // The old symbol is needed for the comparison, and Record takes the new one from m_symbol, so
    // BindSymbol stands between them. The same symbol again loads the page but adds no step to the
    // history.
    bool isAnother = symbol != m_symbol;
    BindSymbol(symbol);
    auto address = ToBrowserAddress(MakeAddress(symbol));
    Record(address, isAnother);
    ShowPage(address);
}

LRESULT CF10ProfileView::OnSetSymbol(WPARAM parameter, LPARAM)
{
    CString text = parameter ? reinterpret_cast<const char*>(parameter) : "";
    // "ABC|L1;x" gives the symbol "ABC" and the list "L1". A text without "|" keeps the list, and
    // one that starts with "|" changes only the list.
    auto symbol = text.SpanExcluding("|");
    if (auto list = text.Mid(symbol.GetLength() + 1); !list.IsEmpty())
        s_list = list.SpanExcluding(";");
    if (!symbol.IsEmpty())
        SetSymbol(symbol);
    return 0;
}

void CF10ProfileView::Record(const CString& address, bool addsToHistory)
{
    auto title = GetString(TitleText);
    // A symbol "ABC.X" adds "(ABC)" to the title.
    if (auto code = m_symbol.SpanExcluding("."); !code.IsEmpty())
        title += "(" + code + ")";
    if (CLinkUrl link;
        link.Parse(ProfileAddress { address, m_symbol, s_list }.ForDocument()) && link.GetKind() == LinkProfile)
        RecordAddress(link, title, addsToHistory);
}

// The page follows a link.
void CF10ProfileView::OnTopLevelNavigate(const CString& address, Way)
{
    StopPageData();
    // An empty address means that ShowPage has begun this navigation and SetSymbol or the opening
    // has dealt with the symbol already. For a link, the old address is cleared in the same step,
    // so further navigations before the page reports are passed over.
    if (std::exchange(m_page.address, {}).IsEmpty())
        return;
    auto parts = ProfileAddress::Parse(address);
    m_address = parts.address;
    if (!parts.symbol.IsEmpty())
        BindSymbol(parts.symbol);
    Record(m_address, true);
}

void CF10ProfileView::SetPageTitle(const CString& address, const CString& title)
{
    auto reported = ProfileAddress::Parse(address).address;
    // The first report after a load only confirms the page; a different address later means that
    // the page has moved on by itself, and that makes a new step in the history.
    bool isAnother = !m_page.address.IsEmpty() && m_page.address != reported;
    m_page.address = reported;
    m_page.title = title;
    Record(reported, isAnother);
}

void CF10ProfileView::SetPageInfo(const CString& area, const CString& symbol, const CString& mode)
{
    m_page.area = area;
    m_page.mode = mode;
    if (!symbol.IsEmpty() && symbol != m_symbol)
        BindSymbol(symbol);
}

void CF10ProfileView::OnDocumentComplete(const CString& address)
{
    // An address that the page has reported itself takes precedence over the browser's.
    if (m_page.address.IsEmpty())
        m_page.address = address;
    if (!GetDocument())
        return;
    Record(m_address, false);
    FocusDocument();
}

void CF10ProfileView::OnPageStayed()
{
    CHtmlViewWnd::OnPageStayed();
    // BindSymbol writes to m_page.symbol, so it gets a copy and not a reference to it.
    if (m_page.symbol != m_symbol)
        BindSymbol(CString(m_page.symbol));
}

// ---- What happens around it ---------------------------------------------------------------------------------------

void CF10ProfileView::OnActivateView(int active)
{
    CHtmlViewWnd::OnActivateView(active);
    // The key has to be back before ShowPage, which would otherwise find the profile unsupported.
    active ? BindSymbol(m_symbol) : m_key.reset();
    if (active && std::exchange(m_isOutdated, false))
        ShowPage(CString(m_address));
}

LRESULT CF10ProfileView::OnDataMessage(WPARAM kind, LPARAM payload)
{
    auto notify = DataNotify::FromMessage(kind, payload);
    if (m_key && m_key->OnRwSDataNotify(notify)) {
        // A change of the exchange or its symbols calls for a new key, while a quote repaints the
        // strip only if UpdateQuote reports something new. The base class gets the message in
        // either case.
        if (kind == RWS_ExchChange || kind == RWS_ExchSymbolChage)
            BindSymbol(m_symbol);
        else if (notify.IsQuote() && m_key->UpdateQuote())
            m_strip.Invalidate();
    }
    return CHtmlViewWnd::OnDataMessage(kind, payload);
}

// The page is another one with and without a login.
LRESULT CF10ProfileView::OnLoginMessage(WPARAM kind, LPARAM payload)
{
    constexpr int LoggedIn = 2, LoggedOut = 3;
    auto* command = kind == QOS_Command ? reinterpret_cast<const QosCommand*>(payload) : nullptr;
    int state = command && command->command == QOSC_State ? atoi(command->text) : 0;
    if (state == LoggedIn || state == LoggedOut) {
        // A hidden view only notes the change, and OnActivateView loads the page later; a visible
        // one loads it at once.
        m_isOutdated = !m_key;
        if (m_key)
            ShowPage(CString(m_address));
    }
    return CHtmlViewWnd::OnLoginMessage(kind, payload);
}

void CF10ProfileView::Reload()
{
    constexpr int QuoteAndSets = 1, Everything = 15;
    if (m_key) {
        m_key->ClearBuffer(QuoteAndSets);
        m_key->UpdateQuote();
        m_key->UpdateData(Everything);
    }
    m_strip.Invalidate();
    CHtmlViewWnd::Reload();
}

void CF10ProfileView::ApplyParentFont(const CFontSize& font)
{
    m_font = font;
    OnStyleChanged();
}

void CF10ProfileView::OnStyleChanged()
{
    CRect client;
    GetClientRect(client);
    // A new font changes the strip's height, so the layout comes first.
    ResizeControl(client.Width(), client.Height());
    m_strip.Invalidate();
    CHtmlViewWnd::OnStyleChanged();
    // The notice got its font by a message to the control's windows, so it is set again. A hidden
    // view is left out, as without a key it would look unsupported and lose its page.
    if (m_key && !IsProfileSupported())
        ShowUnsupported();
}

void CF10ProfileView::PrintTo(CDC* dc, int scale)
{
    if (GetDocument())
        m_strip.PrintTo(*dc);
    CHtmlViewWnd::PrintTo(dc, scale);
}

// ---- Commands -----------------------------------------------------------------------------------------------------

int CF10ProfileView::GetActiveSymbol(CString& symbol)
{
    symbol = m_symbol;
    return !symbol.IsEmpty();
}

int CF10ProfileView::HandleKeyCode(const CString& code)
{
    if (code != "*999")
        return 0;
    if (m_key && HasHongKongPage(*m_key))
        OpenFrameAddress("module://16?" + CListID::Join(m_symbol, s_list));
    else
        ShowMessageBoxById(this, texts::NoHongKongPage);
    // The code counts as handled even when only the message was shown.
    return 1;
}

void CF10ProfileView::OnAddToList()
{
    CListID list;
    list.FromString(s_list);
    if (m_key)
        AddToUserLists(*this, m_symbol, list.GetID());
}

void CF10ProfileView::OnNeighbour(UINT id)
{
    CListID listId;
    auto list = listId.FromString(s_list) ? GetSymbolHub()->CreateStockList(&listId) : nullptr;
    if (!list)
        return;
    int index = -1, count = list->GetCount();
    list->FindSymbol(m_symbol, index);
    CString symbol;
    // Both directions wrap around: among 5 symbols, the one before index 0 is (0 + 4) % 5 = 4, and
    // the one after 4 is 5 % 5 = 0. A symbol that isn't in the list leads to the first.
    list->GetSymbolCodeText(index < 0 ? 0 : (index + (id == CmdNextSymbol ? 1 : count - 1)) % count, symbol);
    if (!symbol.IsEmpty())
        SetSymbol(symbol);
}
