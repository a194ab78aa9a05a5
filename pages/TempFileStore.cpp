/*
 * Keeps blobs by key in one database file in the program's Config folder. Every operation on a
 * blob goes through Do, which opens the database on first use and goes on only if that worked.
 */
#include "pages/TempFileStore.h"

#include "shell/AppValues.h"

CTempFileStore& CTempFileStore::Instance()
{
    static CTempFileStore store;
    return store;
}

CString CTempFileStore::GetDbName()
{
    return "QoTempFileSQLite" + AppValues().GetLangCode() + ".db";
}
CString CTempFileStore::GetDbFolder()
{
    return GetProgramFolder() + "\\Config";
}
bool CTempFileStore::Exists() const
{
    return PathFileExists(GetDbFolder() + "\\" + GetDbName());
}

bool CTempFileStore::Open()
{
    if (m_isOpen)
        return true;
    CreateFolder(GetDbFolder());
    // After a failure the flag stays false, so the next operation tries to open again.
    return m_isOpen = m_store.Open(GetDbFolder(), GetDbName()) && m_store.EnsureTable();
}

bool CTempFileStore::InsertFile(const CString& key, CMemFile& file, CString& error)
{
    return Do([&] { return m_store.InsertBlob(key, file, error); });
}

bool CTempFileStore::LoadFile(const CString& key, CMemFile& file, CString& error)
{
    return Do([&] { return m_store.ReadBlob(key, file, error); });
}

bool CTempFileStore::UpdateFile(const CString& key, CMemFile& file, CString& error)
{
    return Do([&] { return m_store.UpdateBlob(key, file, error); });
}

bool CTempFileStore::DeleteFile(const CString& key, CString& error)
{
    return Do([&] { return m_store.Delete(key, error); });
}

bool CTempFileStore::DeleteStore()
{
    // Closed first, since Windows as a rule won't delete a file that is still open. With the flag
    // cleared, a later operation opens a new store.
    if (std::exchange(m_isOpen, false))
        m_store.Close();
    // A file that isn't there counts as deleted.
    return !Exists() || ::DeleteFile(GetDbFolder() + "\\" + GetDbName());
}
