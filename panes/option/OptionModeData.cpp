/*
 * Holds the settings of an option chain, reads and writes them as attributes and brings odd values
 * back into range. It also decides which option product the chain is on: from a parameter, from
 * the stored symbol or, when there is none, from the first usable row of the catalog. The catalog
 * is the measure for a new symbol too, since SetActiveSymbol takes only products listed there and
 * not hidden. FindProductOf leads from a contract, an underlying or a future to such a product.
 */
#include "panes/option/OptionModeData.h"

#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/StrUtil.h"
#include "pages/settings/StoredValues.h"
#include "services/StockList.h"
#include "services/StockMgr.h"

#include <algorithm>

IMPLEMENT_DYNCREATE(COptionModeData, CModeData)

namespace {

constexpr int CatalogColumns = 5, ItemKeyColumn = 4, HiddenColumn = 5;
constexpr int FuturesRelation = 3;
constexpr UINT WidestColumn = 4000;
constexpr UINT FirstBadField = market::FieldLimit;

bool IsHidden(const CStringArray& row)
{
    // The flag is the sixth column. A row with only five is complete without it and counts as
    // shown.
    return row.GetSize() > HiddenColumn && std::atoi(row[HiddenColumn]) == 1;
}

CString GetFirstCatalogItem()
{
    if (auto* rows = CStockKey::GetInfoArray(market::InfoOptionCatalog))
        for (auto* row : *rows)
            if (row && row->GetSize() >= CatalogColumns)
                return (*row)[ItemKeyColumn];
    return {};
}

CString GetUnderlying(const CString& symbol)
{
    CString underlying;
    if (GetSymbolHub())
        GetSymbolHub()->LookUpSymbolGetString(market::FieldUnderlying, symbol, underlying);
    return underlying;
}

// The index of the group of that name, -1 when there is none.
int FindGroup(const CQOSymbolListMgr& lists, int kind, void* parent, const CString& name, GroupInfo& info)
{
    // On success info describes the group found, and callers go on with its id.
    for (int i = 0, count = lists.GetGroupCount(kind, parent); i < count; ++i)
        if (lists.GetGroupInfo(kind, parent, i, &info) && name.CompareNoCase(info.name) == 0)
            return i;
    return -1;
}

// "<list type>,<group>,<sub-group>" names the product whose contracts the sub-group lists.
CString FindGroupSymbol(const CString& text)
{
    // For "3,Index,Weekly" first is 1 and second is 7, so the group is the five letters from 2 and
    // the sub-group starts at 8. With fewer than two commas second is -1.
    int first = text.Find(','), second = text.Find(',', first + 1);
    auto* lists = GetSymbolLists();
    if (second < 0 || !lists)
        return {};
    int kind = std::atoi(text.Left(first));
    GroupInfo info {};
    void *group = nullptr, *member = nullptr;
    CString ids;
    // The order matters: the id in info opens the group before the second search overwrites info
    // with the sub-group.
    if (FindGroup(*lists, kind, nullptr, text.Mid(first + 1, second - first - 1), info) < 0
        || !lists->GetGroupHandle(kind, info.id, &group)
        || FindGroup(*lists, kind, group, text.Mid(second + 1), info) < 0
        || !lists->GetGroupHandle(kind, info.id, &member) || !lists->GetGroupListIDs(member, ids))
        return {};
    return CStrUtil::GetSubstringBefore(ids, ",");
}

}

void COptionModeData::Normalize()
{
    BringIntoRange();
    CModeData::Normalize();
    CQOSymbolListMgr::ReplaceSymbolListExchID(m_values.SymbolID, "TE", "TW");
}

// A page file may say anything.
void COptionModeData::BringIntoRange()
{
    // A value out of range becomes 1, not the nearest bound: with a last of 2, both 0 and 7 turn
    // into 1.
    auto keep = [](int& value, int last) {
        if (value < 1 || value > last)
            value = 1;
    };
    keep(m_values.Type, ByStrike);
    keep(ShowType, LayoutSpreads);
    keep(PriceSortType, SortDescending);
    keep(FieldType, ColumnsAreMonths);
    keep(SpreadQuoteType, BearPut);
    keep(m_values.GridAlign, 2);
    // Too long a cycle falls back to the shortest as well, not to the longest.
    if (m_values.CycleSec < ShortestCycleSeconds || m_values.CycleSec > LongestCycleSeconds)
        m_values.CycleSec = ShortestCycleSeconds;
    // Bad fields go first, so that a list made up of nothing else is empty by the next test and
    // gets the default columns.
    std::erase_if(m_values.TitleID, [](UINT field) { return field == 0 || field >= FirstBadField; });
    if (m_values.TitleID.empty())
        SetDefaultTitleIDs(m_values.TitleID);
    // One width above the limit discards its whole list, since the others may be wrong too: 80 and
    // 5000 leave nothing. The other two lists stay.
    for (auto* widths : { &m_values.CallGridColWidth, &m_values.PutGridColWidth, &m_values.SpreadQuoteGridColWidth })
        if (std::ranges::any_of(*widths, [](UINT width) { return width > WidestColumn; }))
            widths->clear();
}

