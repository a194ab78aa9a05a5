/*
 * Holds the user's parameters and moves them between memory and SysParam.xml. ForEachParameter
 * names the plain ones once, and Load, SaveAndNotify and TakeEdited pass through it; home pages
 * and colors have a form of their own in the file and are handled beside it. Load and
 * ResetDefaults build a fresh object and move it over this one, so state that isn't in the file
 * must be carried across by hand. Load also sets the folder that Reload and SaveAndNotify use
 * later.
 */
#include "util/SysParam.h"

#include "libs/files/AttrSet.h"
#include "libs/files/UserFile.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/DataSets.h"
#include "libs/program/Common.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "platform/file/path.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"
#include "util/TextLists.h"

#include <any>

namespace {

constexpr const char* ByAccountName = "SaveSettingByAcc";

CString FileIn(const CString& folder)
{
    return folder + "\\SysParam.xml";
}

// "$" parts them, and may stand in the name of a page as well.
void ReadHomePages(const CString& text, std::array<CString, 4>& pages)
{
    CStringArray parts;
    SplitText(text + "$", &parts, '$', FALSE);
    // Only while there are more than four parts, and from the end, is a part joined to the one
    // before it: "My" and "Page" become "My$Page" again. An empty part is a page without text and
    // "://" marks an address, so both stay apart.
    for (int i = parts.GetSize() - 1; i > 0 && parts.GetSize() > std::ssize(pages); --i) {
        if (parts[i].IsEmpty() || parts[i].Find("://") >= 0)
            continue;
        parts[i - 1] += "$" + parts[i];
        parts.RemoveAt(i);
    }
    for (int i = 0; auto& page : pages) {
        // Pages beyond the last part are cleared.
        page = i < parts.GetSize() ? parts[i] : CString();
        ++i;
    }
}

}

// Both directions and the defaults go through this one list.
template <class Visitor> void CSysParam::ForEachParameter(Visitor&& visit)
{
    // The names are the attributes in the file, so a changed name no longer finds its stored
    // value. A new parameter must be added here to be loaded, saved and compared. The order must
    // be the same on each pass, because TakeEdited pairs values by position.
    visit("DefaultFont", DefaultFont);
    visit("TextFont", TextFont);
    visit("DigitFont", DigitFont);
    visit("KeyBoardType", KeyBoardType);
    visit("GridLineType", GridLineType);
    visit("ShowDataUpdateBkClr", ShowDataUpdateBkClr);
    visit("RemRecentSymbol", RemRecentSymbol);
    visit(ByAccountName, SaveSettingByAcc);
    visit("ShowSimQuote", ShowSimQuote);
    visit("ShowTSEKData", ShowTSEKData);
    visit("TabCtrlFontSize", TabCtrlFontSize);
    visit("FieldAutoSort", FieldAutoSort);
    visit("FieldAutoSortSecs", FieldAutoSortSecs);
    visit("FixCursorCommodity", FixCursorCommodity);
    visit("AutoSavePage", AutoSavePage);
    visit("SingleBigTab", SingleBigTab);
    visit("LastPage", LastPage);
    visit("UseLastPage", UseLastPage);
    visit("LastTVMode", LastTVMode);
    visit("CustomPage0", CustomPage0);
    visit("CustomPage1", CustomPage1);
    visit("UserDefExchMode", UserDefExchMode);
    visit("UserDefExch", UserDefExch);
    visit("UserDefExchOrder", UserDefExchOrder);
    visit("UnhandledSymbol", UnhandledSymbol);
    visit("SymbolToolBar", SymbolToolBar);
    visit("NewsFont", NewsFont);
    visit("AlertHistDlgShow", AlertHistDlgShow);
    visit("MiniWarningMsg", MiniWarningMsg);
    visit("DelayMsgMode", DelayMsgMode);
    visit("MiniFlag", MiniFlag);
}

