/*
 * Stores blobs by key in one table of an SQLite database. Open must come first; reading and the
 * three writing calls then pass through IsReady, which fills the error text when the database or
 * the table is absent. Insert, update and delete share Run, which binds parameters by name. Close
 * lets the database go, and Open calls it first, so one object can move from file to file.
 */
#include "util/SqlCloth.h"

#include "platform/file/path.h"

#include <sqlite3.h>

bool CSqlCloth::Open(const CString& folder, const CString& file)
{
    Close();
    CreateFolder(folder);
    m_database = OpenSqlFile(folder + "\\" + file, BlobTable);
    return m_database != nullptr;
}

bool CSqlCloth::EnsureTable()
{
    return EnsureSqlTable(m_database.get(), BlobTable);
}

bool CSqlCloth::HasTable() const
{
    auto query
        = PrepareSql(m_database.get(), "SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = 'tn_string_data'");
    return query && sqlite3_step(query.get()) == SQLITE_ROW;
}

// Clears the error first, so an old text can't make a good state look like a failure.
bool CSqlCloth::IsReady(CString& error) const
{
    error.Empty();
    if (!m_database)
        error = "sqlcloth err : database not exists";
    else if (!HasTable())
        error = "sqlcloth err : table not exists";
    return error.IsEmpty();
}

bool CSqlCloth::HasBlob(const CString& key) const
{
    // Spaces around a stored id are ignored, but those around the key are not: "a" finds " a ",
    // while "a " finds nothing.
    auto query = PrepareSql(m_database.get(), "SELECT 1 FROM tn_string_data WHERE trim(id) = ?");
    return query && sqlite3_bind_text(query.get(), 1, key, -1, SQLITE_STATIC) == SQLITE_OK
        && sqlite3_step(query.get()) == SQLITE_ROW;
}

bool CSqlCloth::ReadBlob(const CString& key, CMemFile& file, CString& error)
{
    // Emptied before the first check, so a failed read leaves no earlier content behind.
    file.SetLength(0);
    file.Seek(0, CFile::begin);
    if (!IsReady(error))
        return false;
    auto query = PrepareSql(m_database.get(), "SELECT FileContent FROM tn_string_data WHERE trim(id) = ?");
    sqlite3_bind_text(query.get(), 1, key, -1, SQLITE_STATIC);
    if (sqlite3_step(query.get()) != SQLITE_ROW) {
        error = "sqlcloth err : load fail";
        return false;
    }
    auto size = sqlite3_column_bytes(query.get(), 0);
    // A NULL content has zero bytes too and ends here as well.
    if (size == 0) {
        error = "sqlcloth err : blob zero";
        return false;
    }
    file.Write(sqlite3_column_blob(query.get(), 0), static_cast<UINT>(size));
    file.Seek(0, CFile::begin);
    return true;
}

bool CSqlCloth::Run(const char* text, const CString& key, const CMemFile* file, CString& error)
{
    if (!IsReady(error))
        return false;
    auto statement = PrepareSql(m_database.get(), text);
    // SQLITE_STATIC makes no copy: the key, and the bytes below, must stay unchanged until the
    // step is done.
    sqlite3_bind_text(statement.get(), sqlite3_bind_parameter_index(statement.get(), ":id"), key, -1, SQLITE_STATIC);
    if (file) {
        auto& bytes = file->GetBytes();
        auto place = sqlite3_bind_parameter_index(statement.get(), ":content");
        // A null pointer would bind NULL instead of an empty blob, and an empty vector may return
        // one.
        sqlite3_bind_blob(statement.get(), place, bytes.empty() ? reinterpret_cast<const BYTE*>("") : bytes.data(),
            static_cast<int>(bytes.size()), SQLITE_STATIC);
    }
    // An update or delete that matches no row also ends with SQLITE_DONE, so true doesn't prove
    // that anything changed.
    if (sqlite3_step(statement.get()) == SQLITE_DONE)
        return true;
    error.Format("sqlcloth err : sqlcmd: %s fail", text);
    return false;
}

bool CSqlCloth::InsertBlob(const CString& key, CMemFile& file, CString& error)
{
    return Run("INSERT INTO tn_string_data(id, FileContent) VALUES(:id, :content)", key, &file, error);
}

bool CSqlCloth::UpdateBlob(const CString& key, CMemFile& file, CString& error)
{
    return Run("UPDATE tn_string_data SET FileContent = :content WHERE trim(id) = :id", key, &file, error);
}

bool CSqlCloth::Delete(const CString& key, CString& error)
{
    return Run("DELETE FROM tn_string_data WHERE trim(id) = :id", key, nullptr, error);
}

bool CSqlCloth::Close()
{
    auto wasOpen = m_database != nullptr;
    m_database.reset();
    return wasOpen;
}
