/*
 * Joins the pane to its signal manager. It gives the manager an adapter for the pane's window,
 * passes the settings on, and repaints message fields when news arrives. OnMsgData tells new
 * signals from expired ones by the text, then asks the manager which symbols are concerned; a
 * reset repaints the field in all visible symbol rows.
 */
#include "libs/quotes/RwProxy.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuotePaneWnd.h"
#include "ui/grid/FieldRoles.h"

namespace {

constexpr int QuoteSignals = 8; // type of the message data
constexpr UINT ExpiryTickMs = 15000;

}

void CQuotePaneSignalUIEventAdapter::OnSignalNotify(const char* change)
{
    RwAddMsgDataNotify(QuoteSignals, change);
}

void CQuotePaneSignalUIEventAdapter::OnReload()
{
    ::PostMessage(m_pane, SignalResetMessage, 0, 0);
}

void CQuotePaneWnd::StartSignals()
{
    m_signals.SetSignalUI(std::make_shared<CQuotePaneSignalUIEventAdapter>(m_hWnd));
}

void CQuotePaneWnd::ApplySignalSettings()
{
    auto* settings = GetQuoteModeData();
    auto isOn = settings->GetShowMessageField() != 0;
    // The manager ignores settings equal to its own, but SetTimer under the same id starts the 15
    // seconds over.
    m_signals.SetModeData({ settings->GetCheckedAlertIDs(), settings->GetAlertConditions(), isOn });
    if (isOn)
        SetTimer(SignalTimer, ExpiryTickMs, nullptr);
    else
        KillTimer(SignalTimer);
}

bool CQuotePaneWnd::GetSignalMessage(const CString& symbol, CString& text, int& colorId)
{
    return m_signals.GetSignalTextAndKind(symbol, text, colorId);
}

void CQuotePaneWnd::OnMsgData(const RwMsgData& data)
{
    if (data.type != QuoteSignals)
        return;
    // Any text other than SignalsCame counts as expiry.
    if (CString(data.text) != SignalsCame) {
        auto expired = m_signals.TakeExpiredSymbols();
        return RepaintMessages([&](auto& symbol) { return expired.contains(symbol); });
    }
    // The flag is cleared before the repaint, so signals that come during it cause a new
    // notification.
    if (!m_signals.TakeNewSignals())
        return;
    RepaintMessages([this](auto& symbol) { return m_signals.HasSignal(symbol); });
    m_liveRows.GetLongestTexts().SetState(1); // they may need a wider column
    m_liveRows.GetLongestTexts().SetChanged(1);
}

LRESULT CQuotePaneWnd::OnSignalReset(WPARAM, LPARAM)
{
    RepaintMessages([](auto&) { return true; });
    return 0;
}

void CQuotePaneWnd::RepaintMessages(const std::function<bool(const CString& symbol)>& isChanged)
{
    constexpr int MessageField[] = { FieldMessage };
    // Rows off the screen are left out, as are those for which GetSymbolRow gives no entry.
    for (int row = GetScreenStart(), end = row + GetRowsPerScreen(); row < end; ++row) {
        if (auto* entry = m_rows.GetSymbolRow(row); entry && isChanged(entry->code))
            m_grids.RepaintFields(row, MessageField);
    }
}
