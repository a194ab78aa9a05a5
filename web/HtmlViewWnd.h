#pragma once

#include "libs/web/HtmlCtrl.h"
#include "pages/ChildViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "shell/LinkUrl.h"
#include "util/FontSize.h"
#include "web/PageMenu.h"
#include "web/TerminalBridge.h"

// Shows a web page, and keeps the title and history of its document in step with it. Also the base of the web views
// inside panes, which have no document of their own.
class CHtmlViewWnd : public CChildViewWnd, public CTerminalBridge {
public:
    DECLARE_DYNCREATE(CHtmlViewWnd)

    struct Way {
        bool keepsScheme = false; // http or http2, as the page before
        bool addsToHistory = false;
        bool allowsRedirect = false; // through the page map
    };
    void Navigate(const CString& address, Way way);
    virtual void SetSymbol(const CString& symbol); // shows its page
    void ExecMenuCommand(const CString& command); // an item of the page's menu
    void ShowMenu(); // of the page, if it has one

    CQOHtmlCtrl& GetControl() { return m_control; }
    const CFontSize& GetFontSize() const { return m_font; }
    CString GetCssText() const;
    virtual void PrintTo(CDC* dc, int scale); // what is seen

    // CChildViewWnd
    void OnInitialView() override;
    bool Navigate(const CString& address) override;
    void OnActivateView(int active) override { ReleasePageFeeds(active != 0); }
    int AcceptsSymbol(const CString& symbol, bool check) override;
    bool PrintItself(bool isPreview) override;
    void OnPrint(CDC* dc, int mode, int orientation, CPrintInfo* info) override { PrintTo(dc, 1); }

    // The page
    void FireEvent(const CString& name, const std::vector<CString>& arguments = {}) override;
    void OnBeforeNavigate(
        const char* address, unsigned long, const char* target, CByteArray&, const char*, int*) override;
    void OnDocumentComplete(const CString& address) override;
    void OnPageStayed() override;
    void SetPageTitle(const CString& address, const CString& title) override;
    void SetPageInfo(const CString& area, const CString& symbol, const CString& mode) override;
    void SetNeighbourSymbols(const CString& previous, const CString& next) override;
    void SetSymbolClassPages(const CString& list) override;
    void SetFlag(const CString& name, const CString& value) override;
    void GetViewSize(CString& size) override;
    void RelayoutControl() override { m_control.PostMessage(WM_HTML_RELAYOUT); }
    void GetAppValue(const CString& name, const CString& argument, const CString&, CString& value) override;
    int ExecCommand(const CString& name, const CString& parameter, const CString&) override;
    void OpenUrlPopup(const CString& address) override;
    void ShowQuickMenu(const CString& symbol) override;
    void OnWriteLog(const CString& text) override;
    void OnGetHtmlMenuData(const CString& group, const CString& menu) override;
    void SetMenuXml(const CString& text) override;
    void SetMenuParams(const CString& text) override { m_menu.parameters = text; }
    void SetMenuCode(const CString& text) override;

protected:
    CWnd* GetBridgeWnd() override { return this; }
    virtual void ResizeControl(int width, int height) { m_control.MoveWindow(0, 0, width, height); }
    virtual void OnStyleChanged(); // font or colors
    virtual void OnTopLevelNavigate(const CString& address, Way way);
    virtual void Reload();
    void NavigateControl(const CString& address, bool allowsRedirect);
    void RecordAddress(const CLinkUrl& link, const CString& title, bool addsToHistory);
    void FocusDocument();

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    LRESULT OnDataMessage(WPARAM kind, LPARAM payload);
    LRESULT OnLoginMessage(WPARAM kind, LPARAM payload);
    void OnUpdateDisabled(CCmdUI* command) { command->Enable(FALSE); }

    // What a page says of itself.
    struct Page {
        CString address; // empty until it reports or completes
        CString title, area, symbol, mode;
        CString previousSymbol, nextSymbol;
        bool hasMenu = false; // the one that is held may still be the last page's
    };

    CQOHtmlCtrl m_control;
    Page m_page;
    CString m_address; // that it was asked to show
    CFontSize m_font;
    bool m_followsCss = false;

private:
    // A page whose link was followed, in case it leads to a file.
    struct LeftPage {
        Page page;
        PageData data;
        CString address;
        CLinkUrl link; // of the document
        CString title;
    };

    std::optional<CString> ResolveRedirect(const CString& address); // none while the page map is on its way
    CString GetSymbolAddress(const CString& symbol, const CString& area);
    void ShowMenuXml();
    void ShowMenuCode();
    void AskForMenu(const std::optional<CString>& id);
    bool HasDocumentKind(int kind) const;

    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd*) { m_control.SetFocusToDocument(); }
    void OnTimer(UINT_PTR timer);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnOpenOutside(WPARAM address, LPARAM);
    LRESULT OnTitle(WPARAM title, LPARAM);
    LRESULT OnStatus(WPARAM text, LPARAM);
    LRESULT OnQuickMenu(WPARAM, LPARAM);
    void OnFontCommand(UINT id);
    void OnUpdateFontCommand(CCmdUI* command);
    void OnCopy() { m_control.Copy(); }
    void OnNeighbour(UINT id);
    void OnUpdateNeighbour(CCmdUI* command);
    void OnSymbolPage(UINT id);

    std::optional<LeftPage> m_leftPage;
    CHtmlMenuData m_menu;
    std::map<CString, CString> m_classPages; // by exchange
    CString m_menuSymbol; // until its menu opens
    CString m_unmapped; // waits for the page map
    int m_navigations = 0;
    bool m_isQuoteTimerSet = false;

    DECLARE_MESSAGE_MAP()
};
