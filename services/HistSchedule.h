#pragma once

#include "platform/ctl/listctrl.h"
#include "platform/dlg/dialog.h"

class XmlNode;

// History is fetched at set times, so that charts open without waiting.
struct HistJob {
    enum Kind { DayBars = 1, MinuteBars = 2 };

    int kind = DayBars;
    CString exchange; // "TW"
    int time = 0; // hhmm
    CString weekdays; // "12345": Monday to Friday
    int spanDays = 0;
};

// When a job is due next, in seconds since 1970. A run that was missed today is made up for: the time is then in the
// past. 0: never.
long long NextRun(const HistJob& job, long long lastRun, long long now);
std::vector<HistJob> ReadHistJobs(const XmlNode& schedules); // children Job

// Runs the jobs while the quote service is connected, and shows them. Kept by the frame manager.
class CHistScheduleDlg : public CDialog {
public:
    CHistScheduleDlg();
    ~CHistScheduleDlg() override;

    void SetJobs(std::vector<HistJob> jobs);
    void StartScheduler(); // both may be called again
    void StopScheduler();

    BOOL OnInitDialog() override;

private:
    struct Entry {
        HistJob job;
        long long lastRun = 0;
        int jobId = 0; // while it runs
        CString result;
    };

    // The hidden window that waits for the next job.
    class CScheduler : public CWnd {
    public:
        explicit CScheduler(CHistScheduleDlg& owner)
            : m_owner(owner)
        {
        }
        bool Init();
        bool Start();

    private:
        void OnTimer(UINT_PTR id);
        LRESULT OnQuoteNotify(WPARAM kind, LPARAM payload);

        CHistScheduleDlg& m_owner;
        DECLARE_MESSAGE_MAP()
    };

    void RunDueJobs();
    void Run(Entry& entry);
    void OnProgress(int jobId, int done, int total, bool isFinished);
    void Refresh();

    std::vector<Entry> m_entries;
    std::unique_ptr<CScheduler> m_scheduler;
    CListCtrl m_list;
};
