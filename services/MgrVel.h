#pragma once

#include "services/MgrObj.h"

// The sales service: who may act for which customer accounts.
class CMgrVel : public CMgrObj {
public:
    CMgrVel()
        : CMgrObj("Vel")
    {
    }

    int InitPos(CWnd* parent) override;
    int TermPre() override;
    int Connect(int on, int reason) override; // on: also takes the user's fees and taxes over

private:
    LRESULT OnNotify(WPARAM kind, LPARAM request);

    DECLARE_MESSAGE_MAP()
};
