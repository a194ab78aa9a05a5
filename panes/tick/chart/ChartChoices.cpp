/*
 * Decides which indicator and which benchmarks a page uses, and keeps the choices in the stock
 * file: indicators by symbol type, benchmarks by symbol. One group of functions applies stored
 * choices when a symbol is shown, the other opens a dialog and returns true when something was
 * changed. A dialog runs its own message loop, so the page can move to another symbol meanwhile.
 * For that reason results are stored for the symbol the dialog was opened with, and the page's
 * settings are checked again before they take them.
 */
#include "panes/tick/chart/ChartChoices.h"

#include "libs/market/SymbolTypes.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/chart/BenchListDlg.h"
#include "panes/tick/chart/ChartSeries.h"
#include "panes/tick/chart/IndicatorCatalog.h"
#include "panes/tick/chart/IndicatorDlg.h"
#include "panes/tick/TickModeData.h"
#include "ui/intraday/TickList.h"

namespace {

constexpr const char* StoredIndicatorName = "Ind";

int GetStoredIndicator(int symbolType)
{
    // Stays 0 if the call leaves it alone, so an absent entry reads the same as a stored 0.
    int id = 0;
    CStockKey::fnSymbolTypeGetInt(symbolType, StoredIndicatorName, id);
    return id;
}

void StoreIndicator(int symbolType, int id)
{
    // Saves writing the stock file when nothing changes, as this runs on each selection for a
    // symbol and not just after the dialog.
    if (id == GetStoredIndicator(symbolType))
        return;
    CStockKey::fnSymbolTypeSetInt(symbolType, StoredIndicatorName, id);
    CStockKey::fnUpdateStockFile();
}

bool IsAccepted(CWnd& pane, CDialog& dialog)
{
    WindowGuard alive(&pane);
    CSingleDBChecker checker;
    // The order counts: a failed check keeps the dialog from opening, and the guard is asked last
    // because the pane may be destroyed while the dialog is up.
    return checker.Check(&pane) && qoDoModal(&dialog) == IDOK && alive;
}

}

bool SupportsIndicator(const CStockAttr& symbol)
{
    using namespace market;
    int type = symbol.GetSymbolType();
    if (type == TypeGeneralIndex)
        return symbol.GetSubType() == 1 || symbol.GetSubType() == 2; // of China and Hong Kong
    return IsExchangeIndex(type) || IsTypeAmong(type, TypeStock, TypeFutures)
        || (type >= TypeOption && type <= TypeForeignIndexFutures);
}

bool SelectIndicatorForSymbolType(CTickModeData& settings, const CStockAttr& symbol)
{
    int type = symbol.GetSymbolType(), subType = symbol.GetSubType(), before = settings.GetInd();
    // The page's present indicator comes first, then the one stored for the type, then the
    // default, with a negative default taken as 0. If 7 is shown but not offered and 3 is stored
    // and offered, the result is 3. An indicator that is kept also replaces what was stored for
    // the new type.
    int id = IsIndicatorOffered(type, subType, before) ? before : GetStoredIndicator(type);
    if (!IsIndicatorOffered(type, subType, id))
        id = std::max(0, GetDefaultIndicator(type, subType));
    StoreIndicator(type, id);
    settings.SetInd(id);
    return id != before;
}

bool ChooseIndicator(CWnd& pane, CTickModeData& settings)
{
    CStockAttr symbol(settings.GetSymbolID());
    int before = settings.GetInd();
    CIndicatorDlg dialog(settings.GetShowInd(), symbol.GetSymbolType(), symbol.GetSubType(), before, &pane);
    if (!IsAccepted(pane, dialog)
        || (dialog.GetDrawIndicator() == settings.GetShowInd() && dialog.GetIndicatorId() == before))
        return false;
    StoreIndicator(symbol.GetSymbolType(), dialog.GetIndicatorId());
    settings.SetShowInd(dialog.GetDrawIndicator());
    // The page may have gone on to a symbol of another type.
    if (CStockAttr now(settings.GetSymbolID());
        IsIndicatorOffered(now.GetSymbolType(), now.GetSubType(), dialog.GetIndicatorId()))
        settings.SetInd(dialog.GetIndicatorId());
    return true;
}

void ReadBenchmarks(CTickModeData& settings, CStockKey* key, bool takesStoredMarks)
{
    for (int kind : { CBenchList::Absolute, CBenchList::Relative })
        settings.GetBenchmarkList(kind)->Refresh(key, takesStoredMarks);
    // Relative is the fallback: the stored index is read only if there is a key and the absolute
    // list has symbols, and a value other than Absolute is turned back. The lists must be
    // refreshed before that count is taken.
    int index = CBenchList::Relative;
    if (key && settings.GetBenchmarkList(CBenchList::Absolute)->GetCount() > 0)
        key->fnStockDataGetInt(CBenchList::StoredIndexName, index);
    settings.SetBenchmarkListIndex(index == CBenchList::Absolute ? index : CBenchList::Relative);
}

bool ChooseBenchmarks(CWnd& pane, CTickModeData& settings)
{
    auto key = OpenStockKey(settings.GetSymbolID());
    // The dialog works on copies, so the page's own lists stay as they are until its result is
    // accepted.
    auto relative = *settings.GetBenchmarkList(CBenchList::Relative),
         absolute = *settings.GetBenchmarkList(CBenchList::Absolute);
    int index = settings.GetBenchmarkListIndex();
    CBenchListDlg dialog(settings.GetShowBenchmark(), index, &relative, &absolute, &pane);
    if (!key || !IsAccepted(pane, dialog))
        return false;
    if (dialog.GetShowBenchmark() == settings.GetShowBenchmark() && dialog.GetListIndex() == index
        && *dialog.GetList(CBenchList::Relative) == relative && *dialog.GetList(CBenchList::Absolute) == absolute)
        return false;

    key->fnStockDataSetInt(CBenchList::StoredIndexName, dialog.GetListIndex());
    dialog.GetList(CBenchList::Relative)->SaveCustom(key.get());
    // The lists and their index belong to the key's symbol, so they are stored there in any case
    // but reach the page only if it still shows that symbol. Whether benchmarks are shown is a
    // setting of the page and is taken over regardless.
    bool isStillShown = key->IsMyID(settings.GetSymbolID());
    for (int kind : { CBenchList::Relative, CBenchList::Absolute }) {
        dialog.GetList(kind)->SaveList(key.get());
        if (isStillShown)
            *settings.GetBenchmarkList(kind) = *dialog.GetList(kind);
    }
    CStockKey::fnUpdateStockFile();
    if (isStillShown)
        settings.SetBenchmarkListIndex(dialog.GetListIndex());
    settings.SetShowBenchmark(dialog.GetShowBenchmark());
    return true;
}
