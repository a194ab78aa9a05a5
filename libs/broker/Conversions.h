#pragma once

#include "libs/broker/gxorders.h"
#include "libs/broker/tsobj.h"

class XmlNode;

// Between the plug-in's texts and the proxy's records.
namespace gxp {

struct Records {
    std::deque<GXP_ORDER_RECORD> orders;
    std::deque<GXP_MATCH_RECORD> fills;
    std::deque<GXP_HOLDING> holdings;
    std::deque<GXP_TFX_QUERYOI_REC> positions;
    std::deque<GXP_TDATE> dates;

    // `account`: whose they are, where a row doesn't say.
    void Add(const CResultSet& set, const CString& account);
    void AddDates(const XmlNode& result);
};

GXP_TIME ReadMoment(const CString& dateAndTime); // "yyyymmdd hhmmss"
CString NumberText(double number); // without needless zeros
// The broker's own id and the book number, by which he is asked for the order that records name so.
std::pair<CString, CString> NumbersOf(const CString& name, const CString& orderNo);

// One exchange with the broker: orders of one account.
struct OrderCall {
    oryx::Market market {};
    int command = 0;
    TSRows rows;
};

enum OrderFault : int {
    NoOrderFault = 0,
    UnknownAccount = 8101,
    WrongMarket,
    NoSide,
    BadQuantity,
    BadPrice,
    NoOrderNamed,
    UnknownAction,
    NotSigned,
    NotSent,
};

OrderFault CheckOrder(AUTH_OPTION action, const GXP_ORDER& order, int accountKind);
bool CanBatch(AUTH_OPTION action, const GXP_ORDER& order); // with others of its account
OrderCall MakeOrderCall(AUTH_OPTION action, const std::vector<const GXP_ORDER*>& orders, int accountKind);
CString MakeSignedText(const std::vector<const GXP_ORDER*>& orders, const CString& time);
// What the broker answered to one order.
GXP_ORDER_ANSWER ReadAnswer(const CResultCache& record);
std::optional<GXP_ORDER_RECORD> ReadWholeOrder(const CResultCache& record); // where the answer tells all of it

}
