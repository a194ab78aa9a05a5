/*
 * Moves the settings of a monitor pane between memory and an attribute set, and brings odd values
 * back into range. Load and Save must agree on attribute names. Both compare with a freshly built
 * object, so a default changed in the class also changes what a page loads where Save left that
 * attribute out. LoadFields and LoadAlertGrid are the parts of Load for the column lists and for
 * the grid, and Normalize clamps what may have come in.
 */
#include "alerts/monitor/RIRModeData.h"

#include "libs/files/AttrSet.h"
#include "libs/text/StrUtil.h"

IMPLEMENT_DYNCREATE(RIRModeData, CModeData)

namespace {

constexpr UINT WidestColumn = 4000;
// The sources are numbered 0 and 1; UpdateTriggerSources drops a number outside this range.
constexpr int SourceCount = 2;
// Negative codes are alert columns. LoadFields removes them from the two trade lists, which leaves
// the same nine codes as GetTradeFields, while the alert lists keep them.
constexpr const char* DefaultFields = "2,3,4,5,6,7,8,9,11,-1,-2,-3,-4,-5,-6,-7,-8,-9";

std::vector<CString> SplitFields(const CString& text)
{
    std::vector<CString> fields;
    attr_text::Read(text, fields);
    return fields;
}

// Attributes that are written only when they differ from their defaults.
constexpr std::pair<const char*, int RIRModeData::*> RareValues[] = {
    { "UIType", &RIRModeData::UIType },
    { "ShowTitle", &RIRModeData::ShowTitle },
    { "LockSymbol", &RIRModeData::LockSymbol },
    { "Column", &RIRModeData::Column },
    { "Type", &RIRModeData::Type },
    { "StockList", &RIRModeData::StockList },
    { "TitleList", &RIRModeData::TitleList },
};
// Load and Save both walk this table, so a member added here is handled on both sides.
constexpr std::pair<const char*, int RIRModeData::*> RareColumnValues[] = {
    { "ShowHeader", &RIRModeData::ShowHeader },
    { "ShowUpDownSymbol", &RIRModeData::ShowUpDownSymbol },
    { "ShowSymbolIDField", &RIRModeData::ShowSymbolIDField },
    { "ShowSymbolnNameField", &RIRModeData::ShowSymbolnNameField },
};

}

std::vector<CString> RIRModeData::GetTradeFields()
{
    return SplitFields("2,3,4,5,6,7,8,9,11");
}

std::vector<CString> RIRModeData::GetAlertFields()
{
    return SplitFields("2,3,4,6,-1,-8,-3");
}

void RIRModeData::CopyFrom(const CModeData& sameClass)
{
    // The flag describes the account, not a choice of the user, so it is put aside while the
    // assignment overwrites the whole object. The cast throws std::bad_cast if the other object is
    // of a different class.
    bool canShowTrades = m_canShowTrades;
    *this = dynamic_cast<const RIRModeData&>(sameClass);
    m_canShowTrades = canShowTrades;
}

void RIRModeData::Normalize()
{
    CModeData::Normalize();
    // GetColumn clamps to 1 to 5: a stored 0 becomes 1 and a stored 9 becomes 5.
    Column = GetColumn();
    FirstCol = std::max(FirstCol, -1);
    // One width over the limit discards the whole set, because widths belong to columns by
    // position and are measured anew when missing.
    if (std::ranges::any_of(ColumnWidth, [](UINT width) { return width > WidestColumn; }))
        ColumnWidth.clear();
    SaveUserSymbolList(ListID);
    RefreshListID(ListID);
}

void RIRModeData::ResetFont()
{
    CModeData::ResetFont();
    ListID = CListID(ListUser, {});
}

// Returns 0 when an attribute throws. Members read before that keep their new values, since
// nothing is rolled back.
int RIRModeData::Load(IAttrSet* set, int)
try {
    const RIRModeData defaults;
    CAttrSetHelper attributes(set);
    LoadFont(attributes);
    ListID = LoadListID(attributes, "ListID");
    for (auto [name, value] : RareValues)
        attributes.GetOptionalAttr(name, this->*value, defaults.*value);
    attributes.GetOptionalAttr("SortField", SortField, defaults.SortField);
    // The level goes through a local because SetMarqueeSpeed ignores an unknown one.
    int speed = 0;
    attributes.GetAttr("MarqueeData", speed);
    SetMarqueeSpeed(speed);
    LoadFields(attributes);
    LoadUserOptions(attributes);
    LoadAlertGrid(attributes);
    return 1;
} catch (const CAttrSetException&) {
    return 0;
}

