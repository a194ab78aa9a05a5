/*
 * Serves the mixed requests of add-ons: quote texts, order prices, number tests, account settings
 * and message windows. Most quote answers go through a pooled key that is held for the length of
 * one call, and an unknown symbol ends in "--", an empty text, 0 or WVNoValue, depending on the
 * method. Windows are opened over the main frame or the parent handed in. The one lasting piece of
 * work is the update notice of the smart-order plug-in, whose dialog and "already shown" mark stay
 * in members between calls.
 */
#include "host/plugins/WVHelperImp.h"

#include "host/plugins/NoticeMatch.h"
#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/program/Common.h"
#include "libs/program/Unasked.h"
#include "libs/quotes/RwProxy.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/res/module.h"
#include "services/accounts/TradeSvcAccount.h"
#include "shell/AppValues.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"
#include "trade/settings/NoConfirmRecord.h"
#include "trade/settings/TradeSettingDlg.h"
#include "util/SymbolSearch.h"
#include "util/Values.h"

#include <cmath>

namespace {

constexpr const char* NoText = "--";
constexpr int SmartOrderProduct = 10123;
enum : UINT {
    CloseButton = 43704,
    ContinueButton = 43705,
    QuickTradeHelpCaption = 59694,
    SmartOrderCaption = 64143,
};

// The side's own price: what a buyer pays, what a seller gets. Others have none.
int FieldOfSide(int side)
{
    return side == GX_BS_BUY ? market::FieldAsk : side == GX_BS_SELL ? market::FieldBid : 0;
}

int RunNotice(CAnnounceDlg& dialog, const CString& url, const CString& html)
{
    // A URL wins over the HTML text when both are given.
    if (!url.IsEmpty())
        dialog.SetUrl(url);
    else
        dialog.SetHtmlText(html);
    return qoDoModal(&dialog);
}

}

CWnd* CWVHelperImp::GetMainWnd()
{
    auto* manager = GetFrameMgr();
    auto* frame = GetMainFrameOf(nullptr);
    // Without a main frame the frame manager's window stands in. Null means that neither exists,
    // which the settings methods below take as a reason to do nothing.
    return frame ? frame->GetWnd() : manager ? manager->GetWnd() : nullptr;
}

// ---- Quotes -------------------------------------------------------------------------------------------------------

CString CWVHelperImp::FormatValue(IWVQuoteFormatter& formatter, IWVQuoteObject& quote, int value)
{
    constexpr int DecimalBase = 10;
    auto* attributes = quote.GetAttributes(0);
    // The kind and flag of the quote's attributes decide whether the number means a value at all,
    // so this comes before formatting.
    if (!attributes || !IsValidFieldValue(value, attributes->kind, attributes->flag))
        return NoText;
    int extra = 0;
    CString text;
    // Prepare comes first because it gets the extra that Format then needs along with the value.
    formatter.Prepare(*attributes, value, extra);
    formatter.Format(value, DecimalBase, attributes->decimals, extra, text);
    return text;
}

CString CWVHelperImp::GetQuoteText(
    IWVQuoteFormatter* formatter, int field, IWVQuoteObject* quote, IWVFieldReader* reader)
{
    if (!formatter || !quote)
        return NoText;
    // Without a reader from the caller one is made for this call and released below. The caller's
    // own reader is refreshed too, but stays the caller's to release.
    auto* own = reader ? nullptr : quote->CreateReader();
    auto* used = reader ? reader : own;
    if (!used)
        return NoText;
    used->Refresh(1);
    auto text = FormatValue(*formatter, *quote, used->GetValue(field));
    if (own)
        own->Release();
    return text;
}

CString CWVHelperImp::GetQuoteText2(
    IWVQuoteFormatter* formatter, int a, int b, IWVQuoteObject* quote, IWVFieldReader* reader)
{
    // Unlike GetQuoteText, this needs the caller's reader, reads it without a refresh and gives an
    // empty text, not "--", if something is missing.
    return formatter && quote && reader ? FormatValue(*formatter, *quote, reader->GetValue2(a, b)) : CString();
}

