/*
 * Declares two modal dialogs, one that picks files or a folder and one that picks a colour, with
 * the flag bits and the options record that the file dialog reads. A caller constructs the object,
 * sets options, runs DoModal, and then asks the getters. For files the answer lives in the
 * object's state, not in the window, so it can still be read after the window is gone.
 */
#pragma once

#include "platform/dlg/dialog.h"

constexpr DWORD OFN_READONLY = 1;
constexpr DWORD OFN_OVERWRITEPROMPT = 2;
constexpr DWORD OFN_HIDEREADONLY = 4;
constexpr DWORD OFN_ALLOWMULTISELECT = 0x200;
constexpr DWORD OFN_EXTENSIONDIFFERENT = 0x400;
constexpr DWORD OFN_PATHMUSTEXIST = 0x800;
constexpr DWORD OFN_FILEMUSTEXIST = 0x1000;
constexpr DWORD OFN_CREATEPROMPT = 0x2000;
constexpr DWORD OFN_EXPLORER = 0x80000;

struct OPENFILENAME {
    DWORD Flags = 0;
    CString lpstrTitle;
    CString lpstrInitialDir;
    // Counts from 1, and follows the user's pick in the type box. A value outside the list is
    // clamped: 3 with two types selects the second.
    UINT nFilterIndex = 1;
    CWnd* hwndOwner = nullptr;
};

// Chooses a file to open or to save. `filter` is "Name|*.ext;*.ex2|Name|*.*||".
class CFileDialog : public CDialog {
public:
    DECLARE_DYNAMIC(CFileDialog)

    explicit CFileDialog(BOOL openFile, const char* defaultExtension = nullptr, const char* fileName = nullptr,
        DWORD flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, const char* filter = nullptr, CWnd* parent = nullptr);
    ~CFileDialog() override;

    OPENFILENAME m_ofn;

    // Choices that stand in place of the file types, behind this label.
    void SetChoices(const CString& label, std::vector<CString> choices, int selected);
    int GetSelectedChoice() const;

    // Shows folders alone and takes one.
    void ChooseFolders();

    INT_PTR DoModal() override;
    CString GetPathName() const;
    CString GetFileName() const;
    CString GetFolderPath() const;
    POSITION GetStartPosition() const;

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;

private:
    // Completed in the source file. The destructor is declared here and defaulted there because
    // unique_ptr needs the complete type to delete it.
    struct State;
    std::unique_ptr<State> m_state;
};

// The chosen folder, or none when the user cancelled.
std::optional<CString> ChooseFolder(CWnd* owner, const char* title, const char* start = nullptr);

class CColorDialog : public CDialog {
public:
    DECLARE_DYNAMIC(CColorDialog)

    explicit CColorDialog(COLORREF color = 0, DWORD flags = 0, CWnd* parent = nullptr);
    ~CColorDialog() override;

    INT_PTR DoModal() override;
    COLORREF GetColor() const;

protected:
    BOOL OnInitDialog() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    struct State;
    std::unique_ptr<State> m_state;
};
