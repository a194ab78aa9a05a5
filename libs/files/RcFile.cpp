/*
 * Keeps the system files: loads them from the user's store or the installation, saves and resets
 * the user's copies, and joins two stores for an import. A lookup goes from the SQLite store of
 * the current language to the installed folder and then to the built-in resources. qoRCSetPath and
 * qoRCFileInit set the data folder and language that StorePath builds on; while the folder is
 * empty, the user's store counts as absent. One mutex guards these settings, the map of numbers to
 * names and the work on the user's store.
 */
#include "libs/files/RcFile.h"

#include "libs/files/ImportJudge.h"
#include "libs/files/SqlStore.h"
#include "platform/base/log.h"
#include "platform/file/path.h"
#include "platform/res/module.h"

#include <fstream>
#include <iterator>
#include <map>
#include <memory>
#include <mutex>
#include <sqlite3.h>
#include <sstream>

namespace {

// Not recursive: a function that holds it must not call another that takes it.
std::mutex s_lock;
CString s_folder;
CString s_language = "TW";
std::map<int, CString> s_names;

CString InstalledFolder()
{
    return GetProgramFolder() + "\\System\\Rc";
}
CString StorePath()
{
    return s_folder + "\\QoSysFileSQLite" + s_language + ".db";
}

// Lines of a number and a name.
std::map<int, CString> ReadNames(std::istream&& list)
{
    // Reading stops at the first entry that doesn't begin with a number. A repeated number keeps
    // its last name, and a stream that could not be opened gives an empty map.
    std::map<int, CString> names;
    int id = 0;
    for (std::string name; list >> id && std::getline(list >> std::ws, name);)
        names[id] = CString(name).Trim();
    return names;
}

std::map<int, CString> ReadBuiltInNames()
{
    constexpr UINT ListId = 3000;
    return ReadNames(std::istringstream(std::string(FindResourceText(ResourceKind::File, ListId))));
}

// Compares without regard to case and takes the match with the lowest number. The list is parsed
// anew in each call; the result doesn't point into that temporary map. Empty when no name fits.
std::string_view FindBuiltIn(const CString& name)
{
    for (auto& [id, known] : ReadBuiltInNames()) {
        if (known.CompareNoCase(name) == 0)
            return FindResourceText(ResourceKind::File, static_cast<UINT>(id));
    }
    return {};
}

// Nothing where the file is empty.
std::optional<std::string> TakeContent(sqlite3_stmt* row, int column)
{
    // The blob is fetched before its size, the order that SQLite asks for. Its memory lasts only
    // until the statement moves on, hence the copy.
    auto* blob = static_cast<const char*>(sqlite3_column_blob(row, column));
    auto size = static_cast<std::size_t>(sqlite3_column_bytes(row, column));
    return size > 0 ? std::optional(std::string(blob, size)) : std::nullopt;
}

SqlStore OpenStore()
{
    return OpenSqlStore(StorePath(), BlobTable);
}

// An empty name leaves ?1 unbound, for statements without a parameter. SQLITE_TRANSIENT makes
// SQLite copy the name, so it may go before the statement runs.
SqlStatement Prepare(sqlite3* database, const char* text, const CString& name)
{
    auto statement = PrepareSql(database, text);
    if (statement && !name.IsEmpty())
        sqlite3_bind_text(statement.get(), 1, name, -1, SQLITE_TRANSIENT);
    return statement;
}

bool Insert(sqlite3* store, const CString& name, const char* bytes, int length)
{
    // SQLITE_STATIC spares a copy of the content: the bytes must stay until the statement is
    // finalized, which happens on return.
    auto insert = Prepare(store, "INSERT INTO tn_string_data (id, FileContent) VALUES (?1, ?2)", name);
    return insert && sqlite3_bind_blob(insert.get(), 2, bytes, length, SQLITE_STATIC) == SQLITE_OK
        && sqlite3_step(insert.get()) == SQLITE_DONE;
}

using SystemFiles = std::map<CString, std::string>;

// None unless the rows were read to their end, so a store that breaks off midway is never taken
// for a smaller one. Names that aren't plain and empty contents are dropped. Of the ids "a.htm"
// and " a.htm", equal after TRIM, the first row read stays.
std::optional<SystemFiles> ReadAll(sqlite3* store)
{
    SystemFiles files;
    auto select = store ? Prepare(store, "SELECT TRIM(id), FileContent FROM tn_string_data", {}) : nullptr;
    int result = select ? sqlite3_step(select.get()) : SQLITE_ERROR;
    for (; result == SQLITE_ROW; result = sqlite3_step(select.get())) {
        CString name = reinterpret_cast<const char*>(sqlite3_column_text(select.get(), 0));
        auto content = TakeContent(select.get(), 1);
        if (content && IsPlainName(name))
            files.emplace(name, std::move(*content));
    }
    return result == SQLITE_DONE ? std::optional(std::move(files)) : std::nullopt;
}

// A path without a file gives an empty map and not a failure, so an import also works for a user
// who has no store yet.
std::optional<SystemFiles> ReadAll(const CString& storePath)
{
    std::lock_guard guard(s_lock);
    return PathFileExists(storePath) ? ReadAll(OpenSqlStore(storePath, BlobTable).get()) : SystemFiles();
}

int Delete(const CString& name)
{
    // Without a store there is nothing to remove, which counts as success and creates no file. An
    // empty name picks the statement that clears the whole table.
    std::lock_guard guard(s_lock);
    if (s_folder.IsEmpty() || !PathFileExists(StorePath()))
        return 1;
    auto store = OpenStore();
    auto* text = name.IsEmpty() ? "DELETE FROM tn_string_data" : "DELETE FROM tn_string_data WHERE TRIM(id) = ?1";
    auto remove = store ? Prepare(store.get(), text, name) : nullptr;
    return remove && sqlite3_step(remove.get()) == SQLITE_DONE;
}

}

