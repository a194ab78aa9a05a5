#include "modules/tsOryx/requests/ParserEngine.h"

#include "modules/tsOryx/engine/Log.h"

#include <algorithm>
#include <charconv>

namespace oryx {

namespace {

constexpr int LongestLogLine = 2047;

}

void CParserEngine::FieldsXml::Add(int field, std::string_view value)
{
    constexpr std::size_t Frame = 16; // name, quotes and blank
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
    m_fieldCount = std::max(m_fieldCount, static_cast<std::size_t>(entry.FieldNo + 1));
    m_rawCount = std::max(m_rawCount, static_cast<std::size_t>(entry.RawIndex + 1));
}

void CParserEngine::Values::Clear(const FieldTable& table)
{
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

void CParserEngine::SetField(int field, std::string_view value) { Set(m_row, field, m_row.own.emplace_back(value)); }
void CParserEngine::SetDetailField(int field, std::string_view value) { Set(m_detail, field, m_detail.own.emplace_back(value)); }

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
    if (attributes.Read(element) && lastTable == &table)
        return;
    lastTable = &table;
    places.clear();
    for (auto& entry : table.Entries())
        places.push_back(attributes.FindPlace(entry.Name));
}

template <class Missing>
bool CParserEngine::ReadAttributes(XmlElement element, const FieldTable& table, Values& values, Missing isMissingAllowed)
{
    values.ReadPlaces(element, table);
    auto& attributes = values.attributes;
    std::size_t number = 0;
    for (auto& entry : table.Entries()) {
        auto place = values.places[number++];
        if (place == ReplyRow::Missing && !entry.Optional && !isMissingAllowed(entry))
            return false;
        auto value = attributes.At(place);
        if (entry.Convert) {
            auto converted = entry.Convert(value, attributes);
            if (!converted)
                continue;
            value = values.own.emplace_back(std::move(*converted));
        }
        if (entry.FieldNo >= 0)
            Set(values, entry.FieldNo, value);
        else if (entry.RawIndex >= 0)
            values.raw[static_cast<std::size_t>(entry.RawIndex)] = value;
    }
    return true;
}

bool CParserEngine::ReadRow(XmlElement row, int context, int index, const FieldTable& table, IParserCallback* callback)
{
    m_row.Clear(table);
    if (callback && !callback->OnRowBegin(row, context, index, *this))
        return false;
    auto isMissingAllowed = [&](const FieldEntry& entry) { return !callback || callback->OnRowFieldMissing(row, entry, context, index, *this); };
    return ReadAttributes(row, table, m_row, isMissingAllowed) && (!callback || callback->OnRowEnd(row, context, index, *this));
}

void CParserEngine::ReadDetails(XmlElement row, int context, int index, const FieldTable& table, IParserCallback* callback)
{
    int number = 0;
    auto readDetail = [&](XmlElement detail, int i) {
        m_detail.Clear(table);
        if (callback && !callback->OnDetailBegin(detail, context, index, i, *this))
            return false;
        auto isMissingAllowed = [&](const FieldEntry& entry) { return !callback || callback->OnDetailFieldMissing(detail, entry, context, index, i, *this); };
        return ReadAttributes(detail, table, m_detail, isMissingAllowed) && (!callback || callback->OnDetailEnd(detail, context, index, i, *this));
    };
    for (auto group : row.children("Detail")) {
        for (auto detail : group.children("Subrow")) {
            bool isRead = false;
            try {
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

int CParserEngine::ParseData(XmlElement result, const FieldTable& rows, IParserCallback* callback, RowMode mode, const FieldTable* details)
{
    auto data = result.child("Data");
    return data ? ParseRows(data, rows, callback, 0, mode, details) : 1;
}

int CParserEngine::ParseRows(XmlElement data, const FieldTable& table, IParserCallback* callback, int context, RowMode mode, const FieldTable* details)
{
    if (!data)
        return 0;
    std::vector<XmlElement> rows;
    for (auto row : data.children("Row"))
        rows.push_back(row);
    if (rows.empty())
        return 1;
    if (m_comparator && m_sort != RowSort::None) {
        std::stable_sort(rows.begin(), rows.end(), [&](auto a, auto b) {
            int order = m_comparator->CompareRows(context, a, b);
            return m_sort == RowSort::Ascending ? order < 0 : order > 0;
        });
    }
    if (auto* set = m_writer.GetResultSet())
        set->KeyMap.reserve(set->KeyMap.size() + 2 * rows.size());
    m_text.clear();
    if (mode == RowMode::Skip || (mode == RowMode::Summary && rows.size() != 1))
        return 1;

    bool isSummary = mode == RowMode::Summary;
    if (m_writesXml && !isSummary)
        m_text = "<Records>";
    int index = 0;
    try {
        for (auto row : rows) {
            m_detailsXml.clear();
            bool isRead = ReadRow(row, context, index, table, callback);
            if (isSummary && !isRead)
                return 0;
            if (isRead && details && !isSummary)
                ReadDetails(row, context, index, *details, callback);
            ++index;
            if (!isRead || !m_writesXml)
                continue;
            m_text += isSummary ? "<Summary " : "<Record ";
            m_text += m_row.xml.GetText();
            m_text += m_detailsXml.empty() ? " />" : " >" + m_detailsXml + "</Record>";
            if (index == 1)
                m_text.reserve(m_text.size() * (rows.size() + rows.size() / 4)); // the others are much alike
        }
    } catch (const std::exception&) {
        return 0;
    }
    if (m_writesXml && !isSummary)
        m_text += "</Records>";
    return 1;
}

}
