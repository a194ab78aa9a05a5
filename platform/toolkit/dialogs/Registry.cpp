/*
 * Reads and writes strings and numbers in registry sections below one application path. Reading
 * opens an existing key and falls back on the caller's default, while writing creates the key when
 * needed. The path is shared by all managers and must be set before the first access.
 */
#include "platform/toolkit/dialogs/Registry.h"

namespace {

CString& ApplicationKey()
{
    static CString path;
    return path;
}

CString PathOf(const CString& application, const char* section)
{
    // Without a section the application's key itself is meant; "Software\A" and "Main" give
    // "Software\A\Main".
    return section && *section ? application + "\\" + section : application;
}

}

void CXTRegistryManager::SetApplicationKey(const CString& path)
{
    ApplicationKey() = path;
}

CString CXTRegistryManager::GetApplicationKey() const
{
    return ApplicationKey();
}

bool CXTRegistryManager::OpenSection(const char* section, CRegKey& key) const
{
    constexpr DWORD QueryValue = 1;
    // Without the right to read the registry isn't touched and callers get their defaults.
    return m_access & QueryValue && key.Open(m_root, PathOf(GetApplicationKey(), section));
}

bool CXTRegistryManager::CreateSection(const char* section, CRegKey& key) const
{
    constexpr DWORD SetValue = 2;
    return m_access & SetValue && key.Create(m_root, PathOf(GetApplicationKey(), section));
}

CString CXTRegistryManager::GetProfileString(const char* section, const char* name, const char* defaultText) const
{
    CRegKey key;
    return OpenSection(section, key) ? key.GetString(name, CString(defaultText)) : CString(defaultText);
}

int CXTRegistryManager::GetProfileInt(const char* section, const char* name, int defaultValue) const
{
    CRegKey key;
    // Negative numbers pass through DWORD and come back unchanged.
    return OpenSection(section, key) ? static_cast<int>(key.GetDword(name, static_cast<DWORD>(defaultValue)))
                                     : defaultValue;
}

BOOL CXTRegistryManager::WriteProfileString(const char* section, const char* name, const char* text)
{
    CRegKey key;
    // A null text deletes the value instead of storing an empty one; the section is created first
    // even then.
    return CreateSection(section, key) && (text ? key.SetString(name, text) : key.DeleteValue(name));
}

BOOL CXTRegistryManager::WriteProfileInt(const char* section, const char* name, int value)
{
    CRegKey key;
    return CreateSection(section, key) && key.SetDword(name, static_cast<DWORD>(value));
}
