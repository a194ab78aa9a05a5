#pragma once

#include "pages/UserFiles.h"
#include "platform/ctl/listbox.h"
#include "platform/dlg/dialog.h"

// The files in which pages and symbol lists travel.
struct BundleKind {
    const char* extension; // without the dot
    CString filter;
    UINT exportTitleId;
    UINT importTitleId;

    static BundleKind Pages();
    static BundleKind SymbolLists();
};

// Asks what goes into a bundle, and then for its file. Ticking a folder ticks what it holds.
class CExportDlg : public CDialog {
public:
    const std::vector<CString>& GetChosen() const { return m_chosen; } // paths of files, or names of lists
    const CString& GetBundlePath() const { return m_bundlePath; }
    BOOL OnInitDialog() override;

protected:
    CExportDlg(CWnd* parent, BundleKind kind, const CString& lastFolder);

    std::vector<UserFile> m_entries;

private:
    void OnOK() override;
    void OnTicked();
    void OnAll() { TickAll(true); }
    void OnNone() { TickAll(false); }
    void TickAll(bool isTicked);

    BundleKind m_kind;
    CString m_lastFolder;
    std::vector<CString> m_chosen;
    CString m_bundlePath;
    CCheckListBox m_list;

    DECLARE_MESSAGE_MAP()
};

// Of the user's pages and favourites.
class CPageExportDlg : public CExportDlg {
public:
    CPageExportDlg(CWnd* parent, const CString& lastFolder);
};

class CSymbolExportDlg : public CExportDlg {
public:
    CSymbolExportDlg(CWnd* parent, const std::vector<CString>& lists, const CString& lastFolder);
};

// Empty when the user cancels.
CString AskForBundleToImport(CWnd* parent, const BundleKind& kind, const CString& folder);
