#pragma once

#include "pages/ChildViewWnd.h"
#include "panes/tick/hk/HKPageWnd.h"

class CListID;

// The Hong Kong page as a document of its own, which names symbol and list in its address, or inside the tab of a tick
// page.
class CHKModuleViewWnd : public CChildViewWnd {
public:
    DECLARE_DYNCREATE(CHKModuleViewWnd)

    void SetHostSymbol(const CString& symbol); // of the tick page around it
    CHKPageWnd& GetPageWnd() { return m_page; }
    void KeepPageState(); // in the document's history
    void TrackSymbolMenu(const CString& symbol, CPoint onScreen);

    void OnInitialView() override;
    void OnPrint(CDC* dc, int mode, int orientation, CPrintInfo* info) override;
    void OnActivateView(int active) override { m_page.Activate(active != 0); }
    int HandleKeyCode(const CString& code) override { return m_page.HandleKeyText(code); }
    int GetActiveSymbol(CString& symbol) override { return m_page.GetSymbolID(symbol); }
    int AcceptsSymbol(const CString& symbol, bool check) override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnColorSetChanged(WPARAM wParam, LPARAM lParam);
    LRESULT OnReload(WPARAM, LPARAM);
    void OnAddToList();
    void OnFontCommand(UINT id);
    void OnUpdateFontCommand(CCmdUI* command);
    void OnStepCommand(UINT id);
    void OnSymbolPage(UINT id);
    void OnSelectTool(UINT id);
    void OnUpdateSelectTool(CCmdUI* command);
    DECLARE_MESSAGE_MAP()

private:
    HKAddress GetAddress() const;
    CListID GetAddressListID() const;
    void ReplaceAddressSymbol(const CString& symbol);
    void NameDocument();
    void SetSymbol(const CString& symbol);

    CHKPageWnd m_page;
    CString m_hostSymbol;
    CString m_menuSymbol; // while its menu is open
};
