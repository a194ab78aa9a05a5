#pragma once

#include "libs/web/HtmlMessageWnd.h"
#include "platform/ctl/static.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "trade/login/LoginForm.h"

// What the broker tells around a login.

// The password is old. IDOK: change it; KeepsOldPassword where the kind allows that.
class CChangePswForGoodDlg : public CLoginForm {
public:
    DECLARE_DYNAMIC(CChangePswForGoodDlg)

    CChangePswForGoodDlg(CWnd* parent, int kind); // a PasswordAlert

    BOOL OnInitDialog() override;

private:
    void OnKeep();

    int m_kind;

    DECLARE_MESSAGE_MAP()
};

// A notice about a certificate.
class CMsgCADlg : public CDialog {
public:
    DECLARE_DYNAMIC(CMsgCADlg)

    CMsgCADlg();
    void SetHtml(const CString& html); // of a whole page only the body

    BOOL OnInitDialog() override;

private:
    CString m_html;
    CHtmlMessageWnd m_page;
};

// A text or a page of the broker, on top of all in the corner of the screen.
class CUnLoginAnnounceDlg : public CXTResizeDialog {
public:
    DECLARE_DYNAMIC(CUnLoginAnnounceDlg)

    explicit CUnLoginAnnounceDlg(CWnd* parent = nullptr);
    void SetCaption(const CString& caption) { m_caption = caption; }
    void SetHtmlText(const CString& html) { m_html = html; }
    void SetUrl(const CString& address) { m_address = address; } // shown when there is no text
    void SetSize(int width, int height) { m_size = { width, height }; } // 0: as the template has it

    BOOL OnInitDialog() override;

private:
    CString m_caption;
    CString m_html;
    CString m_address;
    CSize m_size;
    CHtmlMessageWnd m_page;
};

// Its lines share the height.
class CGreetingText : public CStatic {
    void OnPaint();
    DECLARE_MESSAGE_MAP()
};

// Greets the user on his birthday, and closes after a countdown. Modeless.
class CPictureDlg : public CDialog {
public:
    DECLARE_DYNAMIC(CPictureDlg)

    CPictureDlg();
    void SetGreeting(const CString& name, int seconds); // before each showing

    BOOL OnInitDialog() override;
    void OnOK() override { DestroyWindow(); }
    void OnCancel() override { DestroyWindow(); }

private:
    void ShowCountdown();
    void OnTimer(UINT_PTR id);

    CString m_name;
    int m_seconds = 0;
    CGreetingText m_greeting;

    DECLARE_MESSAGE_MAP()
};
