/*
 * Reads an order queue from a flat row of integers. Load copies the numbers out of a stock key and
 * hands them to Parse, which consumes them from the front: price, count, volumes, then steps. The
 * Take functions move the caller's span forward, so the order of the calls is the format.
 */
#include "unplaced/level2/Level2Data.h"

#include "libs/quotes/StockKey.h"

namespace {

// The caller makes sure that the span holds `count` elements; the same goes for the one element of
// TakeOne.
std::vector<int> Take(std::span<const int>& elements, std::size_t count)
{
    auto taken = elements.first(count);
    elements = elements.subspan(count);
    return { taken.begin(), taken.end() };
}

int TakeOne(std::span<const int>& elements)
{
    return std::exchange(elements, elements.subspan(1)).front();
}

// Nothing at the end, and where the rest makes no sense.
std::optional<CL2DataItem> TakeCommand(std::span<const int>& elements)
{
    if (elements.empty() || elements.front() <= 0)
        return {};
    CL2DataItem item { TakeOne(elements), {} };
    // No count follows this type: 2, 4, 1, 0 is an unnamed step and then the removal of position
    // 0.
    if (item.type == CL2DataItem::Unnamed)
        return item;
    if (elements.empty() || elements.front() < 0)
        return {};
    auto value = TakeOne(elements);
    if (item.type == CL2DataItem::OrderCount)
        return item.values = { value }, item;
    // An unknown type has used up two numbers and stays in the list without values.
    if (item.type > CL2DataItem::OrderCount)
        return item;
    // Changes are counted in pairs: 3, 2, 0, 500, 4, 100 takes four values.
    auto count = static_cast<std::size_t>(value) * (item.type == CL2DataItem::Changed ? 2 : 1);
    if (count > elements.size())
        return {};
    item.values = Take(elements, count);
    return item;
}

// The values as the service sends them: a changed order is one text.
std::vector<CString> GetTexts(const CL2DataItem& command)
{
    std::vector<CString> texts;
    if (command.type != CL2DataItem::Changed) {
        for (int value : command.values)
            texts.push_back(FormatText("%d", value));
        return texts;
    }
    for (std::size_t place = 0; place + 1 < command.values.size(); place += 2)
        texts.push_back(FormatText("%d,%d", command.values[place], command.values[place + 1]));
    return texts;
}

}

bool CLevel2Data::Load(CStockKey* key, int set)
{
    // Without a key, or with a negative count, the row is empty and Parse returns false.
    std::vector<int> elements(key ? static_cast<std::size_t>(std::max(key->UpdateTick(set), 0)) : 0);
    for (int index = 0; auto& element : elements)
        element = key->GetTickField(set, index++, market::FieldPrice);
    return Parse(elements);
}

bool CLevel2Data::Parse(std::span<const int> elements)
{
    constexpr std::size_t MostCommands = 5;
    *this = {};
    if (elements.size() < 2)
        return false;
    m_price = TakeOne(elements);
    auto count = static_cast<std::size_t>(std::max(TakeOne(elements), 0));
    // A count beyond the end takes what is there: 10, 3, 100, 200 gives two volumes.
    m_volumes = Take(elements, std::min(count, elements.size()));
    if (m_volumes.empty())
        return false;
    while (m_commands.size() < MostCommands) {
        auto command = TakeCommand(elements);
        if (!command)
            break;
        m_commands.push_back(std::move(*command));
    }
    return true;
}

bool CLevel2Data::HasSeveralChanges() const
{
    constexpr std::size_t OneChange = 2; // a position and a volume
    std::size_t count = 0;
    for (auto& command : m_commands)
        count += command.type == CL2DataItem::Changed ? command.values.size() : 0;
    // The sum runs over the steps, so two steps with one pair each count as several too.
    return count > OneChange;
}

CString CLevel2Data::Describe(const CString& price) const
{
    std::string volumes;
    for (int volume : m_volumes)
        volumes += FormatText("%d,", volume);
    auto text = FormatText("Orderqueue Price = %s, TotalVolCnt = %d, Vols = %s,  TotalUpdateCnt = %d\n  ", price,
        static_cast<int>(m_volumes.size()), volumes, static_cast<int>(m_commands.size()));
    for (int index = 0; auto& command : m_commands) {
        auto values = GetTexts(command);
        text += FormatText(
            "UpdateCmd : Idx = %d Type = %d Cnt = %d\n    ", index++, command.type, static_cast<int>(values.size()));
        for (auto& value : values)
            text += FormatText("-- Data = %s\n   ", value);
    }
    return text;
}
