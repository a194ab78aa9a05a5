#pragma once

#include "libs/web/HtmlCtrl.h"
#include "libs/web/WebRequest.h"
#include "platform/dlg/dialog.h"

constexpr UINT WM_KYC_ACTION = WM_USER + 0x231; // wParam: KycSubmitted
constexpr UINT WM_KYC_TO_FRONT = WM_USER + 0x232;
constexpr WPARAM KycSubmitted = 4;

struct KycRequest {
    CString address;
    CString headers;
    CString body; // is posted
};

// The browser of the declaration, and what its page may ask for. Its parent hears the two messages above.
class CKycWebWnd : public CWnd, public CHtmlExternal {
public:
    DECLARE_DYNCREATE(CKycWebWnd)

    void Init(KycRequest request);

    void SaveHtmlData(const CString& name, const CString& value) override;
    void LoadHtmlData(const CString& name, CString& value) override;
    int OnActionSubmit(const CString&, const CString&) override;
    int OnActionNavigate(const CString& json, const CString&) override;
    int OnActionAlert(const CString& text, const CString&) override;
    int OnActionNotify(const CString&, const CString&) override;

private:
    void Load();
    int OnCreate(CREATESTRUCT* creation);
    void OnSize(UINT type, int width, int height);
    void OnDestroy();
    LRESULT OnAlert(WPARAM, LPARAM);

    CQOHtmlCtrl m_browser;
    void ForgetSite();

    KycRequest m_request;
    std::optional<PassingSessionHost> m_site; // or the page could not report the signing
    std::optional<CString> m_alert; // until the user has read it

    DECLARE_MESSAGE_MAP()
};

// The broker's declaration for overseas real-time quotes. IDOK: it is signed, and the user expects to be logged out.
class CKycWebDlg : public CDialog {
public:
    DECLARE_DYNAMIC(CKycWebDlg)

    CKycWebDlg(KycRequest request, CWnd* parent);

    BOOL OnInitDialog() override;
    void OnOK() override { } // only the page signs

private:
    void TakeTwoThirdsOfScreen();
    void OnSize(UINT type, int width, int height);
    LRESULT OnWebAction(WPARAM action, LPARAM);
    LRESULT OnBringToFront(WPARAM, LPARAM);

    CKycWebWnd m_page;
    KycRequest m_request;
    bool m_isSigned = false;

    DECLARE_MESSAGE_MAP()
};
