/*
 * Joins the alert engine CQoAlertMgr with the manager base CMgrObj: quotes enter through
 * OnDataNotify, a timer set in InitPos drives the idle work until TermPre, and the overrides
 * answer the engine from the program's services.
 */
#pragma once

#include "libs/alerts/AlertMgr.h"
#include "services/MgrObj.h"

// The user's alerts: sees each quote before any window does.
class CMgrAlert : public CQoAlertMgr, public CMgrObj {
public:
    CMgrAlert()
        : CMgrObj("Alert")
    {
    }

    int InitPos(CWnd* parent) override;
    int TermPre() override;
    void OnDataNotify(const DataNotify& notify) { OnQuoteNotify(notify); }
    bool OpensHistory() const override;
    void SetOpensHistory(bool opens) override;
    bool FindSymbol(CWnd* owner, const CString& text, bool asks, CString& id) const override;
    CString GetEntryCode(const CString& id) const override;
    void OpenSymbol(const CString& id) override;

private:
    void OnTimer(UINT_PTR id);

    DECLARE_MESSAGE_MAP()
};
