#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "pages/pane/DrawnPaneWnd.h"
#include "panes/bar/LightBar.h"

class CBarModeData;
class CColorSet;
class CFontRef;

// The market lights: a bar for each, which shows at a glance who has the upper hand, now and a quarter of an hour ago.
class CBarPaneWnd : public CDrawnPaneWnd {
public:
    DECLARE_DYNCREATE(CBarPaneWnd)

    void Draw(CDC* dc) override;

protected:
    UINT GetMenuId() const override;
    void ExtendMenu(CMenu& menu) override;
    std::unique_ptr<CModePropertySheet> CreateSettingsSheet() override;
    int GetShowTitle() const override;
    void SetShowTitle(int isShown) override;
    void LoadData() override;
    void ReleaseData() override { m_pool.ClearPoolStockKey(); }
    void ReloadData() override;
    int OnRwDataNotify(const DataNotify& notify) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

private:
    struct Shown {
        const Light* light;
        CRect bar;
    };

    CBarModeData* GetSettings() const;
    LightValues ReadValues(const Light& light) const;
    static void FitFont(CBarModeData& settings, CSize window);
    void DrawLight(CDC& dc, const CColorSet& colors, const Light& light, const LightLayout::Row& row, CSize character);
    void OnToggleLight(UINT id);
    BOOL OnToolTipText(UINT id, NMHDR* header, LRESULT* result);

    CStockkeyPoolMgr m_pool;
    std::vector<Shown> m_shown; // as last painted
    CString m_tipText;

    DECLARE_MESSAGE_MAP()
};
