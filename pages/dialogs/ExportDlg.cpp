#include "pages/dialogs/ExportDlg.h"

#include "libs/program/Common.h"
#include "pages/dialogs/FileTree.h"
#include "pages/dialogs/Texts.h"
#include "platform/dlg/common.h"

namespace {

constexpr UINT ExportTemplateId = 570;
enum { AllButton = 1101, NoneButton = 1102, EntryList = 1225 };
enum Text : UINT {
    ExportPages = 6015,
    ExportLists = 6019,
    ImportPages = 47400,
    ImportLists = 47401,
    ListFile = 62984,
};

CString RunFileDialog(CWnd* parent, bool opens, const BundleKind& kind, const CString& folder)
{
    DWORD flags = OFN_HIDEREADONLY | (opens ? OFN_FILEMUSTEXIST : OFN_OVERWRITEPROMPT);
    CFileDialog dialog(opens, kind.extension, nullptr, flags, kind.filter, parent);
    auto title = GetString(opens ? kind.importTitleId : kind.exportTitleId);
    dialog.m_ofn.lpstrTitle = title.SpanExcluding("\n");
    dialog.m_ofn.lpstrInitialDir = folder;
    return qoDoModal(&dialog) == IDOK ? dialog.GetPathName() : CString();
}

}

BundleKind BundleKind::Pages()
{
    return { "qoo", "qoo Files (*.qoo)|*.qoo||", ExportPages, ImportPages };
}

BundleKind BundleKind::SymbolLists()
{
    return { "qsl", GetString(ListFile) + "(*.qsl)|*.qsl||", ExportLists, ImportLists };
}

CString AskForBundleToImport(CWnd* parent, const BundleKind& kind, const CString& folder)
{
    return RunFileDialog(parent, true, kind, folder);
}

BEGIN_MESSAGE_MAP(CExportDlg, CDialog)
ON_BN_CLICKED(AllButton, OnAll)
ON_BN_CLICKED(NoneButton, OnNone)
ON_CONTROL(CLBN_CHKCHANGE, EntryList, OnTicked)
END_MESSAGE_MAP()

CExportDlg::CExportDlg(CWnd* parent, BundleKind kind, const CString& lastFolder)
    : CDialog(ExportTemplateId, parent)
    , m_kind(std::move(kind))
    , m_lastFolder(lastFolder)
{
}

BOOL CExportDlg::OnInitDialog()
{
    constexpr int BlanksPerLevel = 4;
    CDialog::OnInitDialog();
    SetWindowText(GetString(m_kind.exportTitleId).SpanExcluding("\n"));
    m_list.SubclassDlgItem(EntryList, this);
    for (auto& entry : m_entries)
        m_list.AddString(
            CString(' ', entry.depth * BlanksPerLevel) + (entry.isFolder ? "[" + entry.title + "]" : entry.title));
    return TRUE;
}

void CExportDlg::TickAll(bool isTicked)
{
    for (int row = 0; row < m_list.GetCount(); ++row)
        m_list.SetCheck(row, isTicked);
}

void CExportDlg::OnTicked()
{
    int ticked = m_list.GetCurSel();
    if (ticked < 0)
        return;
    auto depthOf = [&](int row) { return m_entries[row].depth; };
    for (int row = ticked + 1; row < m_list.GetCount() && depthOf(row) > depthOf(ticked); ++row)
        m_list.SetCheck(row, m_list.GetCheck(ticked));
    if (m_list.GetCheck(ticked))
        return;
    int depth = depthOf(ticked); // a folder has its tick only with all that it holds
    for (int row = ticked - 1; row >= 0 && depth > 0; --row) {
        if (depthOf(row) >= depth)
            continue;
        depth = depthOf(row);
        m_list.SetCheck(row, FALSE);
    }
}

void CExportDlg::OnOK()
{
    m_chosen.clear();
    for (int row = 0; auto& entry : m_entries) {
        if (m_list.GetCheck(row++) && !entry.isFolder)
            m_chosen.push_back(entry.path);
    }
    if (m_chosen.empty()) {
        qoShowMessage(this, page_text::ChooseSomething, MB_ICONEXCLAMATION);
        return;
    }
    m_bundlePath = RunFileDialog(this, false, m_kind, m_lastFolder);
    if (!m_bundlePath.IsEmpty())
        CDialog::OnOK();
}

CPageExportDlg::CPageExportDlg(CWnd* parent, const CString& lastFolder)
    : CExportDlg(parent, BundleKind::Pages(), lastFolder)
{
    for (auto& folder : { UserFolder::Pages(), UserFolder::Favourites() }) {
        m_entries.push_back({ folder.path, GetString(folder.titleId), 0, true });
        for (auto& file : ListUserFiles(folder.path, folder.extension)) {
            ++file.depth;
            m_entries.push_back(file);
        }
    }
}

CSymbolExportDlg::CSymbolExportDlg(CWnd* parent, const std::vector<CString>& lists, const CString& lastFolder)
    : CExportDlg(parent, BundleKind::SymbolLists(), lastFolder)
{
    for (auto& name : lists)
        m_entries.push_back({ name, name });
}