CString CWVHelperImp::GetFieldText(CString symbol, int field)
{
    PooledKey key(symbol);
    // Stays "--" if the symbol has no key.
    CString text = NoText;
    if (key.Get())
        key.Get()->GetFieldString(field, text);
    return text;
}

CString CWVHelperImp::GetSpotID(IWVOrder* order)
{
    // A null order is looked up as an empty symbol.
    PooledKey key(order ? order->symbol : CString());
    CString id;
    if (key.Get())
        key.Get()->GetSpotID(id);
    return id;
}

bool CWVHelperImp::MakeFutureMProdID(const CString& leg1, const CString& leg2, CString& out)
{
    return COrderUtil::MakeFutureMProdID(leg1, leg2, out);
}

bool CWVHelperImp::FutureMID2TwoID(const CString& id, CString& leg1, CString& leg2)
{
    return COrderUtil::FutureMID2TwoID(id, leg1, leg2);
}

CString CWVHelperImp::GetTradeID(CString symbol)
{
    // Zeroed, so that the result is an empty text if nothing is written to it.
    char id[20] = {};
    RwGetTradeID(symbol, id);
    return id;
}

bool CWVHelperImp::PickSymbol(CWnd* owner, CString text, CString* code, CString* name)
{
    CString pickedCode, pickedName;
    // The leading :: reaches the global function and not this method. Both outputs stay untouched
    // if the user picks nothing, and either may be null.
    if (!::PickSymbol(owner ? owner->m_hWnd : nullptr, text, pickedCode, pickedName))
        return false;
    if (code)
        *code = pickedCode;
    if (name)
        *name = pickedName;
    return true;
}

int CWVHelperImp::GetDecimalBase(const CString& symbol)
{
    auto* key = GetTradeHub()->GetPoolStockKey(symbol);
    // An unknown symbol gives WVNoValue, so callers must check for it before they divide by the
    // result.
    return key ? static_cast<int>(CStockMgr2::GetDecimalBase(key)) : WVNoValue;
}

int CWVHelperImp::GetSymbolList(int mode, void* argument, CString* out)
{
    constexpr const char* FirstList = "WVSYSLIST1";
    auto* lists = GetTradeHub()->GetQOSymbolListMgr();
    if (!out)
        return 0;
    out->Empty();
    if (!lists)
        return 0;
    // The mode decides what argument points to: for 0 a CString with the list's name, where null
    // means the first system list, and for other modes a WVAccountLists, where null gives 0. A
    // wrong pairing would read foreign memory as the other type.
    if (mode == 0)
        return lists->GetSymoblIDList(argument ? *static_cast<const CString*>(argument) : CString(FirstList), *out);
    auto* account = static_cast<const WVAccountLists*>(argument);
    return account ? lists->GetTSSymbolLists(FindServiceOf(account->account, account->accountKind),
                         account->accountKind, account->account, *out)
                   : 0;
}

// The quote service names no boards for innovative companies.
int CWVHelperImp::IsTibPsbProd(CString)
{
    return 0;
}

// ---- Prices -------------------------------------------------------------------------------------------------------

int CWVHelperImp::GetBarPriceValue(IWVOrder* order, int side, int* decimals, int dealKind)
{
    enum BarPrice { LastPrice, OwnSide, OtherSide };
    PooledKey key(order ? order->symbol : CString());
    if (!key.Get())
        return 0;
    // Set even if the price turns out to be 0, but left alone for an unknown symbol.
    if (decimals)
        *decimals = key.Get()->GetDecimalPt();
    auto* setting = DealMgr()->GetTradeSetting()->GetTPSettingType(dealKind);
    int type = setting ? setting->GetBarPriceType() : -1;
    // FieldOfSide gives the price at which a side trades at once, so the setting for the own side
    // has to ask for the opposite one. A buyer set to OwnSide gets FieldOfSide(sell), the bid; set
    // to OtherSide he gets the ask.
    int opposite = side == GX_BS_BUY ? GX_BS_SELL : side == GX_BS_SELL ? GX_BS_BUY : GX_BS_NONE;
    int field = type == LastPrice ? int(market::FieldPrice)
        : type == OwnSide         ? FieldOfSide(opposite)
        : type == OtherSide       ? FieldOfSide(side)
                                  : 0;
    int value = field ? key.Get()->GetField(field) : 0;
    // Callers see 0 both for an unknown setting and for a field without a value.
    return value == WVNoValue ? 0 : value;
}

