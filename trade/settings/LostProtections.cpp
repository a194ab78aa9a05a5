/*
 * Compares an incoming settings file with the user's present settings and names the protections it
 * would switch off or weaken. The content is written to a private folder, loaded from there by the
 * setting classes, and then compared: trade settings by limits, lists, confirmations and usual
 * quantities, ladders by what they send without asking. AllowLostProtections turns the names into
 * one question, and where more confirmations would be skipped it also needs RecordNoConfirmChoice
 * to succeed. When the copy can't be written, the file is judged as giving protection up.
 */
#include "trade/settings/LostProtections.h"

#include "libs/orders/DealMgr.h"
#include "libs/program/Common.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"
#include "trade/ladder/QTModeData4.h"
#include "trade/settings/NoConfirmRecord.h"
#include "util/Config.h"
#include "util/Services.h"

#include <limits>
#include <set>

namespace {

using Safe = CTradeSafeSetting;

// Numbers of string resources. A name without a value counts on from the one above, so
// WarningsText is 47429; inserting a name shifts those after it, up to the next explicit number.
enum Text : UINT {
    AskText = 47414,
    ConfirmationText,
    LadderText,
    LotsText,
    AmountText,
    BuyPriceText,
    SellPriceText,
    PriceKindsText,
    CreditKindsText,
    DayTradeKindsText,
    StockMarketText,
    NoTradeText,
    OnlyTradeText,
    ContractsText,
    FutOptMarketText,
    WarningsText,
    LadderClickText = 47432,
    LadderCountText,
    LadderKeysText,
    LadderQuantityText = 47437,
    UsualQuantityText,
};

constexpr GX_DEAL Markets[] = { GX_DEAL_STOCK, GX_DEAL_FUTURES, GX_DEAL_OPTION, GX_DEAL_OVERSEAS };

// The file as those who own it would read it, unless the disk has no room for it.
class Incoming {
public:
    // folder must stay declared ahead of isWritten: members are initialized in that order, and the
    // write needs the folder.
    Incoming(const CString& name, std::string_view content)
        : folder(CreatePrivateFolder())
        , isWritten(!folder.IsEmpty() && WriteWholeFile(folder + "/" + name, content))
    {
    }
    // Also removes what a failed write left behind. Whatever is loaded from the folder must be in
    // memory before this object goes.
    ~Incoming()
    {
        if (!folder.IsEmpty())
            DeleteFolder(folder);
    }

