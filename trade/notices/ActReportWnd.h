#pragma once

#include "libs/orders/Order.h"
#include "services/MgrMsg.h"
#include "trade/notices/ActPopupControl.h"
#include "trade/notices/WinActReportDlg.h"

#include <mutex>

// A hidden window that hears the brokers' reports and tells the user: by a pop-up or the message centre, the tray icon
// and a sound.
class CActReportWnd : public CWnd, public ITradeDataUpdateEvent {
public:
    CActReportWnd();
    ~CActReportWnd() override { DestroyWindow(); }

    using CWnd::Create;
    BOOL Create(CWnd* owner);

    void OnTradeDataUpdate(int kind, CMsgSymbol* symbol) override;

    void ShowMissed(); // if the program shows again, and their clients are here

    CActPopupControl& GetPopup() { return m_popup; }
    CWinActReportDlg& GetCentre() { return m_centre; }

private:
    static std::optional<COrder> Convert(int kind, CMsgSymbol* symbol);
    void Present(const COrder& report);
    bool ActReportWarnning(const COrder& report); // false: it is none of the user's concern, and no sound tells of it
    bool ShowActWarnning(const COrder& report); // false: it is told later
    void Ring();

    void OnDestroy();
    LRESULT OnReportsQueued(WPARAM, LPARAM);
    LRESULT OnTradeMessage(WPARAM kind, LPARAM symbol);
    LRESULT OnOrderNotice(WPARAM kind, LPARAM orders);
    LRESULT OnTradeAction(WPARAM action, LPARAM);
    DECLARE_MESSAGE_MAP()

    std::mutex m_lock;
    std::vector<COrder> m_queue; // oldest first
    CActPopupControl m_popup;
    CWinActReportDlg m_centre;
    std::vector<COrder> m_missed; // failures that nobody has read: the program was hidden, or their client has left
    std::optional<DWORD> m_lastRing;
};