int COptionModeData::Load(IAttrSet* set, int)
try {
    CAttrSetHelper attributes(set);
    auto read = stored_values::ReadOptional(attributes, m_values);

    LoadFont(attributes);
    attributes.GetAttr("SymbolID", m_values.SymbolID);
    // Remembers what the file said; CheckActiveSymbol tests this and not the symbol of the moment,
    // which may have changed since.
    m_loadedSymbol = m_values.SymbolID;
    read("Type", &Values::Type);
    read("CycleMode", &Values::CycleMode);
    read("CycleSec", &Values::CycleSec);
    read("TitleID", &Values::TitleID);
    read("CallGridColWidth", &Values::CallGridColWidth);
    read("PutGridColWidth", &Values::PutGridColWidth);
    read("SpreadQuoteGridColWidth", &Values::SpreadQuoteGridColWidth);
    read("ActiveItem", &Values::ActiveItem);
    read("ScrollPosInfo", &Values::ScrollPosInfo);
    read("Call", &Values::Call);
    read("SortColumn", &Values::SortColumn);
    read("Ascending", &Values::Ascending);
    read("FirstCol", &Values::FirstCol);
    read("GridAlign", &Values::GridAlign);
    read("FitColumnWidth", &Values::FitColumnWidth);
    attributes.GetOptionalAttr("ShowType", ShowType, LayoutBoth);
    attributes.GetOptionalAttr("SpreadQuoteType", SpreadQuoteType, BullCall);
    attributes.GetOptionalAttr("PriceSortType", PriceSortType, SortAscending);
    attributes.GetOptionalAttr("FieldType", FieldType, ColumnsAreFields);
    attributes.GetOptionalAttr("ShowQuote", ShowQuote, false);
    attributes.GetOptionalAttr("ShowArbitrage", ShowArbitrage, false);
    read("CallProdID", &Values::CallProdID);
    read("PutProdID", &Values::PutProdID);
    read("Separator", &Values::Separator);
    read("SymbolGroupInfo", &Values::SymbolGroupInfo);
    read("PriceGapInfo", &Values::PriceGapInfo);
    LoadUserOptions(attributes);
    return 1;
} catch (const CAttrSetException&) {
    // What was read before the exception stays in the members; only the result tells that the rest
    // is missing.
    return 0;
}

int COptionModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    CAttrSetHelper attributes(set);
    auto write = stored_values::WriteChanged(attributes, m_values);
    // Leaves out values equal to the default, so each default here must be the one Load fills in.
    // If they differed, an unsaved value would come back as another.
    auto writeOwn = [&](const char* key, const auto& value, const auto& defaultValue) {
        if (value != defaultValue)
            attributes.SetAttr(key, value);
    };

    SaveFont(attributes);
    attributes.SetAttr("SymbolID", m_values.SymbolID);
    write("Type", &Values::Type);
    write("CycleMode", &Values::CycleMode);
    write("CycleSec", &Values::CycleSec);
    attributes.SetAttr("TitleID", m_values.TitleID);
    attributes.SetAttr("CallGridColWidth", m_values.CallGridColWidth);
    attributes.SetAttr("PutGridColWidth", m_values.PutGridColWidth);
    attributes.SetAttr("SpreadQuoteGridColWidth", m_values.SpreadQuoteGridColWidth);
    write("ActiveItem", &Values::ActiveItem);
    write("ScrollPosInfo", &Values::ScrollPosInfo);
    write("SortColumn", &Values::SortColumn);
    write("Call", &Values::Call);
    write("Ascending", &Values::Ascending);
    write("FirstCol", &Values::FirstCol);
    write("GridAlign", &Values::GridAlign);
    write("FitColumnWidth", &Values::FitColumnWidth);
    writeOwn("ShowType", ShowType, LayoutBoth);
    writeOwn("SpreadQuoteType", SpreadQuoteType, BullCall);
    writeOwn("PriceSortType", PriceSortType, SortAscending);
    writeOwn("FieldType", FieldType, ColumnsAreFields);
    writeOwn("ShowQuote", ShowQuote, false);
    writeOwn("ShowArbitrage", ShowArbitrage, false);
    write("CallProdID", &Values::CallProdID);
    write("PutProdID", &Values::PutProdID);
    // An empty rectangle stands for no stored position and is not written.
    if (!m_values.Separator.IsRectEmpty())
        attributes.SetAttr("Separator", m_values.Separator);
    write("SymbolGroupInfo", &Values::SymbolGroupInfo);
    attributes.SetAttr("PriceGapInfo", m_values.PriceGapInfo);
    SaveUserOptions(attributes);
    return 1;
}

