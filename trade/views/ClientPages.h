#pragma once

#include "libs/orders/NotifyWindows.h"
#include "shell/FrameMgrFeature.h"

#include <map>

// Windows with pages of the broker that know a client. They close when he signs out: somebody else may sit there then.
class CClientPages : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    void Add(const CWnd& window, const CString& client); // of the active service

private:
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);

    std::map<std::pair<CString, CString>, NotifyWindows> m_windows; // by service and client

    DECLARE_MESSAGE_MAP()
};
