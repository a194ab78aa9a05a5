#include "panes/quote/QuoteModeData.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/StrUtil.h"
#include "pages/pane/PaneCommands.h"
#include "pages/settings/StoredValues.h"
#include "services/StockMgr.h"
#include "ui/BarCommands.h"
#include "ui/quote/QuoteFields.h"

IMPLEMENT_DYNCREATE(CQuoteModeData, CModeData)

namespace {

constexpr int RefusedSymbolType = 5;
constexpr int ColumnMargin = 6;
constexpr UINT WidestColumn = 4000;
constexpr char DeliveredTitlePrefix = '_';

void TakeDefaultTitle(CString& titleId)
{
    CString defaultId;
    if (GetSymbolHub() && GetSymbolHub()->GetDefaultTitleId(defaultId))
        titleId = defaultId;
}

bool IsSame(const CString& a, const CString& b)
{
    return a.CompareNoCase(b) == 0;
}
bool IsSame(const auto& a, const auto& b)
{
    return a == b;
}

// The symbol, or what it is a warrant on. Empty: no stock, and there are no warrants on it.
CString FindStockOfWarrants(const CString& symbol)
{
    CStockKey key;
    CString stock, warrants;
    if (!key.Setup(symbol))
        return {};
    GetUnderlyingId(&key, stock);
    if (!stock.IsEmpty() && !key.Setup(stock))
        return {};
    key.GetID(stock);
    key.GetExtAttrField(WarrantsOfStock, "V1", warrants);
    bool isStock = market::IsTypeAmong(
        key.GetSymbolType(), market::TypeStock, market::TypeEmergingStock, market::TypeGeneralStock);
    return isStock || !warrants.IsEmpty() ? stock : CString();
}

}

// Optional when read, always written.
template <class Visitor> void CQuoteModeData::ForEachViewField(Visitor visit)
{
    visit("SortIdxInList", &Values::SortIdxInList);
    visit("SortIdx", &Values::SortIdx);
    visit("FirstCol", &Values::FirstCol);
    visit("ScreenStart", &Values::ScreenStart);
    visit("GridAlign", &Values::GridAlign);
    visit("ShowHeader", &Values::ShowHeader);
    visit("ShowUpDownSymbol", &Values::ShowUpDownSymbol);
    visit("ShowSuttle", &Values::ShowSuttle);
}

// Optional when read, written only when they differ from their defaults.
template <class Visitor> void CQuoteModeData::ForEachRareField(Visitor visit)
{
    visit("BkCue", &Values::BkCue);
    visit("GroupType", &Values::GroupType);
    visit("GroupID", &Values::GroupID);
    visit("SelectedGroup", &Values::SelectedGroup);
    visit("CheckedAlertID", &Values::CheckedAlertID);
    visit("SelectAlertID", &Values::SelectAlertID);
    visit("ShowMessageField", &Values::ShowMessageField);
    visit("ShowType", &Values::ShowType);
    visit("BaseSymbol", &Values::BaseSymbol);
    visit("BasePrice", &Values::BasePrice);
    visit("Volatility", &Values::Volatility);
    visit("HoldDays", &Values::HoldDays);
    visit("WrtChartType", &Values::WrtChartType);
    visit("WrtActiveID", &Values::WrtActiveID);
}

void CQuoteModeData::CopyFrom(const CModeData& sameClass)
{
    CModeData::CopyFrom(sameClass);
    auto& other = dynamic_cast<const CQuoteModeData&>(sameClass);
    m_values = other.m_values;
    ShowCursor = other.ShowCursor;
}

void CQuoteModeData::Normalize()
{
    CModeData::Normalize();
    BringIntoRange();
    SaveUserList();
    RefreshListID(*GetListID(FALSE));
    if (GetSymbolHub() && !GetSymbolHub()->IsTitle(m_values.TitleListID))
        TakeDefaultTitle(m_values.TitleListID);
    CQOSymbolListMgr::ReplaceSymbolListExchID(m_values.ActiveSymbolID, "TE", "TW");
}

