#pragma once

#include "modules/tsOryx/engine/Xml.h"
#include "modules/tsOryx/requests/BrenFmt.h"
#include "modules/tsOryx/requests/ReplyRow.h"

#include <deque>
#include <initializer_list>
#include <optional>
#include <span>

namespace oryx {

// Turns an attribute's text into what the result holds; null leaves the value out. It may look at the rest of the row.
using Conversion = std::optional<CString> (*)(std::string_view text, const ReplyRow& row);

// One attribute of a reply row: where its value goes.
struct FieldEntry {
    const char* Name = "";
    int FieldNo = -1; // result field F0, F1 ...; negative: not written to the result
    Conversion Convert = nullptr;
    int RawIndex = -1; // kept for the row's callback instead
    bool Optional = true; // false: a row without it is left out
};

// The attributes of a page's rows. The common form names the result fields with their numbers and then those kept for
// the callback, which are numbered from 0:
//
//     const FieldTable OrderRows({ { "OrderNo", 1 }, { "TDate", 2 } }, { "Mode", "IsPreOrder", "UpdateTime" });
class FieldTable {
public:
    FieldTable() = default;
    FieldTable(std::initializer_list<FieldEntry> fields, std::initializer_list<const char*> raw = {});

    void Add(const FieldEntry& entry);

    const std::vector<FieldEntry>& Entries() const { return m_entries; }
    std::size_t FieldCount() const { return m_fieldCount; }
    std::size_t RawCount() const { return m_rawCount; }

private:
    std::vector<FieldEntry> m_entries;
    std::size_t m_fieldCount = 0;
    std::size_t m_rawCount = 0;
};

// What a row's callback reads and sets. Texts are valid until the next row; a number beyond the end reads as empty.
class IParserContext {
public:
    virtual void SetField(int field, std::string_view value) = 0;
    virtual std::string_view GetField(int field) const = 0;
    virtual std::string_view GetRawValue(int index) const = 0;
    virtual void SetDetailField(int field, std::string_view value) = 0;
    virtual std::string_view GetDetailField(int field) const = 0;
    virtual std::string_view GetDetailRawValue(int index) const = 0;
    virtual void Log(int level, const CString& line) = 0;
    virtual CBrenFmt& GetResultWriter() = 0;
    virtual void CopyFields(TSTexts& list) const = 0; // appends all fields

protected:
    ~IParserContext() = default;
};

// Called for each row and each of its details; 0 leaves it out of the result. `context` is the walk's own number.
class IParserCallback {
public:
    virtual int OnRowBegin(XmlElement row, int context, int index, IParserContext& engine) = 0;
    virtual int OnRowFieldMissing(
        XmlElement row, const FieldEntry& field, int context, int index, IParserContext& engine)
        = 0;
    virtual int OnRowEnd(XmlElement row, int context, int index, IParserContext& engine) = 0;
    virtual int OnDetailBegin(XmlElement detail, int context, int row, int index, IParserContext& engine) = 0;
    virtual int OnDetailFieldMissing(
        XmlElement detail, const FieldEntry& field, int context, int row, int index, IParserContext& engine)
        = 0;
    virtual int OnDetailEnd(XmlElement detail, int context, int row, int index, IParserContext& engine) = 0;
    // It keeps nothing from row to row, and only adds records to the engine's writer: threads may share it.
    virtual bool AreRowsIndependent() const { return false; }

protected:
    ~IParserCallback() = default;
};

class ISortCallback {
public:
    virtual int CompareRows(int context, XmlElement a, XmlElement b) = 0; // negative, 0 or positive

protected:
    ~ISortCallback() = default;
};

enum class RowSort { None = 0, Ascending = 1, Descending = -1 };
enum class RowMode { Skip = 0, Records = 1, Summary = 2 };

// Walks the rows of a reply: fills the fields, calls back, and writes the Records (or Summary) element when asked to.
class CParserEngine final : public IParserContext {
public:
    CParserEngine(CBrenFmt& writer, bool writesXml)
        : m_writer(writer)
        , m_writesXml(writesXml)
    {
    }

    // Rows that compare equal stay in the reply's order.
    void SetSort(ISortCallback* comparator, RowSort direction) { m_comparator = comparator, m_sort = direction; }

    // Rows that were loaded apart from their document; they come after its own.
    void SetLongList(std::span<const pugi::xml_document> rows) { m_longList = rows; }

    // The rows of /Result/Data, with context 0. Both answer 1, also for no rows at all, and 0 when the walk failed.
    int ParseData(XmlElement result, const FieldTable& rows, IParserCallback* callback, RowMode mode = RowMode::Records,
        const FieldTable* details = nullptr);
    int ParseRows(XmlElement data, const FieldTable& rows, IParserCallback* callback, int context,
        RowMode mode = RowMode::Records, const FieldTable* details = nullptr);

    std::string& GetText() { return m_text; } // empty when there were no rows

    void SetField(int field, std::string_view value) override;
    std::string_view GetField(int field) const override { return At(m_row.fields, field); }
    std::string_view GetRawValue(int index) const override { return At(m_row.raw, index); }
    void SetDetailField(int field, std::string_view value) override;
    std::string_view GetDetailField(int field) const override { return At(m_detail.fields, field); }
    std::string_view GetDetailRawValue(int index) const override { return At(m_detail.raw, index); }
    void Log(int level, const CString& line) override;
    CBrenFmt& GetResultWriter() override { return m_writer; }
    void CopyFields(TSTexts& list) const override;

private:
    // The attributes of a result's element. Written by hand: a list has some hundred thousand of them.
    class FieldsXml {
    public:
        void Add(int field, std::string_view value);
        void Clear() { m_length = 0; }
        std::string_view GetText() const { return { m_buffer.data(), m_length }; }

    private:
        std::vector<char> m_buffer;
        std::size_t m_length = 0;
    };

    struct Values {
        // They point into the document or into `own`.
        std::vector<std::string_view> fields;
        std::vector<std::string_view> raw;
        std::deque<CString> own;
        FieldsXml xml;
        ReplyRow attributes;
        std::vector<std::size_t> places; // of the table's entries among them
        const FieldTable* lastTable = nullptr;

        void Clear(const FieldTable& table);
        void ReadPlaces(XmlElement element, const FieldTable& table);
    };

    struct Walk {
        const FieldTable& table;
        const FieldTable* details;
        IParserCallback* callback;
        int context;
    };

    bool ReadSummary(XmlElement row, const Walk& walk);
    void ReadRecords(std::span<const XmlElement> rows, int firstIndex, const Walk& walk);
    void ReadRecordsInParts(std::span<const XmlElement> rows, const Walk& walk);

    static std::string_view At(const std::vector<std::string_view>& values, int index)
    {
        return index >= 0 && index < std::ssize(values) ? values[index] : "";
    }
    void Set(Values& values, int field, std::string_view value); // the value lasts as long as the row
    template <class Missing>
    bool ReadAttributes(XmlElement element, const FieldTable& table, Values& values, Missing isMissingAllowed);
    bool ReadRow(XmlElement row, int context, int index, const FieldTable& table, IParserCallback* callback);
    void ReadDetails(XmlElement row, int context, int index, const FieldTable& table, IParserCallback* callback);

    CBrenFmt& m_writer;
    bool m_writesXml;
    ISortCallback* m_comparator = nullptr;
    RowSort m_sort = RowSort::None;
    std::span<const pugi::xml_document> m_longList;
    Values m_row;
    Values m_detail;
    std::string m_text;
    std::string m_detailsXml; // of the row
};

}
