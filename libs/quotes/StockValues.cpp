/*
 * Keeps the user's values in memory, backed by an SQLite table, and builds the value functions of
 * CStockKey on them. One StockValues object serves all keys: reading goes through Find, changing
 * through Get, which notes the key as changed. Changes stay in memory until fnUpdateStockFile
 * calls Save, so a caller that changes values has to call it before the program ends or the file
 * is switched.
 */
#include "libs/quotes/StockValues.h"

#include "libs/files/SqlStore.h"
#include "libs/quotes/StockKey.h"

#include <sqlite3.h>

namespace {

constexpr SqlTable ValueTable {
    "value",
    "(scope TEXT, id TEXT, position INTEGER, text TEXT, number INTEGER, PRIMARY KEY(scope, id, position)) WITHOUT ROWID"
};

bool Write(sqlite3* database, const StockValues::Key& key, const StockValues::Entry& entry)
{
    auto prepare = [&](const char* text) {
        auto statement = PrepareSql(database, text);
        // SQLITE_STATIC makes SQLite keep the pointer without a copy, so key and entry must stay
        // unchanged until the statement is gone.
        sqlite3_bind_text(statement.get(), 1, key.first, -1, SQLITE_STATIC);
        sqlite3_bind_text(statement.get(), 2, key.second, -1, SQLITE_STATIC);
        return statement;
    };
    // The old rows go first: a list that became shorter leaves no tail behind, and the inserts
    // meet no row with the same primary key.
    if (sqlite3_step(prepare("DELETE FROM value WHERE scope = ? AND id = ?").get()) != SQLITE_DONE)
        return false;
    // The longer list sets the number of rows. Texts {a, b} with numbers {5} become (0, a, 5) and
    // (1, b, NULL), since a parameter left unbound is NULL. An empty entry writes nothing after
    // the delete.
    for (std::size_t i = 0; i < std::max(entry.texts.size(), entry.numbers.size()); ++i) {
        auto insert = prepare("INSERT INTO value VALUES(?, ?, ?, ?, ?)");
        sqlite3_bind_int(insert.get(), 3, static_cast<int>(i));
        if (i < entry.texts.size())
            sqlite3_bind_text(insert.get(), 4, entry.texts[i], -1, SQLITE_STATIC);
        if (i < entry.numbers.size())
            sqlite3_bind_int(insert.get(), 5, entry.numbers[i]);
        if (sqlite3_step(insert.get()) != SQLITE_DONE)
            return false;
    }
    return true;
}

}

StockValues& GetStockValues()
{
    static StockValues values;
    return values;
}

// Changes not yet saved are dropped, and the new file is opened only at the next access.
void StockValues::SetFile(const CString& path)
{
    m_path = path;
    m_entries.clear();
    m_changed.clear();
    m_isLoaded = false;
}

void StockValues::Load()
{
    if (m_isLoaded)
        return;
    // Set before the store is opened, so that a failure is not repeated at each access; the values
    // then start out empty.
    m_isLoaded = true;
    auto database = OpenSqlStore(m_path, ValueTable);
    if (!database)
        return;
    // The order by position lets push_back restore each index. Write puts NULL only behind the end
    // of the shorter list, so skipping it shifts nothing.
    auto rows = PrepareSql(database.get(), "SELECT scope, id, text, number FROM value ORDER BY scope, id, position");
    while (rows && sqlite3_step(rows.get()) == SQLITE_ROW) {
        auto textAt = [&](int column) {
            return CString(reinterpret_cast<const char*>(sqlite3_column_text(rows.get(), column)));
        };
        auto& entry = m_entries[{ textAt(0), textAt(1) }];
        if (sqlite3_column_type(rows.get(), 2) != SQLITE_NULL)
            entry.texts.push_back(textAt(2));
        if (sqlite3_column_type(rows.get(), 3) != SQLITE_NULL)
            entry.numbers.push_back(sqlite3_column_int(rows.get(), 3));
    }
}

StockValues::Entry* StockValues::Find(const CString& scope, const CString& name)
{
    Load();
    auto found = m_entries.find({ scope, name });
    return found == m_entries.end() ? nullptr : &found->second;
}

StockValues::Entry& StockValues::Get(const CString& scope, const CString& name)
{
    Load();
    // Noted before the caller changes anything, because the returned reference cannot report it
    // later.
    m_changed.insert({ scope, name });
    return m_entries[{ scope, name }];
}

