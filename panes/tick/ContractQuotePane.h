#pragma once

#include "panes/tick/TickModeData.h"
#include "panes/tick/TickPaneWnd.h"

// The quote panel of one contract below an option chain: a tick page with nothing else on it, whose settings are its
// own. The chain's pane makes it by its name, and owns it.
class CContractQuotePaneWnd : public CTickPaneWnd {
public:
    DECLARE_DYNCREATE(CContractQuotePaneWnd)

    CContractQuotePaneWnd();

    CTickModeData* GetTickModeData() override { return &m_settings; }
    void NotifyPageChanged(int) override { }
    void LinkSymbolToPage(const CString& symbol, bool opens, bool follows) override;

protected:
    void PostNcDestroy() override { }
    CRuntimeClass* GetChildClass(int type) const override;
    void LoadBenchmarks(bool) override { }
    LRESULT OnTakeFonts(WPARAM settings, LPARAM);
    void OnContextMenu(CWnd* window, CPoint point);

private:
    CTickModeData m_settings;

    DECLARE_MESSAGE_MAP()
};
