/*
 * Keeps news headlines and their texts in an SQLite file with one table for each provider and day.
 * The public methods pass their work to Run, which opens the file, wraps the work in one
 * transaction and turns errors into a StoreResult. Texts go through Big5 and EncodeBinary on the
 * way in and through DecodeText on the way out. Headlines are stored first and their contents
 * added later, so replacing a day has to carry over the contents already there.
 */
#include "modules/NewsDepot/DBCache.h"

#include "platform/file/file.h"
#include "platform/text/mbcs.h"
#include "platform/text/time.h"

#include <algorithm>
#include <array>
#include <map>
#include <sqlite3.h>

namespace {

// Part of the file name, as in base_001.sqlite. Raising it makes the program use a new file and
// leave the old one unread.
constexpr int StoreFormat = 1;
constexpr int BusyMs = 60000;
constexpr std::size_t ProviderBytes = 7;
constexpr std::size_t HeadlineBytes = 121;

// Copies the message out of the connection when it is made, so it has to be thrown while the
// database is still open.
class StoreError : public CException {
public:
    StoreError(sqlite3* database, int code)
        : CException(sqlite3_errmsg(database))
        , m_code(code)
    {
    }
    bool IsDamage() const { return m_code == SQLITE_CORRUPT || m_code == SQLITE_NOTADB; }

private:
    int m_code;
};

// Owns one prepared statement. It cannot be copied, because two owners would finalize the same
// statement twice. The connection has to outlive it.
class Statement {
public:
    Statement(sqlite3* database, const CString& text)
        : m_database(database)
    {
        if (auto result = sqlite3_prepare_v2(database, text, text.GetLength(), &m_statement, nullptr);
            result != SQLITE_OK)
            throw StoreError(database, result);
    }
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;
    ~Statement() { sqlite3_finalize(m_statement); }

    // Values go to the parameters in the order of the calls, the first to number 1. The count
    // starts over when Step has reached the end.
    Statement& Bind(int value) { return sqlite3_bind_int(m_statement, ++m_bound, value), *this; }
    Statement& Bind(std::string_view text)
    {
        // SQLITE_TRANSIENT makes SQLite copy the bytes at once, so temporaries such as the result
        // of EncodeField may be passed.
        return sqlite3_bind_text(m_statement, ++m_bound, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT),
               *this;
    }
    // False behind the last row; the statement can then be bound again.
    bool Step()
    {
        auto result = sqlite3_step(m_statement);
        if (result == SQLITE_ROW)
            return true;
        // Resetting also ends the statement's hold on the table, and clearing makes parameters
        // that are not bound next time NULL. ReplaceDay relies on that for headlines without
        // content.
        sqlite3_reset(m_statement);
        sqlite3_clear_bindings(m_statement);
        m_bound = 0;
        // Only the low byte is kept, since IsDamage compares primary codes: the extended code 267
        // becomes 11, SQLITE_CORRUPT.
        if (result != SQLITE_DONE)
            throw StoreError(m_database, result & 0xFF);
        return false;
    }

