#include "charts/special/performance/settings/ModePS_Performance.h"

#include "shell/AppValues.h"

IMPLEMENT_DYNCREATE(CModePS_Performance, CModePropertySheet)

BEGIN_MESSAGE_MAP(CModePS_Performance, CModePropertySheet)
ON_COMMAND(IDOK, OnOK)
END_MESSAGE_MAP()

CModePS_Performance::CModePS_Performance(CWnd* parent)
    : CModePropertySheet("CModePS_Performance", parent, ModePerformance)
{
    AddPage(&m_symbol);
    AddPage(&m_comparison);
    AddPage(&m_looks);
}

void CModePS_Performance::OnOK()
{
    if (StorePerformancePages(*this, m_settings, GetPageIndex(&m_comparison)))
        EndDialog(IDOK);
}

bool StorePerformancePages(CPropertySheet& sheet, CEffectModeData& settings, int comparisonPage)
{
    constexpr UINT DoublesText = 60071;
    if (!StoreShownPages(sheet))
        return false;
    if (RemoveDoubles(settings.OthersID, settings.SymbolID) == 0)
        return true;
    ShowMessageBoxById(&sheet, DoublesText);
    sheet.SetActivePage(comparisonPage);
    if (auto* page = dynamic_cast<CModePropertyPage*>(sheet.GetPage(comparisonPage)))
        page->Reload();
    return false;
}
