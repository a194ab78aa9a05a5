#include "charts/kchart/TAChartWnd.h"
#include "news/stock/StockNewsView.h"

// The chart makes it by its name.
class CTANewsGrid : public CStockNewsView, public IChartNews {
public:
    DECLARE_DYNCREATE(CTANewsGrid)

    void ShowPeriod(const CString& symbol, int endDate, int days) override
    {
        CStockNewsView::ShowPeriod(symbol, endDate, days);
    }
    void DrawTo(CDC& dc) override { Draw(dc); }
};

IMPLEMENT_DYNCREATE(CTANewsGrid, CWnd)
