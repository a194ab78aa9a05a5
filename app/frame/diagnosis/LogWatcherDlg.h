/*
 * Declares the modeless log viewer, which keeps its file, read position and filters in members so
 * that each change in the folder can continue where the last read stopped.
 */
#pragma once

#include "app/frame/diagnosis/LogLine.h"
#include "platform/toolkit/dialogs/HeaderCtrl.h"
#include "platform/toolkit/dialogs/ListCtrl.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "util/FolderWatch.h"

// Today's log of the program, the newest line first, as it grows.
class CLogWatcherDlg : public CXTResizeDialog {
public:
    DECLARE_DYNAMIC(CLogWatcherDlg)

    explicit CLogWatcherDlg(CString folder);
    ~CLogWatcherDlg() override;

protected:
    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;
    // Hides the window instead of calling the base class, whose EndDialog is meant for modal
    // dialogs. The watcher keeps running meanwhile.
    void OnOK() override { ShowWindow(SW_HIDE); }
    void OnCancel() override { OnOK(); }

private:
    CString GetFileOfToday() const;
    void ShowFolder();
    void ReadAnew();
    void ReadNewLines();
    void InsertLine(const LogLine& line);
    void TakeRowLimit();
    void OnChooseFolder();
    void OnOpenFile();
    void OnColumnClick(NMHDR* header, LRESULT* result);
    LRESULT OnFolderChanged(WPARAM change, LPARAM);

    CXTListCtrl m_table;
    CXTFlatHeaderCtrl m_header;
    CString m_title;
    CString m_folder;
    CString m_file;
    // Empty admits every source.
    CString m_source;
    int m_rowLimit = 1000;
    ULONGLONG m_offset = 0; // behind the last whole line that was read
    // Kept between reads, since the continuation of a record may arrive with a later change.
    LogLine m_lastLine;
    std::unique_ptr<CWatcher> m_watcher;

    DECLARE_MESSAGE_MAP()
};
