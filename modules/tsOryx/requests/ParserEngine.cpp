/*
 * Turns the Row elements of a reply into result fields, calls of the callback and, when asked to,
 * XML text. ParseRows gathers and sorts the rows and picks the mode; ReadRow then moves a row's
 * attributes into the fields by the table, and a row that is kept has its details read next. Rows
 * take turns in m_row and details in m_detail, so the callback must copy what it wants to keep.
 * Long lists are split among several engines, whose text and records are joined afterwards.
 */
#include "modules/tsOryx/requests/ParserEngine.h"

#include "modules/tsOryx/engine/Log.h"
#include "platform/sync/parallel.h"

#include <algorithm>
#include <charconv>

namespace oryx {

namespace {

constexpr int LongestLogLine = 2047;
constexpr std::size_t RowsOfAPart = 1000; // fewer aren't worth a thread
constexpr std::size_t LargestGuess = 16 << 20;

}

void CParserEngine::FieldsXml::Add(int field, std::string_view value)
{
    // The longest frame is F, ten digits, =, two quotes and a blank: 15 characters. The number is
    // never negative here, as Set turns such fields away.
    constexpr std::size_t Frame = 16; // name, quotes and blank
    // Room is made for the worst case, with every character escaped, because the writes below
    // don't check the end of the buffer.
    if (auto needed = m_length + Frame + LongestEscape * value.size(); needed > m_buffer.size())
        m_buffer.resize(2 * needed);
    auto* end = m_buffer.data() + m_length;
    *end++ = 'F';
    end = std::to_chars(end, end + Frame, field).ptr;
    *end++ = '=';
    *end++ = '\'';
    end = WriteEscaped(end, value);
    *end++ = '\'';
    *end++ = ' ';
    m_length = static_cast<std::size_t>(end - m_buffer.data());
}

FieldTable::FieldTable(std::initializer_list<FieldEntry> fields, std::initializer_list<const char*> raw)
{
    for (auto& entry : fields)
        Add(entry);
    int index = 0;
    for (auto* name : raw)
        Add({ .Name = name, .RawIndex = index++ });
}

void FieldTable::Add(const FieldEntry& entry)
{
    m_entries.push_back(entry);
    // An entry without a field number has -1 and adds nothing: -1 + 1 = 0. The highest number
    // counts, not the entries, so fields 0 and 5 alone make six.
    m_fieldCount = std::max(m_fieldCount, static_cast<std::size_t>(entry.FieldNo + 1));
    m_rawCount = std::max(m_rawCount, static_cast<std::size_t>(entry.RawIndex + 1));
}

void CParserEngine::Values::Clear(const FieldTable& table)
{
    // The list never shrinks: fields that a callback added beyond the table stay, emptied, for the
    // rows that follow.
    fields.assign(std::max(fields.size(), table.FieldCount()), "");
    raw.assign(table.RawCount(), "");
    own.clear();
    xml.Clear();
}

void CParserEngine::Set(Values& values, int field, std::string_view value)
{
    if (field < 0)
        return;
    auto place = static_cast<std::size_t>(field);
    if (place >= values.fields.size())
        values.fields.resize(place + 1, "");
    values.fields[place] = value;
    if (m_writesXml)
        values.xml.Add(field, value);
}

void CParserEngine::SetField(int field, std::string_view value)
{
    // The caller's text may be gone after the call, so it's copied. A deque leaves its elements in
    // place as it grows, which keeps the earlier views valid.
    Set(m_row, field, m_row.own.emplace_back(value));
}
void CParserEngine::SetDetailField(int field, std::string_view value)
{
    Set(m_detail, field, m_detail.own.emplace_back(value));
}

void CParserEngine::Log(int level, const CString& line)
{
    theSessionLog(level).Write("%s", line.Left(LongestLogLine));
}

void CParserEngine::CopyFields(TSTexts& list) const
{
    list.insert(list.end(), m_row.fields.begin(), m_row.fields.end());
}

void CParserEngine::Values::ReadPlaces(XmlElement element, const FieldTable& table)
{
    // Read has to stand first: it takes in the new values even when the table has changed. The old
    // places serve only if both the layout and the table are the same.
    if (attributes.Read(element) && lastTable == &table)
        return;
    lastTable = &table;
    places.clear();
    for (auto& entry : table.Entries())
        places.push_back(attributes.FindPlace(entry.Name));
}

template <class Missing>
bool CParserEngine::ReadAttributes(
    XmlElement element, const FieldTable& table, Values& values, Missing isMissingAllowed)
{
    values.ReadPlaces(element, table);
    auto& attributes = values.attributes;
    std::size_t number = 0;
    for (auto& entry : table.Entries()) {
        auto place = values.places[number++];
        // Without a callback, a row that lacks a required attribute is kept.
        if (place == ReplyRow::Missing && !entry.Optional && !isMissingAllowed(entry))
            return false;
        auto value = attributes.At(place);
        if (entry.Convert) {
            // Runs for a missing attribute too, with empty text, and can look at the whole row,
            // which was read beforehand. Null leaves the empty text that Clear put there.
            auto converted = entry.Convert(value, attributes);
            if (!converted)
                continue;
            value = values.own.emplace_back(std::move(*converted));
        }
        if (entry.FieldNo >= 0)
            Set(values, entry.FieldNo, value);
        else if (entry.RawIndex >= 0)
            values.raw[entry.RawIndex] = value;
    }
    return true;
}

bool CParserEngine::ReadRow(XmlElement row, int context, int index, const FieldTable& table, IParserCallback* callback)
{
    // Cleared before OnRowBegin, which may already set fields; values from the table then go over
    // them.
    m_row.Clear(table);
    if (callback && !callback->OnRowBegin(row, context, index, *this))
        return false;
    auto isMissingAllowed = [&](const FieldEntry& entry) {
        return !callback || callback->OnRowFieldMissing(row, entry, context, index, *this);
    };
    return ReadAttributes(row, table, m_row, isMissingAllowed)
        && (!callback || callback->OnRowEnd(row, context, index, *this));
}

void CParserEngine::ReadDetails(
    XmlElement row, int context, int index, const FieldTable& table, IParserCallback* callback)
{
    int number = 0;
    auto readDetail = [&](XmlElement detail, int i) {
        m_detail.Clear(table);
        if (callback && !callback->OnDetailBegin(detail, context, index, i, *this))
            return false;
        auto isMissingAllowed = [&](const FieldEntry& entry) {
            return !callback || callback->OnDetailFieldMissing(detail, entry, context, index, i, *this);
        };
        return ReadAttributes(detail, table, m_detail, isMissingAllowed)
            && (!callback || callback->OnDetailEnd(detail, context, index, i, *this));
    };
    for (auto group : row.children("Detail")) {
        for (auto detail : group.children("Subrow")) {
            bool isRead = false;
            try {
                // The number goes up before the event is read, so one that fails or is refused
                // still uses its own. Counting runs on through the groups: two of them with 2 and
                // 1 events give 0, 1, 2.
                isRead = readDetail(detail, number++);
            } catch (const std::exception&) {
                // this event only
            }
            if (!isRead || !m_writesXml)
                continue;
            ((m_detailsXml += "<Detail ") += m_detail.xml.GetText()) += " />";
        }
    }
}

int CParserEngine::ParseData(
    XmlElement result, const FieldTable& rows, IParserCallback* callback, RowMode mode, const FieldTable* details)
{
    // A reply without Data counts as one without rows and gives 1, whereas ParseRows answers 0 to
    // a null element.
    auto data = result.child("Data");
    return data ? ParseRows(data, rows, callback, 0, mode, details) : 1;
}

int CParserEngine::ParseRows(XmlElement data, const FieldTable& table, IParserCallback* callback, int context,
    RowMode mode, const FieldTable* details)
{
    if (!data)
        return 0;
    std::vector<XmlElement> rows;
    for (auto row : data.children("Row"))
        rows.push_back(row);
    for (auto& part : m_longList)
        std::ranges::copy(part.children("Row"), std::back_inserter(rows));
    if (rows.empty())
        return 1;
    if (m_comparator && m_sort != RowSort::None) {
        std::stable_sort(rows.begin(), rows.end(), [&](auto a, auto b) {
            int order = m_comparator->CompareRows(context, a, b);
            // The sign is turned, not the sorted list, which would put equal rows in reverse.
            return m_sort == RowSort::Ascending ? order < 0 : order > 0;
        });
    }
    m_text.clear();
    // A summary needs exactly one row; with several there is neither text nor a call, and the
    // answer is still 1.
    if (mode == RowMode::Skip || (mode == RowMode::Summary && rows.size() != 1))
        return 1;
    Walk walk { table, details, callback, context };
    try {
        // A refused summary makes the answer 0, while a refused record is merely left out.
        if (mode == RowMode::Summary)
            return ReadSummary(rows.front(), walk);
        if (m_writesXml)
            m_text = "<Records>";
        if (rows.size() >= 2 * RowsOfAPart && callback && callback->AreRowsIndependent())
            ReadRecordsInParts(rows, walk);
        else
            ReadRecords(rows, 0, walk);
        if (m_writesXml)
            m_text += "</Records>";
    } catch (const std::exception&) {
        return 0;
    }
    return 1;
}

bool CParserEngine::ReadSummary(XmlElement row, const Walk& walk)
{
    if (!ReadRow(row, walk.context, 0, walk.table, walk.callback))
        return false;
    if (m_writesXml)
        ((m_text = "<Summary ") += m_row.xml.GetText()) += " />";
    return true;
}

void CParserEngine::ReadRecords(std::span<const XmlElement> rows, int firstIndex, const Walk& walk)
{
    if (auto* set = m_writer.GetResultSet())
        set->Records.reserve(set->Records.size() + rows.size());
    for (int index = firstIndex; index - firstIndex < std::ssize(rows); ++index) {
        auto row = rows[index - firstIndex];
        if (!ReadRow(row, walk.context, index, walk.table, walk.callback))
            continue;
        m_detailsXml.clear();
        // Comes after ReadRow, so that a record added by OnRowEnd is there when OnDetailEnd looks
        // for it.
        if (walk.details)
            ReadDetails(row, walk.context, index, *walk.details, walk.callback);
        if (!m_writesXml)
            continue;
        (m_text += "<Record ") += m_row.xml.GetText();
        m_text += m_detailsXml.empty() ? " />" : " >" + m_detailsXml + "</Record>";
        // With 400 characters after the first of 1000 rows, 400 * (1000 + 250) reserves 500000.
        if (index == firstIndex) // the others are much alike
            m_text.reserve(std::min(m_text.size() * (rows.size() + rows.size() / 4), LargestGuess));
    }
}

// Each part has an engine and a result of its own; they are joined in the order of the rows.
void CParserEngine::ReadRecordsInParts(std::span<const XmlElement> rows, const Walk& walk)
{
    struct Part {
        CResultSet set;
        std::string text;
    };
    auto* set = m_writer.GetResultSet();
    std::vector<Part> parts(rows.size() / RowsOfAPart);
    RunParallel(parts.size(), [&](std::size_t index) {
        auto& part = parts[index];
        // 2500 rows make two parts, 0 to 1250 and 1250 to 2500. Each end is the next start, so no
        // row is lost or read twice.
        auto first = rows.size() * index / parts.size(), end = rows.size() * (index + 1) / parts.size();
        CBrenFmt writer;
        writer.AttachResultSet(set ? &part.set : nullptr);
        CParserEngine engine(writer, m_writesXml);
        // The first index goes along so that callbacks see the row numbers of the whole list.
        // Sorting and the long list were dealt with in ParseRows.
        engine.ReadRecords(rows.subspan(first, end - first), static_cast<int>(first), walk);
        part.text = std::move(engine.m_text);
    });
    if (set)
        set->Records.reserve(set->Records.size() + rows.size());
    for (auto& part : parts) {
        if (&part == &parts.front())
            m_text.reserve(part.text.size() * (parts.size() + 1));
        m_text += part.text;
        TakeOverRecords(m_writer, std::move(part.set));
    }
}

}
