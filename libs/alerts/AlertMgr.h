#pragma once

#include "libs/alerts/HitHistory.h"
#include "libs/market/Fields.h"
#include "libs/market/Types.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/ServerMoment.h"

#include <functional>
#include <map>
#include <mutex>
#include <vector>

class CAlertHistDlg;
class CStockKey;
class CWnd;
class IWVApp;
struct MSG;

enum AlertConditionKind {
    AlertAtLeast = 0,
    AlertAtMost = 1,
    AlertReaches = 2, // from either side
};

// A moment in the days and trades that the user sees.
struct AlertMoment {
    int tradingDate = 0; // 0: not yet
    int tradeCount = 0; // of that date
    double value = market::NoNumber; // the last one until then
    int lastDay = 0; // of the contract that the symbol named then; 0: none
};

struct AlertCondition {
    int field = market::FieldPrice;
    int kind = AlertReaches;
    bool active = true; // until it is met
    CString priceText;
    CString note;
    AlertMoment start {}; // when it was set. The file has this alone: all programs of the user must find the same there
    AlertMoment judged {}; // up to where the program has judged it

    CString Describe(const CString& symbol = {}) const; // "成交 ≥ 100"; for a known symbol with the unit of its volumes
    bool IsSame(const AlertCondition& other) const; // as the user has set it
};

// How far a symbol has been watched since the program began.
struct AlertProgress {
    int tradingDate = 0; // 0: not yet
    int tradeCount = 0; // of that date
};

struct AlertEntry {
    std::vector<AlertCondition> conditions;
    std::shared_ptr<CStockKey> key;
    AlertProgress progress;
};

// The conditions that the user has set, as the other alert libraries see them.
class IAlertMgr {
public:
    virtual void SetHitListener(std::function<void(AlertHit)> listener) = 0; // called on the user-interface thread
    virtual std::vector<AlertHit> GetTodaysHits() = 0;

protected:
    ~IAlertMgr() = default;
};

// Watches the user's conditions and keeps them, in AlertList.xml of his folder. The program's alert manager derives
// from it and feeds it with every quote notification.
class CQoAlertMgr : private IAlertMgr {
public:
    CQoAlertMgr();
    virtual ~CQoAlertMgr();

    IAlertMgr* getAlertMgr() { return this; }
    void ResetFolder(const CString& dataFolder, const CString& soundFolder);
    void GetNewStockKey(); // when the symbols are known, and after a change of them
    void AlertParamUpdate(); // the conditions were changed in the file

    // By symbol id. Hold the lock while you read or change it; Save tells the other windows.
    std::map<CString, AlertEntry>& AlertMap() { return m_alerts; }
    std::unique_lock<std::recursive_mutex> AlertWLock() { return std::unique_lock(m_lock); }
    int Save();

    // Lets the user edit his conditions, beginning with that symbol. Non-zero when they were changed.
    static int SetupAlert(CQoAlertMgr* manager, const CString& symbol, CWnd* parent);
    // Shows the hits of the day in a window that stays open beside the others.
    static int AlertHistory(const CString& userFolder, CQoAlertMgr* manager, CWnd* parent);
    // Whether a hit opens that window.
    virtual bool OpensHistory() const { return false; }
    virtual void SetOpensHistory(bool) { }

    // The symbol that a text names, found as everywhere in the program; `asks` lets the user choose in any case. False
    // when he doesn't.
    virtual bool FindSymbol(CWnd* owner, const CString& text, bool asks, CString& id) const = 0;
    virtual CString GetEntryCode(const CString& id) const = 0; // the text that FindSymbol reads as this very symbol

    void SetShowAletMsg(int isShown); // what was met meanwhile is told when they are shown again
    void AddAlertHistDlg(IWVApp* app) { m_app = app; }
    void RemoveAlertHistDlg();
    void OnHistorySeen(); // by the user
    void CloseHistory(); // its user signs out. What he hasn't seen is told when he comes back

    virtual void OpenSymbol(const CString& id) = 0; // in the main frame

protected:
    void OnQuoteNotify(const DataNotify& notify);
    void DoIdleWork(); // a part of it: stores and tells what was met meanwhile, and begins a new day
    void StoreHits();

private:
    enum class IdlePart { History, Conditions, Rows };

    void KeepHistory();
    void SetHitListener(std::function<void(AlertHit)> listener) override { m_listener = std::move(listener); }
    std::vector<AlertHit> GetTodaysHits() override;
    bool ShowHistory(CWnd* parent, int showCommand);
    void TellHits();
    void SoundAndShow();
    void WatchListedSymbols();
    void FollowMovedSymbols();
    void BeginDay();
    void Load();
    void DisarmUnstored();
    bool WriteFile();
    void Check(const CString& symbol, AlertEntry& entry, std::vector<AlertHit>& hits);
    void CheckMissedDays(const CString& symbol, CStockKey& key, AlertCondition& condition, std::vector<AlertHit>& hits);
    void CheckMoment(const CString& symbol, AlertEntry& entry, int trade, std::vector<AlertHit>& hits);
    // `valueAt` tells a field of that moment, whose time may be unknown.
    AlertHit Meet(const CString& symbol, AlertCondition& condition, const ServerMoment& moment,
        const std::function<double(int field)>& valueAt, const char* priceMark = "");

    std::recursive_mutex m_lock;
    std::map<CString, AlertEntry> m_alerts;
    HitHistory m_hits;
    std::vector<std::pair<CString, AlertCondition>>
        m_unstored; // with its symbol, what was met since the file was written
    std::int64_t m_nextTryAt = 0; // to store them, after a failure
    std::function<void(AlertHit)> m_listener;
    CString m_dataFolder;
    CString m_soundFolder;
    bool m_isShown = true;
    bool m_isTellingDue = false; // something was met since the user was told
    bool m_hasJustTold = false; // since the last idle work
    bool m_areRowsDue = false; // in the window of the hits
    IdlePart m_idlePart = IdlePart::Rows; // the last one
    IWVApp* m_app = nullptr;
    std::unique_ptr<CAlertHistDlg> m_historyWindow;
    CPoint m_pointerAtHit; // has moved since when the user is there
};

// Whether a value meets a condition that it didn't meet before; the last value may be none.
bool IsAlertMet(const AlertCondition& condition, double last, double value);
