#pragma once

#include "web/HtmlViewWnd.h"

class CUserPaneWnd;

// The browser of a user's web pane. Its page may keep search filters in the pane's settings, and hand symbols to the
// panes beside it.
class CUserHtmlSink : public CHtmlViewWnd {
public:
    explicit CUserHtmlSink(CUserPaneWnd& pane)
        : m_pane(pane)
    {
        m_followsCss = true;
    }

    void NavigateUrl(const CString& address);

    void OnDocumentComplete(const CString& address) override;
    void SetPageInfo(const CString& area, const CString& symbol, const CString& mode) override;
    void OnPageHook(const CString& symbols) override;
    void DoPaneAction(const CString& name) override;
    void SetPaneValue(const CString& name, const CString& value) override;
    void GetPaneValue(const CString& name, CString& value) override;

    BOOL PreTranslateMessage(MSG* message) override;

protected:
    CUserPaneWnd& m_pane;

    int OnCreate(const CREATESTRUCT* create);
    LRESULT OnLoginMessage(WPARAM kind, LPARAM payload);

private:
    LRESULT OnActivated(WPARAM, LPARAM);

    DECLARE_MESSAGE_MAP()
};