int CSysParam::Load(const CString& folder)
{
    // Set before reading, so after a failed load a later save goes to this folder, with the other
    // values as they were.
    m_folder = folder;
    XmlDocument document;
    if (!LoadUserFile(document, FileIn(folder), "SysParam"))
        return 0;
    auto keptByAccount = SaveSettingByAcc;
    // Reading into a fresh object gives each absent attribute its default instead of the value
    // from the previous load.
    CSysParam fresh;
    auto root = document.GetRoot();
    fresh.ForEachParameter([&](const char* name, auto& value) {
        if (root.HasAttribute(name))
            attr_text::Read(root.GetAttribute(name), value);
    });
    // An absent attribute takes the value of a related one, so this must come after the parameters
    // have been read.
    if (!root.HasAttribute("UseLastPage"))
        fresh.UseLastPage = fresh.LastPage;
    if (!root.HasAttribute("NewsFont"))
        fresh.NewsFont = fresh.DefaultFont;
    // Comes after NewsFont may have copied DefaultFont: when that size is out of range, both are
    // caught here and each gets its own default.
    for (auto size : { &CSysParam::DefaultFont, &CSysParam::NewsFont, &CSysParam::TabCtrlFontSize }) {
        if (!CFontMgr2::IsInRange(fresh.*size))
            fresh.*size = CSysParam().*size;
    }
    // Any number becomes one of the two kinds: -1 and 0 give 0, while 1 and 7 give 1.
    fresh.KeyBoardType = fresh.KeyBoardType < 1 ? 0 : 1;
    std::vector<int> types;
    attr_text::Read(root.GetAttribute("HomePageType"), types);
    // A short list leaves the remaining pages at their default, and entries beyond the fourth are
    // dropped.
    std::copy_n(types.begin(), std::min(types.size(), fresh.HomePageType.size()), fresh.HomePageType.begin());
    ReadHomePages(root.GetAttribute("HomePageUrl"), fresh.HomePageUrl);
    fresh.SymbolColor = root.GetFirstChild("SymbolColor").GetText();
    fresh.FieldColor = root.GetFirstChild("FieldColor").GetText();
    // These three aren't in the file and would be lost in the move below. Reload passes m_folder
    // itself as `folder`, so it has to be read before that move.
    fresh.m_folder = folder;
    fresh.m_hasRealTimeSort = m_hasRealTimeSort;
    fresh.m_isByAccountNext = m_isByAccountNext;
    // Where settings are kept is decided before a login reads them from there.
    if (!m_folder.IsEmpty() && m_isLoaded)
        fresh.SaveSettingByAcc = keptByAccount;
    fresh.m_isLoaded = true;
    *this = std::move(fresh);
    return 1;
}

int CSysParam::SaveAndNotify()
{
    XmlDocument document, colors;
    auto root = document.CreateRoot("SysParam");
    ForEachParameter([&](const char* name, auto& value) { root.SetAttribute(name, attr_text::Write(value)); });
    // Replaces what the list has just written: the file gets the choice for the next start, while
    // the member keeps the one in force.
    root.SetAttribute(ByAccountName, attr_text::Write(IsByAccountNext()));
    root.SetAttribute("HomePageType", attr_text::Write(std::vector<int>(HomePageType.begin(), HomePageType.end())));
    CString addresses;
    for (auto& address : HomePageUrl)
        addresses += address + "$";
    // Takes off the last "$", since four pages need three of them: "a", two empty pages and "d"
    // give "a$$$d".
    root.SetAttribute("HomePageUrl", addresses.Left(addresses.GetLength() - 1));
    root.AddChild("SymbolColor").SetText(SymbolColor);
    root.AddChild("FieldColor").SetText(FieldColor);
    auto colorRoot = colors.CreateRoot("SysColor");
    colorRoot.AddChild("SymbolColor").SetText(SymbolColor);
    colorRoot.AddChild("FieldColor").SetText(FieldColor);
    CreateFolder(m_folder);
    auto colorFile = m_folder + "\\SysColor.xml";
    XmlDocument oldColors;
    LoadUserFile(oldColors, colorFile, "SysColor"); // it is only for other programs, but a damaged one is kept
    // The color file is written only after the parameter file has succeeded, and the other
    // programs are told only after both.
    if (!document.SaveFile(FileIn(m_folder), GetXmlEncoding()) || !colors.SaveFile(colorFile, GetXmlEncoding()))
        return 0;
    return QOSCall("", -1, QOSC_SystemParameters);
}

