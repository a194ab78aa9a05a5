/*
 * Shows a chooser for files or folders, built on CDialog from a template made at run time. DoModal
 * builds the template, OnInitDialog fills the controls, and Enter opens the first folder. Every
 * later move also goes through Enter, which sets the current folder and lets Fill read it into the
 * list. Rows and State::entries share one order, so a row number is also an entry index. OnOK
 * either moves to another folder or checks the name and stores the answer in State::chosen, which
 * the getters read afterwards.
 */
#include "platform/ctl/button.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"
#include "platform/ctl/listbox.h"
#include "platform/ctl/listctrl.h"
#include "platform/dlg/common.h"
#include "platform/dlg/msgbox.h"
#include "platform/dlg/places.h"
#include "platform/gdi/imagelist.h"
#include "platform/res/texts.h"
#include "platform/text/mbcs.h"
#include "platform/text/time.h"
#include "platform/win/theme.h"

#include <filesystem>
#include <map>

#include <sys/stat.h>

IMPLEMENT_DYNAMIC(CFileDialog, CDialog)

namespace fs = std::filesystem;

namespace {

constexpr int PathId = 1137;
constexpr int UpId = 1138;
constexpr int NewFolderId = 1139;
constexpr int PlacesId = 1121;
constexpr int ListId = 1120;
constexpr int NameId = 1152;
constexpr int TypeLabelId = 1089;
constexpr int TypeId = 1136;
// The choice at position i gets the id 9505 + i; OnCommand subtracts to find the position again.
constexpr int FirstChoiceId = 9505;
constexpr DWORD ShownControl = WS_CHILD | WS_VISIBLE;

struct FileType {
    CString name;
    std::vector<CString> patterns;
};

// "Name|*.ext;*.ex2|Name|*.*||"
std::vector<FileType> ReadFilter(const CString& filter)
{
    // "Text|*.txt;*.log|All|*.*||" gives six parts: two pairs and two empty ones. A filter without
    // the closing bars works as well, since its end counts as a bar.
    std::vector<CString> parts;
    for (int from = 0; from <= filter.GetLength();) {
        int bar = filter.Find('|', from);
        if (bar < 0)
            bar = filter.GetLength();
        parts.push_back(filter.Mid(from, bar - from));
        from = bar + 1;
    }
    std::vector<FileType> types;
    // An empty name ends the list, and a last name without a pattern part is dropped.
    for (std::size_t i = 0; i + 1 < parts.size() && !parts[i].IsEmpty(); i += 2) {
        FileType type { parts[i], {} };
        // Tokenize moves `at` past each pattern and sets it to -1 at the end, where its empty
        // answer is skipped. Trim allows a space after the semicolon.
        for (int at = 0; at >= 0;) {
            auto pattern = parts[i + 1].Tokenize(";", at);
            if (!pattern.IsEmpty())
                type.patterns.push_back(pattern.Trim());
        }
        types.push_back(std::move(type));
    }
    return types;
}

bool FitsPattern(std::string_view name, std::string_view pattern)
{
    if (pattern.empty())
        return name.empty();
    // The star either stands for nothing and is dropped, or takes one character and stays. For
    // "a.TXT" and "*.txt" it takes the "a", is then dropped, and ".txt" fits ".TXT".
    if (pattern[0] == '*')
        return FitsPattern(name, pattern.substr(1)) || (!name.empty() && FitsPattern(name.substr(1), pattern));
    // The casts are needed because tolower is undefined for negative values, which bytes above 127
    // can be in a plain char.
    return !name.empty()
        && (pattern[0] == '?'
            || std::tolower(static_cast<unsigned char>(pattern[0]))
                == std::tolower(static_cast<unsigned char>(name[0])))
        && FitsPattern(name.substr(1), pattern.substr(1));
}

bool Fits(const FileType& type, const CString& name)
{
    // A type without patterns takes every name. "*.*" is tested apart because FitsPattern would
    // demand a point, and "Makefile" has none.
    return type.patterns.empty() || std::any_of(type.patterns.begin(), type.patterns.end(), [&](auto& pattern) {
        return pattern == "*.*" || FitsPattern(name, pattern);
    });
}

struct Entry {
    CString name;
    bool isFolder = false;
    std::uintmax_t size = 0;
    std::time_t changed = 0;
};

std::vector<Entry> ListFolder(const fs::path& folder)
{
    std::vector<Entry> entries;
    std::error_code error;
    // Errors go into `error` and end the loop, so an unreadable folder gives an empty or shorter
    // list and no exception.
    for (fs::directory_iterator at(folder, fs::directory_options::skip_permission_denied, error), end;
        !error && at != end; at.increment(error)) {
        CString name(at->path().filename().string());
        struct stat status;
        // Names that begin with a point are left out. stat follows links: a link to a folder is
        // listed as a folder, and a link to nothing is skipped.
        if (name[0] == '.' || ::stat(at->path().c_str(), &status) != 0)
            continue;
        entries.push_back(
            { name, S_ISDIR(status.st_mode), static_cast<std::uintmax_t>(status.st_size), status.st_mtime });
    }
    // Folders come before files, each sorted by name without regard to case.
    std::sort(entries.begin(), entries.end(),
        [](auto& a, auto& b) { return a.isFolder != b.isFolder ? a.isFolder : MbCompareNoCase(a.name, b.name) < 0; });
    return entries;
}

CString SizeText(std::uintmax_t bytes)
{
    CString text;
    // Rounds up: 1 byte shows as 1 KB and 1025 bytes as 2 KB, while 0 stays 0.
    text.Format("%llu KB", static_cast<unsigned long long>((bytes + 1023) / 1024));
    return text;
}

fs::path ToPath(CString text)
{
    text.Replace('\\', '/');
    return fs::path(text.Std());
}

// Small pictures of a folder and a page.
void MakePictures(CImageList& images)
{
    images.Create(16, 16);
    // The order fixes the image numbers that Fill uses: 0 for a folder, 1 for a file.
    for (bool isFolder : { true, false }) {
        auto picture = std::make_shared<Surface>(16, 16, 1, false);
        // The right and bottom edges are not painted. Later calls paint over earlier ones, which
        // is how the outlines below come about.
        auto fill = [&](int left, int top, int right, int bottom, COLORREF color) {
            for (int y = top; y < bottom; ++y)
                std::fill(picture->Row(y) + left, picture->Row(y) + right, ToPixel(color));
        };
        if (isFolder) {
            fill(1, 3, 7, 5, RGB(214, 160, 72));
            fill(1, 4, 15, 14, RGB(214, 160, 72));
            fill(2, 6, 14, 13, RGB(255, 218, 132));
        } else {
            fill(3, 1, 13, 15, theme::StrongBorder);
            fill(4, 2, 12, 14, RGB(255, 255, 255));
            for (int y = 5; y < 12; y += 2)
                fill(5, y, 11, y + 1, theme::Border);
        }
        CBitmap bitmap;
        bitmap.CreateFromSurface(picture);
        images.Add(&bitmap);
    }
}

bool IsDirectory(const fs::path& path)
{
    // With the error argument a missing or unreadable path answers false and does not throw.
    std::error_code error;
    return fs::is_directory(path, error);
}

// Where a file of that kind was last opened or saved.
fs::path& LastFolderOf(const CString& extension)
{
    // Lasts as long as the program runs. Asking for an extension not seen before adds an empty
    // path, which OnInitDialog takes as no folder.
    static std::map<CString, fs::path> folders;
    return folders[extension];
}

}

