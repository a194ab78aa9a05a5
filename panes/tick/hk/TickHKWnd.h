#pragma once

#include "panes/tick/TickChildWnd.h"

class CHKModuleViewWnd;

// The tab "大利市": the Hong Kong page for the symbol of a tick page.
class CTickHKWnd : public CTickChildWnd {
public:
    DECLARE_DYNCREATE(CTickHKWnd)

    CHKModuleViewWnd* GetModuleView() const { return m_moduleView; } // null until the tab is first shown

    void OnShowChild(bool isShown) override;
    void OnSymbolChange() override;
    void OnRwDataNotify(const DataNotify&, bool) override { } // the page inside has its own
    void OnReload() override;
    void OnFontChange() override { TakeHostSettings(); }
    void OnColorChange() override;
    void OnModeDataChanged() override { TakeHostSettings(); }
    void Print(CDC* dc, int scale) override;
    CTickChildWnd* GetToolTargetChild() override;
    void OnToolStateChanged(bool isToolTarget) override;

protected:
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    void TakeHostSettings();
    void MakeModuleView();
    CString GetSymbol() const;

    CHKModuleViewWnd* m_moduleView = nullptr; // a child window; deletes itself
};
