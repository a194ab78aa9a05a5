#pragma once

#include "pages/LinkGridViewWnd.h"

// Lists the pages of a module map, "module://5?<map>", and opens the one that is chosen.
class CNavigationViewWnd : public CLinkGridViewWnd {
public:
    DECLARE_DYNCREATE(CNavigationViewWnd)

    CNavigationViewWnd();
    void OnInitialView() override { Reload(); }
    void OnActivateView(int active) override;
    int RefreshAll() override { return Reload(), 1; }

protected:
    virtual CString GetHeading();
    virtual std::vector<CQOLinkGridWnd::Item> ReadItems();
    void OnChosen(const CQOLinkGridWnd::Item& item) override;
    void Reload();

private:
    int GetMap() const;
};
