/*
 * Keeps named items as blobs in one table of an SQLite file. ssFileOpen either opens a package for
 * reading, after checking its table, or starts a new one beside the target within a transaction.
 * Writes go into that transaction, and destroying the handle commits it, closes the database and
 * moves the file into place, so a new package isn't at its path before its handle is gone.
 */
#include "libs/files/PackageFile.h"

#include "platform/file/path.h"

#include <algorithm>
#include <cstring>
#include <sqlite3.h>

namespace {

constexpr int BusyTimeoutMs = 5000;
// HasOurTable compares this text with the one SQLite stored, so even a changed space would make
// existing packages unreadable.
constexpr const char* Table = "CREATE TABLE item(name TEXT PRIMARY KEY, data BLOB)";

// A damaged or hostile file may lead a search in circles. A sound one takes some twenty steps for each item.
constexpr int MostSteps = 1'000'000;

// Not a view or computed columns, which would run what the file says.
bool HasOurTable(sqlite3* database)
{
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(database, "SELECT 1 FROM sqlite_master WHERE name = 'item' AND type = 'table' AND sql = ?", -1,
        &statement, nullptr);
    sqlite3_bind_text(statement, 1, Table, -1, SQLITE_STATIC);
    auto isOurs = sqlite3_step(statement) == SQLITE_ROW;
    sqlite3_finalize(statement);
    return isOurs;
}

// Not one whose items share their bytes: a few megabytes would be read as many gigabytes.
bool IsSound(sqlite3* database)
{
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(database, "PRAGMA quick_check(item)", -1, &statement, nullptr);
    auto isSound = sqlite3_step(statement) == SQLITE_ROW
        && std::string_view(reinterpret_cast<const char*>(sqlite3_column_text(statement, 0))) == "ok";
    sqlite3_finalize(statement);
    return isSound;
}

class SqlitePackage final : public IPackageFile {
public:
    SqlitePackage(sqlite3* database, CString path, std::string beside)
        : m_database(database)
        , m_path(std::move(path))
        , m_beside(std::move(beside))
    {
    }

    ~SqlitePackage() override
    {
        auto isWhole = m_beside.empty() || sqlite3_exec(m_database, "COMMIT", nullptr, nullptr, nullptr) == SQLITE_OK;
        sqlite3_close(m_database);
        // The database has to be closed before its file is moved. One failed write or commit
        // discards the whole new package.
        if (!m_beside.empty() && !(isWhole && !m_hasFailed && MoveFile(m_beside, m_path, TRUE)))
            DeleteFile(m_beside);
    }

    BOOL Exists(std::string_view name) override { return GetSize(name) >= 0; }
    BOOL Create(std::string_view name) override { return Write(name, "", 0); }

    // An empty item has size 0 and exists; -1 means there is none.
    int GetSize(std::string_view name) override
    {
        int size = -1;
        Select(name, [&](const void*, int bytes) { size = bytes; });
        return size;
    }

    int Read(std::string_view name, void* buffer, int size) override
    {
        int count = 0;
        Select(name, [&](const void* data, int bytes) {
            // A buffer smaller than the item gets its beginning, a negative size nothing. SQLite
            // gives a null pointer for an empty blob, hence the test before copying.
            count = std::clamp(size, 0, bytes);
            if (count > 0)
                std::memcpy(buffer, data, static_cast<std::size_t>(count));
        });
        return count;
    }

    BOOL Write(std::string_view name, const void* buffer, int size) override
    {
        if (m_beside.empty() || size < 0)
            return FALSE;
        sqlite3_stmt* statement = nullptr;
        sqlite3_prepare_v2(m_database, "INSERT OR REPLACE INTO item VALUES(?, ?)", -1, &statement, nullptr);
        sqlite3_bind_text(statement, 1, name.data(), static_cast<int>(name.size()), SQLITE_TRANSIENT);
        // A null pointer would bind NULL instead of an empty blob. SQLITE_STATIC makes no copy,
        // which is enough because the statement is finalized before this method returns.
        sqlite3_bind_blob(statement, 2, size > 0 ? buffer : "", size, SQLITE_STATIC);
        auto isWritten = sqlite3_step(statement) == SQLITE_DONE;
        sqlite3_finalize(statement);
        m_hasFailed |= !isWritten;
        return isWritten;
    }

private:
    // The bytes belong to the statement and are valid only until it is finalized, so receive has
    // to copy what it wants to keep.
    template <class Receive> void Select(std::string_view name, Receive receive)
    {
        sqlite3_stmt* statement = nullptr;
        if (sqlite3_prepare_v2(m_database, "SELECT data FROM item WHERE name = ?", -1, &statement, nullptr)
            != SQLITE_OK)
            return;
        sqlite3_bind_text(statement, 1, name.data(), static_cast<int>(name.size()), SQLITE_TRANSIENT);
        if (sqlite3_step(statement) == SQLITE_ROW)
            receive(sqlite3_column_blob(statement, 0), sqlite3_column_bytes(statement, 0));
        sqlite3_finalize(statement);
    }

    sqlite3* m_database;
    CString m_path;
    std::string m_beside; // written here first; empty when reading
    bool m_hasFailed = false;
};

}

int ssFileOpen(const char* path, const char*, int, int mode, SSFILEHANDLE& handle)
{
    // Finishes a package that the handle still holds, with its commit and move, before the same
    // path may be opened again.
    handle.reset();
    auto creates = mode == SSFILE_CREATE;
    auto target = ToNativePath(path);
    auto beside = creates ? target + ".new" : std::string();
    // A leftover file could already hold the table, and CREATE TABLE would then fail.
    if (creates)
        DeleteFile(beside);
    sqlite3* database = nullptr;
    auto flags = creates ? SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE : SQLITE_OPEN_READONLY;
    auto result = sqlite3_open_v2((creates ? beside : target).c_str(), &database, flags, nullptr);
    if (result == SQLITE_OK) {
        sqlite3_busy_timeout(database, BusyTimeoutMs);
        if (creates)
            result = sqlite3_exec(database, (std::string(Table) + "; BEGIN").c_str(), nullptr, nullptr, nullptr);
        else {
            // Returning 1 interrupts a statement that has run for about that many steps. The
            // handler stays in force for later reads.
            sqlite3_progress_handler(database, MostSteps, [](void*) { return 1; }, nullptr);
            result = HasOurTable(database) && IsSound(database) ? SQLITE_OK : SQLITE_NOTADB;
        }
    }
    if (result != SQLITE_OK) {
        // SQLite usually gives a handle even when opening fails, and that one has to be closed
        // too.
        sqlite3_close(database);
        return -1;
    }
    handle = std::make_unique<SqlitePackage>(database, target, beside);
    return 0;
}