// The members down to `choice` are set up before the dialog runs, though `choice` also follows the
// user's clicks. The rest mostly serves the run itself, and `chosen` carries the answer out of it.
struct CFileDialog::State {
    bool opens = true;
    bool wantsFolder = false;
    CString defaultExtension;
    CString fileName;
    std::vector<FileType> types;
    CString choiceLabel;
    std::vector<CString> choices;
    int choice = 0;

    fs::path folder;
    std::vector<FilePlace> places = ListPlaces();
    std::vector<Entry> entries;
    std::vector<fs::path> chosen;
    std::vector<CString> texts; // of the template
    // CDialog holds a pointer to this during DoModal, so it must live here and not in a local.
    DialogTemplate dialog;
    CImageList images;

    // Both accessors need the window with its controls. BuildTemplate adds these two lists in
    // either mode, unlike the name field and the type box, which callers must test for null.
    CListCtrl& List(CDialog& dialogWindow) const { return *static_cast<CListCtrl*>(dialogWindow.GetDlgItem(ListId)); }
    CListBox& Places(CDialog& window) const { return *static_cast<CListBox*>(window.GetDlgItem(PlacesId)); }
    void BuildTemplate();
    void Fill(CDialog& window);
    void Enter(CDialog& window, const fs::path& to);
};

