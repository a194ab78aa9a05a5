#pragma once

#include "demo/broker/Ledger.h"

// What makes the reports of a demonstration worth a look from its first minute.
namespace broker {

// Holdings of every kind for the first user.
Setup WithSampleHoldings(Setup setup, PriceSource& prices);
// In each market of the first user and of the customers whom he follows: a working, a partly filled and a refused
// order.
void PlaceSampleOrders(Ledger& ledger, const Setup& setup);
// A list that the first user has made on his telephone.
std::string SampleSymbolLists();

// Lets the customers of salespeople buy and sell now and then.
class BusyCustomers {
public:
    void Trade(Ledger& ledger, const Setup& setup);

private:
    Time m_next;
    int m_turn = 0;
};

}
