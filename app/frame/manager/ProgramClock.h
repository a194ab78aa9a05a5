#pragma once

#include "app/frame/BrowserRecycler.h"
#include "platform/text/time.h"
#include "services/ServiceHost.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"

#include <set>

// The time of the quote service, as the whole program shows it, and what happens at a certain time.
class CProgramClock : public CFrameMgrFeature, public IClockHost, public IClockFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    void StartServerClock();
    void ServerTimeTick();
    long long GetServerTime() override;
    void AddServerTimeNotify(IServerTimeNotify* listener) override;
    void RemoveServerTimeNotify(IServerTimeNotify* listener) override { m_timeListeners.erase(listener); }
    void RecycleBrowserWindow(HWND window); // of a host that closes; it is destroyed some minutes later

    bool Init() override;
    void Term() override;

private:
    void OnClockTick();
    void RunOneSecondStep();
    void ShowServerTime(long long time);
    void CheckAutoLogout(long long time);
    void CheckDailyReset();

    void OnTimer(UINT_PTR id);
    void OnTimeChange();
    LRESULT OnServerTimeNotice(WPARAM date, LPARAM time);

    const UINT_PTR m_systemTimeTimer = MakeTimerId();
    const UINT_PTR m_dailyResetTimer = MakeTimerId();
    std::set<IServerTimeNotify*> m_timeListeners;
    CBrowserRecycler m_browserRecycler;
    DWORD m_lastSecondStep = 0;
    int m_lastClockSecond = -1;
    int m_recordDay = CTime::GetCurrentTime().GetDay(); // when old logs were last deleted
    int m_alertDay = 0; // that the alert centre shows; 0: not known yet

    DECLARE_MESSAGE_MAP()
};