// The template id is 0 because DoModal supplies a template of its own. The filter is read here,
// once, while m_ofn is read as the dialog runs, so callers may still change it after construction.
CFileDialog::CFileDialog(
    BOOL openFile, const char* defaultExtension, const char* fileName, DWORD flags, const char* filter, CWnd* parent)
    : CDialog(0, parent)
    , m_state(std::make_unique<State>())
{
    m_ofn.Flags = flags;
    m_ofn.hwndOwner = parent;
    m_state->opens = openFile;
    m_state->defaultExtension = defaultExtension;
    // ".txt" and "txt" mean the same from here on; OnOK puts the point back.
    m_state->defaultExtension.TrimLeft('.');
    m_state->fileName = fileName;
    m_state->types = ReadFilter(filter ? filter : "");
}

CFileDialog::~CFileDialog() = default;

void CFileDialog::SetChoices(const CString& label, std::vector<CString> choices, int selected)
{
    // Must be set before DoModal, as BuildTemplate decides by `choices` whether to make radio
    // buttons or the type box. `selected` is a position in `choices`, counted from 0.
    m_state->choiceLabel = label;
    m_state->choices = std::move(choices);
    m_state->choice = selected;
}

int CFileDialog::GetSelectedChoice() const
{
    // Changes with each click, so after Cancel it may differ from the value given to SetChoices.
    return m_state->choice;
}

void CFileDialog::State::BuildTemplate()
{
    // Starts from nothing, so that a second DoModal does not add the controls twice.
    dialog = {};
    dialog.rect = { 0, 0, 370, 208 };
    dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
    auto add = [this](int id, std::string_view name, std::string_view text, TemplateRect rect, DWORD style,
                   DWORD exStyle = 0) {
        dialog.controls.push_back({ id, name, text, rect, style | ShownControl, exStyle });
    };
    add(-1, "STATIC", wantsFolder ? dialog_text::Folder : dialog_text::Place, { 7, 9, 40, 10 }, 0);
    add(PathId, "EDIT", "", { 77, 7, 169, 14 }, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL);
    add(UpId, "BUTTON", dialog_text::Up, { 250, 7, 47, 14 }, WS_TABSTOP);
    add(NewFolderId, "BUTTON", dialog_text::NewFolder, { 301, 7, 62, 14 }, WS_TABSTOP);
    add(PlacesId, "LISTBOX", "", { 7, 26, 66, 130 },
        WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_NOINTEGRALHEIGHT);
    // One row at most when choosing a folder, since OnOK then takes a single selected row.
    add(ListId, "SysListView32", "", { 77, 26, 286, 130 },
        WS_TABSTOP | WS_BORDER | LVS_REPORT | LVS_SHOWSELALWAYS | (wantsFolder ? LVS_SINGLESEL : 0));
    // In folder mode the name and type controls do not exist, and GetDlgItem gives null for them.
    if (!wantsFolder) {
        add(-1, "STATIC", dialog_text::FileName, { 7, 164, 66, 10 }, 0);
        add(NameId, "EDIT", "", { 77, 162, 229, 14 }, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL);
        add(TypeLabelId, "STATIC",
            choices.empty() ? std::string_view(dialog_text::FileType) : std::string_view(choiceLabel),
            { 7, 184, 66, 10 }, 0);
        if (choices.empty())
            add(TypeId, "COMBOBOX", "", { 77, 182, 229, 120 }, WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWNLIST);
        // Three choices get 229 / 3 = 76 units each: the buttons stand at 77, 153 and 229 and are
        // 74 wide. The test also avoids dividing by zero.
        int width = choices.empty() ? 0 : 229 / static_cast<int>(choices.size());
        // Only the first button starts a group; the WS_GROUP of the OK button below ends it.
        for (int i = 0; i < std::ssize(choices); ++i)
            add(FirstChoiceId + i, "BUTTON", choices[i], { 77 + i * width, 184, width - 2, 10 },
                BS_AUTORADIOBUTTON | (i == 0 ? WS_GROUP | WS_TABSTOP : 0));
    }
    // For a folder both buttons share one row, OK at 256 and Cancel at 313. Otherwise they stand
    // one above the other beside the name and type rows.
    int top = wantsFolder ? 164 : 162;
    add(IDOK, "BUTTON",
        wantsFolder ? dialog_text::Ok
            : opens ? dialog_text::Open
                    : dialog_text::Save,
        { wantsFolder ? 256 : 313, top, 50, 14 }, WS_TABSTOP | WS_GROUP | BS_DEFPUSHBUTTON);
    add(IDCANCEL, "BUTTON", dialog_text::Cancel, { 313, wantsFolder ? top : 182, 50, 14 }, WS_TABSTOP);
    if (wantsFolder)
        dialog.rect.height = 186;
}

