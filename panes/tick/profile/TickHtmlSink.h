#pragma once

#include "panes/tick/TickChildWnd.h"
#include "web/HtmlViewWnd.h"

// The only web view of a tick page, which its web tabs borrow in turn. The page shown is about the symbol of the tick
// page, and may keep one text in its settings.
class CTickHtmlSink : public CHtmlViewWnd {
public:
    DECLARE_DYNCREATE(CTickHtmlSink)

    CTickHtmlSink();

    static CTickHtmlSink* Lend(CTickChildWnd& tab); // made at the first need; null when that fails
    void GiveBack();

    void ShowPage(int page); // as the web server numbers them
    void ApplyPageFont();

    void OnInitialView() override { }
    bool Navigate(const CString&) override { return false; }
    int AcceptsSymbol(const CString&, bool) override { return 1; }
    void OnDocumentComplete(const CString&) override { }
    void SetPageTitle(const CString&, const CString&) override { }
    void GetViewSize(CString&) override { }
    void SetPaneValue(const CString& name, const CString& value) override;
    void GetPaneValue(const CString& name, CString& value) override;

    BOOL PreTranslateMessage(MSG* message) override;

protected:
    void OnTopLevelNavigate(const CString&, Way) override { StopPageData(); }

private:
    CTickChildWnd* GetTab() const { return dynamic_cast<CTickChildWnd*>(GetParentWnd()); }
    LRESULT OnActivated(WPARAM, LPARAM);

    DECLARE_MESSAGE_MAP()
};

// The address of that page; empty when the configuration has none.
CString MakeTickPageAddress(int page, const CStockKey& key, const CTickModeData& settings, int childType);
int GetWebPageOfChild(int childType); // 0: none

// Inside a tab, the keys that change tabs go on working.
bool PassTabKey(const CTickChildWnd& tab, const MSG& message);
LRESULT ActivatePaneOf(const CTickChildWnd& tab);
