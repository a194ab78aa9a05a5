#pragma once

#include "libs/addons/MITHost.h"
#include "libs/orders/DealMgr.h"
#include "libs/program/TaskQueue.h"
#include "services/WaitingOrders.h"
#include "shell/FrameMgrFeature.h"

#include <map>

// What stands there is told as not sent, and may be entered once more: an outdated list never stays.
void StoreWaitingOrders(const CString& file, const std::string& content);

// Whoever has orders wait for a price hears when they wait no longer: before a logout or an end of the program that he
// is asked about, else at once after. What he hasn't read is kept in a file until its account logs in again, as is what
// went wrong with any other order.
class CWaitingOrders : public CFrameMgrFeature, public IWaitingOrdersHost, private IMITListener {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override;
    void DestroyWindows() override;
    void OnLoginState(int state) override;

    std::vector<CString> ListWaitingOrders(const CString& serviceId, const CString& uid) override;
    void EndWaitingOrders(const CString& serviceId, const CString& uid) override;
    void OnUserFolderMoved() override;

private:
    struct Lost : UnreadResult {
        bool isOfThisUser = false; // else only who logs its account in may read it
    };

    static IMITHost& Tasks();
    void OnTaskReport(TaskReport report, const std::vector<CTaskRecord>& tasks) override;
    void FollowLeaving(TaskReport report, const std::vector<CTaskRecord>& tasks);
    void OnTasksAdded(const std::vector<CTaskRecord>& tasks);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    void OnTimer(UINT_PTR id);
    void TellLost();
    void TellIn(CWnd* frame, std::vector<Lost> shown);
    void OnLostRead(const std::vector<Lost>& read);
    void FollowResults();
    void CloseBlindBox();
    void UseUserFile();
    void Save();
    std::string GetContent(bool withWaiting) const;

    CString m_file; // of the user who trades
    std::vector<Lost> m_lost;
    std::vector<CTaskRecord> m_leaving; // touched, and without an outcome yet
    CTaskQueue m_writer { "waiting orders" }; // no touched order waits for the disk
    std::map<const CWnd*, std::vector<Lost>> m_telling; // the frames where a box names them and awaits its reader
    bool m_wereQuotesLive = true; // at the last look
    HWND m_blindBox = nullptr; // which says that they aren't
    std::vector<UnreadResult> m_results; // that the user hasn't read, as the file has them
    const UINT_PTR m_lineTimer = MakeTimerId(), m_resultTimer = MakeTimerId();

    DECLARE_MESSAGE_MAP()
};
