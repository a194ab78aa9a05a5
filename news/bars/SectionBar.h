#pragma once

#include "news/bars/FloatingPage.h"
#include "web/TerminalBridge.h"

// Shows a page about a symbol in a period that the user has marked in a chart.
class CQoSectionBar : public CFloatingPage, private CTerminalBridge {
public:
    DECLARE_DYNAMIC(CQoSectionBar)

    explicit CQoSectionBar(IFeatureFrame& frame)
        : CFloatingPage(frame)
    {
    }

    // The window comes up when the page gives its title. Dates are yyyy-mm-dd.
    void ShowSection(const CString& symbol, const CString& start, const CString& end);
    void FollowColors(); // of its frame
    void Hide(); // also a page that is still on its way

private:
    CWnd* GetBridgeWnd() override;
    void FireEvent(const CString& name, const std::vector<CString>& arguments) override;
    void SetPageTitle(const CString& address, const CString& title) override;
    void GetAppValue(const CString& name, const CString& argument, const CString&, CString& value) override;
    LRESULT OnTitle(WPARAM title, LPARAM);
    void OnClose() override { Hide(); }

    bool m_isAwaited = false;

    DECLARE_MESSAGE_MAP()
};
