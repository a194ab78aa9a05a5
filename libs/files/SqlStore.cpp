/*
 * Opens SQLite databases that may be damaged or hold more than plain tables. For a file, the path
 * is connect, inspect, and if need be rescue the rows, put the file aside and start a new one with
 * them. OpenSqlStore adds the caller's table on top of that. A database held in memory as bytes is
 * inspected the same way but refused instead of repaired.
 */
#include "libs/files/SqlStore.h"

#include "platform/file/file.h"
#include "platform/file/path.h"

#include <filesystem>
#include <sqlite3.h>

namespace {

// One minute, for which a call waits while another connection holds the lock.
constexpr int SqlStoreBusyTimeoutMs = 60'000;

using Value = std::unique_ptr<sqlite3_value, decltype(&sqlite3_value_free)>;
using Row = std::vector<Value>;

// A file may come from anybody: its views and triggers never run.
void Distrust(sqlite3* database)
{
    for (int what : { SQLITE_DBCONFIG_ENABLE_VIEW, SQLITE_DBCONFIG_ENABLE_TRIGGER, SQLITE_DBCONFIG_TRUSTED_SCHEMA })
        sqlite3_db_config(database, what, 0, nullptr);
}

SqlStore Connect(const CString& path)
{
    sqlite3* database = nullptr;
    // SQLite takes an empty path as a temporary database, which would lose what is stored, so it
    // is refused here.
    auto result = path.IsEmpty() ? SQLITE_CANTOPEN : sqlite3_open(ToNativePath(path).c_str(), &database);
    // A failed open can still leave a handle that must be closed, so it gets its owner before the
    // result is looked at.
    SqlStore store(database);
    if (result != SQLITE_OK)
        return nullptr;
    sqlite3_busy_timeout(database, SqlStoreBusyTimeoutMs);
    Distrust(database);
    return store;
}

// More also stands for a schema that takes too long to inspect; Unknown means that it could not be
// read, as when the file is locked or damaged.
enum class Content { Tables, More, Unknown };

// Constraints, computed columns and the like would run what the file says; a list of its tables may lead in circles.
// Ours hold tables, and the indexes that these have by themselves.
Content FindContent(sqlite3* database)
{
    constexpr int MostSteps = 1'000'000;
    // Returning 1 interrupts the query after about a million steps of SQLite's engine. The handler
    // is removed below, else it would also stop later long queries.
    sqlite3_progress_handler(database, MostSteps, [](void*) { return 1; }, nullptr);
    // Indexes that SQLite makes for a key have no sql text, so NOT LIKE yields NULL and they pass.
    // A view or trigger gives a row, and so does a computed column through its hidden flag.
    auto find = PrepareSql(database,
        "SELECT 1 FROM sqlite_master WHERE sql NOT LIKE 'CREATE TABLE %' "
        "OR sql LIKE '%VIRTUAL%' OR sql LIKE '%CHECK%' OR sql LIKE '%DEFAULT%' "
        "UNION ALL SELECT 1 FROM sqlite_master AS entry JOIN pragma_table_xinfo(entry.name) AS column "
        "WHERE entry.type = 'table' AND column.hidden");
    int result = find ? sqlite3_step(find.get()) : sqlite3_errcode(database);
    sqlite3_progress_handler(database, 0, nullptr, nullptr);
    bool hasMore = result == SQLITE_ROW || result == SQLITE_INTERRUPT;
    return hasMore ? Content::More : result == SQLITE_DONE ? Content::Tables : Content::Unknown;
}

// A file that is only locked, or on a failing disk, isn't.
bool IsDamaged(sqlite3* database)
{
    // The check gives one row, "ok" for a sound file. If it can't run at all, only the two codes
    // for broken content count.
    auto check = PrepareSql(database, "PRAGMA quick_check(1)");
    if (check && sqlite3_step(check.get()) == SQLITE_ROW)
        return CString(reinterpret_cast<const char*>(sqlite3_column_text(check.get(), 0))) != "ok";
    return sqlite3_errcode(database) == SQLITE_CORRUPT || sqlite3_errcode(database) == SQLITE_NOTADB;
}

// Where the pages of a file lead in circles, its rows would never end.
std::vector<Row> ReadUpToDamage(sqlite3* database, const SqlTable& table, const CString& path)
{
    constexpr int LeastRow = 7; // bytes that it takes in the file besides its values
    std::error_code error;
    // A budget of bytes: each row costs its values plus 7, and reading ends once the file's size
    // is used up. With 4096 bytes and values of 93 a row costs 100, so at most 41 rows are read.
    // If the size can't be found, it is -1 and none are.
    auto left = static_cast<std::int64_t>(std::filesystem::file_size(ToNativePath(path), error));
    RunSql(database, "PRAGMA writable_schema = ON"); // else a file that is cut off isn't read at all
    if (FindContent(database) != Content::Tables) // which a malformed entry may have hidden
        return {};
    auto select = PrepareSql(database, CString("SELECT * FROM ") + table.name);
    std::vector<Row> rows;
    for (; left > 0 && select && sqlite3_step(select.get()) == SQLITE_ROW; left -= LeastRow) {
        auto& row = rows.emplace_back();
        for (int column = 0; column < sqlite3_column_count(select.get()); ++column) {
            // A column's value lasts only until the next step, hence the duplicate.
            row.emplace_back(sqlite3_value_dup(sqlite3_column_value(select.get(), column)), sqlite3_value_free);
            left -= sqlite3_column_bytes(select.get(), column);
        }
    }
    return rows;
}

void Insert(sqlite3* database, const SqlTable& table, const std::vector<Row>& rows)
{
    // The first row sets the number of places, so the list must not be empty; two columns give
    // "?,?".
    CString places = "?";
    for (std::size_t i = 1; i < rows.front().size(); ++i)
        places += ",?";
    auto insert = PrepareSql(database, CString("INSERT INTO ") + table.name + " VALUES(" + places + ")");
    if (!insert || !RunSql(database, "BEGIN IMMEDIATE"))
        return;
    for (auto& row : rows) {
        for (int place = 1; auto& value : row)
            sqlite3_bind_value(insert.get(), place++, value.get());
        // The result isn't looked at: a row that the table refuses, as for a repeated key, is
        // dropped and the next one follows.
        sqlite3_step(insert.get());
        sqlite3_reset(insert.get());
    }
    RunSql(database, "COMMIT");
}

}

