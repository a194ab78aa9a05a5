/*
 * Declares a dialog that is given two lists, lets the user edit working copies of them and hands
 * out results that change only with OK. Each list has two copies here, m_workLists during the
 * editing and m_resultLists for the caller, so after Cancel the getters still return what the
 * constructor was given.
 */
#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "panes/tick/BenchList.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/listbox.h"
#include "platform/dlg/dialog.h"

// Chooses what the intraday chart draws beside its symbol. It edits copies of the two lists; read them after OK.
class CBenchListDlg : public CDialog {
public:
    // Each First id begins a block of RowCount consecutive ids, one per row: row 2 has its field
    // at 1124.
    enum Control : UINT {
        FirstLookup = 1102,
        FirstEdit = 1122,
        CustomGroup = 1151,
        ServiceGroup = 1152,
        ListLabel = 1153,
        DrawBox = 1198,
        FirstCheck = 1199,
        CheckList = 1225,
        ListCombo = 1275,
    };

    // Both list pointers are dereferenced at once, so neither may be null.
    CBenchListDlg(
        bool showBenchmark, int listIndex, const CBenchList* relative, const CBenchList* absolute, CWnd* parent);

    bool GetShowBenchmark() const { return m_showBenchmark; }
    int GetListIndex() const { return m_listIndex; }
    // The pointer leads into the dialog and dies with it. An index other than 0 or 1 throws.
    CBenchList* GetList(int index) { return &m_resultLists.at(index); }

protected:
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;
    void OnOK() override;
    void OnCancel() override;

    void UpdateLayout();
    void OnListChosen();
    void OnLookup(UINT id);
    void OnRowChecked(UINT id);
    void OnEditLeft(UINT id);
    LRESULT OnValidateRow(WPARAM row, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    static constexpr UINT RowCount = CBenchList::CustomRows;

    struct Row {
        CQOIconButton lookup;
        CString id;
        CString text; // that stands for the id
        // Set once a symbol of this row has been accepted, and cleared when the row is emptied.
        bool wasAccepted = false;
    };

    CBenchList& GetShownList() { return m_workLists.at(m_shownList); }
    void FillListCombo();
    void FillCheckList();
    void FillCustomRows();
    void StoreChecks();
    CString GetRowText(UINT row) const;
    std::optional<UINT> GetFocusedRow() const;
    bool HasFocus(UINT id) const { return GetFocus() == GetDlgItem(static_cast<int>(id)); }
    bool ResolveRow(UINT row, bool viaButton);
    bool ValidateRow(UINT row, bool fromCheckBox);
    bool IsAnyChecked();

    bool m_showBenchmark;
    int m_listIndex;
    int m_shownList = CBenchList::Relative;
    // Must stay above m_workLists, which is initialized from it.
    std::array<CBenchList, 2> m_resultLists;
    std::array<CBenchList, 2> m_workLists;
    std::array<Row, RowCount> m_rows;
    bool m_suppressCheck = false; // a search is open, or the dialog is closing
    CComboBox m_combo;
    CCheckListBox m_checkList;
    CQOToolTip m_toolTip;
    CRect m_listRect;
    CRect m_labelRect;
};
