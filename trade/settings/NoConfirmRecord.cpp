/*
 * Puts a client's choice to order without confirmation on record: in the program log and, where a
 * certificate requires it, with a signature that the broker checks. RecordNoConfirmChoice words
 * the choice, Record looks for the certificate and Sign sends the request; the latter two pass a
 * failure up as text, and empty text means success. The setting itself is not changed here, so a
 * caller must wait for true before storing it.
 */
#include "trade/settings/NoConfirmRecord.h"

#include "libs/broker/gxlogin.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "util/ProgramLog.h"

namespace {

// Why the broker has not taken it, or nothing.
CString Sign(ITSObject& service, const GXP_CAINFO& certificate, const CString& choice)
{
    CComPtr<ITSRequest> request;
    if (!GxPRequest_CASignCheck(&service, &request, certificate, choice))
        return GetString(texts::NoSignRequest);
    auto result = DealMgr()->HandleRequest(request);
    if (result && result->GetResultCode() == GXP_OK)
        return {};
    auto reason = result ? result->GetMsgText() : request->GetSignError();
    // A failure without a reason of its own gets a standard one, for an empty text would pass as
    // success.
    return reason.IsEmpty() ? GetString(texts::NoSignature) : reason;
}

// The first certificate with which the client signs his orders. Whether he does is known only after the trade login.
CString Record(const CString& choice, const CString& client, bool switchesOff, CWnd* parent)
{
    auto service = DealMgr()->GetTSObject();
    // Without a login, a choice that switches nothing off passes unsigned.
    if (!service || client.IsEmpty() || !service->IsLoggedIn())
        return switchesOff ? trade_text::Text(trade_text::Offline) : CString();
    for (int kind : { GX_ACCOUNT_STOCK, GX_ACCOUNT_FUTOPT, GX_ACCOUNT_OVERSEAS }) {
        GXP_CAINFO certificate;
        if (!service->GetCAInfo(kind, certificate, client) || !certificate.required)
            continue;
        auto* top = parent->GetTopLevelParent();
        // The window takes no input while the answer is awaited, and is enabled again whether or
        // not the signing worked.
        top->EnableWindow(FALSE);
        auto failure = Sign(*service, certificate, choice);
        top->EnableWindow(TRUE);
        return failure;
    }
    return {};
}

}

bool RecordNoConfirmChoice(const CString& client, bool stock, bool futOpt, bool overseas, CWnd* parent)
{
    CString choice
        = FormatText("TradeSetting: No Confirm State STK:%d TFX:%d HK:%d", int(stock), int(futOpt), int(overseas));
    auto isAsked = [&](int market) { return DealMgr()->GetTradeSetting()->IsConfirmed(market, client); };
    // A market that is already off doesn't count, so repeating a choice works offline.
    bool switchesOff = (stock && isAsked(GX_DEAL_STOCK))
        || (futOpt && (isAsked(GX_DEAL_FUTURES) || isAsked(GX_DEAL_OPTION))) || (overseas && isAsked(GX_DEAL_OVERSEAS));
    if (auto failure = Record(choice, client, switchesOff, parent); !failure.IsEmpty()) {
        WriteProgramLog(LogInformation, "CMainFrame::NoConfirmLogUseCASignCheck %s", failure);
        qoShowMessage(parent, texts::SignCheckFailed, MB_OK | MB_ICONWARNING, failure);
        return false;
    }
    WriteProgramLog(LogInformation, "CTradeAfterSettingTab %s", choice);
    return true;
}