void qoRCSetPath(const char* dataFolder)
{
    std::lock_guard guard(s_lock);
    s_folder = dataFolder;
}

int qoRCFileInit(const char* language)
{
    {
        // The inner block releases the lock before qoRcDoInitOtherMap takes it again; held across
        // that call, it would block for good.
        std::lock_guard guard(s_lock);
        s_language = language;
    }
    return qoRcDoInitOtherMap();
}

int qoRcDoInitOtherMap()
{
    auto names = ReadNames(std::ifstream(ToNativePath(InstalledFolder() + "\\files.tsv")));
    // merge adds only numbers that are not there yet, so files.tsv wins: if it names 7 "a.htm" and
    // the built-in list "b.htm", 7 stays "a.htm". Both lists are read before the lock is taken,
    // which then covers just the exchange.
    names.merge(ReadBuiltInNames());
    std::lock_guard guard(s_lock);
    s_names = std::move(names);
    return 1;
}

// An own copy with empty content counts as none, so the installed file is used instead.
std::optional<std::string> qoRcLoadFile(const char* name)
{
    auto own = qoRcLoadOwnFile(name);
    return own ? std::move(own) : qoRcLoadRWFile(name);
}

std::optional<std::string> qoRcLoadOwnFile(const char* name)
{
    std::lock_guard guard(s_lock);
    // The file is checked first because opening a store would create it; a mere read leaves the
    // folder as it was.
    if (!IsPlainName(name) || s_folder.IsEmpty() || !PathFileExists(StorePath()))
        return {};
    auto store = OpenStore();
    auto select
        = store ? Prepare(store.get(), "SELECT FileContent FROM tn_string_data WHERE TRIM(id) = ?1", name) : nullptr;
    return select && sqlite3_step(select.get()) == SQLITE_ROW ? TakeContent(select.get(), 0) : std::nullopt;
}

std::optional<std::string> qoRcLoadRWFile(const char* name)
{
    auto path = InstalledFolder() + "\\" + name;
    if (!IsPlainName(name))
        return {};
    // A file in the installed folder hides the built-in one, even when it is empty or can't be
    // opened; the latter gives none.
    if (!PathFileExists(path)) {
        auto builtIn = FindBuiltIn(name);
        return builtIn.empty() ? std::nullopt : std::optional(std::string(builtIn));
    }
    std::ifstream file(ToNativePath(path), std::ios::binary);
    std::string content { std::istreambuf_iterator<char>(file), {} };
    return file.good() || file.eof() ? std::optional(std::move(content)) : std::nullopt;
}

bool qoRcIsDelivered(const char* name)
{
    return IsPlainName(name) && (!FindBuiltIn(name).empty() || PathFileExists(InstalledFolder() + "\\" + name));
}