INT_PTR CFileDialog::DoModal()
{
    auto& state = *m_state;
    // After Cancel the getters then answer with nothing, not with the choice of an earlier run.
    state.chosen.clear();
    state.BuildTemplate();
    auto title = m_ofn.lpstrTitle.IsEmpty() ? CString(state.opens ? dialog_text::OpenFile : dialog_text::SaveFile)
                                            : m_ofn.lpstrTitle;
    state.dialog.title = title;
    InitModalIndirect(&state.dialog, m_pParentWnd);
    return CDialog::DoModal();
}

BOOL CFileDialog::OnInitDialog()
{
    auto& state = *m_state;
    MakePictures(state.images);
    auto& list = state.List(*this);
    list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    list.SetImageList(&state.images, LVSIL_SMALL);
    list.InsertColumn(0, CString(dialog_text::NameColumn), LVCFMT_LEFT, 216);
    list.InsertColumn(1, CString(dialog_text::SizeColumn), LVCFMT_RIGHT, 70);
    list.InsertColumn(2, CString(dialog_text::DateColumn), LVCFMT_LEFT, 118);
    // Missing when choices take its place and in folder mode.
    if (auto* types = static_cast<CComboBox*>(GetDlgItem(TypeId))) {
        for (auto& type : state.types)
            types->AddString(type.name);
        // Turns the index that counts from 1 into a position, kept within the list; an empty box
        // gives 0. It has to be set before Enter, because Fill filters by the selection.
        types->SetCurSel(std::clamp(static_cast<int>(m_ofn.nFilterIndex) - 1, 0, std::max(0, types->GetCount() - 1)));
    }
    for (auto& place : state.places)
        state.Places(*this).AddString(place.name);
    if (!state.choices.empty())
        CheckDlgButton(FirstChoiceId + state.choice, BST_CHECKED);

    auto start = ToPath(state.fileName);
    if (auto* name = GetDlgItem(NameId))
        name->SetWindowText(start.filename().string().c_str());
    // A folder in the given file name comes first, then lpstrInitialDir, and last the folder where
    // this kind of file was last accepted.
    auto folder = start.has_parent_path() ? start.parent_path()
        : m_ofn.lpstrInitialDir.IsEmpty() ? LastFolderOf(state.defaultExtension)
                                          : ToPath(m_ofn.lpstrInitialDir);
    std::error_code error;
    // A folder that is unknown or no longer there gives way to the home folder, or to the root
    // when HOME is not set.
    if (folder.empty() || !IsDirectory(folder)) {
        auto* home = std::getenv("HOME");
        folder = home ? home : "/";
    }
    // A relative start folder is made absolute, so that Up has parents to climb to.
    state.Enter(*this, fs::absolute(folder, error));
    GotoDlgCtrl(GetDlgItem(state.wantsFolder ? ListId : NameId));
    // The focus was set just above; TRUE would let CreateFrom move it to the first control that
    // takes it.
    return FALSE;
}

void CFileDialog::State::Enter(CDialog& window, const fs::path& to)
{
    // Resolves the text alone, without the disk: "/a/b/../c" becomes "/a/c". OnOK compares the
    // typed folder with this form.
    folder = to.lexically_normal();
    window.SetDlgItemText(PathId, folder.string().c_str());
    // The root has no relative part, so Up is disabled there.
    window.GetDlgItem(UpId)->EnableWindow(folder.has_relative_path());
    auto place = std::ranges::find(places, folder, &FilePlace::folder);
    // -1 clears the mark when the folder is not one of the places.
    Places(window).SetCurSel(place == places.end() ? -1 : static_cast<int>(place - places.begin()));
    // Last, because it lists the folder set above.
    Fill(window);
}

