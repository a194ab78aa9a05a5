#pragma once

#include "shell/FrameFeature.h"

#include <map>

// Pages, symbol lists and all settings, exported and imported.
class CTransferFeature : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    // They tell the user how it went.
    bool ImportPackageFile(const CString& path);
    bool ImportSymbolListFile(const CString& path);

private:
    void OnExportPages();
    void OnImportPages();
    void OnExportLists();
    void OnImportLists();
    void OnExportSettings();
    void OnImportSettings();

    std::map<UINT, CString> m_lastFolders; // by the command that exports; importing begins there, too

    DECLARE_MESSAGE_MAP()
};
