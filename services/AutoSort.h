#pragma once

#include "platform/afx.h"
#include "services/CmdSvrMgr.h"

#include <optional>
#include <vector>

constexpr UINT WM_AUTOSORT_RESULT = WM_USER + 0x212; // wParam is for ReadOrder

// Has the server sort the symbols of a window again and again, at the interval of the user's settings. No answers come
// while the connection is lost; they go on by themselves.
class CAutoSort : private RwCmdSvr::IRwCmdServiceEvent {
public:
    // The user has the right and wants it, and it is a field whose order can follow the trades.
    static bool IsAllowed(int field);

    CAutoSort() { m_requests.Init(this); }
    ~CAutoSort() override { Release(); }

    // Keeps a request that already asks for this, and releases it where the field isn't allowed.
    void Follow(HWND window, const CString& ids, int field, bool isAscending);
    void Release();
    // Empty for the answer to an earlier request. Symbols that the server doesn't know are missing.
    std::vector<CString> ReadOrder(WPARAM request) const;

private:
    void OnResult(unsigned long id) override;

    CCmdSvrMgr m_requests;
    HWND m_window = nullptr;
    unsigned long m_request = 0;
    CString m_query;
    int m_intervalMs = 0;
};
