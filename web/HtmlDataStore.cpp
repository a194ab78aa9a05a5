#include "web/HtmlDataStore.h"

#include "platform/file/path.h"
#include "shell/AppValues.h"
#include "util/SqlCloth.h"

CHtmlDataStore CHtmlDataStore::OfUser()
{
    return { AppValues().GetAppInfo("UserDataPath"), AppValues().GetAppInfo("APPLANG") };
}

bool CHtmlDataStore::Read(const CString& key, CString& value) const
{
    CSqlCloth store;
    if (!PathFileExists(m_folder + "\\" + m_file) || !store.Open(m_folder, m_file) || !store.EnsureTable())
        return false;
    CMemFile blob;
    CString error;
    store.ReadBlob(key, blob, error);
    value = std::string(blob.GetBytes().begin(), blob.GetBytes().end());
    return true;
}

bool CHtmlDataStore::Write(const CString& key, const CString& value) const
{
    CSqlCloth store;
    if (!store.Open(m_folder, m_file) || !store.EnsureTable())
        return false;
    CMemFile blob(value.GetString(), static_cast<UINT>(value.GetLength()));
    CString error;
    return store.HasBlob(key) ? store.UpdateBlob(key, blob, error) : store.InsertBlob(key, blob, error);
}
