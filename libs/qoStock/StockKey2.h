#pragma once

#include "libs/qoStock/StockKey.h"

// A symbol's newest bars in one frequency, the running one included.
class CStockKey2 {
public:
    BOOL Setup(const char* id) { return m_key.Setup(id) && m_key.UpdateQuote(); }

    std::vector<QOHistData> GetKData(int frequency, int count = 201)
    {
        QOHistData* bars = nullptr;
        auto found = m_key.GetNewKData(frequency, -1, 0, count, 0, &bars, 1, 1);
        std::unique_ptr<QOHistData[]> owner(bars);
        return { bars, bars + found };
    }

private:
    CStockKey m_key;
};