void RIRModeData::LoadFields(const CAttrSetHelper& attributes)
{
    const RIRModeData defaults;
    attributes.GetOptionalAttr("ShowMsg", ShowMsg, defaults.ShowMsg, static_cast<int>(defaults.ShowMsg.size()));
    attributes.GetOptionalAttr("ShowField", ShowField, defaults.ShowField, static_cast<int>(defaults.ShowField.size()));
    for (auto [name, value] : RareColumnValues)
        attributes.GetOptionalAttr(name, this->*value, defaults.*value);

    // Each list is the fallback of the next, so this order matters. With only SelectField stored
    // as "2,3,-1", the four lists start as that; the trade lists then shrink to 2,3 and the alert
    // lists keep -1.
    attributes.GetOptionalAttr("SelectField", SelectField, SplitFields(DefaultFields));
    attributes.GetOptionalAttr("CheckField", CheckField, SelectField);
    attributes.GetOptionalAttr("AlertSelectField", AlertSelectField, SelectField);
    attributes.GetOptionalAttr("AlertCheckField", AlertCheckField, AlertSelectField);
    // Must follow the alert lists, which would otherwise inherit a SelectField without its
    // negative codes.
    for (auto* fields : { &SelectField, &CheckField }) // trades have none of the alert columns
        std::erase_if(*fields, [](const CString& code) { return std::atoi(code) < 0; });
    attributes.GetOptionalAttr("NameField", NameField, defaults.NameField);
}

void RIRModeData::LoadAlertGrid(const CAttrSetHelper& attributes)
{
    const RIRModeData defaults;
    attributes.GetOptionalAttr("FirstCol", FirstCol, defaults.FirstCol);
    attributes.GetOptionalAttr("ColumnWidth", ColumnWidth, defaults.ColumnWidth);
    attributes.GetOptionalAttr("FilterProd", FilterProd, defaults.FilterProd);
    attributes.GetOptionalAttr("AutoCol", AutoCol, defaults.AutoCol);
    CString sources;
    attributes.GetOptionalAttr("TriggerSource", sources, "");
    TriggerSource.clear();
    // Empty pieces are skipped because atoi would turn them into 0, which is a real source.
    for (auto& source : SplitFields(sources)) {
        if (!source.IsEmpty())
            TriggerSource.push_back(std::atoi(source));
    }
    // No source at all gives the defaults, 0 and 1.
    if (TriggerSource.empty())
        TriggerSource = defaults.TriggerSource;
    attributes.GetOptionalAttr("SortColumn", SortColumn, defaults.SortColumn);
    attributes.GetOptionalAttr("Ascending", Ascending, defaults.Ascending);
}

int RIRModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    const RIRModeData defaults;
    CAttrSetHelper attributes(set);
    // Writes a member only if it differs from its default; Load fills the gap from the same
    // default.
    auto saveRare = [&](auto& values) {
        for (auto [name, value] : values) {
            if (this->*value != defaults.*value)
                attributes.SetAttr(name, this->*value);
        }
    };

    SaveFont(attributes);
    if (IsInit())
        attributes.SetAttr("ListID", ListID.ToString());
    saveRare(RareValues);
    attributes.SetAttr("SortField", SortField);
    attributes.SetAttr("MarqueeData", GetMarqueeSpeed());
    attributes.SetAttr("ShowMsg", ShowMsg);
    attributes.SetAttr("ShowField", ShowField);
    saveRare(RareColumnValues);
    attributes.SetAttr("SelectField", SelectField);
    attributes.SetAttr("CheckField", CheckField);
    attributes.SetAttr("AlertSelectField", AlertSelectField);
    attributes.SetAttr("AlertCheckField", AlertCheckField);
    attributes.SetAttr("NameField", NameField);
    SaveUserOptions(attributes);
    if (FilterProd)
        attributes.SetAttr("FilterProd", FilterProd);
    attributes.SetAttr("FirstCol", FirstCol);
    attributes.SetAttr("ColumnWidth", ColumnWidth);
    attributes.SetAttr("AutoCol", AutoCol);
    attributes.SetAttr("TriggerSource", TriggerSource);
    attributes.SetAttr("SortColumn", SortColumn);
    attributes.SetAttr("Ascending", Ascending);
    return 1;
}

void RIRModeData::ApplyParam(const CString& text, BOOL)
{
    // Takes the part before the first ";" and, of that, what follows the first "|". For "a|b;c"
    // this is "b". Without a bar Find gives -1, so Mid starts at 0 and keeps the whole head. Text
    // that is no list ID leaves the list as it was.
    auto head = CStrUtil::GetSubstringBefore(text, ";");
    if (CListID list; list.FromString(head.Mid(head.Find('|') + 1)))
        SetListID(list);
}

CListID* RIRModeData::GetListID(BOOL refresh)
{
    // Refreshed on each call, whatever the argument. The pointer leads into this object, so a
    // change made through it changes the settings.
    RefreshListID(ListID);
    return &ListID;
}

void RIRModeData::UpdateTriggerSources(const std::vector<int>& offered, const std::vector<int>& chosen)
{
    std::vector<int> sources;
    // With sources 0 and 1 on, 0 offered and nothing chosen, 0 is decided by the choice and goes,
    // while 1 is decided by the old state and stays. The result is ascending and without
    // duplicates.
    for (int source = 0; source < SourceCount; ++source) {
        auto& decides = std::ranges::count(offered, source) ? chosen : TriggerSource;
        if (std::ranges::count(decides, source))
            sources.push_back(source);
    }
    TriggerSource = sources;
}
