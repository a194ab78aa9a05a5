/*
 * Opens a modal dialog for each command and reports whether it ended with OK. Frequency, chart
 * type and overlays are edited in a separate object that is copied into the settings after OK. The
 * indicator dialogs instead hold a reference to the sub chart in the given slot and write to it
 * themselves, so the slot must exist.
 */
#include "charts/kchart/settings/KChartDialogs.h"

#include "charts/kchart/settings/IndicatorDialogs.h"
#include "charts/kchart/settings/KChartParamDlg.h"
#include "charts/kchart/settings/ModePS_K.h"
#include "libs/program/Common.h"

bool CKChartDialogs::ChooseFrequency(CWnd* parent, CKChartModeData& settings)
{
    auto data = MakeFreqParamData(settings);
    if (CKChartParamDlg(parent, data).DoModal() != IDOK)
        return false;
    settings.Freq = data.value;
    return true;
}

bool CKChartDialogs::ChooseMainChartType(CWnd* parent, CKChartModeData& settings)
{
    auto data = MakeTypeParamData(settings);
    if (CKChartParamDlg(parent, data).DoModal() != IDOK)
        return false;
    // This happens even when the same type is confirmed again, whereas the settings page does it
    // only for a different type.
    settings.GetAreas().ResetLayoutChanged();
    settings.SetMainChartTypeAll(data.value);
    return true;
}

bool CKChartDialogs::EditOverlays(CWnd* parent, CKChartModeData& settings)
{
    CModePS_K sheet(parent, CModePS_K::OverlayPages);
    sheet.GetWorkingCopy() = settings;
    if (qoDoModal(&sheet) != IDOK)
        return false;
    settings = sheet.GetWorkingCopy();
    return true;
}

bool CKChartDialogs::ChooseIndicator(CWnd* parent, CKChartModeData& settings, int slot)
{
    return CKSubChartParamDlg(parent, settings.GetAreas().subs[slot], settings.Freq, false).DoModal() == IDOK;
}

bool CKChartDialogs::ChooseNewIndicator(CWnd* parent, CKChartModeData& settings, int slot)
{
    // The last argument decides only the dialog's title.
    return CKSubChartParamDlg(parent, settings.GetAreas().subs[slot], settings.Freq, true).DoModal() == IDOK;
}

bool CKChartDialogs::EditParameters(CWnd* parent, CKChartModeData& settings, int slot)
{
    return CKChartParamDlg2(parent, settings.GetAreas().subs[slot]).DoModal() == IDOK;
}
