/*
 * Holds the settings of a price ladder and moves them between memory, an XML file with one entry
 * for each index, and the registry. The table Numbers ties plain int members to their attributes,
 * and reading, writing and merging all go through it. Load reads an entry over the present values,
 * so what the file lacks stays as it was. SaveChanges reads the entry again, puts only this
 * object's changes on it and writes it back. Values from outside are brought into range while they
 * are read, since orders are made by them.
 */
#include "trade/ladder/QTModeData4.h"

#include "libs/files/AttrSet.h"
#include "libs/files/RegConfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/file/file.h"
#include "platform/xml/dom.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "util/TextLists.h"

#include <limits>

namespace {

constexpr int DefaultBackgrounds[] = { 55, 55, 57, 59, 59, 63, 64, 65, 66, 50, 51, 51, 54, 51 };
// GetDefaultColor uses the item as an index into this table without a check, so an item without a
// color must stop the build.
static_assert(std::size(DefaultBackgrounds) == CQTModeData4::ColorItemCount);

// Ties one int member to an attribute of a child element. A new row is at once read, written and
// merged, but the registry has its own fixed order and doesn't see it.
struct Number {
    const char* element;
    const char* name;
    int CQTModeData4::* value;
};
constexpr Number Numbers[] = {
    { "Normal", "DblClk", &CQTModeData4::ordersByDoubleClick },
    { "Normal", "ShowCom", &CQTModeData4::skipsConfirmation },
    { "Normal", "RBtnDel", &CQTModeData4::cancelsByRightClick },
    { "Normal", "LockMatchPrice", &CQTModeData4::locksMatchPrice },
    { "Normal", "SpreadOrder", &CQTModeData4::laysOrders },
    { "Normal", "SpreadPt", &CQTModeData4::spreadTicks },
    { "Normal", "SpreadNum", &CQTModeData4::spreadCount },
    { "Normal", "SideBar", &CQTModeData4::showsSideBar },
    { "Normal", "TopMost", &CQTModeData4::isTopMost },
    { "Normal", "FiveCenter", &CQTModeData4::isCentred },
    { "LastStock", "LastDeal", &CQTModeData4::lastDeal },
    { "LastStock", "LastVol", &CQTModeData4::lastQuantity },
    { "LastStock", "LastOffset", &CQTModeData4::lastOffset },
    { "LastStock", "LastCond", &CQTModeData4::lastCondition },
    { "LastStock", "LastTT", &CQTModeData4::lastTradeType },
    { "LastStock", "LastOT", &CQTModeData4::lastOrderType },
    { "Key", "Enable", &CQTModeData4::isKeyboardOn },
    { "DLG", "Show", &CQTModeData4::isShown },
    { "DLG", "XPT", &CQTModeData4::left },
    { "DLG", "YPT", &CQTModeData4::top },
    { "DLG", "CX", &CQTModeData4::width },
    { "DLG", "CY", &CQTModeData4::height },
    { "ColorSet", "FontSize", &CQTModeData4::fontSize },
    { "MIT", "Enable", &CQTModeData4::isMitOn },
};

constexpr auto RootName = "Result", EntryName = "QTModeData", ClientName = "Client", LastTraded = "LastStock";
constexpr auto Section = "Settings", SettingName = "TradeBarSettingNew", LockName = "TradeBarLock", TopName = "TopMost";

CString GetFile(const CString& folder)
{
    return folder + "\\" + CQTModeData4::FileName;
}

std::optional<int> ReadNumber(const XmlNode& node, const char* name)
{
    int value = 0;
    // A number outside -32768 to 32767 counts as missing: 40000 gives an empty answer, and the
    // caller keeps the value it had.
    bool fits = node.HasAttribute(name) && attr_text::Read(node.GetAttribute(name), value)
        && std::in_range<std::int16_t>(value);
    return fits ? std::optional(value) : std::nullopt;
}

CString WriteList(const std::vector<int>& values)
{
    CUIntArray2 list;
    // The list holds unsigned numbers, so -1 goes in as 4294967295, and ReadList casts back.
    for (int value : values)
        list.Add(static_cast<UINT>(value));
    return list.ToString();
}

std::vector<int> ReadList(const CString& text)
{
    CUIntArray2 list;
    list.FromString(text);
    std::vector<int> values;
    for (int i = 0; i < list.GetSize(); ++i)
        values.push_back(static_cast<int>(list[i]));
    return values;
}

CString Join(const std::vector<CString>& pieces)
{
    CString text;
    for (auto& piece : pieces)
        text += (text.IsEmpty() ? "" : ",") + piece;
    return text;
}

std::vector<int> SplitNumbers(CString text)
{
    std::vector<int> numbers;
    text.Remove(' ');
    // A piece that is no number becomes 0 and keeps its place, which matters because the registry
    // text is read by position.
    for (auto& piece : SplitText(text, ','))
        numbers.push_back(atoi(piece));
    return numbers;
}

void AddAttributes(XmlNode& node, const CQTModeData4& settings)
{
    for (auto& number : Numbers) {
        // The rows are picked by the node's own name. An element without rows in the table, such
        // as ProdList, gets nothing here.
        if (node.GetName() == number.element)
            node.SetAttribute(number.name, settings.*number.value);
    }
}

}

