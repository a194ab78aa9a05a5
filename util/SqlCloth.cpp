#include "util/SqlCloth.h"

#include "platform/file/path.h"

#include <sqlite3.h>

namespace {

constexpr int BusyTimeoutMs = 60000;
using Statement = std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)>;

Statement Prepare(sqlite3* database, const char* text)
{
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(database, text, -1, &statement, nullptr);
    return { statement, sqlite3_finalize };
}

}

void CSqlCloth::Closer::operator()(sqlite3* database) const { sqlite3_close(database); }

CSqlCloth::CSqlCloth() = default;
CSqlCloth::~CSqlCloth() = default;

bool CSqlCloth::Open(const CString& folder, const CString& file)
{
    Close();
    CreateFolder(folder);
    sqlite3* database = nullptr;
    auto result = sqlite3_open(ToNativePath(folder + "\\" + file).c_str(), &database);
    m_database.reset(database);
    if (result != SQLITE_OK)
        m_database.reset();
    else
        sqlite3_busy_timeout(database, BusyTimeoutMs);
    return m_database != nullptr;
}

bool CSqlCloth::EnsureTable()
{
    constexpr const char* Table = "CREATE TABLE IF NOT EXISTS tn_string_data(id char(128), FileContent blob)";
    return m_database && sqlite3_exec(m_database.get(), Table, nullptr, nullptr, nullptr) == SQLITE_OK;
}

bool CSqlCloth::HasTable() const
{
    auto query = Prepare(m_database.get(), "SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = 'tn_string_data'");
    return query && sqlite3_step(query.get()) == SQLITE_ROW;
}

bool CSqlCloth::IsReady(CString& error) const
{
    error.Empty();
    if (!m_database)
        error = "sqlcloth err : database not exists";
    else if (!HasTable())
        error = "sqlcloth err : table not exists";
    return error.IsEmpty();
}

bool CSqlCloth::ReadBlob(const CString& key, CMemFile& file, CString& error)
{
    file.SetLength(0);
    file.Seek(0, CFile::begin);
    if (!IsReady(error))
        return false;
    auto query = Prepare(m_database.get(), "SELECT FileContent FROM tn_string_data WHERE trim(id) = ?");
    sqlite3_bind_text(query.get(), 1, key, -1, SQLITE_STATIC);
    if (sqlite3_step(query.get()) != SQLITE_ROW) {
        error = "sqlcloth err : load fail";
        return false;
    }
    auto size = sqlite3_column_bytes(query.get(), 0);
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
    auto statement = Prepare(m_database.get(), text);
    sqlite3_bind_text(statement.get(), sqlite3_bind_parameter_index(statement.get(), ":id"), key, -1, SQLITE_STATIC);
    if (file) {
        auto& bytes = file->GetBytes();
        auto place = sqlite3_bind_parameter_index(statement.get(), ":content");
        sqlite3_bind_blob(statement.get(), place, bytes.empty() ? reinterpret_cast<const BYTE*>("") : bytes.data(), static_cast<int>(bytes.size()), SQLITE_STATIC);
    }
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

bool CSqlCloth::Delete(const CString& key, CString& error) { return Run("DELETE FROM tn_string_data WHERE trim(id) = :id", key, nullptr, error); }

bool CSqlCloth::Close()
{
    auto wasOpen = m_database != nullptr;
    m_database.reset();
    return wasOpen;
}