    bool IsNull(int column) const { return sqlite3_column_type(m_statement, column) == SQLITE_NULL; }
    int GetInt(int column) const { return sqlite3_column_int(m_statement, column); }
    // The view points into memory of SQLite and ends with the next Step, so a caller that keeps
    // the bytes has to copy them.
    std::string_view GetBytes(int column) const
    {
        auto* bytes = static_cast<const char*>(sqlite3_column_blob(m_statement, column));
        return { bytes ? bytes : "", static_cast<std::size_t>(sqlite3_column_bytes(m_statement, column)) };
    }

private:
    sqlite3* m_database;
    sqlite3_stmt* m_statement = nullptr;
    int m_bound = 0;
};

// One step is enough, as rows are not wanted. The statement is finalized at the end of the line,
// so it cannot get in the way of a later COMMIT or close.
void Execute(sqlite3* database, const CString& text)
{
    Statement(database, text).Step();
}

CString TableName(const CString& provider, int date)
{
    return FormatText("RSS%s%08d", provider, date);
}
// Table names cannot be bound as parameters and have to stand in the SQL text. A quote inside is
// doubled, so a"b becomes "a""b".
CString Quote(CString name)
{
    name.Replace("\"", "\"\"");
    return "\"" + name + "\"";
}

// Takes the plain name, not the quoted one, because it is compared as a value.
bool HasTable(sqlite3* database, const CString& name)
{
    Statement count(database, "SELECT count(*) FROM sqlite_master WHERE type = 'table' AND name = ?");
    return count.Bind(name).Step() && count.GetInt(0) > 0;
}

// Has to run inside a writing transaction, so that no other process can create the table between
// the check and the creation.
void CreateTable(sqlite3* database, const CString& name)
{
    if (HasTable(database, name))
        return;
    Execute(database,
        "CREATE TABLE " + Quote(name)
            + "(ProviderID blob, Date int, Time int, Seqno int, RelatedCount int, RelatedList blob, Headline blob, "
              "Content blob)");
    NewsLog()(LogInformation).Write("RwRSSNews: SQLDB create table: %s", name);
}

// A field of fixed size, zeros behind the text.
std::string EncodeField(std::string text, std::size_t size)
{
    // At least one zero follows the text, and longer text is not cut: a headline of 130 bytes
    // gives 131, not 121. With size 0 just the closing zero is added.
    text.resize(std::max(size, text.size() + 1));
    return EncodeBinary(text);
}

// Up to the first zero. What Big5 lacks was kept as "&#128200;".
CString DecodeText(std::string_view encoded)
{
    std::string bytes, result;
    DecodeBinary(encoded, bytes);
    auto text = FromBig5(std::string_view(bytes.c_str())).Std();
    for (std::size_t position = 0;;) {
        // Without a further "&#", start is npos, and append then takes all that is left.
        auto start = text.find("&#", position);
        result.append(text, position, start - position);
        if (start == std::string::npos)
            return result;
        char* end = nullptr;
        auto character = std::strtoul(text.c_str() + start + 2, &end, 10);
        // "&#128200;" becomes one character. Numbers below 0x80 are kept as written, so "&#65;"
        // stays five characters long.
        bool isReference = *end == ';' && character >= 0x80 && character <= 0x10FFFF;
        if (isReference)
            AppendCharacter(result, static_cast<char32_t>(character));
        else
            result += "&#";
        // After something that is no reference only the "&#" is passed over, so the characters
        // behind it are still copied and searched.
        position = isReference ? static_cast<std::size_t>(end + 1 - text.c_str()) : start + 2;
    }
}

// The enum has to follow the column order of the SELECT in SelectHeadlines. A row lacking a
// required column gives null, which the caller skips; one without a usable related list still
// gives a headline. bytes is the caller's buffer, reused from row to row.
std::shared_ptr<NewsHeadline> ReadHeadline(const Statement& row, std::string& bytes)
{
    enum { Provider, Date, Time, Number, RelatedCount, Related, Headline };
    for (int column : { Provider, Date, Time, Number, Headline }) {
        if (row.IsNull(column))
            return nullptr;
    }
    auto headline = std::make_shared<NewsHeadline>();
    CopyFixed(headline->ProviderID, DecodeText(row.GetBytes(Provider)));
    CopyFixed(headline->Date, FormatText("%08d", row.GetInt(Date)));
    CopyFixed(headline->Time, FormatText("%06d", row.GetInt(Time)));
    headline->Seqno = static_cast<std::int16_t>(row.GetInt(Number));
    CopyFixed(headline->Headline, DecodeText(row.GetBytes(Headline)));
    if (row.IsNull(RelatedCount) || row.IsNull(Related) || !DecodeBinary(row.GetBytes(Related), bytes))
        return headline;
    // Ends at the first zero, which cuts off the padding added by EncodeField.
    std::string_view list = bytes.c_str();
    // Stops at the stored count or at the end of the text, whichever comes first. Each symbol
    // takes RelatedWidth bytes, filled up with blanks that are trimmed here.
    for (int left = row.GetInt(RelatedCount); left > 0 && !list.empty(); --left) {
        headline->RelatedList.push_back(CString(list.substr(0, RelatedWidth)).TrimRight().Std());
        list.remove_prefix(std::min(RelatedWidth, list.size()));
    }
    return headline;
}

}

// Writes bytes without zeros or single quotes. The first byte is an offset that is subtracted from
// all others, and what still falls on a reserved value becomes a pair starting with 1. For "A"
// (65) offset 1 needs no pairs, so the result is the bytes 1 and 64.
std::string EncodeBinary(std::string_view bytes)
{
    // Stands for no bytes: DecodeBinary reads x as the offset and finds nothing behind it. A text
    // without even an offset counts as invalid there.
    if (bytes.empty())
        return "x";
    std::array<std::size_t, 256> counts {};
    for (unsigned char byte : bytes)
        ++counts[byte];
    // The offset that needs the fewest pairs: 1, 2 and 39 may not stand for themselves.
    std::size_t fewest = bytes.size();
    unsigned offset = 0;
    for (unsigned candidate = 1; candidate < 256 && fewest > 0; ++candidate) {
        // The offset itself is written out as the first byte, so it may not be a quote either.
        if (candidate == '\'')
            continue;
        // Subtracting the candidate turns exactly these three byte values into 0, 1 and 39; the
        // mask wraps them around at 256.
        auto pairs = counts[candidate] + counts[(candidate + 1) & 0xFF] + counts[(candidate + '\'') & 0xFF];
        if (pairs < fewest) {
            fewest = pairs;
            offset = candidate;
        }
    }
    std::string text(1, static_cast<char>(offset));
    text.reserve(bytes.size() + fewest + 1);
    for (unsigned char byte : bytes) {
        // With offset 1 the byte 2 becomes 1 and is written as the pair 1, 2. A byte 0 wraps to
        // 255 and needs no pair.
        auto value = static_cast<unsigned char>(byte - offset);
        if (value == 0 || value == 1 || value == '\'') {
            text += '\1';
            value = value == 0 ? 1 : value == 1 ? 2 : 3;
        }
        text += static_cast<char>(value);
    }
    return text;
}

