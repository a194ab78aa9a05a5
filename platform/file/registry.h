#pragma once

#include "platform/text/string.h"

#include <optional>
#include <vector>

// A tree of settings that all processes of this user share. Names are found without regard to case. Every change is on
// the disk when the call returns; CRegBatch makes one write of many.
extern const HKEY HKEY_CURRENT_USER;
// Also answers what the system knows by itself: its name, its processor.
extern const HKEY HKEY_LOCAL_MACHINE;

constexpr DWORD REG_SZ = 1;
constexpr DWORD REG_BINARY = 3;
constexpr DWORD REG_DWORD = 4;

struct RegistryValue {
    DWORD type = REG_SZ;
    CString text;
    DWORD number = 0;
    std::vector<BYTE> bytes;

    bool operator==(const RegistryValue&) const = default;
};

class CRegKey {
public:
    // FALSE when it does not exist.
    BOOL Open(HKEY root, std::string_view path);
    BOOL Open(const CRegKey& parent, std::string_view path) { return Open(parent.m_root, parent.m_path + "\\" + path); }
    BOOL Create(HKEY root, std::string_view path);
    BOOL Create(const CRegKey& parent, std::string_view path)
    {
        return Create(parent.m_root, parent.m_path + "\\" + path);
    }
    void Close() { m_root = nullptr; }
    bool IsOpen() const { return m_root; }

    // Null when it is missing, or the key was deleted meanwhile. An empty name is the key's own value.
    std::optional<RegistryValue> Query(std::string_view name) const;
    // The default also for a value of another type.
    CString GetString(std::string_view name, std::string_view defaultText = {}) const;
    DWORD GetDword(std::string_view name, DWORD defaultValue = 0) const;
    std::vector<BYTE> GetBinary(std::string_view name) const;

    BOOL Set(std::string_view name, const RegistryValue& value);
    BOOL SetString(std::string_view name, std::string_view text) { return Set(name, { REG_SZ, text, 0, {} }); }
    BOOL SetDword(std::string_view name, DWORD value) { return Set(name, { REG_DWORD, {}, value, {} }); }
    BOOL SetBinary(std::string_view name, std::vector<BYTE> bytes)
    {
        return Set(name, { REG_BINARY, {}, 0, std::move(bytes) });
    }
    BOOL DeleteValue(std::string_view name);

    std::vector<CString> ListKeys() const;
    std::vector<CString> ListValues() const;

private:
    HKEY m_root = nullptr;
    CString m_path;
};

// With all its sub-keys.
BOOL RegDeleteTree(HKEY root, std::string_view path);
// With all its sub-keys and values; does nothing when the target exists.
BOOL RegCopyTree(HKEY fromRoot, std::string_view from, HKEY toRoot, std::string_view to);

// While it lives, this thread's changes wait for one write at its end; other threads and processes wait for it.
class CRegBatch {
public:
    explicit CRegBatch(HKEY root = HKEY_CURRENT_USER);
    CRegBatch(const CRegBatch&) = delete;
    CRegBatch& operator=(const CRegBatch&) = delete;
    ~CRegBatch();

private:
    HKEY m_root;
};

// Where the files of both roots lie; the user's configuration folder unless somebody sets it.
void SetRegistryFolder(std::string_view folder);