void CFileDialog::State::Fill(CDialog& window)
{
    auto* typeBox = static_cast<CComboBox*>(window.GetDlgItem(TypeId));
    // Without a type box the first type filters, and -1 lets every file through.
    int type = typeBox ? typeBox->GetCurSel() : types.empty() ? -1 : 0;
    entries = ListFolder(folder);
    // Filtering happens before any row is inserted, which keeps row i and entries[i] together.
    // Folders stay whatever the type.
    std::erase_if(entries, [&](auto& entry) {
        if (entry.isFolder)
            return false;
        return wantsFolder || (type >= 0 && type < std::ssize(types) && !Fits(types[type], entry.name));
    });
    auto& list = List(window);
    // Keeps the list from repainting at each row; drawing is turned on again after the last one.
    list.SetRedraw(FALSE);
    list.DeleteAllItems();
    for (int i = 0; i < std::ssize(entries); ++i) {
        auto& entry = entries[i];
        list.InsertItem(i, entry.name, entry.isFolder ? 0 : 1);
        if (!entry.isFolder)
            list.SetItemText(i, 1, SizeText(entry.size));
        list.SetItemText(i, 2, CTime(entry.changed).Format("%Y/%m/%d %H:%M"));
    }
    list.SetRedraw(TRUE);
}

BOOL CFileDialog::OnCommand(WPARAM wParam, LPARAM lParam)
{
    int id = LOWORD(wParam), code = HIWORD(wParam);
    if (id == UpId && code == BN_CLICKED) {
        m_state->Enter(*this, m_state->folder.parent_path());
        return TRUE;
    }
    if (id == NewFolderId && code == BN_CLICKED) {
        // Enters the new folder at once; when none was made, the dialog stays where it is.
        if (auto made = AskForNewFolder(*this, m_state->folder))
            m_state->Enter(*this, *made);
        return TRUE;
    }
    if (id == PlacesId && code == LBN_SELCHANGE) {
        if (int place = m_state->Places(*this).GetCurSel(); place >= 0)
            m_state->Enter(*this, m_state->places[place].folder);
        return TRUE;
    }
    if (id == TypeId && code == CBN_SELCHANGE) {
        // Written back, counted from 1, so the caller can read after DoModal which type was in
        // use.
        m_ofn.nFilterIndex = static_cast<UINT>(static_cast<CComboBox*>(GetDlgItem(TypeId))->GetCurSel() + 1);
        m_state->Fill(*this);
        return TRUE;
    }
    // Only notes the position; the click then goes on to the base class.
    if (id >= FirstChoiceId && id < FirstChoiceId + std::ssize(m_state->choices) && code == BN_CLICKED)
        m_state->choice = id - FirstChoiceId;
    return CDialog::OnCommand(wParam, lParam);
}

BOOL CFileDialog::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto& header = *reinterpret_cast<const NMHDR*>(lParam);
    auto& state = *m_state;
    auto* list = GetDlgItem(ListId);
    if (!list || header.hwndFrom != list->GetSafeHwnd())
        return CDialog::OnNotify(wParam, lParam, result);
    // Read as a list notification only now that the sender is known to be the list.
    auto& change = *reinterpret_cast<const NMLISTVIEW*>(lParam);
    // Null when the notification names no single row, as with an index of -1.
    auto* entry
        = change.iItem >= 0 && change.iItem < std::ssize(state.entries) ? &state.entries[change.iItem] : nullptr;
    // True only when the row becomes selected, not when another state of an already selected row
    // changes. Folders leave the name field alone, so a typed name survives browsing.
    if (header.code == LVN_ITEMCHANGED && entry && change.uNewState & ~change.uOldState & LVIS_SELECTED
        && !entry->isFolder)
        SetDlgItemText(NameId, entry->name);
    if (header.code == LVN_ITEMACTIVATE && entry) {
        // The new path is complete before Enter runs. Enter replaces the entries, so `entry` must
        // not be used after it.
        if (entry->isFolder)
            state.Enter(*this, state.folder / entry->name.Std());
        else
            OnOK();
        return TRUE;
    }
    return CDialog::OnNotify(wParam, lParam, result);
}