void StockValues::Remove(const CString& scope, const CString& name)
{
    Load();
    // A key that is in m_changed but no longer in m_entries tells Save to delete its rows.
    if (m_entries.erase({ scope, name }) > 0)
        m_changed.insert({ scope, name });
}

bool StockValues::Save()
{
    if (m_changed.empty())
        return true;
    auto database = OpenSqlStore(m_path, ValueTable);
    // IMMEDIATE asks for the write lock at once, so another writer is met here and not halfway
    // through the entries.
    if (!database || !RunSql(database.get(), "BEGIN IMMEDIATE"))
        return false;
    for (auto& key : m_changed) {
        auto found = m_entries.find(key);
        if (!Write(database.get(), key, found == m_entries.end() ? Entry() : found->second))
            return false; // closing takes it all back
    }
    if (!RunSql(database.get(), "COMMIT"))
        return false;
    // Reached only after the commit: a failed Save keeps the set, and the next one tries the same
    // keys again.
    m_changed.clear();
    return true;
}

namespace {

CString ScopeOf(const CStockKey& key)
{
    CString id;
    key.GetID(id);
    // All spellings of an id share one scope. The small letters of "type:" also keep the scopes of
    // types apart from those of symbols.
    return id.MakeUpper();
}

CString ScopeOf(int type)
{
    CString scope;
    scope.Format("type:%d", type);
    return scope;
}

bool GetNumber(const CString& scope, const char* name, int& value)
{
    auto* entry = GetStockValues().Find(scope, name);
    if (!entry || entry->numbers.empty())
        return false;
    // `value` is left untouched when there is no number, so a caller may put its default there
    // first.
    value = entry->numbers.front();
    return true;
}

}

void qoStockSetValueFile(const CString& path)
{
    GetStockValues().SetFile(path);
}

BOOL CStockKey::fnStockDataGetInt(const char* name, int& value) const
{
    return GetNumber(ScopeOf(*this), name, value);
}
void CStockKey::fnStockDataSetInt(const char* name, int value)
{
    // Replaces the whole list of numbers by this one; texts under the same name stay.
    GetStockValues().Get(ScopeOf(*this), name).numbers = { value };
}

int CStockKey::fnStockDataGetSizeOfStringArray(const char* name) const
{
    auto* entry = GetStockValues().Find(ScopeOf(*this), name);
    return entry ? static_cast<int>(entry->texts.size()) : 0;
}

CString CStockKey::fnStockDataGetStringFromArray(const char* name, int index) const
{
    auto* entry = GetStockValues().Find(ScopeOf(*this), name);
    return entry && index >= 0 && index < std::ssize(entry->texts) ? entry->texts[index] : CString();
}

int CStockKey::fnStockDataGetIntFromArray(const char* name, int index) const
{
    auto* entry = GetStockValues().Find(ScopeOf(*this), name);
    return entry && index >= 0 && index < std::ssize(entry->numbers) ? entry->numbers[index] : 0;
}

void CStockKey::fnStockDataArrayAddString(const char* name, const char* text)
{
    GetStockValues().Get(ScopeOf(*this), name).texts.emplace_back(text);
}

void CStockKey::fnStockDataArrayAddInt(const char* name, int value)
{
    GetStockValues().Get(ScopeOf(*this), name).numbers.push_back(value);
}

void CStockKey::fnStockDataRemoveStringArray(const char* name)
{
    auto scope = ScopeOf(*this);
    // Asked first because Get would make a missing entry and mark it as changed. The numbers of
    // the entry stay.
    if (GetStockValues().Find(scope, name))
        GetStockValues().Get(scope, name).texts.clear();
}

void CStockKey::fnStockDataRemoveIntArray(const char* name)
{
    auto scope = ScopeOf(*this);
    if (GetStockValues().Find(scope, name))
        GetStockValues().Get(scope, name).numbers.clear();
}

BOOL CStockKey::fnUpdateStockFile()
{
    return GetStockValues().Save();
}
BOOL CStockKey::fnSymbolTypeGetInt(int type, const char* name, int& value)
{
    return GetNumber(ScopeOf(type), name, value);
}
void CStockKey::fnSymbolTypeSetInt(int type, const char* name, int value)
{
    GetStockValues().Get(ScopeOf(type), name).numbers = { value };
}
