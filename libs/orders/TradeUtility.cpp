/*
 * Serves the order windows and the web pages opened from them: it picks the order bar page for an
 * order or symbol, sets up an order bar, sizes list columns, seals messages for web services and
 * fills in address templates. The sealing functions share Seal, which needs the configured key,
 * and Stamp, which takes the broker's time. An empty result from Seal is the sign of failure that
 * they pass on in their own ways.
 */
#include "libs/orders/TradeUtility.h"

#include "libs/broker/GxObj.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/TradeBar.h"
#include "libs/text/StrUtil.h"
#include "libs/web/EncryptEngine.h"
#include "platform/ctl/header.h"
#include "platform/ctl/listctrl.h"
#include "platform/sec/cipher.h"

namespace {

// Empty when the service has no key.
CString Seal(const CString& plain)
{
    auto key = DealMgr()->GetConfigObject().GetText("WebKey");
    CEncryptEngine engine;
    CString seed, sealed;
    // The steps depend on each other, the seed on the key and the message on the seed, so the
    // first failure ends the chain.
    if (key.IsEmpty() || engine.GenSeed(key, seed) < 0 || engine.EncryptMessage(seed, plain, sealed) < 0)
        return {};
    return sealed;
}

CString Stamp()
{
    return CTradeUtility::GetBrokerTime().Format("%Y%m%d%H%M%S");
}

}

CTime CTradeUtility::GetBrokerTime(const char* tsid)
{
    auto service = DealMgr()->GetTSObject(tsid);
    // Without a service the computer's own clock stands in.
    return service ? CTime(service->GetServerTime()) : CTime::GetCurrentTime();
}

int CTradeUtility::TransTTToTradeType(int tradeType)
{
    // Comes before the search because the overseas trade types are a range, while the table holds
    // just one of them.
    if (tradeType >= GX_TT_OVERSEAS)
        return BarOverseas;
    for (int bar = 0; bar < BarTypeCount; ++bar) {
        if (TradeTypeOfBar(bar) == tradeType)
            return bar;
    }
    // GX_TT_ODD has no row among the bars but shares the odd-lot page; other unknown types fall
    // back to the stock page.
    return tradeType == GX_TT_ODD ? BarOddLot : BarStock;
}

int CTradeUtility::PageOf(const COrder& order, const COrder* shown, int stockPage)
{
    int page = TransTTToTradeType(order.tradeType);
    bool isThere = shown && shown->IsOddLot() && shown->symbol == order.symbol;
    // Only the odd-lot page is ever replaced, by the caller's stockPage: when the order shown is
    // already an odd lot of the same symbol, or when the order names an account.
    return page == BarOddLot && (isThere || !order.account.IsEmpty()) ? stockPage : page;
}

int CTradeUtility::PageOf(const market::Symbol& symbol)
{
    return TransTTToTradeType(SymbolTypeToTradeType(symbol.type, symbol.subType));
}

int CTradeUtility::GetPriceRuleOpt(const COrder* order)
{
    // A limit order with price 0 has no price yet and takes it from the quote. A null order gives
    // PriceAsGiven.
    return order && order->HasLimitPrice() && order->price == 0 ? PriceFromQuote : PriceAsGiven;
}

void CTradeUtility::AdjustListColWidth(CListCtrl& list)
{
    auto* header = list.GetHeaderCtrl();
    for (int column = 0; header && column < header->GetItemCount(); ++column) {
        // Each autosize overwrites the last, so the width for the rows is read before the header
        // is measured. With 80 for the rows and 120 for the header the column ends at 120.
        list.SetColumnWidth(column, LVSCW_AUTOSIZE);
        int forRows = list.GetColumnWidth(column);
        list.SetColumnWidth(column, LVSCW_AUTOSIZE_USEHEADER);
        list.SetColumnWidth(column, std::max(forRows, list.GetColumnWidth(column)));
    }
}

BOOL CTradeUtility::SetupTradeBar(const char* tsid, CTradeBar* bar, CWnd* parent, const TradePlace& place, int mode,
    BOOL showsQuote, const char* layoutClass, int barType)
{
    if (!bar || !parent)
        return FALSE;
    auto* runtimeClass = CRuntimeClass::FromName(layoutClass);
    // A name that is unknown or belongs to another class leads to a null handler instead of a
    // wrong cast.
    bool isLayout = runtimeClass && runtimeClass->IsDerivedFrom(RUNTIME_CLASS(CTradeBarLayout));
    // barType here isn't a TradeBarType: 3 opens BarFutures, not BarOption, and a number outside 0
    // to 6 opens BarStock.
    constexpr int firstPages[] = { BarStock, BarStock, BarStock, BarFutures, BarEmerging, BarOverseas, BarOddLot };
    bar->SetupMarketInfo(tsid);
    bar->SetLayoutHandler(isLayout ? static_cast<CTradeBarLayout*>(runtimeClass->CreateObject()) : nullptr, tsid);
    bar->SetSupportTrade(DealMgr()->GetConfigObject(tsid).supportTrade);
    bar->SetTrade(barType >= 0 && barType < std::ssize(firstPages) ? firstPages[barType] : BarStock);
    bar->m_placement = mode;
    bar->EnableQuote(showsQuote);
    return bar->TradeBarCreate(parent, place);
}

BOOL CTradeUtility::EncryptMessage(const CString& source, CString& time, CString& password)
{
    // The same stamp is sealed and handed out, so the receiver can compare the two. It is set even
    // when sealing fails.
    time = Stamp();
    password = CUrlEncoder::Encode(Seal(source + "|" + time));
    return !password.IsEmpty();
}

std::string CTradeUtility::EncryptData(const CString& body, CString& headers)
{
    auto sealed = Seal(body);
    // The header announces a sealed body, so it is added only if there is one; otherwise the
    // result is empty and the headers stay unchanged.
    if (!sealed.IsEmpty())
        headers += "X-KV-EncMethod: W1\r\n";
    return sealed.Std();
}

BOOL CTradeUtility::EncryptWebMessage(
    const CString& userId, const CString& value, const CString& token, CString& out1, CString& out2, CString& out3)
{
    // One stamp goes into both sealed texts and out beside them, so the three belong together.
    out3 = Stamp();
    out1 = CUrlEncoder::Encode(Seal(userId + "|" + out3));
    out2 = CUrlEncoder::Encode(Seal(value + "|" + token + "|" + out3));
    return !out1.IsEmpty();
}

BOOL CUrlReplace::UrlReplace(const AccInfo& account, const CString& address, CString& out)
{
    CString id = account.id;
    std::pair<const char*, CString> macros[]
        = { { "[UID]", account.uid }, { "[AID]", id }, { "[BID]", CStrUtil::GetSubstringBefore(id, "-") },
              { "[ACCOUNT]", CStrUtil::GetSubstringAfter(id, "-") }, { "[KIND]", FormatText("%d", account.kind) } };
    out = CString(address);
    // Values are URL-encoded before they go in, so a character such as "&" can't split the
    // address.
    for (auto& [name, value] : macros)
        out.Replace(name, CUrlEncoder::Encode(value));
    return TRUE;
}

CString CUrlReplace::EncryptMD5(const CString& text)
{
    CString digest;
    // The unsigned byte keeps values from 0x80 up from being sign-extended, and %02x keeps leading
    // zeros: 0x0a gives "0a". The 16 bytes make 32 characters.
    for (unsigned char byte : Md5(text))
        digest.AppendFormat("%02x", static_cast<unsigned>(byte));
    return digest;
}