// Returns false for an empty text or a broken pair; bytes then holds what was decoded up to that
// point.
bool DecodeBinary(std::string_view text, std::string& bytes)
{
    bytes.clear();
    if (text.empty())
        return false;
    auto offset = static_cast<unsigned char>(text[0]);
    text.remove_prefix(1);
    while (!text.empty()) {
        // Copies the run up to the next pair in one go; without a further pair the run reaches to
        // the end.
        auto plain = std::min(text.find('\1'), text.size());
        auto old = bytes.size();
        bytes.resize(old + plain);
        for (std::size_t i = 0; i < plain; ++i)
            bytes[old + i] = static_cast<char>(text[i] + offset);
        text.remove_prefix(plain);
        if (text.empty())
            break;
        // A pair needs a second byte from 1 to 3, which picks 0, 1 or the quote. The pair 1, 2
        // with offset 1 gives 1 + 1 = 2 again.
        if (text.size() < 2 || text[1] < 1 || text[1] > 3)
            return false;
        constexpr unsigned char Values[] = { 0, 1, '\'' };
        bytes += static_cast<char>(Values[text[1] - 1] + offset);
        text.remove_prefix(2);
    }
    return true;
}

// Only works out the path; each operation opens and closes the file by itself.
DBCache::DBCache(const CString& baseName)
    : m_path(ToNativePath(FormatText("%s_%03d.sqlite", baseName, StoreFormat)))
{
}

// Reading without a file counts as done with nothing found, while writing creates the file.
// Exceptions other than StoreError pass through to the caller, and closing the connection then
// undoes the work.
template <class Work> StoreResult DBCache::Run(const char* operation, bool writes, Work work) const
{
    struct Closer {
        void operator()(sqlite3* database) const { sqlite3_close(database); }
    };
    if (!writes && !PathFileExists(m_path))
        return StoreResult::Done;
    auto start = GetTickCount();
    try {
        sqlite3* opened = nullptr;
        auto result
            = sqlite3_open_v2(m_path, &opened, SQLITE_OPEN_READWRITE | (writes ? SQLITE_OPEN_CREATE : 0), nullptr);
        // SQLite usually gives a handle even when opening fails. It has to be closed as well, and
        // the error message is read from it first.
        std::unique_ptr<sqlite3, Closer> database(opened);
        if (result != SQLITE_OK)
            throw StoreError(opened, result);
        sqlite3_busy_timeout(opened, BusyMs);
        if (!writes)
            Execute(opened, "PRAGMA mmap_size = 67108864");
        // Not committed, it is rolled back when the file is closed.
        Execute(opened, writes ? "BEGIN IMMEDIATE" : "BEGIN");
        // The statements of the work end with it, before the COMMIT. For writing, BEGIN IMMEDIATE
        // has already taken the write lock, so waiting for another writer happens before anything
        // is read; for reading, all tables are seen in one state.
        work(opened);
        Execute(opened, "COMMIT");
    } catch (const StoreError& error) {
        NewsLog()(LogInformation).Write("SQLException:%s: %s", operation, error.what());
        if (!error.IsDamage())
            return StoreResult::Failed;
        // Leaving the try block has closed the database, so the file is no longer open here. Other
        // errors, such as a lock held too long, leave it in place.
        PutFileAside(m_path, error.what());
        return StoreResult::Lost;
    }
    if (auto milliseconds = GetTickCount() - start; milliseconds && !writes)
        NewsLog()(LogDebug).Write("%s dwDiff = %d", operation, milliseconds);
    return StoreResult::Done;
}

