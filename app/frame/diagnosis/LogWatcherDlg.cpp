/*
 * Shows today's log file in a table and follows it as it grows. A CWatcher reports changes in the
 * folder as WM_WATCHER, and OnFolderChanged then reads on from m_offset or starts over with
 * another file. A new folder, source, level or row limit goes through ReadAnew, because the
 * filters work during reading and rejected lines are not kept. New lines go in at the top, and the
 * row limit cuts off the bottom.
 */
#include "app/frame/diagnosis/LogWatcherDlg.h"

#include "libs/program/Common.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"
#include "platform/dlg/common.h"
#include "platform/file/file.h"
#include "platform/sys/shell.h"
#include "util/DialogParts.h"

#include <deque>
#include <unistd.h>

namespace {

constexpr UINT LogWatcherTemplateId = 387;
enum : int { FolderEdit = 6689, FolderButton, OpenButton, Table, SourceEdit = 6694, LevelBox, LimitEdit };
// FirstColumnTitle and FirstLevelName each start a run of four consecutive texts, reached by
// adding the column or level number.
enum : UINT { FirstColumnTitle = 37183, FirstLevelName = 37187, FolderTitle = 37191, NoFolderText, NoLimitText };
constexpr int ColumnWidths[] = { 70, 96, 70, 420 };

}

IMPLEMENT_DYNAMIC(CLogWatcherDlg, CXTResizeDialog)

BEGIN_MESSAGE_MAP(CLogWatcherDlg, CXTResizeDialog)
ON_BN_CLICKED(FolderButton, OnChooseFolder)
ON_BN_CLICKED(OpenButton, OnOpenFile)
ON_CONTROL(CBN_SELCHANGE, LevelBox, ReadAnew)
ON_NOTIFY(LVN_COLUMNCLICK, Table, OnColumnClick)
ON_MESSAGE(WM_WATCHER, OnFolderChanged)
END_MESSAGE_MAP()

CLogWatcherDlg::CLogWatcherDlg(CString folder)
    : CXTResizeDialog(LogWatcherTemplateId)
    , m_folder(ToNativePath(folder))
{
}

CLogWatcherDlg::~CLogWatcherDlg()
{
    // The watcher was given the window's handle, so it goes before the window does.
    m_watcher.reset();
    DestroyWindow();
}

BOOL CLogWatcherDlg::OnInitDialog()
{
    CXTResizeDialog::OnInitDialog();
    SetProgramIcon(*this);
    SetResize(Table, { 0, 0 }, { 1, 1 });
    SetResize(GetDlgItem(FolderEdit)->GetWindow(GW_HWNDPREV), { 0, 1 }, { 0, 1 }); // its label
    SetResize(FolderEdit, { 0, 1 }, { 1, 1 });
    for (int id : { int(FolderButton), int(OpenButton), int(IDOK) })
        SetResize(id, { 1, 1 }, { 1, 1 });
    m_table.SubclassDlgItem(Table, this);
    m_table.SetRowStyle(FALSE);
    for (UINT column = 0; column < std::size(ColumnWidths); ++column)
        m_table.InsertColumn(int(column), GetString(FirstColumnTitle + column), LVCFMT_LEFT, ColumnWidths[column]);
    m_header.SubclassWindow(m_table.GetHeaderCtrl()->GetSafeHwnd());
    // The position in the box equals the LogLine::Level, so a selection can be compared with a
    // level directly. The box must keep the order in which the names are added.
    for (UINT level = LogLine::Error; level <= LogLine::Debug; ++level)
        SendDlgItemMessage(
            LevelBox, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(GetString(FirstLevelName + level).GetString()));
    SendDlgItemMessage(LevelBox, CB_SETCURSEL, LogLine::Information);
    SendDlgItemMessage(FolderEdit, EM_SETREADONLY, TRUE);
    SetDlgItemInt(LimitEdit, static_cast<UINT>(m_rowLimit));
    // The title and the watcher must be there before ShowFolder, which appends the file name to
    // the one and hands the folder to the other.
    GetWindowText(m_title);
    m_watcher = std::make_unique<CWatcher>(m_hWnd);
    ShowFolder();
    return TRUE;
}

// A day's log goes on in numbered files when it gets large.
CString CLogWatcherDlg::GetFileOfToday() const
{
    // Numbers are tried from 2 up to the first gap: if QO_20240506.log and its parts _2 and _3
    // exist, part _3 is the result. If there is no file yet, the plain name comes back, so the
    // result need not exist.
    auto stem = m_folder + "/QO_" + CTime::GetCurrentTime().Format("%Y%m%d");
    auto file = stem + ".log";
    for (int part = 2; PathFileExists(FormatText("%s_%d.log", stem, part)); ++part)
        file = FormatText("%s_%d.log", stem, part);
    return file;
}

void CLogWatcherDlg::ShowFolder()
{
    SetDlgItemText(FolderEdit, m_folder);
    m_watcher->SetFolder(m_folder);
    ReadAnew();
}

void CLogWatcherDlg::ReadAnew()
{
    m_file = GetFileOfToday();
    SetWindowText(m_title + " - " + m_file);
    m_table.DeleteAllItems();
    // Column -1 takes the sort arrow away, as the fresh rows come in file order.
    m_header.SetSortImage(-1, TRUE);
    m_offset = 0;
    m_lastLine = {};
    ReadNewLines();
}

