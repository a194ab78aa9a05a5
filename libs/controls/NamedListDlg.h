#pragma once

#include "libs/controls/ListTools.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"

// A list of named sets with the buttons that make, edit, rename, delete and order them.
class CNamedListDlg : public CXTResizeDialog {
public:
    explicit CNamedListDlg(CWnd* parent);
    bool HasChanged() const { return m_hasChanged; }

    BOOL OnInitDialog() override;

protected:
    static constexpr int ListId = 1225;
    enum : int { NewButton = 1101, EditButton, RenameButton, DeleteButton, DefaultButton, UpButton, DownButton };

    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnActivated(NMHDR* header, LRESULT* result) { Edit(); }
    void OnSelected(NMHDR* header, LRESULT* result) { EnableButtons(GetSelectedRow(m_list)); }
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

    // Headings: the name, how much the set holds, and its mark.
    void PrepareColumns(const DialogText& count, const DialogText& mark);
    void AddRow(const CString& name, int count, bool isMarked);
    void Select(int row);
    // A new name for a set, or none when it stays.
    std::optional<CString> AskForNewName(const CString& old, std::function<bool(const CString&)> isTaken);
    bool AskToDelete(const CString& name);

    CListCtrl m_list;
    bool m_hasChanged = false;

private:
    virtual void EnableButtons(int row) = 0;
    virtual void Create() = 0;
    virtual void Edit() = 0;
    virtual void Rename() = 0;
    virtual void Delete() = 0;
    virtual void MakeDefault() { }
    virtual void Move(int by) = 0;
};