double CWVHelperImp::StepPrice(CString symbol, CString mode, BOOL up, double price)
{
    // A mode that isn't empty steps by whole units and needs no symbol: 100.5 goes up to 101.5,
    // with no regard to tick sizes or limits.
    if (!mode.IsEmpty())
        return price + (up ? 1 : -1);
    PooledKey held(symbol);
    auto* key = held.Get();
    if (!key)
        return 0;
    auto base = CStockMgr2::GetDecimalBase(key);
    constexpr double Largest = market::MarketPrice;
    // Prices are stepped as whole units of 1/base. The 0.1 makes up for inexact products before
    // floor cuts them: with base 100, a product of 10004.9999 becomes 10005, while 10004.5 becomes
    // 10004. The clamp comes before the conversion to keep the number in range.
    int units = COrderUtil::Double2Long(std::clamp(std::floor(base * price + 0.1), -Largest, Largest));
    int next = up ? key->FindUpperPrice(units) : key->FindLowerPrice(units);
    // There is no further price in this direction, so the price stays as it was given.
    if (next == WVNoValue)
        return price;
    // A limit of 0 or less counts as none. With a lower limit of 9000 and a next price of 8995 the
    // result is 9000, which at base 100 is 90.
    int lower = key->GetField(market::FieldDownLimit), upper = key->GetField(market::FieldUpLimit);
    if (lower > 0 && lower > next)
        next = lower;
    else if (upper > 0 && upper < next)
        next = upper;
    return next / base;
}

double CWVHelperImp::GetPriceNow(const char* symbol, CString* text)
{
    return GetTradeHub()->GetPriceNow(CString(symbol), text);
}

double CWVHelperImp::GetSpreadPrice(const char* symbol1, const char* symbol2, int side1, int side2, int, CString* text)
{
    PooledKey keys[] { PooledKey(symbol1), PooledKey(symbol2) };
    if (!keys[0].Get() || !keys[1].Get())
        return 0;
    double prices[2] = {};
    for (int leg : { 0, 1 }) {
        int field = FieldOfSide(leg == 0 ? side1 : side2);
        // A side that is neither buy nor sell counts as 0. A side whose price is missing ends the
        // whole call with 0 and leaves text as it was.
        auto price = field ? COrderUtil::GetFieldPrice(keys[leg].Get(), field) : std::optional(0.0);
        if (!price)
            return 0;
        prices[leg] = *price;
    }
    // Legs on the same side add up, legs on opposite sides give the second less the first: prices
    // of 100 and 103 make 203 or 3. The result is below 0 if the first leg costs more.
    auto price = side1 == side2 ? prices[1] + prices[0] : prices[1] - prices[0];
    if (text)
        *text = FormatText("%f", price);
    return price;
}

double CWVHelperImp::GetSymbolMultiplier(const CString& symbol)
{
    PooledKey key(symbol);
    CString product;
    if (key.Get())
        key.Get()->GetFieldString(market::FieldProduct, product);
    // Stays 1 for an unknown symbol or a product without a row.
    double multiplier = 1;
    auto* products = product.IsEmpty() ? nullptr : CStockKey::GetInfoArray(market::InfoProducts);
    for (int row = 0; products && row < products->GetSize(); ++row) {
        auto& columns = *products->GetAt(row);
        // Column 0 holds the product and column 2 its multiplier; shorter rows are passed over.
        // The loop runs on after a match, so the last matching row decides.
        if (columns.GetSize() > 2 && columns[0] == product)
            multiplier = atof(columns[2]);
    }
    return multiplier;
}

// ---- Numbers ------------------------------------------------------------------------------------------------------

