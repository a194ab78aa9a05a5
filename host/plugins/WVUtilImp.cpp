/*
 * Lets plug-ins read application values, and read or change the one program setting that is known
 * here by name.
 */
#include "host/plugins/WVUtilImp.h"

#include "shell/AppValues.h"
#include "util/Services.h"
#include "util/SysParam.h"

constexpr const char* OpensAlertHistory = "m_bShowAlertHistDlg";

CString CWVUtilImp::GetAppInfo(CString& out, const CString& key)
{
    return out = AppValues().GetAppInfo(key);
}

CString CWVUtilImp::GetProperty(CString& out, const CString& name)
{
    out.Empty();
    // An unknown name or absent parameters leave the text empty, which differs from "FALSE".
    if (auto* parameters = Services().GetSysParam(); parameters && name == OpensAlertHistory)
        out = parameters->AlertHistDlgShow ? "TRUE" : "FALSE";
    return out;
}

BOOL CWVUtilImp::SetProperty(const CString& name, int value)
{
    auto* parameters = Services().GetSysParam();
    // FALSE means that nothing was changed.
    if (!parameters || name != OpensAlertHistory)
        return FALSE;
    parameters->SetAlertHistDlgShow(value);
    return TRUE;
}
