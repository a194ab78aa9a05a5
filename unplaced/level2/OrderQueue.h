#pragma once

#include "platform/text/string.h"

#include <vector>

class CLevel2Data;

struct CBAQueueItem {
    enum Mark {
        Unmarked,
        Added,
        Changed,
        Traded, // it left the front of the queue
        Deleted,
    };

    int Vol = 0; // below 0: a fraction, as FormatQueueVolume shows it
    Mark State = Unmarked;
    int Delta = 0; // of a changed one: what was traded

    bool operator==(const CBAQueueItem&) const = default;
};

// The orders of one side with the marks of the last change. The marks are there until Settle.
class COrderQueue {
public:
    void Rebuild(const CLevel2Data& data);
    void Settle();

    const std::vector<CBAQueueItem>& GetItems() const { return m_items; }
    int GetOrderCount() const; // of all at that price, also those that aren't listed
    bool HasMore() const; // than can be shown
    int GetShownCount() const; // without the cell that tells so
    int GetCellCount() const { return GetShownCount() + HasMore(); }

private:
    CBAQueueItem* Find(int position);
    void Remove(std::vector<int> positions);
    void Change(const std::vector<int>& pairs);

    std::vector<CBAQueueItem> m_items;
    int m_fullCount = 0; // 0: not told
};

CString FormatQueueVolume(int volume);