// sqlite3_close refuses while statements are open, so a statement must be released before its
// store.
void SqlCloser::operator()(sqlite3* database) const
{
    sqlite3_close(database);
}
void SqlCloser::operator()(sqlite3_stmt* statement) const
{
    sqlite3_finalize(statement);
}

SqlStore OpenSqlFile(const CString& path, const SqlTable& table)
{
    auto store = Connect(path);
    bool hasMore = store && FindContent(store.get()) == Content::More;
    // A file that could not be inspected but isn't damaged, such as a locked one, is returned as
    // it is and not put aside.
    if (!store || (!hasMore && !IsDamaged(store.get())))
        return store;
    auto rescued = hasMore ? std::vector<Row>() : ReadUpToDamage(store.get(), table, path);
    // Closed first, since Windows doesn't let an open database file be moved.
    store.reset();
    PutFileAside(path, FormatText("%d rows could be read", rescued.size()));
    // If the file is still there, putting it aside has failed; null keeps the caller from working
    // on it.
    store = PathFileExists(path) ? nullptr : Connect(path);
    if (store && !rescued.empty() && EnsureSqlTable(store.get(), table))
        Insert(store.get(), table, rescued);
    return store;
}

SqlStore OpenPlainStore(std::string_view bytes)
{
    sqlite3* database = nullptr;
    sqlite3_open(":memory:", &database);
    SqlStore store(database);
    Distrust(database);
    auto size = static_cast<sqlite3_int64>(bytes.size());
    auto* data = reinterpret_cast<unsigned char*>(const_cast<char*>(bytes.data())); // which stays as it is
    // SQLite reads the bytes in place without a copy, so they must outlive the returned store.
    bool isPlain = sqlite3_deserialize(database, "main", data, size, size, SQLITE_DESERIALIZE_READONLY) == SQLITE_OK
        && FindContent(database) == Content::Tables && !IsDamaged(database);
    return isPlain ? std::move(store) : nullptr;
}

bool EnsureSqlTable(sqlite3* database, const SqlTable& table)
{
    return database && RunSql(database, CString("CREATE TABLE IF NOT EXISTS ") + table.name + table.definition);
}

SqlStore OpenSqlStore(const CString& path, const SqlTable& table)
{
    auto store = OpenSqlFile(path, table);
    return EnsureSqlTable(store.get(), table) ? std::move(store) : nullptr;
}

// Null when the text can't be compiled; the reason is then in sqlite3_errcode, which FindContent
// relies on.
SqlStatement PrepareSql(sqlite3* database, const char* text)
{
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(database, text, -1, &statement, nullptr);
    return SqlStatement(statement);
}

bool RunSql(sqlite3* database, const char* text)
{
    return sqlite3_exec(database, text, nullptr, nullptr, nullptr) == SQLITE_OK;
}
