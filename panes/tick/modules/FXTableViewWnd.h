#pragma once

#include "pages/ChildViewWnd.h"
#include "panes/tick/modules/FXTableWnd.h"

// The module of the cross rates. The query of its address is the module map that names the currencies.
class CFXTableViewWnd : public CChildViewWnd {
public:
    DECLARE_DYNCREATE(CFXTableViewWnd)

    void OnActivateView(int active) override { m_table.SetActive(active != 0); }
    void OnPrint(CDC* dc, int mode, int orientation, CPrintInfo* info) override;

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    LRESULT OnDataNotify(WPARAM kind, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnAfterLogin(WPARAM, LPARAM);
    void OnFontCommand(UINT command) { m_table.OnFontCommand(command); }
    void OnUpdateFontCommand(CCmdUI* command) { m_table.GetFontSize().UpdateSizeCommandUI(command); }

    CFXTableWnd m_table;

    DECLARE_MESSAGE_MAP()
};