    const CString folder;
    const bool isWritten;
};

// True when a wanted symbol is not in all; an empty wanted list lacks nothing.
bool LacksSome(const std::vector<CString>& all, const std::vector<CString>& wanted)
{
    return std::ranges::any_of(wanted, [&](auto& symbol) { return std::ranges::find(all, symbol) == all.end(); });
}

std::vector<CString> Compare(const Safe& now, const Safe& next)
{
    std::vector<CString> lost;
    auto check = [&](bool isLost, UINT text) {
        if (isLost)
            lost.push_back(GetString(text));
    };
    // A limit is lost when it was on and would be off or higher: 10 lots before and 20 after is a
    // loss, 5 after is not. One that is off now can't be lost.
    auto isRaised = [&](int Safe::* flags, int flag, auto limit) {
        bool holds = (next.*flags & flag) && next.*limit <= now.*limit; // not for a limit that is no number
        return (now.*flags & flag) && !holds;
    };
    // The barred kinds, or none while the flag above them is off, whatever bits are stored.
    auto kinds = [](const Safe& safe, int flag, int kinds) {
        return safe.StockFlags & flag ? safe.StockOptionFlags & kinds : 0;
    };
    auto allows = [&](int flag, int group) { return kinds(now, flag, group) & ~kinds(next, flag, group); };
    auto isOff = [&](int flag) { return (now.StockFlags & flag) && !(next.StockFlags & flag); };

    check(isRaised(&Safe::StockFlags, Safe::LimitLots, &Safe::StockMaxLots), LotsText);
    check(isRaised(&Safe::StockFlags, Safe::LimitAmount, &Safe::StockMaxAmount), AmountText);
    check(isRaised(&Safe::StockFlags, Safe::LimitBuyPrice, &Safe::BuyPriceLimitPct), BuyPriceText);
    check(isRaised(&Safe::StockFlags, Safe::LimitSellPrice, &Safe::SellPriceLimitPct), SellPriceText);
    check(allows(Safe::BarPriceKinds, Safe::KindLimitUp | Safe::KindLimitDown), PriceKindsText);
    check(allows(Safe::BarCreditKinds, Safe::KindMargin | Safe::KindShort), CreditKindsText);
    check(allows(Safe::BarDayTradeKinds, Safe::KindNoCreditDayTrade | Safe::KindNoCashDayTrade), DayTradeKindsText);
    check(isOff(Safe::BarStockMarket), StockMarketText);
    // The two lists are compared in opposite directions: a loss is a forbidden stock that the next
    // list lacks, but a permitted stock that the next list adds.
    check(isOff(Safe::UseNoTradeList)
            || ((now.StockFlags & Safe::UseNoTradeList) && LacksSome(next.GetArNoProd(), now.GetArNoProd())),
        NoTradeText);
    check(isOff(Safe::UseOnlyTradeList)
            || ((now.StockFlags & Safe::UseOnlyTradeList) && LacksSome(now.GetArUseProd(), next.GetArUseProd())),
        OnlyTradeText);
    check(isRaised(&Safe::FutOptFlags, Safe::LimitContracts, &Safe::FutOptMaxLots), ContractsText);
    check(now.FutOptFlags & ~next.FutOptFlags & Safe::BarFutOptMarket, FutOptMarketText);
    // A smaller quota number counts as the weaker warning, the reverse of the order limits: from
    // 10 lots down to 5 is a loss.
    auto warnsLater = [&](int flag, int Safe::* lots) { return (now.StockWarnFlags & flag) && next.*lots < now.*lots; };
    check((now.StockWarnFlags & ~next.StockWarnFlags) || warnsLater(Safe::WarnMarginQuota, &Safe::MarginQuotaLots)
            || warnsLater(Safe::WarnShortQuota, &Safe::ShortQuotaLots),
        WarningsText);
    return lost;
}

bool SkipsMore(const CTradePriceSetting& now, const CTradePriceSetting& next)
{
    return std::ranges::any_of(
        OrderOptionWords, [&](auto word) { return LacksSome(now.ListUnconfirmed(word), next.ListUnconfirmed(word)); });
}

// Where nobody asks before an order leaves.
bool OrdersMore(const CTradePriceSetting& now, const CTradePriceSetting& next)
{
    // Only markets without confirmation afterwards matter. There a larger default quantity is a
    // loss, and so is OptionClearQty going off.
    return std::ranges::any_of(Markets, [&](auto market) {
        auto &before = *now.GetTPSettingType(market), &after = *next.GetTPSettingType(market);
        bool keepsLast = now.GetOrderOptions(market) & ~next.GetOrderOptions(market) & OptionClearQty;
        return !next.IsConfirmed(market)
            && (keepsLast || after.GetDefPieces() > before.GetDefPieces()
                || after.GetDefShares() > before.GetDefShares());
    });
}

// Of the ladders that send orders at once. One that asks first is protected enough.
std::vector<CString> Compare(const std::map<int, CQTModeData4>& now, const std::map<int, CQTModeData4>& next)
{
    // A set, so a loss found on several ladders is named once, in the order of the text numbers.
    std::set<UINT> lost;
    auto countOrders = [](auto& ladder) { return ladder.laysOrders ? ladder.spreadCount : 1; };
    auto hasNewKeys = [](auto& before, auto& after) {
        auto isNew = [&](int key) { return !before.isKeyboardOn || !std::ranges::count(before.hotKeys, key); };
        return after.isKeyboardOn && std::ranges::any_of(after.hotKeys, isNew);
    };
    // Each order has the last quantity until the user chooses another, which is mostly one of his buttons.
    auto usesMore = [](auto& before, auto& after) {
        // With a last quantity of 1 and buttons for 5 and 10, a new last quantity of 20 is a loss;
        // 10 is not, as a button already offers as much.
        auto isLess = [&](int quantity) { return quantity < after.lastQuantity; };
        return isLess(before.lastQuantity) && std::ranges::all_of(before.GetVol(), isLess);
    };
    for (auto& [index, ladder] : next) {
        auto known = now.find(index);
        // A ladder that is new is compared with a default one, so its other losses are named too.
        // The conditional gives a copy, which the reference keeps alive for this pass.
        auto& before = known == now.end() ? CQTModeData4() : known->second;
        if (known == now.end())
            lost.insert(LadderText);
        if (before.ordersByDoubleClick && !ladder.ordersByDoubleClick)
            lost.insert(LadderClickText);
        if (countOrders(ladder) > countOrders(before))
            lost.insert(LadderCountText);
        if (hasNewKeys(before, ladder))
            lost.insert(LadderKeysText);
        if (usesMore(before, ladder))
            lost.insert(LadderQuantityText);
    }
    std::vector<CString> names;
    for (auto text : lost)
        names.push_back(GetString(text));
    return names;
}

bool IsTradeSetting(const CString& name)
{
    return name.CompareNoCase("TradeSetting.xml") == 0;
}

// One that protects from nothing, when nobody can tell what it holds.
CTradePriceSetting ReadTradeSetting(const CString& name, std::string_view content)
{
    Incoming file(name, content);
    CTradePriceSetting setting;
    if (file.isWritten)
        setting.Load(file.folder + "/" + name);
    else
        setting.OrderOptions.fill(OptionNoConfirm);
    return setting;
}

}

