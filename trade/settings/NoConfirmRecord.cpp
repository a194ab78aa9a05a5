#include "trade/settings/NoConfirmRecord.h"

#include "libs/broker/gxlogin.h"
#include "libs/orders/DealMgr.h"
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
    return reason.IsEmpty() ? GetString(texts::NoSignature) : reason;
}

}

bool RecordNoConfirmChoice(bool stock, bool futOpt, bool overseas, CWnd* parent)
{
    CString choice
        = FormatText("TradeSetting: No Confirm State STK:%d TFX:%d HK:%d", int(stock), int(futOpt), int(overseas));
    auto service = DealMgr()->GetTSObject();
    for (int kind : { GX_ACCOUNT_STOCK, GX_ACCOUNT_FUTOPT, GX_ACCOUNT_OVERSEAS }) {
        GXP_CAINFO certificate;
        if (!service || !service->GetCAInfo(kind, certificate) || !certificate.required)
            continue;
        auto* top = parent->GetTopLevelParent();
        top->EnableWindow(FALSE);
        auto failure = Sign(*service, certificate, choice);
        top->EnableWindow(TRUE);
        if (failure.IsEmpty())
            break;
        WriteProgramLog(LogInformation, "CMainFrame::NoConfirmLogUseCASignCheck %s", failure);
        qoShowMessage(parent, texts::SignCheckFailed, MB_OK | MB_ICONWARNING, failure);
        return false;
    }
    WriteProgramLog(LogInformation, "CTradeAfterSettingTab %s", choice);
    return true;
}
