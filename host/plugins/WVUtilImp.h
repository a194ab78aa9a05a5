/*
 * Declares how plug-ins read application values and read or change named settings.
 */
#pragma once

#include "libs/addons/WVViews.h"

class CWVUtilImp : public IWVUitl {
public:
    CString GetAppInfo(CString& out, const CString& key) override;
    CString GetProperty(CString& out, const CString& name) override;
    BOOL SetProperty(const CString& name, int value) override;
};
