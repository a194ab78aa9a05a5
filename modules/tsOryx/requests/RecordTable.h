#pragma once

#include "modules/tsOryx/requests/Commands.h"
#include "modules/tsOryx/requests/Conversions.h"

#include <algorithm>

namespace oryx {

// One value of a reply's row: its attribute, its field in the result (-1: none), its member of the record.
template <class Record> struct Column {
    const char* attribute;
    int field = -1;
    CString Record::* member = nullptr;
    Conversion convert = nullptr;
};

// A field table that fills records as well:
//
//     const RecordTable<CResultMatch> FillRows({ { "TDate", 0, &CResultMatch::TDate }, ... });
template <class Record> class RecordTable : public FieldTable {
public:
    using Columns = std::vector<Column<Record>>;

    // `whole`: values that count only when the row carries the whole order.
    RecordTable(const Columns& columns, const Columns& whole = {})
    {
        for (auto& column : columns)
            Keep(column, false);
        for (auto& column : whole)
            Keep(column, true);
    }

    // An empty value leaves the record as it was.
    void Fill(Record& record, const IParserContext& row, bool isWhole = true) const
    {
        for (auto& place : m_places) {
            if (place.isForWhole && !isWhole)
                continue;
            auto value = place.field >= 0 ? row.GetField(place.field) : row.GetRawValue(place.raw);
            if (value.empty())
                continue;
            auto& member = record.*place.member;
            member.Empty();
            member.Append(value);
        }
    }
    void FillDetail(Record& record, const IParserContext& detail) const
    {
        for (auto& place : m_places)
            record.*place.member
                = place.field >= 0 ? detail.GetDetailField(place.field) : detail.GetDetailRawValue(place.raw);
    }

private:
    struct Place {
        CString Record::* member;
        int field;
        int raw;
        bool isForWhole;
    };

    void Keep(const Column<Record>& column, bool isForWhole)
    {
        int raw = column.field < 0 ? static_cast<int>(RawCount()) : -1;
        Add({ .Name = column.attribute, .FieldNo = column.field, .Convert = column.convert, .RawIndex = raw });
        if (column.member)
            m_places.push_back({ column.member, column.field, raw, isForWhole });
    }

    std::vector<Place> m_places;
};

// The same record, of which the result tells only these members, from field 0 on.
template <class Record>
typename RecordTable<Record>::Columns OnlyFields(
    typename RecordTable<Record>::Columns columns, const std::vector<CString Record::*>& members)
{
    for (auto& column : columns) {
        auto place = std::find(members.begin(), members.end(), column.member) - members.begin();
        column.field = place == std::ssize(members) ? -1 : static_cast<int>(place);
    }
    return columns;
}

// Adds the record of a listed order, fill or holding. Whether the set knows it by key, and whether it tells the time of
// the newest change, the record says itself.
template <class Record> Record* KeepListed(CBrenFmt& writer, std::unique_ptr<Record> record)
{
    auto* kept = AddRecord(writer, std::move(record));
    if (kept) {
        kept->IsKeyed = true;
        double time = kept->GetUpdateTimeValue();
        RaiseLatest(writer, kept->GetUpdateDate(), time > 0 ? time : kept->GetUpdateTime());
    }
    return kept;
}

// The same for a reply that holds several kinds of rows at once. These records have no keys.
template <class Record> Record* KeepOfGroup(const char* kind, const RecordTable<Record>& table, IParserContext& engine)
{
    auto record = std::make_unique<Record>();
    table.Fill(*record, engine);
    record->GroupKind = kind;
    return AddRecord(engine.GetResultWriter(), std::move(record));
}

template <class Record, class Detail>
void AddDetail(Record* record, const RecordTable<Detail>& table, const IParserContext& engine)
{
    if constexpr (requires { record->Details; }) {
        if (!record)
            return;
        auto detail = std::make_unique<Detail>();
        table.FillDetail(*detail, engine);
        record->Details.push_back(std::move(detail));
    }
}

// A list whose rows become records of the result set, with what happened to each hung under it.
template <class Record, class Detail = CResultOrderDetail> class CListParser : public CXMLParser {
public:
    CListParser(RequestPage page, const RecordTable<Record>* rows, const RecordTable<Detail>* details = nullptr)
        : CXMLParser((page.rows = rows, page.details = details, page))
        , m_rows(*rows)
        , m_details(details)
    {
    }

    int OnRowEnd(XmlElement, int, int, IParserContext& engine) final
    {
        auto record = std::make_unique<Record>();
        m_rows.Fill(*record, engine);
        KeepListed(engine.GetResultWriter(), std::move(record));
        return 1;
    }

    int OnDetailEnd(XmlElement, int, int, int, IParserContext& engine) final
    {
        auto* set = engine.GetResultWriter().GetResultSet();
        if (m_details && set)
            AddDetail(static_cast<Record*>(set->Records.back().get()), *m_details, engine);
        return 1;
    }

    bool AreRowsIndependent() const final { return true; }

private:
    const RecordTable<Record>& m_rows;
    const RecordTable<Detail>* m_details;
};

}
