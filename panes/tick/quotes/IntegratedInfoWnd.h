#pragma once

#include "panes/tick/TickChildWnd.h"

#include <array>

// Four small children in a square: daily bars and the asks above, the bids and the day's line below. The prices of
// asks and bids stand in one column.
class CIntegratedInfoWnd : public CTickChildWnd {
public:
    DECLARE_DYNCREATE(CIntegratedInfoWnd)

    enum Quarter { TopLeft, TopRight, BottomLeft, BottomRight, QuarterCount };

    void OnShowChild(bool isShown) override { RecalcLayout(); }
    void OnSymbolChange() override;
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnReload() override { TellChildren(&CTickChildWnd::OnReload); }
    void OnFontChange() override { TellChildren(&CTickChildWnd::OnFontChange); }
    void OnModeDataChanged() override { TellChildren(&CTickChildWnd::OnModeDataChanged); }
    void OnPaneShow() override { TellChildren(&CTickChildWnd::OnPaneShow); }
    void OnColorChange() override;
    void OnDraw(CDC* dc) override;
    void Print(CDC* dc, int scale) override;

    CTickChildWnd& GetChild(Quarter quarter) const { return *m_children[quarter]; }

protected:
    virtual CRuntimeClass* GetChildClass(int quarter) const;

private:
    void TellChildren(void (CTickChildWnd::*notice)());
    void RecalcLayout();
    int MeasurePriceColumn() const;

    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT, int, int) { RecalcLayout(); }

    std::array<std::unique_ptr<CTickChildWnd>, QuarterCount> m_children;
    int m_priceColumnWidth = 0;

    DECLARE_MESSAGE_MAP()
};

// With figures in place of the two charts.
class CIntegratedInfoTwoWnd : public CIntegratedInfoWnd {
public:
    DECLARE_DYNCREATE(CIntegratedInfoTwoWnd)

protected:
    CRuntimeClass* GetChildClass(int quarter) const override;
};