std::vector<CString> qoRcListOwnFiles()
{
    std::vector<CString> names;
    std::lock_guard guard(s_lock);
    if (s_folder.IsEmpty() || !PathFileExists(StorePath()))
        return names;
    auto store = OpenStore();
    auto select = store ? Prepare(store.get(), "SELECT TRIM(id) FROM tn_string_data", {}) : nullptr;
    while (select && sqlite3_step(select.get()) == SQLITE_ROW)
        names.emplace_back(reinterpret_cast<const char*>(sqlite3_column_text(select.get(), 0)));
    std::erase_if(names, [](auto& name) { return !IsPlainName(name); }); // the store may come from anybody
    return names;
}

int qoRcSaveSysFile(const char* name, const char* bytes, int length, CString& error)
{
    error.Empty();
    std::lock_guard guard(s_lock);
    // The folder is made only for a plain name and a known data folder.
    auto store = IsPlainName(name) && !s_folder.IsEmpty() && CreateFolder(s_folder) ? OpenStore() : nullptr;
    if (!store) {
        error.Format("%s can't be stored in %s", name, s_folder);
        return 0;
    }
    // Delete and insert form one transaction, so a failed insert brings the former copy back.
    // Deleting by the trimmed id also removes rows whose id differs by blanks, which a plain
    // replace would leave beside the new one.
    RunSql(store.get(), "BEGIN IMMEDIATE");
    auto remove = Prepare(store.get(), "DELETE FROM tn_string_data WHERE TRIM(id) = ?1", name);
    auto isStored = remove && sqlite3_step(remove.get()) == SQLITE_DONE && Insert(store.get(), name, bytes, length);
    remove.reset();
    // Success needs both steps and the COMMIT; a ROLLBACK that works still leaves the result
    // false.
    isStored = RunSql(store.get(), isStored ? "COMMIT" : "ROLLBACK") && isStored;
    if (!isStored)
        error = sqlite3_errmsg(store.get());
    return isStored;
}

std::vector<CString> ListReplacedFiles(const CString& storePath, std::string_view other)
{
    std::vector<CString> names;
    // Each opened store is a temporary that lives to the end of its expression, long enough for
    // ReadAll to copy the rows. An unreadable store gives an empty list here; JoinStores reports
    // it as a failure.
    auto own = ReadAll(storePath), coming = ReadAll(OpenPlainStore(other).get());
    if (!own || !coming)
        return names;
    for (auto& [name, content] : *coming) {
        if (auto replaced = own->find(name); replaced != own->end() && replaced->second != content)
            names.push_back(name);
    }
    return names;
}

std::optional<std::string> JoinStores(const CString& storePath, std::string_view other)
{
    auto own = ReadAll(storePath), files = ReadAll(OpenPlainStore(other).get());
    auto joined = own && files ? OpenSqlStore(":memory:", BlobTable) : nullptr;
    if (!joined)
        return {};
    // Takes over only names that the coming store lacks. Own a=1, b=2 and coming b=3 join to a=1,
    // b=3.
    files->merge(*own);
    for (auto& [name, content] : *files) {
        if (!Insert(joined.get(), name, content.data(), static_cast<int>(content.size())))
            return {};
    }
    sqlite3_int64 size = 0;
    // SQLite allocates the image, so sqlite3_free releases it once the string has its copy.
    std::unique_ptr<unsigned char, decltype(&sqlite3_free)> bytes(
        sqlite3_serialize(joined.get(), "main", &size, 0), sqlite3_free);
    return bytes ? std::optional(std::string(bytes.get(), bytes.get() + size)) : std::nullopt;
}

int qoRcDoResetSysFileByName(const char* name)
{
    return IsPlainName(name) && Delete(name);
}
int qoRcDoResetSysFileAll()
{
    return Delete({});
}

CString qoRcMapIDToFileName(int id)
{
    std::lock_guard guard(s_lock);
    auto found = s_names.find(id);
    return found == s_names.end() ? CString() : found->second;
}

// Appends in ascending order to what the array already holds.
int qoRcGetRWFileArr(CUIntArray& ids)
{
    std::lock_guard guard(s_lock);
    for (auto& [id, name] : s_names)
        ids.Add(static_cast<UINT>(id));
    return 1;
}

int qoCopyDllInfoToDB(const char*, const char* store)
{
    std::lock_guard guard(s_lock);
    return OpenSqlStore(store, BlobTable) != nullptr;
}
