#pragma once

#include "platform/file/registry.h"

// Settings of a frame or the whole program: sections of named values below one root. A missing value gives the default.
class CRegConfig {
public:
    void Init(HKEY root, const char* path);

    int Load(const char* section, const char* name, int defaultValue) const;
    CString Load(const char* section, const char* name, const char* defaultText) const;
    // The bytes read.
    int Load(const char* section, const char* name, void* buffer, int size) const;
    BOOL Save(const char* section, const char* name, int value);
    BOOL Save(const char* section, const char* name, const char* text);
    BOOL Save(const char* section, const char* name, const void* bytes, int size);
    BOOL Delete(const char* section, const char* name);

    const CString& GetPath() const { return m_path; }

private:
    bool OpenSection(const char* section, CRegKey& key) const;
    BOOL Write(const char* section, const char* name, const RegistryValue& value);

    HKEY m_root = nullptr;
    CString m_path;
};

// Company, product and application id, as the settings path is built from them. Never changed between versions.
struct ProductNames {
    CString company;
    CString product;
    CString applicationId;
};
void SetProductNames(ProductNames names);
const ProductNames& GetProductNames();
CString GetApplicationKeyPath(); // "Software\company\product\application id"
CRegConfig OpenProgramSettings(); // of the user, below that key