// A page file may say anything.
void CQuoteModeData::BringIntoRange()
{
    auto& values = m_values;
    values.Row = std::clamp(values.Row, 1, MostGrids);
    values.Column = std::clamp(values.Column, 1, MostGrids);
    values.CycleTime = std::clamp(values.CycleTime, ShortestCycleSeconds, LongestCycleSeconds);
    values.ScreenStart = std::max(values.ScreenStart, 0);
    values.FirstCol = std::max(values.FirstCol, -1);
    if (values.GridAlign != AlignFromLast)
        values.GridAlign = AlignFromFirst;
    if (std::ranges::any_of(values.ColumnWidth, [](UINT width) { return width > WidestColumn; }))
        values.ColumnWidth.clear();
    auto groupCount = std::min(values.GroupID.size(), values.GroupType.size());
    values.GroupID.resize(groupCount);
    values.GroupType.resize(groupCount);
    std::erase_if(values.SelectedGroup, [&](UINT index) { return index >= groupCount; });
}

void CQuoteModeData::ResetFont()
{
    CModeData::ResetFont();
    m_values.ListID = CListID(ListUser, {});
    TakeDefaultTitle(m_values.TitleListID);
}

int CQuoteModeData::Load(IAttrSet* set, int)
try {
    CAttrSetHelper attributes(set);
    auto& values = m_values;
    auto readOptional = stored_values::ReadOptional(attributes, values);

    LoadFont(attributes);
    values.ListID = LoadListID(attributes, "ListID");
    readOptional("ActiveSymbolID", &Values::ActiveSymbolID);
    values.LoadedActiveSymbolID = values.ActiveSymbolID;
    readOptional("TitleListID", &Values::TitleListID);

    attributes.GetAttr("ShowTitle", values.ShowTitle);
    readOptional("ShowSubTitle", &Values::ShowSubTitle);
    readOptional("SubTitleCnt", &Values::SubTitleCnt);
    attributes.GetAttr("LockSymbol", values.LockSymbol);
    attributes.GetOptionalAttr("LockGroup", values.LockGroup, true);
    readOptional("Row", &Values::Row);
    attributes.GetAttr("Column", values.Column);
    attributes.GetAttr("CycleMode", values.CycleMode);
    readOptional("PartialSort", &Values::PartialSort);
    readOptional("ColumnWidth", &Values::ColumnWidth);
    attributes.GetAttr("SortColumn", values.SortColumn);
    attributes.GetAttr("Ascending", values.Ascending);
    attributes.GetAttr("CycleTime", values.CycleTime);

    ForEachViewField(readOptional);
    attributes.GetOptionalAttr("ShowCursor", ShowCursor, 0);
    readOptional("SignalCue", &Values::SignalCue);
    ForEachRareField(readOptional);
    LoadUserOptions(attributes);

    CString conditions;
    attributes.GetOptionalAttr("AlertCondition", conditions, "");
    values.AlertCondition.clear();
    attr_text::Read(conditions, values.AlertCondition);
    return 1;
} catch (const CAttrSetException&) {
    return 0;
}

int CQuoteModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    const Values defaults;
    CAttrSetHelper attributes(set);
    auto& values = m_values;

    SaveFont(attributes);
    if (IsInit()) {
        attributes.SetAttr("ListID", values.ListID.ToString());
        attributes.SetAttr("TitleListID", values.TitleListID);
        attributes.SetAttr("ActiveSymbolID", values.ActiveSymbolID);
    }
    attributes.SetAttr("ShowTitle", values.ShowTitle);
    attributes.SetAttr("ShowSubTitle", values.ShowSubTitle);
    attributes.SetAttr("SubTitleCnt", values.SubTitleCnt);
    attributes.SetAttr("LockSymbol", values.LockSymbol);
    attributes.SetAttr("LockGroup", values.LockGroup);
    attributes.SetAttr("Row", values.Row);
    attributes.SetAttr("Column", values.Column);
    attributes.SetAttr("CycleMode", values.CycleMode);
    attributes.SetAttr("PartialSort", values.PartialSort);
    if (!m_autoColumnWidth)
        attributes.SetAttr("ColumnWidth", values.ColumnWidth);
    attributes.SetAttr("SortColumn", values.SortColumn);
    attributes.SetAttr("Ascending", values.Ascending);
    attributes.SetAttr("CycleTime", values.CycleTime);

    ForEachViewField(stored_values::Write(attributes, values));
    attributes.SetAttr("ShowCursor", ShowCursor);
    ForEachRareField([&](const char* key, auto field) {
        if (!IsSame(values.*field, defaults.*field))
            attributes.SetAttr(key, values.*field);
    });
    SaveUserOptions(attributes);
    if (auto conditions = attr_text::Write(values.AlertCondition); !conditions.IsEmpty())
        attributes.SetAttr("AlertCondition", conditions);
    return 1;
}

