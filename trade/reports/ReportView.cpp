/*
 * Creates the content window of a trade query pane from its layout number, by looking up the
 * layout's class name among MFC's runtime classes.
 */
#include "trade/reports/ReportView.h"

namespace {

const char* ClassNameOf(ReportLayout layout)
{
    switch (layout) {
    case LayoutStockHoldings:
    case LayoutOverseasHoldings:
    case LayoutAnyHoldings:
        return "CModeViewStockHolding";
    case LayoutPositions:
        return "CModeViewFutOptTFXQueryOI";
    case LayoutWebOrders:
    case LayoutWebFills:
        return "CModeViewHtmlDlg";
    case LayoutOrderEntry:
        return "CMiniTradeDlgReport";
    case LayoutEquity:
        return "CModeViewFutOptPrivilege";
    default:
        return "CQuickReportPane";
    }
}

}

std::unique_ptr<CWnd> MakeReportView(ReportLayout layout)
{
    auto* viewClass = CRuntimeClass::FromName(ClassNameOf(layout));
    std::unique_ptr<CWnd> view(viewClass ? static_cast<CWnd*>(viewClass->CreateObject()) : nullptr);
    // An object that isn't an IReportView is deleted on return, and the caller gets null.
    return dynamic_cast<IReportView*>(view.get()) ? std::move(view) : nullptr;
}
