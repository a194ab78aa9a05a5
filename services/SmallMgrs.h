#pragma once

#include "libs/quotes/DataNotify.h"
#include "services/MgrObj.h"

// Managers that hand quotes to other programs.

class CMgrDde : public CMgrObj {
public:
    CMgrDde()
        : CMgrObj("Dde")
    {
    }
    int InitPos(CWnd* parent) override;
    int TermPre() override;
    void OnDataNotify(const DataNotify& notify);
};

class CMgrRTD : public CMgrObj {
public:
    CMgrRTD()
        : CMgrObj("RTD")
    {
    }
    int InitPre(int* go) override;
    int TermPos() override;
    void OnDataNotify(const DataNotify& notify);
};

// The server of the quote interface, a library of its own that an installation may have.
class CMgrRwQuote : public CMgrObj {
public:
    CMgrRwQuote()
        : CMgrObj("RwQuote")
    {
    }
    int TermPre() override;
    int Connect(int on, int reason) override;

private:
    bool IsEnabled() const;

    void* m_library = nullptr;
    bool m_isMissingLogged = false;
};

// Before any window gets a notification of the quote service.
void NotifyDataLibraries(const DataNotify& notify);