CQTModeData4::CQTModeData4()
{
    ResetColors();
}

void CQTModeData4::SetVol(std::vector<int> quantities)
{
    // A 0 stands for an empty box. Dropping it moves the later ones up: 5, 0, 10 becomes 5, 10.
    std::erase(quantities, 0);
    m_quantities = std::move(quantities);
}

bool CQTModeData4::IsMITAllowed()
{
    auto* trade = GetMgrGx2();
    // Without a trade manager the answer is yes; otherwise the manager decides.
    return !trade || trade->IsMITAuthorized();
}

void CQTModeData4::SetMITPrice(int price, bool isBuy)
{
    // A choice outside the range is ignored and the earlier one stays, so a bad number in a file
    // can't get in.
    if (price >= MitRangeMarket && price <= MostBetterTicks)
        (isBuy ? m_mitBuyPrice : m_mitSellPrice) = price;
}

// ---- Colors ----------------------------------------------------------------------------------------------------

CQTModeData4::ItemColor CQTModeData4::GetDefaultColor(int item)
{
    return { GetColor(ColorIndexQot(DefaultBackgrounds[item])), 0, item };
}

void CQTModeData4::ResetColors()
{
    m_colors.clear();
    for (int item = 0; item < ColorItemCount; ++item)
        m_colors.push_back(GetDefaultColor(item));
}

CQTModeData4::ItemColor CQTModeData4::GetItemColor(int item) const
{
    auto found = std::ranges::find(m_colors, item, &ItemColor::item);
    // The set may lack items after it was read from a file. Then the default stands in, for which
    // the item must be from 0 to ColorItemCount - 1.
    return found == m_colors.end() ? GetDefaultColor(item) : *found;
}

void CQTModeData4::SetItemColor(const ItemColor& color)
{
    if (auto found = std::ranges::find(m_colors, color.item, &ItemColor::item); found != m_colors.end())
        *found = color;
    else
        m_colors.push_back(color);
}

CQTModeData4 CQTModeData4::For(const CString& other) const
{
    // The settings pass to another client, but not the quick ways to order: he begins with double
    // clicks and with the confirmation, whatever the one before him chose.
    auto settings = *this;
    if (other != client) {
        settings.client = other;
        settings.ordersByDoubleClick = 1;
        settings.skipsConfirmation = 0;
    }
    return settings;
}

void CQTModeData4::CopyOrderOptions(const CQTModeData4& other)
{
    cancelsByRightClick = other.cancelsByRightClick;
    ordersByDoubleClick = other.ordersByDoubleClick;
    skipsConfirmation = other.skipsConfirmation;
    laysOrders = other.GetSpreadOrder();
    spreadTicks = other.spreadTicks;
    spreadCount = other.spreadCount;
    isKeyboardOn = other.isKeyboardOn;
    hotKeys = other.hotKeys;
}

// Merges by comparing two states: a value is taken from now only where it differs from before. If
// this object holds 12 as font size and both states hold 10, 12 stays; if now holds 14, it becomes
// 14. Lists are compared and taken as a whole.
void CQTModeData4::TakeChanges(const CQTModeData4& before, const CQTModeData4& now)
{
    auto take = [&](auto CQTModeData4::* value) {
        if (now.*value != before.*value)
            this->*value = now.*value;
    };
    for (auto& number : Numbers) {
        if (std::string_view(number.element) == LastTraded) // seven lots of a stock aren't seven of a future
            this->*number.value = now.*number.value;
        else
            take(number.value);
    }
    // Symbol and day belong to the numbers of the last order above and are taken with them without
    // a comparison, so that one order isn't mixed from two.
    lastSymbol = now.lastSymbol;
    lastDay = now.lastDay;
    client = now.client;
    take(&CQTModeData4::hotKeys);
    take(&CQTModeData4::futures);
    take(&CQTModeData4::stocks);
    take(&CQTModeData4::m_quantities);
    take(&CQTModeData4::m_colors);
    take(&CQTModeData4::m_mitBuyPrice);
    take(&CQTModeData4::m_mitSellPrice);
}

