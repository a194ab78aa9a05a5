#pragma once

#include "libs/orders/DealMgr.h"
#include "libs/orders/UnclearOrders.h"
#include "libs/orders/UnreadBoxes.h"
#include "libs/orders/Verdict.h"

#include <map>
#include <set>

class COutcomeDialog;
class ITSOrderRequest;
struct StockStanding;

// What the user does while an order is on its way.
enum class NextStep { Waits, GoesOn, TypesOn };

// In COrder::state, beside those of ORDER_STATE: its user is asked though he has switched that off, since he may not
// have seen that it is in lots, or for whom it is.
constexpr DWORD ORDER_ISASKED = 0x4000'0000;
// It was within the user's limits when he agreed that it waits: one that he sets later disarms no stop.
constexpr DWORD ORDER_ISAPPROVED = 0x2000'0000;

// To the order forms; lParam: const COrder*, now sent to the broker. wParam: NextStep*, for the form that sent it.
constexpr UINT WM_ORDER_LEAVES = WM_USER + 0x13d;
// Likewise, when a change or cancellation that has left got its outcome.
constexpr UINT WM_CHANGE_ANSWERED = WM_USER + 0x13e;

// The one way of orders, changes and cancellations to a broker: check, safety limits, confirm, split, sign, send, write
// back, tell. What stops one order of a batch before it leaves stops them all. Nothing is ever sent twice.
class OrderGate {
public:
    // How long the user's window waits. What has no answer then is unclear, and is settled in the background.
    static constexpr int AnswerSeconds = 5;

    struct Request {
        AUTH_OPTION action = AUTH_NEWORDER;
        int confirmation = ConfirmBySettings;
        HWND owner = nullptr;
        HWND view = nullptr;
        bool isUnattended = false; // no gesture of the user stands behind it
        CString occasion = {}; // what stands behind it instead, for whoever reads its result
        CString warning = {}; // what the user should read before he agrees
        std::function<Verdict()> onLeaving = {}; // just before they are sent: whether they may be
    };

    explicit OrderGate(CDealMgr& deals);

    struct Sent {
        bool isTaken = false; // some are accepted or unclear
        bool wasAwaited = false; // the user has done nothing else since they left
    };
    Sent Send(const COrderArray& orders, const Request& request);
    // For an order that the program will send when `condition` holds: judges now what can be, and asks the user.
    bool Approve(COrder& order, const CString& condition, double touchPrice, const Request& request);
    static bool IsSending(); // whoever sends needs the accounts, even when his window is gone
    static bool IsAnyOutcomeUnread(); // the box of an order that went wrong still stands
    void Settle(const COrder& unclear);
    std::vector<COrder> ListUnclear() const { return m_unclear.ListNew(); }
    std::vector<UnreadResult> ListUnread() const;
    void PutUnreadAway(); // somebody tells it later
    // What others were told about their orders is hidden until they are back. Without accounts all of it stays, for the
    // one who left.
    void ShowOnlyTo(const std::vector<AccInfo>& accounts, const CString& service);

private:
    using Twin = std::tuple<HWND, HWND, CString>; // owner, view, and what is sent
    struct Batch;
    struct Change {
        CComPtr<ITSOrderRequest> request;
        bool isAwaited = false; // by the next one of its order
    };

    void Run(Batch& batch);
    bool Asks(const Batch& batch) const;
    bool Confirm(Batch& batch, Verdict& verdict); // false: the user doesn't want it
    void Stop(Batch& batch, CString reason);
    bool IsTwinAwaited(const Twin& twin) const;
    static Sent RefuseRepeated(const std::vector<COrder*>& orders, const Batch& batch);
    Verdict Judge(Batch& batch); // before the user is asked, and after he has answered
    Verdict Check(Batch& batch);
    Verdict CheckOrder(Batch& batch, COrder& order);
    Verdict CheckLimits(Batch& batch);
    static void AskStandings(Batch& batch, const CTradeSafeSetting& limits);
    Verdict Split(Batch& batch);
    static Verdict MakeSignedRequest(Batch& batch, CComPtr<ITSOrderRequest>& request);
    Verdict TransmitInTurn(Batch& batch);
    Verdict Transmit(Batch& batch);
    void Await(Batch& batch, ITSOrderRequest& request, NextStep next);
    void TakeAnswers(Batch& batch, ITSOrderRequest& request);
    void Tell(Batch& batch);
    void Announce(std::vector<COrder> orders, HWND view);
    void OnSettled(const SentOrder& sent);

    CDealMgr& m_deals;
    std::map<Twin, const Batch*> m_sending;
    std::vector<std::shared_ptr<COutcomeDialog>> m_outcomes; // that the user is reading
    UnreadBoxes m_stopped; // unattended ones that never left
    std::set<CString> m_usedIds;
    std::map<CString, Change> m_changes; // on their way, by COrder::OID
    UnclearOrders m_unclear;
};
