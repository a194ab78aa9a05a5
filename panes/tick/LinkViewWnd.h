#pragma once

#include "pages/LinkGridViewWnd.h"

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
class CLinkViewWnd : public CLinkGridViewWnd {
public:
    DECLARE_DYNCREATE(CLinkViewWnd)

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnChosen(const CQOLinkGridWnd::Item& member) override;
    LRESULT OnDataNotify(WPARAM kind, LPARAM payload);
    void Reload();

    std::optional<LinkViewParameters> m_parameters;

    DECLARE_MESSAGE_MAP()
};
