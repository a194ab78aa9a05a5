/*
 * Declares the view that joins a browser control with a quote line and one current symbol.
 * GetDocument tells its two uses apart: with a document the strip is shown and the frame follows
 * the symbol, without one the owner calls SetSymbol and ApplyParentFont. The symbol can also
 * change from inside, when the page reports another one, so m_symbol, m_page and m_key are set
 * together in BindSymbol.
 */
#pragma once

#include "web/HtmlViewWnd.h"
#include "web/profile/BaseAttrWnd.h"

// The firm's pages about one symbol: as a document, under a line of its quote, or inside another window, which then
// names the symbol.
class CF10ProfileView : public CHtmlViewWnd {
public:
    DECLARE_DYNCREATE(CF10ProfileView)

    CF10ProfileView() { m_followsCss = true; }

    void SetSymbol(const CString& symbol) override;
    void ApplyParentFont(const CFontSize& font);
    bool IsProfileSupported() const;

    void OnInitialView() override;
    // Plain addresses are refused; a page is reached by the document's address or by a symbol.
    bool Navigate(const CString&) override { return false; }
    void OnActivateView(int active) override;
    int AcceptsSymbol(const CString&, bool) override { return 1; }
    int GetActiveSymbol(CString& symbol) override;
    int HandleKeyCode(const CString& code) override;
    bool PrintItself(bool) override { return false; }
    void PrintTo(CDC* dc, int scale) override;

    void SetPageTitle(const CString& address, const CString& title) override;
    void SetPageInfo(const CString& area, const CString& symbol, const CString& mode) override;
    void OnDocumentComplete(const CString& address) override;
    void OnPageStayed() override;

protected:
    void ResizeControl(int width, int height) override;
    void OnStyleChanged() override;
    void OnTopLevelNavigate(const CString& address, Way way) override;
    void Reload() override;

private:
    void BindSymbol(const CString& symbol);
    void ShowPage(const CString& address);
    void ShowUnsupported();
    void Record(const CString& address, bool addsToHistory);

    int OnCreate(const CREATESTRUCT* create);
    LRESULT OnDataMessage(WPARAM kind, LPARAM payload);
    LRESULT OnLoginMessage(WPARAM kind, LPARAM payload);
    LRESULT OnSetSymbol(WPARAM text, LPARAM);
    void OnAddToList();
    void OnNeighbour(UINT id);
    void OnUpdateNeighbour(CCmdUI* command) { command->Enable(); }

    // Shared by all these views: a list given to one is also the list that the others step through
    // next.
    static inline CString s_list; // that profiles step through

    CString m_symbol;
    std::unique_ptr<CStockKey> m_key; // null while it is hidden
    bool m_isOutdated = false; // the login has changed meanwhile
    // It holds references to both, so it sees each new key without being told. Declared after
    // m_key, it is also destroyed before it.
    CF10QuoteWnd m_strip { m_key, m_font };

    DECLARE_MESSAGE_MAP()
};
