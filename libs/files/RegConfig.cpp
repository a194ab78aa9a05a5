/*
 * Reads and writes typed values in the registry below a root key and path. Init must come first:
 * until then loads give their defaults, or 0 bytes for a buffer, and saves and deletes fail. Loads
 * and Delete only open keys, while the Save overloads all pass through Write, which creates them.
 * The program's own path is built from product names held in one place, so SetProductNames has to
 * run before OpenProgramSettings for its names to count.
 */
#include "libs/files/RegConfig.h"

#include <algorithm>

namespace {

ProductNames& TheNames()
{
    // Made at the first call, so it is ready even for code that runs while other globals are still
    // being set up.
    static ProductNames names { "Zolt", "qo", "qo" };
    return names;
}

}

void SetProductNames(ProductNames names)
{
    TheNames() = std::move(names);
}
const ProductNames& GetProductNames()
{
    return TheNames();
}

CString GetApplicationKeyPath()
{
    auto& names = TheNames();
    return FormatText("Software\\%s\\%s\\%s", names.company, names.product, names.applicationId);
}

CRegConfig OpenProgramSettings()
{
    CRegConfig settings;
    settings.Init(HKEY_CURRENT_USER, GetApplicationKeyPath());
    return settings;
}

void CRegConfig::Init(HKEY root, const char* path)
{
    m_root = root;
    m_path = path;
}

bool CRegConfig::OpenSection(const char* section, CRegKey& key) const
{
    // A null or empty section means the path itself, without a trailing backslash.
    return m_root && key.Open(m_root, section && *section ? m_path + "\\" + section : m_path);
}

int CRegConfig::Load(const char* section, const char* name, int defaultValue) const
{
    CRegKey key;
    return OpenSection(section, key) ? static_cast<int>(key.GetDword(name, static_cast<DWORD>(defaultValue)))
                                     : defaultValue;
}

CString CRegConfig::Load(const char* section, const char* name, const char* defaultText) const
{
    CRegKey key;
    return OpenSection(section, key) ? key.GetString(name, defaultText ? defaultText : "") : CString(defaultText);
}

int CRegConfig::Load(const char* section, const char* name, void* buffer, int size) const
{
    CRegKey key;
    if (!OpenSection(section, key))
        return 0;
    auto bytes = key.GetBinary(name);
    // Never copies more than the buffer holds: 10 stored bytes and a size of 4 give 4, and a
    // negative size gives 0.
    auto count = std::min<std::size_t>(bytes.size(), static_cast<std::size_t>(std::max(size, 0)));
    std::copy_n(bytes.begin(), count, static_cast<BYTE*>(buffer));
    return static_cast<int>(count);
}

BOOL CRegConfig::Write(const char* section, const char* name, const RegistryValue& value)
{
    CRegKey key;
    return m_root && key.Create(m_root, section && *section ? m_path + "\\" + section : m_path) && key.Set(name, value);
}

BOOL CRegConfig::Save(const char* section, const char* name, int value)
{
    return Write(section, name, { REG_DWORD, {}, static_cast<DWORD>(value), {} });
}
BOOL CRegConfig::Save(const char* section, const char* name, const char* text)
{
    return Write(section, name, { REG_SZ, text, 0, {} });
}

BOOL CRegConfig::Save(const char* section, const char* name, const void* bytes, int size)
{
    auto* first = static_cast<const BYTE*>(bytes);
    // A negative size is stored as an empty value.
    return Write(section, name, { REG_BINARY, {}, 0, std::vector<BYTE>(first, first + std::max(size, 0)) });
}

BOOL CRegConfig::Delete(const char* section, const char* name)
{
    CRegKey key;
    return OpenSection(section, key) && key.DeleteValue(name);
}
