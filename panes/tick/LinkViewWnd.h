#pragma once

#include "pages/ChildViewWnd.h"
#include "ui/LinkGrid.h"

// "<group kind>,<group id>?<address item>[,<columns>][;<rest>]"
struct LinkViewParameters {
    static std::optional<LinkViewParameters> Parse(const CString& text);
    CString MakeRequest(const CString& member) const; // for the address item

    int groupKind = 1;
    CString groupId;
    int targetItem = 0;
    int columns = 4;
    CString suffix; // with its ";"
};

// The module that lists the members of a symbol group, and opens the one that is chosen.
class CLinkViewWnd : public CChildViewWnd {
public:
    DECLARE_DYNCREATE(CLinkViewWnd)

    BOOL PreTranslateMessage(MSG* message) override;
    void OnPrint(CDC* dc, int mode, int orientation, CPrintInfo* info) override;

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnKeyDown(UINT key, UINT, UINT) { m_grid.HandleKey(key); }
    void OnChosen(NMHDR* header, LRESULT* result);
    LRESULT OnDataNotify(WPARAM kind, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    void OnUpdateDisabled(CCmdUI* command) { command->Enable(FALSE); }
    void Reload();

    CQOLinkGridWnd m_grid;
    std::optional<LinkViewParameters> m_parameters;

    DECLARE_MESSAGE_MAP()
};
