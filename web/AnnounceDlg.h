#pragma once

#include "libs/web/HtmlMessageWnd.h"
#include "platform/dlg/dialog.h"

// A notice, as a text or an address, above one or two buttons. IDOK: the first one.
class CAnnounceDlg : public CDialog {
public:
    enum ButtonMode { OneButton = 0, YesAndNo = 1, TwoNamedButtons = 4 };

    explicit CAnnounceDlg(CWnd* parent = nullptr, int width = 0, int height = 0);

    // Before it opens.
    void SetCaption(const CString& caption) { m_caption = caption; }
    void SetSize(int width, int height) { m_size = { width, height }; }
    void SetHtmlText(const CString& html) { m_html = html; } // comes before the address
    void SetUrl(const CString& address) { m_address = address; }
    void SetButtonMode(int mode) { m_buttonMode = mode; }
    void SetButton1Text(UINT textId) { m_firstTextId = textId; }
    void SetButton2Text(UINT textId) { m_secondTextId = textId; }
    void SetBringToTop(BOOL bringsToTop) { m_bringsToTop = bringsToTop; }

protected:
    BOOL OnInitDialog() override;
    virtual void Layout();

private:
    void OnSize(UINT type, int width, int height);

    CHtmlMessageWnd m_message;
    CString m_caption, m_html, m_address;
    CSize m_size;
    int m_buttonMode = YesAndNo;
    UINT m_firstTextId = 43704;
    UINT m_secondTextId = 51500;
    bool m_bringsToTop = false;

    DECLARE_MESSAGE_MAP()
};
