#pragma once

#include "libs/orders/ListedOrders.h"
#include "libs/orders/Order.h"

CString GetWholeOf(const CString& cid); // the name of the order that it is a piece of, or its own
bool IsPieceOf(const CString& cid, const CString& whole); // or the whole itself
bool AreOfSeveralClients(const std::vector<COrder>& orders); // who may sit at two monitors
double GetRefusedQty(const COrder& accepted); // of a new order that went in pieces: what the broker hasn't taken

// An order of the user as it went to the broker, in one piece or several, and what became of each.
struct SentOrder {
    struct Piece {
        CString cid;
        double quantity = 0;
        GXP_ORDER_ANSWER answer;
    };

    SentOrder(COrder whole, AUTH_OPTION action, const std::vector<double>& quantities);
    // One of an earlier run, of which only the order is known.
    static SentOrder Restore(const COrder& unclear);

    GXP_ORDER ToWire(const Piece& piece) const;
    // Decides unclear pieces by the answers to the request with which they went.
    void Take(const std::vector<GXP_ORDER_ANSWER>& answers);
    // Decides unclear pieces by the broker's lists. With `isFinal` what they don't show has not happened.
    void Compare(const ListedOrders& listed, bool isFinal);
    // Writes the outcome into `order`: unclear while any piece is, accepted when any was.
    void Conclude();

    COrder order;
    AUTH_OPTION action;
    std::vector<Piece> pieces;
    std::size_t place = 0; // of the first one in its request
    CString condition; // on which the program will send it; empty: now
    double touchPrice = 0; // of that condition
    CString remark; // on its price, beside it where several are confirmed

private:
    void FindPieces(const ListedOrders& listed);

    bool m_knowsPieces = true;
};
