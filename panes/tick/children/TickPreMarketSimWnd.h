#pragma once

#include "libs/controls/IconButton.h"
#include "panes/tick/chart/TickChartWnd.h"

#include <array>

// The trial matches before a contract's opening, by their prices and volumes. It takes no drawing tools.
class CTickPMSChartWnd : public CTickChartWnd {
public:
    DECLARE_DYNCREATE(CTickPMSChartWnd)

    bool IsToolEnabled() const override { return false; }

protected:
    TickChartOptions GetChartOptions(CTickModeData& settings, CStockKey& key) const override;

    void OnLButtonDown(UINT, CPoint) { }
    void OnLButtonDblClk(UINT, CPoint) { }
    DECLARE_MESSAGE_MAP()
};

// The tab "盤前模擬": these matches as a list or as a chart.
class CTickPreMarketSimWnd : public CTickChildWnd {
public:
    DECLARE_DYNCREATE(CTickPreMarketSimWnd)

    enum View { ListView = 1, ChartView = 2 }; // as stored

    void OnShowChild(bool isShown) override { ArrangeViews(); }
    void OnSymbolChange() override;
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnReload() override;
    void OnFontChange() override;
    void OnColorChange() override;
    void OnDraw(CDC* dc) override;
    void Print(CDC* dc, int scale) override;

    CTickChildWnd& GetView(View view) const { return *m_views[view - ListView]; }

private:
    enum class Cover { None, Unsupported, AfterClose }; // what stands in place of the views

    Cover FindCover() const;
    View GetChosenView() const;
    void ArrangeViews();
    void LoadButtonPictures();

    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT, int, int) { ArrangeViews(); }
    void OnViewButton(UINT id);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);

    std::array<std::unique_ptr<CTickChildWnd>, 2> m_views;
    std::array<CQOTwoStateBtn, 2> m_buttons;
    Cover m_cover = Cover::None;

    DECLARE_MESSAGE_MAP()
};
