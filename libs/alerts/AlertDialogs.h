#pragma once

#include "libs/alerts/AlertMgr.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/listctrl.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"

#include <optional>

// Edits all conditions of the user. The manager goes on watching the old ones until he agrees.
class CAlertSetupDlg : public CXTResizeDialog {
public:
    CAlertSetupDlg(CQoAlertMgr& manager, const CString& symbol, CWnd* parent);

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    struct Row {
        CString symbol;
        AlertCondition condition;
        bool isEdited = false;

        bool IsSame(const Row& other) const { return symbol == other.symbol && condition.IsSame(other.condition); }
    };

    void OnSearch();
    void OnAdd();
    void OnChange();
    void OnDelete();
    void OnSelected(NMHDR* header, LRESULT* result);
    void OnSize(UINT type, int width, int height);
    struct Fields {
        CString symbol, value, note;
        int field = -1, kind = -1;
        bool operator==(const Fields&) const = default;
    };

    Fields GetFields();
    std::optional<Row> ReadFields(); // tells the user what is wrong
    std::vector<Row>::iterator FindSame(const Row& row);
    void Add(const Row& row); // in its place, if there is one
    bool TakeTyped(); // what stands in the fields and in no row
    void TakeChangesOfOthers(); // since the dialog was opened
    void ShowRows(int selected);
    void EnableButtons();

    CQoAlertMgr& m_manager;
    CString m_firstSymbol;
    std::vector<Row> m_rows;
    std::vector<Row> m_first; // as the dialog took them from the manager
    Fields m_filledIn; // by the program
    CListCtrl m_list;
    CComboBox m_field, m_kind;

    DECLARE_MESSAGE_MAP()
};

// The hits of the day, and older ones that the user hasn't seen; newest first.
class CAlertHistDlg : public CXTResizeDialog {
public:
    explicit CAlertHistDlg(CQoAlertMgr& manager);
    ~CAlertHistDlg() override;

    bool Open(CWnd* parent);
    void ShowHits(const std::vector<AlertHit>& hits);

    BOOL OnInitDialog() override;
    void OnOK() override { OnCancel(); }
    void OnCancel() override;

private:
    CString GetText(const WVSymbolAlertCenterDataItem& hit, int column) const;
    void OnCellAsked(NMHDR* header, LRESULT*);
    void OnOpenSymbol(NMHDR* header, LRESULT*);
    void OnOpensByItself();
    void OnSetup();
    void OnSize(UINT type, int width, int height);

    CQoAlertMgr& m_manager;
    CListCtrl m_list;
    std::vector<AlertHit> m_shown;

    DECLARE_MESSAGE_MAP()
};