std::vector<CString> FindLostProtections(const CString& name, std::string_view content)
{
    if (IsTradeSetting(name)) {
        auto& now = *DealMgr()->GetTradeSetting();
        auto next = ReadTradeSetting(name, content);
        auto lost = Compare(now.Safe, next.Safe);
        if (SkipsMore(now, next))
            lost.insert(lost.begin(), GetString(ConfirmationText));
        if (OrdersMore(now, next))
            lost.push_back(GetString(UsualQuantityText));
        return lost;
    }
    if (name.CompareNoCase(CQTModeData4::FileName) != 0)
        return {};
    // Saved under the standard name, since LoadUnconfirmed is given only the folder; the case of
    // the incoming name thus doesn't matter.
    Incoming file(CQTModeData4::FileName, content);
    if (!file.isWritten)
        return { GetString(LadderText) };
    return Compare(CQTModeData4::LoadUnconfirmed(Services().GetConfig()->GetUserDataFolder()),
        CQTModeData4::LoadUnconfirmed(file.folder));
}

bool AllowLostProtections(CWnd* parent, const CString& name, std::string_view content)
{
    CString lines;
    for (auto& protection : FindLostProtections(name, content))
        lines += "  " + protection + "\n";
    if (lines.IsEmpty())
        return true;
    if (qoShowMessage(parent, AskText, MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2, lines) != IDYES)
        return false;
    if (!IsTradeSetting(name))
        return true;
    auto next = ReadTradeSetting(name, content);
    // One unconfirmed market is enough, so futures and options together are off when either is.
    auto isOff = [&](auto... markets) { return (!next.IsConfirmed(markets) || ...); };
    // The record is needed only if confirmations asked for now would be skipped; for a weaker
    // limit alone, the user's yes is enough.
    return !SkipsMore(*DealMgr()->GetTradeSetting(), next)
        || RecordNoConfirmChoice(FindClientOf(GetMainFrameOf(parent)), isOff(GX_DEAL_STOCK),
            isOff(GX_DEAL_FUTURES, GX_DEAL_OPTION), isOff(GX_DEAL_OVERSEAS), parent);
}