void CQuoteModeData::ApplyParam(const CString& text, BOOL)
{
    auto head = CStrUtil::GetSubstringBefore(text, ";");
    if (m_values.ShowType == ShowWarrantAnalysis)
        AnalyzeWarrantsFor(head.SpanExcluding("|"));
    else if (CListID list; list.FromString(head.Mid(head.Find('|') + 1)))
        SetListID(list);
    auto titleId = CStrUtil::GetSubstringAfter(text, ";");
    if (titleId.IsEmpty())
        return;
    if (m_values.TitleListID != m_addressedTitle)
        m_replacedTitle = m_values.TitleListID;
    m_values.TitleListID = m_addressedTitle = titleId;
}

bool CQuoteModeData::CanShow(const CString& parameter) const
{
    return m_values.ShowType != ShowWarrantAnalysis || !FindStockOfWarrants(parameter.SpanExcluding("|;")).IsEmpty();
}

void CQuoteModeData::AnalyzeWarrantsFor(const CString& symbol)
{
    auto underlying = FindStockOfWarrants(symbol);
    if (underlying.IsEmpty() || IsSame(underlying, m_values.BaseSymbol))
        return;
    const Values defaults;
    m_values.BaseSymbol = underlying;
    m_values.BasePrice = defaults.BasePrice;
    m_values.Volatility = defaults.Volatility;
}

void CQuoteModeData::SwapAddressed()
{
    if (m_values.TitleListID != m_addressedTitle)
        return;
    std::swap(m_addressedTitle, m_replacedTitle);
    m_values.TitleListID = m_addressedTitle;
}

void CQuoteModeData::ApplyUserOptions()
{
    CModeData::ApplyUserOptions();
    if (m_values.TitleListID[0] != DeliveredTitlePrefix)
        m_values.TitleListID.Empty();
    m_values.ColumnWidth.clear();
    m_values.FirstCol = 1;
}

CListID* CQuoteModeData::GetListID(BOOL refresh)
{
    auto& list = m_values.ListID;
    if (m_values.ShowType != ShowWarrantAnalysis)
        RefreshListID(list);
    else if (list.GetType() != ListGroup)
        list.SetData(ListExplicit, list.GetID());
    return &list;
}

CListID& CQuoteModeData::GetBoundListID()
{
    return *GetListID(m_values.ListID.GetType() != ListHolding);
}

BOOL CQuoteModeData::CanChooseList(UINT selector) const
{
    return CModeData::CanChooseList(selector) && !(selector == ListCategoryBox && m_values.LockGroup);
}

BOOL CQuoteModeData::GetActiveSymbol(CString& out)
{
    out = m_values.ActiveSymbolID;
    return !out.IsEmpty();
}

BOOL CQuoteModeData::SetActiveSymbol(const CString& symbol, BOOL force, BOOL checkOnly)
{
    auto type = GetSymbolType(symbol);
    if (type ? *type == RefusedSymbolType : !force)
        return FALSE;
    if (!type || !checkOnly)
        m_values.ActiveSymbolID = symbol;
    return TRUE;
}

BOOL CQuoteModeData::IsActiveSymbolValid(const CString& symbol)
{
    return GetSymbolType(symbol).has_value();
}

void CQuoteModeData::CheckActiveSymbol()
{
    if (m_values.LoadedActiveSymbolID.IsEmpty())
        ClearActiveSymbol();
}

BOOL CQuoteModeData::GetTitleText(CString& out)
{
    out = m_values.TitleListID;
    return TRUE;
}

void CQuoteModeData::ResetColumnWidths(int count)
{
    m_values.ColumnWidth.assign(static_cast<std::size_t>(std::max(count, 0)), 0);
}

void CQuoteModeData::SetColumnWidth(int column, int width, BOOL addsMargin)
{
    if (column >= 0 && column < GetColumnWidthCount())
        m_values.ColumnWidth[column] = static_cast<UINT>(std::max(width, 0) + (addsMargin ? ColumnMargin : 0));
}

void CQuoteModeData::SetSort(int column, int ascending)
{
    m_values.SortColumn = column;
    m_values.Ascending = ascending;
}
