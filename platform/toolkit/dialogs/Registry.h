/*
 * Gives access to an application's settings in the registry, with the root and the rights fixed at
 * construction.
 */
#pragma once

#include "platform/file/registry.h"

constexpr DWORD KEY_READ = 0x20019;
// The manager tests single bits of these masks: 1, found in KEY_READ, for reading and 2, found in
// KEY_WRITE, for writing.
constexpr DWORD KEY_WRITE = 0x20006;

// Sections of named values below the application's key.
class CXTRegistryManager {
public:
    explicit CXTRegistryManager(HKEY root = HKEY_CURRENT_USER, DWORD access = KEY_READ | KEY_WRITE)
        : m_root(root)
        , m_access(access)
    {
    }
    virtual ~CXTRegistryManager() = default;

    // "Software\company\product\application", once at start.
    static void SetApplicationKey(const CString& path);
    // Each access asks this for its path, so an override moves all sections of its manager.
    virtual CString GetApplicationKey() const;

    CString GetProfileString(const char* section, const char* name, const char* defaultText = "") const;
    int GetProfileInt(const char* section, const char* name, int defaultValue = 0) const;
    // FALSE without the right to write.
    BOOL WriteProfileString(const char* section, const char* name, const char* text);
    BOOL WriteProfileInt(const char* section, const char* name, int value);

private:
    bool OpenSection(const char* section, CRegKey& key) const;
    bool CreateSection(const char* section, CRegKey& key) const;

    HKEY m_root;
    DWORD m_access;
};