CString CWVHelperImp::FormatNumber(double value)
{
    // The zeros have to go before the point: 12.5 becomes "12.5000" and then "12.5", 100 becomes
    // "100.0000", "100." and then "100". The point stops the first trim, which keeps the zeros of
    // 100 itself.
    CString text = FormatText("%.4f", value);
    return text.TrimRight("0").TrimRight(".");
}

bool CWVHelperImp::IsNumeric(CString text)
{
    auto count = [&](auto is) { return std::count_if(text.GetString(), text.GetString() + text.GetLength(), is); };
    // Asks for at least one digit and for no more than one minus and one point: "-1.5" passes, "-"
    // and "1.2.3" don't.
    return count([](char c) { return c >= '0' && c <= '9'; }) > 0 && count([](char c) { return c == '-'; }) < 2
        && count([](char c) { return c == '.'; }) < 2;
}

bool CWVHelperImp::DblEqual(double a, double b)
{
    // The tolerance is absolute, whatever the size of the numbers, so 0.1 + 0.2 equals 0.3 here.
    // DblGreaterEqual and DblLessEqual build on it.
    return std::abs(a - b) < 1e-7;
}

bool CWVHelperImp::IsValidFieldValue(int value, int kind, int flag)
{
    // Without the :: this would call itself.
    return ::IsValidFieldValue(value, kind, flag);
}

long CWVHelperImp::GetServerTime()
{
    return RwGetServerTime();
}

int CWVHelperImp::ScaleByDpi(int size)
{
    constexpr int NormalDpi = 96;
    // A null window stands for the whole screen. At 120 dpi a size of 10 gives 12.5, which MulDiv
    // rounds to 13.
    int dpi = CClientDC(nullptr).GetDeviceCaps(LOGPIXELSY);
    return dpi > 0 ? MulDiv(size, dpi, NormalDpi) : size;
}

// ---- Trading ------------------------------------------------------------------------------------------------------

CString CWVHelperImp::GetActiveUserID()
{
    auto* service = GetActiveSvcAccount();
    return service ? service->UID() : CString();
}

void CWVHelperImp::ShowOrderSettings()
{
    if (auto* window = GetMainWnd())
        window->SendMessage(WM_COMMAND, TradeSettingsCommand);
}

void CWVHelperImp::OpenTradeSettings(CWnd* parent)
{
    AFX_MANAGE_STATE(nullptr);
    if (GetMainWnd())
        ::OpenTradeSettings(parent, FindClientOf(GetMainFrameOf(parent)));
}

// "... STK:1 TFX:0 HK:0"
int CWVHelperImp::NoConfirmLogUseCASignCheck(CString text)
{
    AFX_MANAGE_STATE(nullptr);
    // Reads the number right after a market's mark, where other than 0 means that the user wants
    // no more confirmations. The sample above gives true for STK and false for the others; a mark
    // that isn't in the text also gives false.
    auto isOff = [&](const char* market) {
        int at = text.Find(market);
        return at >= 0 && atoi(text.Mid(at + CString(market).GetLength())) != 0;
    };
    return GetMainWnd()
        && RecordNoConfirmChoice(
            FindClientOf(GetMainFrameOf(nullptr)), isOff("STK:"), isOff("TFX:"), isOff("HK:"), GetMainWnd());
}

int CWVHelperImp::IsTradeSimType(int type)
{
    return DealMgr()->IsTradeSimType();
}

CString CWVHelperImp::GetOffsetString(int offset)
{
    return CTradeFormatUtil::GetOffserString(offset);
}

CString CWVHelperImp::GetCondString(int condition)
{
    return CTradeFormatUtil::GetCondString(condition);
}

// ---- Windows ------------------------------------------------------------------------------------------------------

void CWVHelperImp::SetFilterHwnd(HWND window, int flag)
{
    qoSetFilterHwnd({ window }, flag);
}

void CWVHelperImp::RemoveFilterHwnd(HWND window)
{
    qoRemoveFilterHwnd({ window });
}

