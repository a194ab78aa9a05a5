#pragma once

#include <mutex>
#include <set>

struct RwTradeTS;

class ITSCallBackListener {
public:
    // On the data service's thread. It may neither add nor remove a listener.
    virtual void OnTSEvent(const RwTradeTS& trade) = 0;

protected:
    ~ITSCallBackListener() = default;
};

// The data service tells its alert trades to one function only; this hands them to all who want them.
class CAlertTSEventHub {
public:
    // Both on the user-interface thread. A listener that was removed is not running and is never called again.
    bool AddListener(ITSCallBackListener* listener);
    void RemoveListener(ITSCallBackListener* listener);
    void Fire(const RwTradeTS* trade);

private:
    std::mutex m_lock;
    std::set<ITSCallBackListener*> m_listeners;
};

CAlertTSEventHub& GetAlertTSEventHub();
