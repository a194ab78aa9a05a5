#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "libs/symbols/CodesEdit.h"
#include "libs/symbols/SymbolSearch.h"
#include "platform/dlg/dialog.h"

class CQuotePaneWnd;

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
    CString GetEntry() const;
    EnteredSymbols ReadEntry() const;
    EnteredSymbols SearchEntry(); // shows the choice in the entry; none when cancelled
    void Enter(UINT button, const EnteredSymbols& symbols);
    void ShowCursor();
    bool IsCursorShown() const; // else the list has changed behind the dialog

    CQuotePaneWnd& m_pane;
    CString m_shownSymbol; // that of the cursor
    WindowGuard m_isPaneAlive; // it may end under the search or a message
    CCodesEdit m_entry;
    std::array<CQOIconButton, Replace - CursorUp + 1> m_buttons;
    CQOToolTip m_toolTip;
};
