/*
 * Holds the record of one tab: its kind of pane, a settings object per kind and its drawing tools.
 * Loading reads the common "Param" part first, which sorts the stored kind into known or foreign,
 * and then the settings of one kind or of all; saving takes the same path and writes foreign
 * settings back as XML. Drawing tools exist in two forms: m_toolText has those of all symbols, and
 * m_tools is the working list for one symbol, which LoadToolData fills and SaveToolData writes
 * back.
 */
#include "pages/pane/PaneData.h"

#include "libs/files/AttrSet.h"
#include "libs/market/Feed.h"
#include "libs/symbols/Title.h"
#include "pages/settings/ModeData.h"
#include "services/StockMgr.h"
#include "util/ProgramLog.h"
#include "util/TextLists.h"

namespace {

constexpr UINT BadSettingsText = 35090;

bool IsKind(int mode)
{
    return mode > ModeUnassigned && mode < PaneModeCount;
}

AttrSetPtr GetModeElement(IAttrSet* element, int mode)
{
    return element->GetChildSet("Mode", "Index", attr_text::Write(mode));
}

// The tools of all symbols are one text, "[symbol]record|record[symbol]record". Takes the symbol's entry out of it, and
// gives where that stood and its records.
std::pair<int, CString> TakeToolEntry(CString& text, const CString& symbol)
{
    auto head = "[" + symbol + "]";
    // MakeLower changes a string in place, so both sides are lowered as copies. The search ignores
    // case while the text keeps its own.
    int start = CString(text).MakeLower().Find(CString(head).MakeLower());
    // Without an entry the end of the text is given, which is where SaveToolData then adds a new
    // one.
    if (symbol.IsEmpty() || start < 0)
        return { text.GetLength(), {} };
    // An entry runs to the next bracket, so a record can't contain '['. From "[A]x|y[B]z" the
    // symbol A takes "[A]x|y", leaves "[B]z" and gives 0 and "x|y".
    int end = text.Find('[', start + 1);
    auto entry = end < 0 ? text.Mid(start) : text.Mid(start, end - start);
    text.Delete(start, entry.GetLength());
    return { start, entry.Mid(head.GetLength()) };
}

}

CPaneData::CPaneData() = default;
CPaneData::~CPaneData() = default;

CPaneData::CPaneData(const CPaneData& other)
    : m_toolText(other.m_toolText)
{
    Assign(other);
}

void CPaneData::Assign(const CPaneData& source)
{
    if (this == &source)
        return;
    Rect = source.Rect;
    SyncID = source.SyncID;
    PaneName = source.PaneName;
    m_mode = source.m_mode;
    m_foreignMode = source.m_foreignMode;
    m_foreignSettings = source.m_foreignSettings;
    m_settings.clear();
    // Each settings object is made anew and filled, so the two records share none. A kind for
    // which no object can be made is left out.
    for (auto& [mode, settings] : source.m_settings) {
        if (auto* copy = AddDefaultModeData(mode))
            copy->CopyFrom(*settings);
    }
}

void CPaneData::Reset()
{
    Assign(CPaneData());
    for (int mode = ModeUnassigned + 1; mode < PaneModeCount; ++mode)
        AddDefaultModeData(mode);
    // Assign doesn't touch the drawing tools, so they are cleared separately.
    ToolID = 0;
    m_toolText.Empty();
    m_tools.clear();
}

// ---- Settings -----------------------------------------------------------------------------------------------------

void CPaneData::SetModeNo(int mode)
{
    m_mode = mode;
    // From now on the tab is stored under m_mode and no longer under the foreign number it was
    // read with.
    m_foreignMode = 0;
    LoadToolData({}); // a pane that draws loads those of its own symbol
}

bool CPaneData::IsKindMissing() const
{
    // Either the stored number was put aside when reading, or the kind is known but has no window
    // class.
    return m_foreignMode != 0 || (IsKind(m_mode) && !GetPaneWndClass(m_mode));
}

CModeData* CPaneData::GetModeData(int mode) const
{
    auto found = m_settings.find(mode);
    return found == m_settings.end() ? nullptr : found->second.get();
}

CModeData* CPaneData::AddModeData(std::unique_ptr<CModeData> settings, int mode)
{
    // An earlier object of this mode is destroyed here, so pointers that GetModeData gave for it
    // become invalid. Null settings change nothing.
    return settings ? (m_settings[mode] = std::move(settings)).get() : nullptr;
}

CModeData* CPaneData::AddDefaultModeData(int mode)
{
    return AddModeData(CreateModeData(mode), mode);
}

CModeData* CPaneData::ProvideModeData(int mode)
{
    if (auto* own = GetModeData(mode))
        return own;
    auto* settings = AddDefaultModeData(mode);
    if (!settings)
        return nullptr;
    auto* defaults = Services().GetPaneData() ? Services().GetPaneData()->GetModeData(mode) : nullptr;
    if (defaults && defaults->IsInit()) {
        settings->CopyFrom(*defaults);
        settings->ResetFont();
    }
    settings->Normalize();
    // Without this mark SaveMode would skip the settings.
    settings->SetInit(1);
    return settings;
}

