#pragma once

#include "pages/ChildViewWnd.h"
#include "panes/tick/modules/ChequeRateHtmlWnd.h"
#include "panes/tick/TickModeData.h"
#include "panes/tick/TickPaneWnd.h"

class CTickTSModuleWnd;

// A tick page with nothing but the trades of the bills market, whose settings are its own.
class CTickPaneTSModuleWnd : public CTickPaneWnd {
public:
    DECLARE_DYNCREATE(CTickPaneTSModuleWnd)

    CTickPaneTSModuleWnd();

    CTickTSModuleWnd* GetTradeList() const; // null without a symbol

    CTickModeData* GetTickModeData() override { return &m_settings; }
    void NotifyPageChanged(int) override { }

protected:
    void PostNcDestroy() override { } // a member of its module
    CRuntimeClass* GetChildClass(int type) const override;
    void LoadBenchmarks(bool) override { }
    void OnContextMenu(CWnd*, CPoint) { }

private:
    CTickModeData m_settings;

    DECLARE_MESSAGE_MAP()
};

// The module of the bills market: a web page that chooses, above the trades. The query of its address is the symbol.
class CTickTSBaseModuleWnd : public CChildViewWnd {
public:
    DECLARE_DYNCREATE(CTickTSBaseModuleWnd)

    void OnInitialView() override;
    void OnPrint(CDC* dc, int mode, int orientation, CPrintInfo* info) override;
    CString GetModuleParam() const override;
    int GetActiveSymbol(CString& symbol) override { return m_page.GetSymbolID(symbol); }

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnTimer(UINT_PTR id);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnKeyUp(UINT key, UINT repeats, UINT flags);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnSelection(WPARAM, LPARAM);
    void OnPageCommand(UINT command) { m_page.SendMessage(WM_COMMAND, command); }
    void OnFontCommand(UINT command);
    void OnUpdateFontCommand(CCmdUI* command);

    void PlaceParts();
    void PushDataDate();

    RIRChequeRateDetailHtmlWnd m_selection;
    CTickPaneTSModuleWnd m_page;

    DECLARE_MESSAGE_MAP()
};