// ---- The file ---------------------------------------------------------------------------------------------------

void CQTModeData4::Load(const CString& folder, int entry)
{
    // Set before the file is tried, so that settings without a file are still saved under their
    // own index.
    index = entry;
    XmlDocument document;
    if (!document.LoadFile(GetFile(folder)))
        return;
    for (auto& node : document.SelectNodes("/Result/QTModeData")) {
        // The loop goes on after a match. If an index stands there twice, the later entry
        // overrides what it contains and the rest of the earlier one remains.
        if (ReadNumber(node, "Index") == entry)
            ReadEntry(node);
    }
}

std::vector<CQTModeData4> CQTModeData4::LoadAll(const CString& folder)
{
    std::vector<CQTModeData4> entries;
    XmlDocument document;
    document.LoadFile(GetFile(folder));
    for (auto& node : document.SelectNodes("/Result/QTModeData")) {
        auto entry = ReadNumber(node, "Index");
        if (!entry)
            continue;
        CQTModeData4 settings; // one that stands there twice is read twice, as by Load
        // The earlier reading serves as the base for the later one, and the result moves to the
        // end of the list.
        if (auto known = std::ranges::find(entries, *entry, &CQTModeData4::index); known != entries.end()) {
            settings = *known;
            entries.erase(known);
        }
        settings.index = *entry;
        settings.ReadEntry(node);
        entries.push_back(std::move(settings));
    }
    return entries;
}

std::map<int, CQTModeData4> CQTModeData4::LoadUnconfirmed(const CString& folder)
{
    std::map<int, CQTModeData4> found;
    for (auto& settings : LoadAll(folder)) {
        if (settings.skipsConfirmation)
            found[settings.index] = settings;
    }
    return found;
}

void CQTModeData4::ReadEntry(const XmlNode& entry)
{
    if (entry.HasAttribute(ClientName))
        client = entry.GetAttribute(ClientName);
    // The numbers come first because later steps use them: lastDeal decides how the last symbol is
    // read, and LimitSpread corrects the spread values. A missing or unfit number leaves the
    // member alone.
    for (auto& number : Numbers) {
        if (auto value = ReadNumber(entry.GetFirstChild(number.element), number.name))
            this->*number.value = *value;
    }
    if (auto normal = entry.GetFirstChild("Normal"); normal.HasAttribute("Vol"))
        SetVol(ReadList(normal.GetAttribute("Vol")));
    if (auto key = entry.GetFirstChild("Key"); key.HasAttribute("Check"))
        hotKeys = ReadList(key.GetAttribute("Check"));
    if (auto last = entry.GetFirstChild(LastTraded); last.HasAttribute("LastProdID")) {
        lastSymbol = last.GetAttribute("LastProdID");
        // Symbols of futures and options accounts are converted before the check of the name
        // below, which has to see the converted one.
        if (AccountKindOf(static_cast<GX_DEAL>(lastDeal)) == GX_ACCOUNT_FUTOPT)
            lastSymbol = CDealMgr::GetTfxNID(lastSymbol);
        lastDay = last.GetAttributeInt("LastDay");
        // The day that was stored beside the symbol shows whether the name still stands for the
        // same contract. If not, no symbol is better than another contract under the old name.
        if (HasNamePassedOn(lastSymbol, lastDay))
            lastSymbol.Empty();
    }
    ReadColors(entry.GetFirstChild("ColorSet"));
    if (auto list = entry.GetFirstChild("FiveProd"); list.HasAttribute("ProdID")) {
        futures = SplitText(list.GetAttribute("ProdID"), ',');
        auto lastDays = ReadList(list.GetAttribute("LastDay"));
        // Runs from the back, so that an erased future doesn't shift the pairs still to be
        // checked. The two lists match by position; with three futures and two days, the second
        // and then the first are checked and the third stays unchecked.
        for (auto i = std::min(futures.size(), lastDays.size()); i-- > 0;) {
            if (HasNamePassedOn(futures[i], lastDays[i]))
                futures.erase(futures.begin() + static_cast<std::ptrdiff_t>(i));
        }
    }
    if (auto list = entry.GetFirstChild("ProdList"); list.HasAttribute("ProdID"))
        stocks = SplitText(list.GetAttribute("ProdID"), ',');
    LimitSpread();
    auto mit = entry.GetFirstChild("MIT");
    // The present value is the fallback, so a missing attribute changes nothing, and SetMITPrice
    // turns down one that is out of range.
    SetMITPrice(ReadNumber(mit, "BuyPrice").value_or(m_mitBuyPrice), true);
    SetMITPrice(ReadNumber(mit, "SellPrice").value_or(m_mitSellPrice), false);
}

