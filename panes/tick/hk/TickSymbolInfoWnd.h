#pragma once

#include "panes/tick/TickChildWnd.h"

// What the exchange says about a symbol: the first two fields of each of its text pages.
class CTickSymbolInfoWnd : public CTickNoToolChildWnd {
public:
    DECLARE_DYNCREATE(CTickSymbolInfoWnd)

    void OnShowChild(bool isShown) override;
    void OnSymbolChange() override { LoadPages(); }
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnReload() override;
    void OnDraw(CDC* dc) override;

private:
    void LoadPages();

    std::vector<CString> m_lines;
};
