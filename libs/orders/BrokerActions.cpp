/*
 * Sends an account action to the broker once the user has confirmed it, and shows the outcome.
 * Send checks, asks, checks again and transmits. Transmit marks the account as unanswered, which
 * makes Check refuse further actions for it until Tell receives the result and removes the mark.
 * The owner travels as a window handle and is looked up at each use, since it may close during the
 * question or before the answer.
 */
#include "libs/orders/BrokerActions.h"

#include "libs/broker/gxactions.h"
#include "libs/orders/StockMgr2.h"
#include "libs/program/Common.h"
#include "libs/program/Script.h"
#include "libs/text/Texts.h"
#include "libs/web/HtmlText.h"
#include "platform/xml/dom.h"

namespace {

enum : UINT { AcceptedText = 45706, NotSentText = 45707, UnansweredText = 45709 };

CWnd* FindWindowOf(HWND window)
{
    return IsWindow(window) ? CWnd::FromHandle(window) : nullptr;
}

std::tuple<CString, CString, int> KeyOf(const BrokerAction& action)
{
    // The action itself isn't part of the key: one that is unanswered holds back any other for the
    // same account.
    return { action.service, action.account.id, action.account.kind };
}

int GetLogin(const BrokerAction& action)
{
    auto service = DealMgr()->GetTSObject(action.service);
    // Check compares this serial with an earlier one to notice that the login has changed in
    // between; 0 stands for no service.
    return service ? service->GetLoginSerial(action.account.uid) : 0;
}

// Some pages tell in words what became of it.
CString ReadAnswer(const ITSResult& result)
{
    XmlDocument answer;
    answer.LoadText(result.GetInfoXML());
    return InUsersScript(TextOfHtml(answer.GetRoot().GetFirstChild("Data").GetText())).Trim();
}

}

void BrokerActions::Send(const BrokerAction& action, const std::function<bool()>& confirm, CWnd* owner)
{
    HWND window = owner->GetSafeHwnd();
    // Taken before the question, so that the second check can tell whether the account is still in
    // the same login when he agrees.
    int login = GetLogin(action);
    auto verdict = Check(action, login);
    if (verdict.IsValid()) {
        if (!confirm())
            return;
        // While he was asked, the login may have ended or another action may have left for this
        // account.
        verdict = Check(action, login);
    }
    if (verdict.IsValid())
        verdict = Transmit(action, window);
    if (!verdict.IsValid())
        qoShowMessageStr(FindWindowOf(window),
            CString(FormatText(GetString(NotSentText), action.name, verdict.GetReason())), MB_OK | MB_ICONWARNING);
}

Verdict BrokerActions::Check(const BrokerAction& action, int login) const
{
    auto service = DealMgr()->GetTSObject(action.service);
    // A changed login serial is treated like no login, even if the same account is there again.
    if (!service || !service->FindAccount(action.account.id, action.account.kind) || GetLogin(action) != login)
        return DealMgr()->GetConfigObject(action.service).GetErrorText(GXP_NOT_LOGGED_IN);
    return m_unanswered.contains(KeyOf(action)) ? GetString(UnansweredText) : Verdict::Valid();
}

Verdict BrokerActions::Transmit(const BrokerAction& action, HWND owner)
{
    auto service = DealMgr()->GetTSObject(action.service);
    ITSParam parameters;
    parameters.values = action.parameters;
    CComPtr<ITSRequest> request;
    GxPRequest_Action(service, &request, action.market, action.command, parameters);
    // The receiver holds copies of the action and the handle, because the caller's action may be
    // gone when the answer comes.
    if (!Start(*service, request, action.account.id, action.account.kind,
            [=, this](ITSResult& result) { Tell(action, owner, result); }))
        return request->GetSignError().IsEmpty() ? GetString(texts::NoSignature) : request->GetSignError();
    // Only after a successful start: for a failed one the receiver isn't called, and nothing would
    // take the mark away again.
    m_unanswered.insert(KeyOf(action));
    return Verdict::Valid();
}

void BrokerActions::Tell(const BrokerAction& action, HWND owner, ITSResult& result)
{
    // Done first and for failures too, so that onAccepted can already send the next action for
    // this account.
    m_unanswered.erase(KeyOf(action));
    GetTradeHub()->PostMessage(WM_TRADE_REQUERY);
    bool isDone = result.GetResultCode() == GXP_OK;
    if (isDone && action.onAccepted && FindWindowOf(owner))
        action.onAccepted();
    // An accepted action shows the broker's words, or the standard text if there are none. A
    // refused one shows its name and the error message.
    auto reason = isDone ? ReadAnswer(result) : result.GetMsgText();
    CString text = isDone && reason.IsEmpty() ? CString(FormatText(GetString(AcceptedText), action.name))
                                              : action.name + "：" + reason;
    UnreadResult unread { action.service, action.account.id, action.account.kind };
    // Only a failure gets a text for the unread list, on one line and with the server's time, as
    // it may be read much later.
    if (!isDone) {
        auto time = CTime(DealMgr()->GetTSObject(action.service)->GetServerTime());
        unread.text = text + time.Format("  （%m/%d %H:%M:%S）");
        unread.text.Replace("\n", " ");
    }
    m_outcomes.Show(FindWindowOf(owner), action.account.dispId + ("\n\n" + text),
        MB_OK | (isDone ? MB_ICONINFORMATION : MB_ICONERROR), { unread });
}