// Whatever a file says, a click makes few orders, each at a price of its own.
void CQTModeData4::LimitSpread()
{
    // The lower bound matters as much as the upper: 0 ticks would put the orders on one price, so
    // 0 becomes 1.
    spreadTicks = std::clamp(spreadTicks, 1, MostSpreadTicks);
    spreadCount = std::clamp(spreadCount, 1, MostSpreadOrders);
}

void CQTModeData4::ReadColors(const XmlNode& set)
{
    std::vector<ItemColor> colors;
    for (auto& node : set.GetChildren()) {
        UINT background = 0, text = 0;
        auto item = ReadNumber(node, "Index");
        // An item needs its index and both colors; otherwise it is skipped and the others are
        // still read.
        if (item && attr_text::Read(node.GetAttribute("BKColor"), background)
            && attr_text::Read(node.GetAttribute("FnColor"), text))
            colors.push_back({ background, text, *item });
    }
    // One readable item is enough to replace the whole set, and GetItemColor supplies the items
    // that are missing. Without a readable item the present colors stay.
    if (!colors.empty())
        m_colors = std::move(colors);
}

CString CQTModeData4::FormatEntry() const
{
    // The entry is built as a document of its own, which gives Save a text that it can load and
    // copy into the shared file.
    XmlDocument document;
    auto entry = document.CreateRoot(EntryName);
    entry.SetAttribute("Index", index);
    if (!client.IsEmpty())
        entry.SetAttribute(ClientName, client);
    // Creates a child and writes the numbers that the table has for its name. What isn't a plain
    // number is added by the caller on the node it gets back.
    auto add = [&](const char* name) {
        auto node = entry.AddChild(name);
        AddAttributes(node, *this);
        return node;
    };
    add("Normal").SetAttribute("Vol", WriteList(m_quantities));
    auto last = add(LastTraded);
    last.SetAttribute("LastProdID", lastSymbol);
    last.SetAttribute("LastDay", lastDay);
    add("Key").SetAttribute("Check", WriteList(hotKeys));
    add("DLG");
    auto set = add("ColorSet");
    for (auto& color : m_colors) {
        auto node = set.AddChild("Item");
        node.SetAttribute("Index", color.item);
        node.SetAttribute("BKColor", static_cast<int>(color.background));
        node.SetAttribute("FnColor", static_cast<int>(color.text));
    }
    std::vector<int> lastDays;
    // One day for each future, in the same order, because ReadEntry pairs the two lists by
    // position.
    std::ranges::transform(futures, std::back_inserter(lastDays), GetLastDay);
    auto contracts = add("FiveProd");
    contracts.SetAttribute("ProdID", Join(futures));
    contracts.SetAttribute("LastDay", WriteList(lastDays));
    add("ProdList").SetAttribute("ProdID", Join(stocks));
    auto mit = add("MIT");
    mit.SetAttribute("BuyPrice", m_mitBuyPrice);
    mit.SetAttribute("SellPrice", m_mitSellPrice);
    return document.GetXml();
}

bool CQTModeData4::Save(const CString& folder) const
{
    auto path = GetFile(folder);
    XmlDocument document, own;
    // A missing file, an unreadable one and one with another root all lead to a new document. Only
    // where there is something to read is the old file put aside first, so that its contents
    // aren't simply written over.
    if (!document.LoadFile(path) || document.GetRoot().GetName() != RootName) {
        if (ReadWholeFile(path))
            PutFileAside(path, document.GetError());
        document.CreateRoot(RootName);
    }
    auto root = document.GetRoot();
    // Each entry with this index goes, also one that stands there twice, and a single new one is
    // added at the end. Entries of other indexes stay as they were read.
    for (auto& node : root.GetChildren(EntryName)) {
        if (ReadNumber(node, "Index") == index)
            root.RemoveChild(node);
    }
    own.LoadText(FormatEntry());
    root.AddCopy(own.GetRoot());
    return document.SaveFile(path, "utf-8", true);
}

// What couldn't be written stays a change, for the next time.
void CQTModeData4::SaveChanges(const CString& folder, CQTModeData4& known) const
{
    // Begins with what was known at the last save and reads the file over it, so that changes
    // stored by others since then survive. If the file can't be read, the known values remain the
    // base. Then the differences between known and this object are put on top, and after a
    // successful save this object is what the next differences are measured from.
    auto stored = known;
    stored.Load(folder, index);
    stored.TakeChanges(known, *this);
    if (stored.Save(folder))
        known = *this;
}

