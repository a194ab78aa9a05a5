#pragma once

#include "libs/files/SqlStore.h"
#include "platform/file/file.h"

// Named blobs in an SQLite file: temporary pages, page data, system files. One object a user, for one thread.
class CSqlCloth {
public:
    bool Open(const CString& folder, const CString& file);
    bool EnsureTable();
    bool HasBlob(const CString& key) const; // also an empty one, which isn't read
    // The file is emptied first and stands at its start afterwards.
    bool ReadBlob(const CString& key, CMemFile& file, CString& error);
    bool InsertBlob(const CString& key, CMemFile& file, CString& error);
    bool UpdateBlob(const CString& key, CMemFile& file, CString& error);
    bool Delete(const CString& key, CString& error);
    bool Close(); // false when nothing was open

    bool Load(const CString& key, CMemFile& file, CString& error) { return ReadBlob(key, file, error); }
    bool Insert(const CString& key, CMemFile& file, CString& error) { return InsertBlob(key, file, error); }
    bool Update(const CString& key, CMemFile& file, CString& error) { return UpdateBlob(key, file, error); }

private:
    bool HasTable() const;
    bool IsReady(CString& error) const;
    bool Run(const char* statement, const CString& key, const CMemFile* file, CString& error);

    SqlStore m_database;
};
