#include "libs/files/SqlStore.h"

#include "platform/file/file.h"
#include "platform/file/path.h"

#include <filesystem>
#include <sqlite3.h>

namespace {

constexpr int SqlStoreBusyTimeoutMs = 60'000;

using Value = std::unique_ptr<sqlite3_value, decltype(&sqlite3_value_free)>;
using Row = std::vector<Value>;

SqlStore Connect(const CString& path)
{
    sqlite3* database = nullptr;
    auto result = path.IsEmpty() ? SQLITE_CANTOPEN : sqlite3_open(ToNativePath(path).c_str(), &database);
    SqlStore store(database);
    if (result != SQLITE_OK)
        return nullptr;
    sqlite3_busy_timeout(database, SqlStoreBusyTimeoutMs);
    return store;
}

// An imported one may have views, triggers, constraints and the like, which would run what it says, or a list of its
// tables that leads in circles. Ours never do.
bool RunsItsOwn(sqlite3* database)
{
    constexpr int MostSteps = 1'000'000;
    sqlite3_progress_handler(database, MostSteps, [](void*) { return 1; }, nullptr);
    auto find = PrepareSql(database,
        "SELECT 1 FROM sqlite_master WHERE type NOT IN ('table', 'index') OR (type = 'index' AND sql IS NOT NULL) "
        "OR sql LIKE '%VIRTUAL%' OR sql LIKE '%CHECK%' OR sql LIKE '%DEFAULT%' "
        "UNION ALL SELECT 1 FROM sqlite_master AS entry JOIN pragma_table_xinfo(entry.name) AS column "
        "WHERE entry.type = 'table' AND column.hidden");
    bool isFound = find && sqlite3_step(find.get()) == SQLITE_ROW;
    bool isEndless = sqlite3_errcode(database) == SQLITE_INTERRUPT;
    sqlite3_progress_handler(database, 0, nullptr, nullptr);
    return isFound || isEndless;
}

// A file that is only locked, or on a failing disk, isn't.
bool IsDamaged(sqlite3* database)
{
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
    auto left = static_cast<std::int64_t>(std::filesystem::file_size(ToNativePath(path), error));
    RunSql(database, "PRAGMA writable_schema = ON"); // else a file that is cut off isn't read at all
    auto select = PrepareSql(database, CString("SELECT * FROM ") + table.name);
    std::vector<Row> rows;
    for (; left > 0 && select && sqlite3_step(select.get()) == SQLITE_ROW; left -= LeastRow) {
        auto& row = rows.emplace_back();
        for (int column = 0; column < sqlite3_column_count(select.get()); ++column) {
            row.emplace_back(sqlite3_value_dup(sqlite3_column_value(select.get(), column)), sqlite3_value_free);
            left -= sqlite3_column_bytes(select.get(), column);
        }
    }
    return rows;
}

void Insert(sqlite3* database, const SqlTable& table, const std::vector<Row>& rows)
{
    CString places = "?";
    for (std::size_t i = 1; i < rows.front().size(); ++i)
        places += ",?";
    auto insert = PrepareSql(database, CString("INSERT INTO ") + table.name + " VALUES(" + places + ")");
    if (!insert || !RunSql(database, "BEGIN IMMEDIATE"))
        return;
    for (auto& row : rows) {
        for (int place = 1; auto& value : row)
            sqlite3_bind_value(insert.get(), place++, value.get());
        sqlite3_step(insert.get());
        sqlite3_reset(insert.get());
    }
    RunSql(database, "COMMIT");
}

}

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
    bool runsItsOwn = store && RunsItsOwn(store.get());
    if (!store || (!runsItsOwn && !IsDamaged(store.get())))
        return store;
    auto rescued = runsItsOwn ? std::vector<Row>() : ReadUpToDamage(store.get(), table, path);
    store.reset();
    PutFileAside(path, FormatText("%d rows could be read", rescued.size()));
    store = PathFileExists(path) ? nullptr : Connect(path);
    if (store && !rescued.empty() && EnsureSqlTable(store.get(), table))
        Insert(store.get(), table, rescued);
    return store;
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
