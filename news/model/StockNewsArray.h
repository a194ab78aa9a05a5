#pragma once

#include "libs/quotes/RwProxy.h"
#include "news/model/NewsItem.h"

class CNewsArray;

// The news about one symbol in a number of days, newest first.
class CStockNewsArray {
public:
    struct Item {
        RwStockNews record;
        bool isGeneral = false; // of the news manager

        bool operator==(const Item& other) const;
    };

    // False, and empty: the service doesn't know the symbol.
    bool Load(const CString& symbol, int endDate, int days);
    void ClearHeadlines(); // also those that the service keeps
    void Release();

    int GetCount() const { return static_cast<int>(m_items.size()); }
    const Item* GetItem(int index) const; // null outside the list
    int FindItem(const RwStockNews& record) const; // -1: none

private:
    RwHandle m_handle { nullptr, nullptr };
    CString m_symbol;
    int m_endDate = 0;
    int m_days = 0;
    std::vector<Item> m_items;
};
