#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "platform/ctl/edit.h"
#include "platform/dlg/dialog.h"

class CQuotePaneWnd;

// What a typed or pasted text names: one symbol by its code, its name or both, or many by their codes.
struct EnteredSymbols {
    static EnteredSymbols Resolve(const CString& typed);

    std::vector<CString> ids; // none: the user has to search
    CString unknown; // of many codes
};

// Edits the list of a quote pane at the pane's cursor. The pane does the work, shows it at once and saves afterwards.
class CSymbolEditDlg : public CDialog {
public:
    enum Control : UINT {
        CursorUp = 1101,
        CursorDown,
        Delete,
        MoveUp,
        MoveDown,
        Search,
        InsertBefore,
        InsertAfter,
        Replace,
        CursorEdit = 1121,
        EntryEdit
    };

    explicit CSymbolEditDlg(CQuotePaneWnd& pane);

protected:
    BOOL OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL PreTranslateMessage(MSG* message) override;
    void OnOK() override; // enters what is typed first

    void OnButton(UINT id);
    DECLARE_MESSAGE_MAP()

private:
    // Takes all lines of a pasted column of codes, not only the first.
    class EntryField : public CEdit {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    };

    CString GetEntry() const;
    EnteredSymbols SearchEntry(); // shows the choice in the entry; none when cancelled
    void Enter(UINT button, const EnteredSymbols& symbols);
    void ShowCursor();
    bool IsCursorShown() const; // else the list has changed behind the dialog

    CQuotePaneWnd& m_pane;
    CString m_shownSymbol; // that of the cursor
    WindowGuard m_isPaneAlive; // it may end under the search or a message
    EntryField m_entry;
    std::array<CQOIconButton, Replace - CursorUp + 1> m_buttons;
    CQOToolTip m_toolTip;
};