void CPaneData::ApplyUserOptionsAll()
{
    for (auto& [mode, settings] : m_settings)
        settings->ApplyUserOptions();
}

void CPaneData::ApplyParamToCurrent(const CString& text, bool honoursLock)
{
    if (auto* settings = GetCurrentModeData())
        settings->ApplyParam(text, honoursLock);
}

void CPaneData::ClearInitAll()
{
    for (auto& [mode, settings] : m_settings)
        settings->SetInit(0);
}

bool CPaneData::MatchesActiveSymbol(const CString& symbol) const
{
    auto* settings = GetCurrentModeData();
    return settings && settings->IsActiveSymbolValid(symbol);
}

// ---- Reading ------------------------------------------------------------------------------------------------------

bool CPaneData::LoadParam(IAttrSet* element)
{
    auto param = element ? element->GetChildSet("Param") : nullptr;
    if (!param)
        return false;
    int mode = 0;
    try {
        // The members are filled one after another, so a failure can leave some of them changed. A
        // cell being loaded then drops the tab, and the user's defaults are reset.
        CAttrSetHelper attributes(param.get());
        attributes.GetAttr("Rect", static_cast<RECT&>(Rect));
        attributes.GetAttr("Mode", mode);
        attributes.GetAttr("SyncID", SyncID);
        attributes.GetOptionalAttr("ToolDataCommand", m_toolText, CString());
        attributes.GetOptionalAttr("PaneName", PaneName, CString());
    } catch (const CAttrSetException&) {
        return false;
    }
    // Anything below -1 becomes -1, no group.
    SyncID = std::max(SyncID, NoSyncGroup);
    // An unknown or hidden number goes to m_foreignMode, so that saving writes the same number
    // again. A stored 0 gives 0 in both members, which is an empty tab.
    bool isKnown = IsKind(mode) && !IsPaneModeHidden(mode);
    m_mode = isKnown ? mode : ModeUnassigned;
    m_foreignMode = isKnown ? 0 : mode;
    return true;
}

bool CPaneData::LoadMode(IAttrSet* stored, int mode, int version)
{
    auto* settings = GetModeData(mode);
    // A foreign kind gets no new settings object, even if one could be made; its XML is kept below
    // instead.
    if (!settings && mode != m_foreignMode)
        settings = AddDefaultModeData(mode);
    if (!settings) {
        m_foreignSettings[mode] = stored->GetXml();
        return true;
    }
    // The current kind counts as in use whatever the element says. For another kind LoadInit
    // decides, and if it isn't in use its settings are not read.
    if (mode == m_mode)
        settings->SetInit(1);
    else if (!settings->LoadInit(stored))
        return false;
    if (!settings->IsInit())
        return true;
    if (!settings->Load(stored, version)) {
        WriteProgramLog(LogError, "%s (mode %d)", GetString(BadSettingsText), mode);
        return false;
    }
    settings->Normalize();
    return true;
}

bool CPaneData::LoadCurrentMode(IAttrSet* element, int version)
{
    if (!LoadParam(element))
        return false;
    // Neither an empty tab nor a missing settings element is a failure. In the second case the tab
    // may have no settings until ProvideModeData makes them.
    auto stored = IsEmpty() ? nullptr : GetModeElement(element, GetStoredModeNo());
    return !stored || LoadMode(stored.get(), GetStoredModeNo(), version);
}

bool CPaneData::LoadAllModes(IAttrSet* element, int version)
{
    if (!LoadParam(element))
        return false;
    // LoadParam may have put a hidden kind aside as foreign. Here it is to get a settings object
    // like the others, so the number is cleared before LoadMode compares with it.
    m_foreignMode = 0;
    for (int mode = ModeUnassigned + 1; mode < PaneModeCount; ++mode) {
        auto stored = GetModeElement(element, mode);
        // A kind without an element is accepted unless it is the current one.
        if (stored ? !LoadMode(stored.get(), mode, version) : mode == m_mode)
            return false;
    }
    return true;
}

// ---- Writing ------------------------------------------------------------------------------------------------------

bool CPaneData::SaveParam(IAttrSet* element) const
{
    auto param = element ? element->GetChildSet("Param") : nullptr;
    if (!param)
        return false;
    CAttrSetHelper attributes(param.get());
    attributes.SetAttr("Rect", static_cast<const RECT&>(Rect));
    attributes.SetAttr("Mode", GetStoredModeNo());
    attributes.SetAttr("SyncID", SyncID);
    if (!m_toolText.IsEmpty())
        attributes.SetAttr("ToolDataCommand", m_toolText);
    if (!PaneName.IsEmpty())
        attributes.SetAttr("PaneName", PaneName);
    return true;
}

