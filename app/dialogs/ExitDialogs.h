#pragma once

#include "libs/web/HtmlMessageWnd.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"

// Asks before the end of the program, below the broker's own words. IDOK: yes.
class CExitConfirmDlg : public CXTResizeDialog {
public:
    CExitConfirmDlg(CWnd* parent, int width, int height); // 0: as the template has it

    void SetCaptionText(const CString& text) { m_caption = text; }
    void SetBodyHtml(const CString& html) { m_html = html; } // shown when there is no address
    void SetBodyUrl(const CString& address) { m_address = address; }

    BOOL OnInitDialog() override;

private:
    CSize m_size;
    CString m_caption;
    CString m_html;
    CString m_address;
    CFont m_questionFont;
    CHtmlMessageWnd m_body;
};

// One of several main frames is to close: only that one, or all?
class CAppExistDlg : public CDialog {
public:
    enum Choice { ThisFrame, WholeProgram };

    explicit CAppExistDlg(CWnd* parent);

    Choice GetChoice() const { return m_choice; }

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    Choice m_choice = ThisFrame;
};