int CSysParam::SetByAccountNext(bool isByAccount, const CString& sharedDataFolder)
{
    auto file = FileIn(sharedDataFolder);
    XmlDocument document;
    // A file that can be read keeps its other settings. Otherwise a new one is made with this
    // attribute alone, and Load gives defaults for the rest.
    auto root = LoadUserFile(document, file, "SysParam") ? document.GetRoot() : document.CreateRoot("SysParam");
    root.SetAttribute(ByAccountName, attr_text::Write(isByAccount));
    if (!CreateFolder(sharedDataFolder) || !document.SaveFile(file, GetXmlEncoding()))
        return 0;
    // Set only once the file is written, so IsByAccountNext doesn't promise what the next start
    // won't find.
    m_isByAccountNext = isByAccount;
    return 1;
}

void CSysParam::ResetDefaults()
{
    // Changes memory only; the file keeps the old values until SaveAndNotify. Where settings are
    // kept is not a default to go back to, so it is carried over.
    CSysParam fresh;
    fresh.m_folder = m_folder;
    fresh.m_isByAccountNext = m_isByAccountNext;
    fresh.SaveSettingByAcc = SaveSettingByAcc;
    fresh.m_hasRealTimeSort = m_hasRealTimeSort;
    *this = std::move(fresh);
}

// Compares the two copies with each other, not with this object. If GridLineType was 0 when
// opened, is 2 in the edited copy and 1 here, it becomes 2; had the user left it at 0, the 1 would
// stay.
void CSysParam::TakeEdited(CSysParam opened, CSysParam edited)
{
    auto collect = [](CSysParam& parameters) {
        std::vector<std::any> values;
        parameters.ForEachParameter([&](const char*, auto& value) { values.emplace_back(value); });
        return values;
    };
    auto before = collect(opened), after = collect(edited);
    ForEachParameter([&, index = std::size_t()](const char*, auto& value) mutable {
        using Value = std::remove_reference_t<decltype(value)>;
        // The casts rely on the fixed order of the list: position `index` holds the same
        // parameter, and so the same type, in both copies.
        auto& chosen = std::any_cast<Value&>(after[index]);
        // Values are compared as the text that the file would hold. The index advances inside the
        // condition, so this must run once for each parameter, changed or not.
        if (attr_text::Write(chosen) != attr_text::Write(std::any_cast<Value&>(before[index++])))
            value = chosen;
    });
    for (std::size_t page = 0; page < HomePageUrl.size(); ++page) {
        // Type and text are taken separately, so a change of one doesn't overwrite the other.
        if (edited.HomePageType[page] != opened.HomePageType[page])
            HomePageType[page] = edited.HomePageType[page];
        if (edited.HomePageUrl[page] != opened.HomePageUrl[page])
            HomePageUrl[page] = edited.HomePageUrl[page];
    }
}

int CSysParam::CheckColorSections()
{
    auto* kinds = CStockKey::GetInfoArray(market::InfoSymbolKinds);
    if (!kinds) // they are on their way
        return 0;
    std::vector<int> colors;
    attr_text::Read(SymbolColor, colors);
    // Each symbol kind has ColorStyleCount entries in one flat list, so 3 kinds need 3 *
    // ColorStyleCount.
    auto wanted = static_cast<std::size_t>(kinds->GetSize()) * ColorStyleCount;
    if (colors.size() == wanted)
        return 0;
    // Entries keep their positions: a short list is filled up with the default at its end, and a
    // long one loses its last entries. The file isn't written here; the result 1 tells the caller
    // to do so.
    colors.resize(wanted, ColorRuleDefault);
    SymbolColor = attr_text::Write(colors);
    return 1;
}

void CSysParam::GetDefaultFontFaces(CString& text, CString& digit) const
{
    constexpr UINT TextFaceId = 36021;
    text = TextFont;
    digit = DigitFont;
    // A face that the user has set wins; the string resource serves only when there is none.
    if (text.IsEmpty())
        text.LoadString(TextFaceId);
    if (digit.IsEmpty())
        digit.LoadString(texts::DigitFace);
}

void CSysParam::SetAlertHistDlgShow(int show)
{
    // Any non-zero number counts as true. The call then saves all parameters, not just this one.
    AlertHistDlgShow = show != 0;
    SaveAndNotify();
}
