/*
 * Keeps a news pane's settings, moves them to and from an attribute set, and turns them into query
 * criteria. The fields that decide which news is listed are handled as one tuple, so they are
 * compared, remembered and swapped together. An address can replace that filter for a while:
 * ApplyParam remembers the user's own filter beside the given one, and SwapAddressed exchanges the
 * two.
 */
#include "news/pane/NewsModeData.h"

#include "libs/files/AttrSet.h"
#include "libs/text/Texts.h"
#include "news/model/NewsCriteria.h"
#include "services/StockMgr.h"

IMPLEMENT_DYNCREATE(CNewsModeData, CModeData)

namespace {

// Keeps what stands before the first ";" or "|": "AB|x;y" becomes "AB|x", then "AB".
CString GetCode(const CString& param)
{
    return param.SpanExcluding(";").SpanExcluding("|");
}

}

// Load and Save both walk this one table, so a key added here is read and written under the same
// name.
template <class Visitor> void CNewsModeData::ForEachRequired(Visitor visit)
{
    visit("Type", &Values::Type);
    visit("Speed", &Values::Speed);
    visit("TopSize", &Values::TopSize);
    visit("DownSize", &Values::DownSize);
    visit("FilterSymbol", &Values::FilterSymbol);
    visit("FilterProvider", &Values::FilterProvider);
    visit("FilterCat", &Values::FilterCat);
    visit("arProvider", &Values::arProvider);
    visit("arCat", &Values::arCat);
}

void CNewsModeData::Normalize()
{
    CModeData::Normalize();
    if (values.Type < Titles || values.Type > TextAlone)
        values.Type = Titles;
    if (values.Speed < Fast || values.Speed > Slow)
        values.Speed = Medium;
    // The sum is taken in 64 bits because two large ints would overflow. One size may be 0, as in
    // 0 and 5, but not both.
    if (values.TopSize < 0 || values.DownSize < 0 || values.TopSize + std::int64_t { values.DownSize } == 0)
        values.TopSize = values.DownSize = 1;
    // The comparison turns 1 into 1 and any other number into 0.
    values.ContentType = values.ContentType == ChosenNews;
    SaveUserSymbolList(values.WatchListID);
    if (values.FilterSymbol)
        RefreshListID(values.WatchListID);
}

void CNewsModeData::ResetFont()
{
    CModeData::ResetFont();
    values.WatchListID = CListID(ListUser, {});
}

// Writes straight into the live values. A CAttrSetException ends it with 0, and fields read before
// that keep what was read.
int CNewsModeData::Load(IAttrSet* set, int)
try {
    CAttrSetHelper attributes(set);
    LoadFont(attributes);
    values.WatchListID = LoadListID(attributes, "WatchListID");
    ForEachRequired([&](const char* key, auto field) { attributes.GetAttr(key, values.*field); });
    attributes.GetOptionalAttr("ShowTitle", values.ShowTitle, 1);
    // A set without this key shows the text, while a newly made object starts with 0.
    attributes.GetOptionalAttr("ShowDetailWnd", values.ShowDetailWnd, 1);
    LoadUserOptions(attributes);
    attributes.GetOptionalAttr("ContentType", values.ContentType, 0);
    return 1;
} catch (const CAttrSetException&) {
    return 0;
}

int CNewsModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    CAttrSetHelper attributes(set);
    SaveFont(attributes);
    if (IsInit())
        attributes.SetAttr("WatchListID", values.WatchListID.ToString());
    ForEachRequired([&](const char* key, auto field) { attributes.SetAttr(key, values.*field); });
    attributes.SetAttr("ShowTitle", values.ShowTitle);
    attributes.SetAttr("ShowDetailWnd", values.ShowDetailWnd);
    attributes.SetAttr("ContentType", values.ContentType);
    SaveUserOptions(attributes);
    return 1;
}

bool CNewsModeData::IsForShownTab(const CString& parameter) const
{
    auto code = GetCode(parameter);
    CNewsCriteria known;
    return code == GetString(texts::AllProviders)
        || (!code.IsEmpty() && GetSymbolHub() && GetSymbolHub()->FillNewsCriteria(&known)
            && known.SelectProviders({ code }));
}

void CNewsModeData::ApplyParam(const CString& text, BOOL)
{
    // Copies the fields, since TieFilter gives references that SetFilter is about to change.
    Filter before = TieFilter(values);
    SetFilter(GetCode(text));
    // Still the filter of the last address: then the user's own is the one remembered earlier.
    // With own A, addresses B and C leave A as own and C as given. Had the user changed B to D
    // first, D would become own.
    bool wasGiven = m_replaced && before == m_replaced->given;
    m_replaced = Replaced { wasGiven ? m_replaced->own : before, TieFilter(values) };
}

void CNewsModeData::SwapAddressed()
{
    // A filter changed since the address was applied belongs to the user and is left alone.
    if (!m_replaced || TieFilter(values) != m_replaced->given)
        return;
    TieFilter(values) = m_replaced->own;
    // After the swap "given" again equals the live values, so a second call undoes the first.
    std::swap(m_replaced->own, m_replaced->given);
}

// Providers are tried before stocks, so a code that is both counts as a provider. A stock is
// ignored while a category filter is on, and an unknown code changes nothing.
void CNewsModeData::SetFilter(const CString& code)
{
    if (code == GetString(texts::AllProviders)) {
        values.FilterProvider = values.FilterCat = values.FilterSymbol = 0;
        values.arProvider.clear();
        values.arCat.clear();
        return;
    }
    CNewsCriteria known;
    auto* hub = GetSymbolHub();
    if (code.IsEmpty() || !hub)
        return;
    if (hub->FillNewsCriteria(&known) && known.SelectProviders({ code })) {
        values.ContentType = QuoteServiceNews; // whose provider it is
        SetProvider(code);
    } else if (!values.FilterCat && GetSymbolType(code)) {
        values.FilterSymbol = 1;
        values.WatchListID = CListID(ListExplicit, code);
    }
}

void CNewsModeData::SetProvider(const CString& code)
{
    values.FilterProvider = 1;
    values.arProvider = { code };
}

// Refreshes the list whatever the argument, and hands out the live member, not a copy.
CListID* CNewsModeData::GetListID(BOOL refresh)
{
    RefreshListID(values.WatchListID);
    return &values.WatchListID;
}

void CNewsModeData::Select(CNewsCriteria& criteria) const
{
    bool isChosenSource = criteria.SelectProviders(values.arProvider);
    criteria.SelectCategories(values.arCat);
    criteria.FilterProvider = values.FilterProvider && isChosenSource;
    criteria.FilterCat = values.FilterCat;
    criteria.FilterSymbol = values.FilterSymbol;
}

bool CNewsModeData::ShowsText() const
{
    return values.Type == TextAlone || (values.Type == TitlesAndText && values.ShowDetailWnd);
}

// Compares the stored fields, so another list counts as a difference even while FilterSymbol is 0.
bool CNewsModeData::HasSameFilter(const CNewsModeData& other) const
{
    return TieFilter(values) == TieFilter(other.values);
}
