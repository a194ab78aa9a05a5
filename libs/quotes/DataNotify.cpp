/*
 * Reads the leading fields that several notification records share, and routes a notification to
 * the handler for its kind. The getters go through As, which gives null unless the kind is among
 * those listed, so asking the wrong kind yields nothing instead of a misread record. Dispatch
 * checks the payload once and then dereferences the getters' results untested, so each case must
 * name a kind that its getter accepts.
 */
#include "libs/quotes/DataNotify.h"

#include <algorithm>

namespace {

template <class Number> std::optional<int> ValueOf(const Number* number)
{
    // Widens the number to int; a null pointer, from another kind or a missing payload, becomes an
    // empty optional.
    return number ? std::optional<int>(*number) : std::nullopt;
}

}

const char* DataNotify::GetSymbolID() const
{
    // These records begin with the id.
    return As<char, RWS_Sunrise, RWS_SymbolChange, RWS_SymbolTick, RWS_SymbolTickListChange, RWS_DatabaseChange,
        RWS_TechnicalDataChange, RWS_HistoryChange, RWS_FixPageChange>();
}

bool DataNotify::ChangesAnySet(std::initializer_list<int> sets) const
{
    if (auto* change = AsTickListChange())
        return std::ranges::find(sets, change->set) != sets.end();
    // A count of 0 names no set in particular and so counts as a change of them all. Otherwise one
    // of the given sets must be listed.
    if (auto* tick = AsTick())
        return tick->count == 0 || std::ranges::any_of(sets, [this](int set) { return ListsSet(set); });
    // A sunrise touches every set; the remaining kinds touch none.
    return AsSunrise() != nullptr;
}

bool DataNotify::ListsSet(int set) const
{
    auto* tick = AsTick();
    return tick && std::ranges::find(tick->sets, set) != std::end(tick->sets);
}

std::optional<int> DataNotify::GetConnCode() const
{
    return ValueOf(As<int32_t, RWS_SystemStatus>());
}

std::optional<int> DataNotify::GetExchange() const
{
    return ValueOf(As<int16_t, RWS_ExchChange, RWS_TradeInfoChange, RWS_ExtendedDataChange, RWS_ExchChangeStart,
        RWS_ExchChangeEnd>());
}

std::optional<int> DataNotify::GetInfoTable() const
{
    return ValueOf(As<int16_t, RWS_InfoDataChange>());
}

std::optional<int> DataNotify::GetGroupKind() const
{
    // Both records begin with the group kind, so a change of one group answers as well as a change
    // of the whole kind.
    return ValueOf(As<int16_t, RWS_GropTypeChange, RWS_GroupChange>());
}

std::optional<int> DataNotify::GetProduct() const
{
    return ValueOf(As<int16_t, RWS_ProductTradeInfoChange, RWS_ProductExtendedDataChange>());
}

void DataReceiver::Dispatch(const DataNotify& notify)
{
    // This kind is told without a record, so it must come before the payload check, which would
    // drop it.
    if (notify.GetKind() == RWS_DirectoryChange)
        return OnDirectoryChanged();
    if (!notify.HasPayload())
        return;
    switch (notify.GetKind()) {
    case RWS_SystemStatus:
        return OnConnectionChanged(*notify.GetConnCode());
    case RWS_ExchChange:
        return OnExchangeChanged(*notify.GetExchange());
    case RWS_ExchSymbolChage:
        return OnExchangeSymbolsChanged(*notify.AsExchSymbolChange());
    case RWS_InfoDataChange:
        return OnInfoTableChanged(*notify.GetInfoTable());
    case RWS_GropTypeChange:
        return OnGroupKindChanged(*notify.GetGroupKind());
    case RWS_GroupChange:
        return OnGroupChanged(*notify.AsGroupChange());
    case RWS_Sunrise:
        return OnSunrise(*notify.AsSunrise());
    case RWS_SymbolChange:
        return OnQuoteChanged(*notify.AsTick());
    case RWS_SymbolTick:
        return OnTick(*notify.AsTick());
    case RWS_SymbolTickListChange:
        return OnTickListChanged(*notify.AsTickListChange());
    case RWS_DatabaseChange:
        return OnDataItemChanged(*notify.AsItemChange());
    case RWS_TechnicalDataChange:
        return OnSeriesChanged(*notify.AsSeriesChange());
    case RWS_HistoryChange:
        return OnHistoryChanged(*notify.AsHistoryChange());
    case RWS_FixPageChange:
        return OnFixPageChanged(*notify.AsPageChange());
    case RWS_BackProcStatus:
        return OnJobStatus(*notify.AsJobStatus());
    case RWS_HtmlDataChange:
        return OnHtmlDataChanged(*notify.AsHtmlDataChange());
    case RWS_MsgData:
        return OnMsgData(*notify.AsMsgData());
    default:
        return;
    }
}
