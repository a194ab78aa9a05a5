#pragma once

#include "libs/broker/GxProxy2.h"

// Orders, changes and cancellations on their way to the broker. Only the order gate makes these requests.

// One new order, or a change of the order `oid`. Codes and quantities are those of the records: shares, not lots.
struct GXP_ORDER : GXP_DEAL_RECORD {
    int unit = 1000; // shares in a lot, for board-lot and fixed-price orders
    int costCurrency = 0; // overseas: 1 settles in New Taiwan dollars
    bool isByAmount = false; // overseas: `qty` is money

    // Changes. `qty` stays what was first ordered; a new price stands in `price` and `priceType`.
    double current = 0; // when it was sent; 0: not known
    double filled = 0;
    double newQty = 0; // AUTH_CHANGEQTY: what stays in force, fills included
    bool isPreOrder = false;

    // New ones: sold legs leave only once the broker has taken the bought ones of their strategy in the request, or all
    // of their account where it has none. One that opens a contract waits for the answer to an earlier one that closes
    // it.
    bool isStrategyLeg = false;
    CString strategy;
    CString heldAs; // the same for every contract in which a position can be traded
};

enum class GXP_OUTCOME {
    Accepted,
    Refused, // by the broker, or it never left: nothing has happened
    Unclear, // it left and no readable answer came. Only a query can tell, by `cid`; never send it again.
};

struct GXP_ORDER_ANSWER {
    GXP_OUTCOME outcome = GXP_OUTCOME::Refused;
    CString oid;
    CString orderNo;
    int tradeDate = 0;
    bool isPreOrder = false;
    CString errorCode;
    CString errorText; // of a refusal never empty; unclear: what the broker has said
};

class ITSOrderRequest : public ITSRequest {
public:
    // One for each order, in their order; final once the request has ended. After Cancel, what had not left is refused
    // and stays here, and what is under way is unclear, unless its refusal comes later.
    virtual std::vector<GXP_ORDER_ANSWER> GetAnswers() const = 0;
};

// Orders of any accounts and markets of the login; the accounts are found by `account`, so SetAccountInfo isn't needed.
// Then Sign (it does nothing where no certificate is asked for), Call, Wait, and after a time-out Cancel.
// Orders go ahead of waiting queries. A request is sent at most once, and not at all when its login has ended.
// An order that can't be put on the wire (no side, no quantity, no whole lots, unknown account) is refused unsent. So
// is one that finds no way to the broker for `longestConnecting` seconds; 0: for as long as an answer may take.
int GxPRequest_Orders(ITSObject* service, ITSOrderRequest** request, AUTH_OPTION action,
    const std::vector<GXP_ORDER>& orders, int longestConnecting = 0);

// Whether the order, as the broker shows it, has had this change or cancellation.
bool GxPIsChanged(const GXP_ORDER_RECORD& shown, AUTH_OPTION action, const GXP_ORDER& change);

// Never the same twice, also across runs and terminals.
CString GxPNewClientOrderID();