// Replaces all headlines of a day in one transaction, so readers see either the old list or the
// new one. A content is carried over when number and headline are both unchanged; a changed
// headline loses it and counts as missing again.
StoreResult DBCache::ReplaceDay(
    const CString& provider, int date, std::span<const std::shared_ptr<NewsHeadline>> headlines)
{
    return Run("SQLInsertHeadline", true, [&](sqlite3* database) {
        auto name = TableName(provider, date);
        CreateTable(database, name);
        // The key uses the encoded headline. That works because the same text is encoded to the
        // same bytes each time.
        std::map<std::pair<int, std::string>, std::string> texts;
        Statement stored(
            database, "SELECT Seqno, Headline, Content FROM " + Quote(name) + " WHERE Content IS NOT NULL");
        // Has to read to the end before the DELETE below, which removes the contents together with
        // their rows.
        while (stored.Step())
            texts.emplace(std::pair(stored.GetInt(0), std::string(stored.GetBytes(1))), stored.GetBytes(2));
        Execute(database, "DELETE FROM " + Quote(name));

        // Prepared once and used for each headline, with the values bound in the column order of
        // CreateTable.
        Statement insert(database, "INSERT INTO " + Quote(name) + " VALUES (?, ?, ?, ?, ?, ?, ?, ?)");
        for (auto& headline : headlines) {
            auto title = EncodeField(ToBig5(headline->Headline), HeadlineBytes);
            insert.Bind(EncodeField(headline->ProviderID, ProviderBytes))
                .Bind(date)
                .Bind(std::atoi(headline->Time))
                .Bind(headline->Seqno);
            std::string related;
            // Shorter symbols are filled with blanks and longer ones cut, so that ReadHeadline can
            // split the list by width alone.
            for (auto& symbol : headline->RelatedList)
                related += (symbol + std::string(RelatedWidth, ' ')).substr(0, RelatedWidth);
            insert.Bind(static_cast<int>(headline->RelatedList.size()))
                .Bind(EncodeField(related, RelatedBytes))
                .Bind(title);
            // Without a stored text the eighth parameter stays unbound and Content becomes NULL,
            // the mark of a content not yet stored.
            if (auto text = texts.find({ headline->Seqno, title }); text != texts.end())
                insert.Bind(text->second);
            insert.Step();
        }
    });
}

StoreResult DBCache::DropDays(const CString& provider, std::span<const int> dates)
{
    return Run("DropTable", true, [&](sqlite3* database) {
        for (auto date : dates)
            Execute(database, "DROP TABLE IF EXISTS " + Quote(TableName(provider, date)));
    });
}

StoreResult DBCache::InsertContent(const CString& provider, int date, int number, const CString& text)
{
    return Run("SQLInsertContent", true, [&](sqlite3* database) {
        auto name = TableName(provider, date);
        // Content is only added to headlines already stored. For an unknown day or number nothing
        // changes and the result is still Done.
        if (!HasTable(database, name))
            return;
        Statement update(database, "UPDATE " + Quote(name) + " SET Content = ? WHERE Seqno = ?");
        auto bytes = ToBig5(text);
        // The closing zero keeps an empty text apart from a missing one: it is stored as the bytes
        // 1 and 255, not as NULL.
        update.Bind(EncodeField(bytes, 0)).Bind(number).Step();
    });
}

// Adds to headlines without clearing it, day by day in the order of dates. Days without a table
// are passed over, and within a day no order is asked for.
StoreResult DBCache::SelectHeadlines(
    const CString& provider, std::span<const int> dates, const HeadlineFilter& filter, NewsHeadlines& headlines) const
{
    return Run("SQLSelectNewsHeadline", false, [&](sqlite3* database) {
        std::string bytes;
        for (auto date : dates) {
            auto name = TableName(provider, date);
            if (!HasTable(database, name))
                continue;
            CString text
                = "SELECT ProviderID, Date, Time, Seqno, RelatedCount, RelatedList, Headline FROM " + Quote(name);
            // A column name cannot be bound, so it goes into the SQL text, while the two bounds,
            // both included, are bound as values.
            if (filter.column)
                text.AppendFormat(" WHERE %s BETWEEN ? AND ?", filter.column);
            Statement select(database, text);
            if (filter.column)
                select.Bind(filter.first).Bind(filter.last);
            while (select.Step()) {
                if (auto headline = ReadHeadline(select, bytes))
                    headlines.push_back(std::move(headline));
            }
        }
    });
}

// isMissing becomes true only for a headline that is stored without content. If the file, table or
// row does not exist it stays false and text is left as it was.
StoreResult DBCache::SelectContent(const CString& provider, int date, int number, CString& text, bool& isMissing) const
{
    isMissing = false;
    return Run("SQLSelectNewsContent", false, [&](sqlite3* database) {
        auto name = TableName(provider, date);
        if (!HasTable(database, name))
            return;
        Statement select(database, "SELECT Content FROM " + Quote(name) + " WHERE Seqno = ?");
        if (!select.Bind(number).Step())
            return;
        isMissing = select.IsNull(0);
        if (!isMissing)
            text = DecodeText(select.GetBytes(0));
    });
}
