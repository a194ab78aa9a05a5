/*
 * Checks, loads and saves the settings of a multi-chart pane. Load and Save walk one table of
 * attribute names and members, so an option added there is both read and written. Load takes
 * stored numbers as they are; Normalize and ApplyOptionParam bring them into range.
 */
#include "panes/multichart/MultiChartModeData.h"

#include "libs/files/AttrSet.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/StrUtil.h"
#include "services/StockMgr.h"

IMPLEMENT_DYNCREATE(CMultiChartModeData, CModeData)

namespace {

using Settings = CMultiChartModeData;

constexpr int UsualAcross = 3, WidestLine = 5, UsualLine = 2;
constexpr int ShortestCycle = 3, LongestCycle = 180; // seconds

// The names are the keys under which pages store the values, so renaming one makes Load fall back
// to the default for pages saved before. The members differ in type, hence a generic visitor.
void ForEachOption(auto visit)
{
    visit("LockSymbol", &Settings::LockSymbol);
    visit("Col", &Settings::Col);
    visit("Row", &Settings::Row);
    visit("Mark", &Settings::Mark);
    visit("VolChart", &Settings::VolChart);
    visit("CycleMode", &Settings::CycleMode);
    visit("CycleTime", &Settings::CycleTime);
    visit("ScreenStart", &Settings::ScreenStart);
    visit("LineWidth", &Settings::LineWidth);
    visit("ShowSymbolID", &Settings::ShowSymbolID);
}

// A value outside the range goes back to the usual one, not to the nearest bound: nine columns
// become 3, not 5.
void ResetUnlessWithin(int& value, int low, int high, int usual)
{
    if (value < low || value > high)
        value = usual;
}

}

void CMultiChartModeData::BringIntoRange()
{
    ResetUnlessWithin(Col, 1, MostAcross, UsualAcross);
    ResetUnlessWithin(Row, 1, MostAcross, UsualAcross);
    ResetUnlessWithin(CycleTime, ShortestCycle, LongestCycle, ShortestCycle);
    ResetUnlessWithin(LineWidth, 1, WidestLine, UsualLine);
    // Only the lower bound can be checked, since the length of the list isn't known here.
    ScreenStart = std::max(ScreenStart, 0);
}

void CMultiChartModeData::Normalize()
{
    CModeData::Normalize();
    SaveUserSymbolList(ListID);
    BringIntoRange();
    CQOSymbolListMgr::ReplaceSymbolListExchID(SymbolID, "TE", "TW");
}

// Goes beyond the font: the list, the symbol and the place in the list are dropped too, while the
// grid size and the drawing options stay.
void CMultiChartModeData::ResetFont()
{
    CModeData::ResetFont();
    ListID = CListID(ListUser, {});
    SymbolID.Empty();
    ScreenStart = 0;
}

void CMultiChartModeData::ApplyUserOptions()
{
    if (!UseUserFont)
        m_font = {};
    if (!UseUserList)
        ListID = CListID(ListUser, {});
}

// "<symbol>|<list id>"
void CMultiChartModeData::ApplySymbolParam(const CString& text)
{
    // A list id that can't be read leaves the present list in place.
    if (CListID list; list.FromString(CStrUtil::GetSubstringAfter(text, "|")))
        SetListID(list);
}

// "MC,<columns>,<rows>"
void CMultiChartModeData::ApplyOptionParam(const CString& text)
{
    if (text.GetLength() <= 2 || text.Left(2) != "MC")
        return;
    int comma = text.Find(',');
    // For "MC,4,2" the first comma is at 2 and atoi stops at the next one, so Col is 4; the search
    // then finds the comma at 4 and Row is 2. "MC,4" leaves Row as it was.
    for (auto* side : { &Col, &Row }) {
        if (comma >= 0 && comma + 1 < text.GetLength())
            *side = std::atoi(text.Mid(comma + 1));
        comma = comma < 0 ? comma : text.Find(',', comma + 1);
    }
    BringIntoRange();
}

CListID* CMultiChartModeData::GetListID(BOOL refresh)
{
    if (refresh)
        RefreshListID(ListID);
    return &ListID;
}

// ---- The symbol ---------------------------------------------------------------------------------------------------

BOOL CMultiChartModeData::GetActiveSymbol(CString& out)
{
    out = SymbolID;
    return !SymbolID.IsEmpty();
}

BOOL CMultiChartModeData::SetActiveSymbol(const CString& symbol, BOOL force, BOOL checkOnly)
{
    constexpr int NotForCharts = 5;
    if (symbol.IsEmpty() || !GetSymbolHub())
        return FALSE;
    // A known type decides alone, so force can't bring in a symbol of the refused type; force only
    // admits symbols whose type is unknown.
    if (auto type = GetSymbolType(symbol); type ? *type == NotForCharts : !force)
        return FALSE;
    if (!checkOnly)
        SymbolID = symbol;
    return TRUE;
}

BOOL CMultiChartModeData::IsActiveSymbolValid(const CString& symbol)
{
    return GetSymbolType(symbol).has_value();
}

// Keeps the present symbol only if the page was loaded with one.
void CMultiChartModeData::CheckActiveSymbol()
{
    if (m_storedSymbol.IsEmpty())
        SymbolID.Empty();
}

// ---- Storing ------------------------------------------------------------------------------------------------------

int CMultiChartModeData::Load(IAttrSet* set, int)
try {
    if (!set)
        return 0;
    CAttrSetHelper attributes(set);
    LoadFont(attributes);
    ListID = LoadListID(attributes, "ListID");
    attributes.GetOptionalAttr("MarkID", MarkID, "");
    attributes.GetOptionalAttr("SymbolID", SymbolID, "");
    m_storedSymbol = SymbolID;
    // A fresh object supplies the defaults for missing attributes, so they are set in one place,
    // the member initializers.
    Settings defaults;
    ForEachOption(
        [&](const char* key, auto member) { attributes.GetOptionalAttr(key, this->*member, defaults.*member); });
    LoadUserOptions(attributes);
    return 1;
} catch (const CAttrSetException&) {
    return 0;
}

int CMultiChartModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    CAttrSetHelper attributes(set);
    SaveFont(attributes);
    if (IsInit()) {
        attributes.SetAttr("ListID", ListID.ToString());
        attributes.SetAttr("MarkID", MarkID);
        attributes.SetAttr("SymbolID", SymbolID);
    }
    ForEachOption([&](const char* key, auto member) { attributes.SetAttr(key, this->*member); });
    SaveUserOptions(attributes);
    return 1;
}