int CWVHelperImp::ShowMessage(CWnd* parent, const char* text, unsigned style)
{
    AFX_MANAGE_STATE(nullptr);
    // The add-on's window may have been destroyed by now; the message then goes without an owner.
    auto* owner = parent && IsWindow(parent->m_hWnd) ? parent : nullptr;
    // In a frame the user is busy with what has nothing to do with the add-on.
    bool isBusy = GetMainFrameOf(CWnd::GetActiveWindow());
    return isBusy ? AskUnasked(owner, text, style) : ShowMessageBox(owner, text, style);
}

int CWVHelperImp::ShowHtmlDialog(CString url, CString html, HWND parent, int width, int height)
{
    AFX_MANAGE_STATE(nullptr);
    CAnnounceDlg dialog(CWnd::FromHandle(parent), width, height);
    return RunNotice(dialog, url, html);
}

bool CWVHelperImp::ShowHtmlConfirm(CString url, CString html, HWND parent)
{
    AFX_MANAGE_STATE(nullptr);
    CAnnounceDlg dialog(CWnd::FromHandle(parent));
    dialog.SetBringToTop(TRUE);
    return RunNotice(dialog, url, html) == IDOK;
}

int CWVHelperImp::ShowQuickTradeHelp(unsigned kind, HWND parent, int, int)
{
    constexpr std::pair<int, const char*> Notices[]
        = { { 10011, "QuickTradeMsg" }, { 10004, "QuickTradeMsg" }, { 10007, "QTHelpMsg" } };
    constexpr unsigned Help = 2;
    // The kind is an index into the table. As it is unsigned, a negative number from a caller
    // turns into a huge one and ends here too.
    if (kind >= std::size(Notices))
        return 0;
    auto [id, key] = Notices[kind];
    auto notice = DealMgr()->GetConfigObject().GetHtmlTextMessage(id, key);
    if (!notice)
        return 0;
    // Kinds 0 and 1 use the plain dialog; the help has its own caption and a single button. The
    // size comes from the broker's notice, not from the caller.
    if (kind != Help)
        return ShowHtmlDialog(notice->url, notice->html, parent, notice->width, notice->height);
    AFX_MANAGE_STATE(nullptr);
    CAnnounceDlg dialog(CWnd::FromHandle(parent), notice->width, notice->height);
    dialog.SetCaption(GetString(QuickTradeHelpCaption));
    dialog.SetButtonMode(CAnnounceDlg::OneButton);
    return RunNotice(dialog, notice->url, notice->html);
}

int CWVHelperImp::CheckPluginUpdate(CWnd* parent)
{
    auto& config = DealMgr()->GetConfigObject();
    // The broker's texts are named by subject and product number, as in "Version10123".
    auto read = [&](auto* name) { return config.GetText(FormatText("%s%d", name, SmartOrderProduct)); };
    // Versions compare as decimal numbers, so 1.25 is older than 1.3. While the plug-in's own
    // version is unknown nothing is asked.
    if (m_dPluginVersion == 0 || atof(read("Version")) <= m_dPluginVersion)
        return 0;
    bool isForced = read("ForceUpdate").CompareNoCase("Y") == 0;
    // An optional update is shown once, a forced one at each call, because the caller is told each
    // time that the plug-in can't go on.
    if (!isForced && m_bUpdateShown)
        return 0;
    m_bUpdateShown = true;
    auto html = config.GetFooter(SmartOrderProduct).value_or(GXP_PAGE()).html;
    // The end mark of an XML CDATA section isn't part of the page and would show up as text.
    html.Replace("]]>", "");
    // The member keeps the dialog alive after this method returns. A repeated forced notice
    // replaces, and so destroys, the one before.
    m_updateNotice = std::make_unique<CAnnounceDlg>();
    m_updateNotice->SetCaption(GetString(SmartOrderCaption));
    m_updateNotice->SetButtonMode(CAnnounceDlg::TwoNamedButtons);
    m_updateNotice->SetButton1Text(isForced ? CloseButton : ContinueButton);
    m_updateNotice->SetHtmlText(html);
    ShowUnasked(*m_updateNotice, parent);
    return isForced;
}
