#pragma once

#include "libs/web/HtmlMessageWnd.h"

class COrder;

// What tells the broker's page who the user is.
struct WebTradeCredentials {
    CString userId, launchValue;
    CString stamp, sealedUser, sealedLaunch; // fit for an address as they are
};
CString MakeWebTradeAddress(const CString& page, const WebTradeCredentials& credentials, const COrder* order);
// The page takes a bare code for lots of one of our symbols, to order for the client who signed in first.
bool FitsWebTrade(const COrder& order, const CString& client);

// The broker's trading page in place of the order bar. An order only fills its form; the user sends it there.
class CHtmlPaneWnd : public CWnd {
public:
    static constexpr UINT ControlId = 11052;

    void LoadTradePage() { PutOrder(nullptr); }
    bool PutOrder(const COrder* order);
    void ShowLoggedOut();
    bool IsTrading() const { return m_isTrading; }

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT, int width, int height) { m_page.MoveWindow(0, 0, width, height); }
    LRESULT OnRequery(WPARAM asker, LPARAM);

    CHtmlMessageWnd m_page;
    CString m_launchToken; // that the page was opened with
    bool m_isTrading = false;

    DECLARE_MESSAGE_MAP()
};