// ---- The registry -----------------------------------------------------------------------------------------------

void CQTModeData4::SaveToRegistry() const
{
    auto numbers = m_quantities;
    // Missing quantities are filled up with 0, which SetVol drops again on loading. Quantities
    // beyond PresetCount are cut off.
    numbers.resize(PresetCount); // the options have fixed places behind them
    numbers.insert(numbers.end(),
        { ordersByDoubleClick, cancelsByRightClick, skipsConfirmation, GetSpreadOrder(), spreadTicks, spreadCount,
            showsSideBar });
    auto join = [](const std::vector<int>& values) {
        CString text;
        for (int value : values)
            text += CString(FormatText("%s%d", text.IsEmpty() ? "" : ", ", value));
        return text;
    };
    // The switch for the keyboard stands before the hot keys, where LoadFromRegistry looks for it.
    std::vector<int> keys { isKeyboardOn }, colors;
    keys.insert(keys.end(), hotKeys.begin(), hotKeys.end());
    // Three numbers for each item, so 14 items make 42; the loader tells the format by this
    // length.
    for (auto& color : m_colors)
        colors.insert(colors.end(), { static_cast<int>(color.background), static_cast<int>(color.text), color.item });

    auto registry = OpenProgramSettings();
    // Three parts divided by semicolons: quantities with options, keys, and font size with colors.
    // The order and the number of values must match LoadFromRegistry, as nothing in the text names
    // them.
    CString text = FormatText("%s;%s, ;%d, %s", join(numbers), join(keys), fontSize, WriteList(colors));
    registry.Save(Section, SettingName, text);
    registry.Save(Section, LockName, locksMatchPrice);
    registry.Save(Section, TopName, isTopMost);
}

void CQTModeData4::LoadFromRegistry()
{
    auto registry = OpenProgramSettings();
    auto text = registry.Load(Section, SettingName, "");
    // Stored under a name of its own and read even when the main text is missing. The window's
    // place on top is read only along with that text.
    locksMatchPrice = registry.Load(Section, LockName, 1);
    if (text.IsEmpty())
        return;
    isTopMost = registry.Load(Section, TopName, 1);

    std::array<CString, 3> parts;
    for (auto& part : parts) {
        // Without another semicolon the rest goes into this part and the later ones stay empty:
        // "5, 10;1" gives "5, 10", "1" and nothing.
        int end = text.Find(';');
        part = end < 0 ? text : text.Left(end);
        text = end < 0 ? CString() : text.Mid(end + 1);
    }
    auto numbers = SplitNumbers(parts[0]);
    // A text that is too short is filled up with 0, so the seven options can be read without a
    // check. Options that are missing are then off, and LimitSpread raises the spread values to 1.
    numbers.resize(PresetCount + 7);
    SetVol({ numbers.begin(), numbers.begin() + PresetCount });
    auto* option = &numbers[PresetCount];
    // The order is that of the list in SaveToRegistry. An option added to one must be added to the
    // other and to the 7 above.
    for (int* value : { &ordersByDoubleClick, &cancelsByRightClick, &skipsConfirmation, &laysOrders, &spreadTicks,
             &spreadCount, &showsSideBar })
        *value = *option++;
    LimitSpread();

    // The first number is the switch and the others are hot keys. An empty part leaves both as
    // they are.
    if (auto keys = SplitNumbers(parts[1]); !keys.empty()) {
        isKeyboardOn = keys.front();
        hotKeys.assign(keys.begin() + 1, keys.end());
    }
    auto colors = SplitNumbers(parts[2]);
    if (colors.empty())
        return;
    fontSize = colors.front();
    // After their count: pairs in the order of the items once, now with the item.
    constexpr std::size_t Pairs = 2 * ColorItemCount, Triples = 3 * ColorItemCount;
    // The 2 are the font size and the count before the colors. With 14 items, 44 numbers mean
    // triples and 30 mean pairs; another length gives a step of 0, and no color is read.
    std::size_t step = colors.size() == Triples + 2 ? 3 : colors.size() == Pairs + 2 ? 2 : 0;
    // Starts behind the font size and the count. In pairs the item is counted along, so the
    // numbers at 4 and 5 belong to item 1; in triples the third number names it.
    for (std::size_t i = 2, item = 0; step && i < colors.size(); i += step, ++item)
        SetItemColor({ static_cast<COLORREF>(colors[i]), static_cast<COLORREF>(colors[i + 1]),
            step == 3 ? colors[i + 2] : static_cast<int>(item) });
}
