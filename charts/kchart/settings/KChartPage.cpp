/*
 * Stores the open pages, then keeps the sheet open when the stored settings leave nothing to show.
 */
#include "charts/kchart/settings/KChartPage.h"

#include "shell/AppValues.h"

bool StoreKChartPages(CPropertySheet& sheet, const CKChartModeData& settings, int subChartsPage)
{
    constexpr UINT NothingShownText = 43520;
    if (!StoreShownPages(sheet))
        return false;
    // A sheet without the sub charts page, such as one made with OverlayPages, passes unasked.
    if (settings.GetAreas().GetChosenType() == settings.GetAreas().main.Type || !sheet.GetPage(subChartsPage))
        return true;
    sheet.SetActivePage(subChartsPage);
    ShowMessageBoxById(&sheet, NothingShownText);
    return false;
}