bool CPaneData::SaveMode(IAttrSet* element, int mode, int version) const
{
    if (auto* settings = GetModeData(mode)) {
        // Settings that are not in use are left out, and that counts as success.
        if (!settings->IsInit())
            return true;
        auto stored = GetModeElement(element, mode);
        return stored && settings->SaveInit(stored.get()) && settings->Save(stored.get(), version);
    }
    auto foreign = m_foreignSettings.find(mode);
    XmlDocument stored;
    // Foreign XML is parsed again and added as a copy. Having neither settings nor XML for the
    // mode is no failure.
    return foreign == m_foreignSettings.end()
        || (stored.LoadText(foreign->second) && element->GetNode().AddCopy(stored.GetRoot()));
}

bool CPaneData::SaveCurrentMode(IAttrSet* element, int version) const
{
    return SaveParam(element) && SaveMode(element, GetStoredModeNo(), version);
}

bool CPaneData::SaveAllModes(IAttrSet* element, int version) const
{
    bool isSaved = SaveParam(element);
    for (int mode = ModeUnassigned + 1; isSaved && mode < PaneModeCount; ++mode)
        isSaved = SaveMode(element, mode, version);
    return isSaved;
}

void CPaneData::CollectListID(XmlNode root, std::set<CString>& written) const
{
    auto* settings = GetCurrentModeData();
    auto* shown = settings ? settings->GetListID(TRUE) : nullptr;
    // The insertion must stay the last test, because it already notes the list as written. It
    // fails for a list that is in the set, so two tabs with the same list write it once.
    if (!shown || shown->GetType() != ListUser || !written.insert(shown->ToString()).second)
        return;
    // The symbols are loaded into a local object and not into the one that the tab's settings
    // hold.
    CListID list = *shown;
    LoadListIDSymbols(list);
    root.AddChild("List").SetAttribute("ListID", list.ToStringForList());
}

void CPaneData::CollectTitleList(XmlNode root, std::set<CString>& written) const
{
    auto* settings = GetCurrentModeData();
    auto* titles = GetSymbolHub() ? GetSymbolHub()->GetTitleMgr() : nullptr;
    CString id;
    auto* title = settings && titles && settings->GetTitleText(id) ? titles->GetTitle(id) : nullptr;
    if (!title || title->IsSystemTitle() || !written.insert(id).second)
        return;
    auto element = root.AddChild("Title");
    element.SetAttribute("ID", id);
    element.SetAttribute("Name", title->GetName());
    element.SetAttribute("CycleTime", title->GetCycleTime());
    element.SetAttribute("Value", title->GetFieldList());
}

// ---- Drawing tools ------------------------------------------------------------------------------------------------

void CPaneData::LoadToolData(const CString& symbol)
{
    m_tools.clear();
    m_toolSymbol = symbol;
    // Entries are cut out of a copy, so m_toolText stays complete.
    auto text = m_toolText;
    // What was drawn on a stock stays with it when it goes to another board.
    for (auto& id : { symbol, CString(market::GetIdOnOtherBoard(symbol)) }) {
        CStringArray records;
        SplitToArray(TakeToolEntry(text, id).second, &records, '|', TRUE);
        m_tools.insert(m_tools.end(), records.begin(), records.end());
    }
    // The symbol's own records come first in the list, so those from the other board are the first
    // to be cut off.
    if (GetToolCount() > MostTools)
        m_tools.resize(MostTools);
}

void CPaneData::SaveToolData()
{
    // Records a and b of symbol S become "[S]a|b". With no records the entry stays empty, and
    // saving just removes the old one.
    CString entry;
    for (auto& record : m_tools)
        entry += (entry.IsEmpty() ? "[" + m_toolSymbol + "]" : CString("|")) + record;
    TakeToolEntry(m_toolText, market::GetIdOnOtherBoard(m_toolSymbol)); // its records are among these
    // This place is looked up after the other entry is gone, because its removal can shift the
    // text. The new entry goes where the old one stood, or to the end if there was none.
    int place = TakeToolEntry(m_toolText, m_toolSymbol).first;
    m_toolText.Insert(place, entry);
}

void CPaneData::AddTool(const CString& record)
{
    if (GetToolCount() >= MostTools || std::ranges::find(m_tools, record) != m_tools.end())
        return;
    m_tools.push_back(record);
    SaveToolData();
}

int CPaneData::RemoveTools(std::span<const int> ascendingIndices)
{
    int before = GetToolCount();
    // Erasing from the back keeps the remaining indices right: for 1 and 3, record 3 goes first
    // and record 1 is still at its place. In ascending order the second index would hit the wrong
    // record.
    for (auto index = ascendingIndices.rbegin(); index != ascendingIndices.rend(); ++index) {
        if (*index >= 0 && *index < GetToolCount())
            m_tools.erase(m_tools.begin() + *index);
    }
    SaveToolData();
    return before - GetToolCount();
}

int CPaneData::RemoveAllTools()
{
    int before = GetToolCount();
    // What goes is the loaded list, with the records of the symbol on either board. Entries of
    // other symbols stay in m_toolText.
    m_tools.clear();
    SaveToolData();
    return before;
}