void COptionModeData::ApplyParam(const CString& text, BOOL)
{
    // Cuts at the first semicolon, then at the first bar: "A|x;y" becomes "A|x" and then "A". A
    // comma in what remains means a group path instead of a symbol.
    auto head = CStrUtil::GetSubstringBefore(CStrUtil::GetSubstringBefore(text, ";"), "|");
    auto symbol = head.Find(',') > 0 ? FindGroupSymbol(head) : head;
    // A group that cannot be found leaves the present symbol as it is.
    if (!symbol.IsEmpty())
        m_values.SymbolID = symbol;
}

void COptionModeData::ApplyUserOptions()
{
    // Without the user's own font the column widths go back to the standard along with it.
    if (UseUserFont)
        return;
    m_font = {};
    m_values.CallGridColWidth.clear();
    m_values.PutGridColWidth.clear();
    m_values.SpreadQuoteGridColWidth.clear();
}

BOOL COptionModeData::GetActiveSymbol(CString& out)
{
    // The fallback is stored, not just returned, so later calls and Save see the same symbol.
    if (m_values.SymbolID.IsEmpty())
        m_values.SymbolID = GetFirstCatalogItem();
    out = m_values.SymbolID;
    return !out.IsEmpty();
}

BOOL COptionModeData::SetActiveSymbol(const CString& symbol, BOOL, BOOL checkOnly)
{
    // The test runs in both cases; checkOnly just keeps the symbol from being stored.
    if (!IsOptionProduct(symbol))
        return FALSE;
    if (!checkOnly)
        m_values.SymbolID = symbol;
    return TRUE;
}

BOOL COptionModeData::GetSyncSymbol(CString& out)
{
    CStringArray futures;
    // On FALSE out is left as the caller passed it.
    if (!GetSymbolHub() || !GetSymbolHub()->GetRelatedSymbolIDs(m_values.SymbolID, FuturesRelation, &futures)
        || futures.IsEmpty())
        return FALSE;
    out = futures[0];
    return TRUE;
}

BOOL COptionModeData::IsActiveSymbolValid(const CString& symbol)
{
    // Looser than SetActiveSymbol: any symbol with a known type will do, even one that is no
    // option product.
    return GetSymbolType(symbol).has_value();
}

void COptionModeData::CheckActiveSymbol()
{
    if (m_loadedSymbol.IsEmpty())
        ClearActiveSymbol();
}

void COptionModeData::SetDefaultTitleIDs(std::vector<UINT>& fieldIds)
{
    // A fresh Values carries the default columns in its member initializers, so they are defined
    // in one place.
    fieldIds = Values().TitleID;
}

bool COptionModeData::GetOptionProductList(CString& out)
{
    out.Empty();
    auto* rows = CStockKey::GetInfoArray(market::InfoOptionCatalog);
    if (!rows)
        return false;
    for (auto* row : *rows) {
        // The list may be partly filled when this returns false.
        if (!row)
            return false;
        if (row->GetSize() >= CatalogColumns && !IsHidden(*row))
            out += (*row)[ItemKeyColumn] + ",";
    }
    return true;
}

// Whole keys: one may be part of another.
bool COptionModeData::IsOptionProduct(const CString& symbol)
{
    CString products;
    // Each key in the list ends with a comma, so one more in front encloses them all: ",ABC,DEF,"
    // contains ",ABC," but not ",AB,". A symbol with a comma is refused first, since "ABC,DEF"
    // would match across two keys.
    return !symbol.IsEmpty() && symbol.Find(',') < 0 && GetOptionProductList(products)
        && ("," + products).Find("," + symbol + ",") >= 0;
}

CString COptionModeData::FindProductOf(const CString& symbol)
{
    CString products;
    // Tries the cheap answers first: the symbol is a product itself, or its underlying is one.
    if (IsOptionProduct(symbol))
        return symbol;
    auto underlying = GetUnderlying(symbol);
    if (IsOptionProduct(underlying))
        return underlying;
    // A symbol of unknown type has an empty optional here, which equals no type, so it ends here
    // too.
    if (GetSymbolType(symbol) != market::TypeFutures)
        return {};
    GetOptionProductList(products);
    for (int place = 0; place >= 0 && place < products.GetLength();) {
        auto product = products.Tokenize(",", place);
        CStringArray futures;
        // A future fits the first listed product that has a related future on the same underlying.
        if (!product.IsEmpty() && GetSymbolHub()->GetRelatedSymbolIDs(product, FuturesRelation, &futures)
            && std::ranges::any_of(futures, [&](auto& id) { return GetUnderlying(id) == underlying; }))
            return product;
    }
    return {};
}

void COptionModeData::SetSortInfo(bool call, int column, int ascending)
{
    // Only the settings change; nothing is sorted here.
    m_values.Call = call;
    m_values.SortColumn = column;
    m_values.Ascending = ascending;
}
