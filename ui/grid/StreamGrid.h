#pragma once

#include "ui/grid/Grid.h"

// A list whose rows move on by themselves as new ones come. A press means the row that was seen there, not the one that
// has just come.
template <class Item> class CStreamGrid : public CGrid {
protected:
    virtual Item GetItem(int row) const = 0; // what stands there now; Item() for nothing

    Item GetSeenItem(int row) const
    {
        auto& seen = m_seenItems.GetSeen();
        bool isKnown = row >= 0 && row < std::ssize(seen) && seen[row] != Item();
        return isKnown ? seen[row] : GetItem(row);
    }

private:
    void NoteRowsSeen(bool isMovedByUser) override
    {
        std::vector<Item> items;
        for (int row = 0; row < GetVisibleRowCount(); ++row)
            items.push_back(GetItem(row));
        m_seenItems.Show(std::move(items), GetComingTime(*this));
        if (isMovedByUser)
            m_seenItems.Settle();
    }

    SeenValue<std::vector<Item>> m_seenItems;
};