void CFileDialog::OnOK()
{
    auto& state = *m_state;
    CString typedFolder;
    GetDlgItemText(PathId, typedFolder);
    auto folder = ToPath(typedFolder);
    // An edited folder field means going there, not accepting: the dialog opens that folder and
    // stays. A path that is no folder brings a warning and the focus back to the field.
    if (folder.lexically_normal() != state.folder) {
        if (IsDirectory(folder))
            return state.Enter(*this, folder);
        MessageBox(this, CString(dialog_text::NoFolder), state.dialog.title.data(), MB_ICONWARNING);
        return GotoDlgCtrl(GetDlgItem(PathId));
    }
    auto& list = state.List(*this);
    if (state.wantsFolder) {
        int selected = list.GetNextItem(-1, LVNI_SELECTED);
        // With no row selected, the folder being shown is itself the answer.
        state.chosen = { selected >= 0 ? state.folder / state.entries[selected].name.Std() : state.folder };
        return EndDialog(static_cast<int>(IDOK));
    }

    CString name;
    GetDlgItemText(NameId, name);
    name.Trim();
    if (name.IsEmpty())
        return;
    auto path = ToPath(name);
    // A plain name belongs to the folder shown, while an absolute path stands as typed.
    if (path.is_relative())
        path = state.folder / path;
    // A typed folder is opened, and the name is cleared for the file to come.
    if (IsDirectory(path)) {
        SetDlgItemText(NameId, "");
        return state.Enter(*this, path);
    }
    if (name.FindOneOf("*?") >= 0)
        return;
    std::error_code error;
    CString file(path.filename().string());
    auto isOfType = [&](auto& type) { return Fits(type, file); };
    // A saved file ends as its kind does, also when its name has a point.
    bool hasEnding
        = path.has_extension() && (state.opens || state.types.empty() || std::ranges::any_of(state.types, isOfType));
    // A file to open that exists exactly as typed, such as "Makefile", keeps its name.
    if (!hasEnding && !state.defaultExtension.IsEmpty() && !(state.opens && fs::exists(path, error)))
        path += "." + state.defaultExtension.Std();

    // Asked here because the path may just have gained its ending; the checks below must be about
    // the final name.
    bool exists = fs::exists(path, error);
    CString question;
    if (state.opens && !exists && m_ofn.Flags & OFN_FILEMUSTEXIST) {
        question.Format(CString(dialog_text::NoFile), path.filename().string());
        MessageBox(this, question, state.dialog.title.data(), MB_ICONWARNING);
        return GotoDlgCtrl(GetDlgItem(NameId));
    }
    // Saving needs a folder that exists; none is created here.
    if (!state.opens && !IsDirectory(path.parent_path())) {
        MessageBox(this, CString(dialog_text::NoFolder), state.dialog.title.data(), MB_ICONWARNING);
        return GotoDlgCtrl(GetDlgItem(NameId));
    }
    if (!state.opens && exists && m_ofn.Flags & OFN_OVERWRITEPROMPT) {
        question.Format(CString(dialog_text::Replace), path.filename().string());
        // No is the default button, so a stray Enter does not replace the file.
        if (MessageBox(this, question, state.dialog.title.data(), MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2)
            != static_cast<int>(IDYES))
            return;
    }
    state.chosen = { path };
    // Remembered only for an accepted file, so cancelling does not change where the next dialog
    // starts.
    LastFolderOf(state.defaultExtension) = path.parent_path();
    if (m_ofn.Flags & OFN_ALLOWMULTISELECT && list.GetSelectedCount() > 1) {
        // Several selected rows replace the name in the field, and folders among them are left
        // out.
        state.chosen.clear();
        for (int i = list.GetNextItem(-1, LVNI_SELECTED); i >= 0; i = list.GetNextItem(i, LVNI_SELECTED)) {
            if (!state.entries[i].isFolder)
                state.chosen.push_back(state.folder / state.entries[i].name.Std());
        }
    }
    EndDialog(static_cast<int>(IDOK));
}

CString CFileDialog::GetPathName() const
{
    // The first of several files, in list order, or empty when nothing was accepted.
    return m_state->chosen.empty() ? CString() : CString(m_state->chosen[0].string());
}
CString CFileDialog::GetFileName() const
{
    return ToPath(GetPathName()).filename().string();
}
CString CFileDialog::GetFolderPath() const
{
    // In folder mode this is the parent of the chosen folder; GetPathName gives the folder itself.
    return ToPath(GetPathName()).parent_path().string();
}

POSITION CFileDialog::GetStartPosition() const
{
    // Only tells whether anything was chosen: null means nothing, and the value otherwise points
    // to no object.
    return reinterpret_cast<POSITION>(static_cast<INT_PTR>(!m_state->chosen.empty()));
}

void CFileDialog::ChooseFolders()
{
    // Must be set before DoModal, since the template depends on it.
    m_state->wantsFolder = true;
}

std::optional<CString> ChooseFolder(CWnd* owner, const char* title, const char* start)
{
    CFileDialog dialog(TRUE, nullptr, nullptr, 0, nullptr, owner);
    dialog.ChooseFolders();
    dialog.m_ofn.lpstrTitle = title;
    dialog.m_ofn.lpstrInitialDir = start;
    // Cancel and a dialog that could not be made, which gives -1, both count as no choice.
    if (dialog.DoModal() != static_cast<INT_PTR>(IDOK))
        return {};
    return dialog.GetPathName();
}