void CLogWatcherDlg::ReadNewLines()
{
    std::string bytes;
    try {
        CFile file(m_file, CFile::modeRead);
        // For a file shorter than m_offset this gives zero bytes, where a plain unsigned
        // subtraction would wrap round to a huge size.
        bytes.resize(std::max(file.GetLength(), m_offset) - m_offset);
        file.Seek(static_cast<LONGLONG>(m_offset), CFile::begin);
        bytes.resize(file.Read(bytes.data(), static_cast<UINT>(bytes.size())));
    } catch (const CFileException&) {
        return; // the next change tries again
    }
    auto level = static_cast<int>(SendDlgItemMessage(LevelBox, CB_GETCURSEL));
    std::deque<LogLine> lines;
    // Text behind the last line break stays unread. If 52 new bytes hold a line of 40, break
    // included, and 12 bytes of the next, m_offset moves by 40 and the 12 are read again later.
    for (std::size_t start = 0, end; (end = bytes.find('\n', start)) != bytes.npos; start = end + 1) {
        m_offset += end + 1 - start;
        // Rejected lines are parsed into m_lastLine as well, so that a continuation takes its
        // source and level from the line really before it.
        m_lastLine = LogLine::Read(std::string_view(bytes).substr(start, end - start), m_lastLine);
        if (m_lastLine.Passes(m_source, level))
            lines.push_back(m_lastLine);
        // Drops the oldest match here, so that a large file does not push more rows through the
        // table than it may hold.
        if (std::ssize(lines) > m_rowLimit)
            lines.pop_front();
    }
    for (auto& line : lines)
        InsertLine(line);
}

void CLogWatcherDlg::InsertLine(const LogLine& line)
{
    m_table.InsertItem(0, line.source);
    m_table.SetItemText(0, 1, line.time);
    m_table.SetItemText(
        0, 2, line.level == LogLine::Unknown ? CString() : GetString(FirstLevelName + static_cast<UINT>(line.level)));
    m_table.SetItemText(0, 3, line.content);
    if (m_table.GetItemCount() > m_rowLimit)
        m_table.DeleteItem(m_table.GetItemCount() - 1);
}

LRESULT CLogWatcherDlg::OnFolderChanged(WPARAM change, LPARAM)
{
    // A new file name can mean that the day has changed or that the next numbered part has begun;
    // then the table starts over. Other changes are taken as growth of m_file.
    if (change == WatcherFolderName && !PathIsDirectory(m_folder))
        qoShowMessage(this, NoFolderText, MB_ICONEXCLAMATION);
    else if (change == WatcherFileName && GetFileOfToday() != m_file)
        ReadAnew();
    else
        ReadNewLines();
    return 0;
}

BOOL CLogWatcherDlg::PreTranslateMessage(MSG* message)
{
    // Enter in the limit or source box would otherwise press the default button, and OnOK hides
    // the window.
    int id = message->message == WM_KEYDOWN && message->wParam == VK_RETURN ? ::GetDlgCtrlID(message->hwnd) : 0;
    if (id == LimitEdit)
        return TakeRowLimit(), TRUE;
    if (id != SourceEdit)
        return CXTResizeDialog::PreTranslateMessage(message);
    GetDlgItemText(SourceEdit, m_source);
    m_source.Trim();
    ReadAnew();
    return TRUE;
}

void CLogWatcherDlg::TakeRowLimit()
{
    // Text that is not a number reads as 0 and is refused like 0. The old limit then comes back,
    // selected for overtyping, so m_rowLimit stays above zero.
    if (int limit = static_cast<int>(GetDlgItemInt(LimitEdit)); limit > 0) {
        m_rowLimit = limit;
        return ReadAnew();
    }
    SetDlgItemInt(LimitEdit, static_cast<UINT>(m_rowLimit));
    SendDlgItemMessage(LimitEdit, EM_SETSEL, 0, -1);
    qoShowMessage(this, NoLimitText, MB_ICONEXCLAMATION);
}

void CLogWatcherDlg::OnChooseFolder()
{
    // The chooser runs a message loop in which this dialog may be destroyed, so alive has to be
    // asked before a member is touched.
    WindowGuard alive(this);
    auto folder = ChooseFolder(this, GetString(FolderTitle), m_folder);
    if (!alive || !folder || *folder == m_folder)
        return;
    m_folder = *folder;
    ShowFolder();
}

void CLogWatcherDlg::OnOpenFile()
{
    CFileDialog dialog(TRUE, "log", GetFileName(m_file), OFN_HIDEREADONLY | OFN_FILEMUSTEXIST,
        "Log Files (*.log)|*.log|All Files (*.*)|*.*||", this);
    dialog.m_ofn.lpstrInitialDir = m_folder;
    dialog.m_ofn.lpstrTitle = "Open Log File";
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return;
    // To open a program, or a shortcut that leads to one, would be to run it.
    auto file = ToNativePath(ResolveShortcut(dialog.GetPathName()));
    // If resolving the path again changes it, it is still a shortcut and is not opened. Neither is
    // a file with execute permission; the user gets no message in either case.
    if (PathFileExists(file) && ResolveShortcut(file) == file.c_str() && access(file.c_str(), X_OK) != 0)
        ShellExecute("open", file);
}

void CLogWatcherDlg::OnColumnClick(NMHDR* header, LRESULT*)
{
    int column = reinterpret_cast<const NMLISTVIEW*>(header)->iSubItem;
    // A click on the sorted column turns the order round; a click on another one starts ascending.
    bool isAscending = column != m_header.GetSortColumn() || !m_header.IsSortAscending();
    m_table.SortColumn(column, isAscending);
    m_header.SetSortImage(column, isAscending);
}
