#pragma once

#include "panes/tick/tables/TickPVHWnd.h"

// Price and volume, the highest price first, in as many pairs of columns as there is room for.
class CTickPVHTableWnd : public CTickPVHWnd {
public:
    DECLARE_DYNCREATE(CTickPVHTableWnd)

    explicit CTickPVHTableWnd(bool isByPrice = true);

protected:
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    CRect GetRowArea(int position) override;
    int GetPageStep() const override;

private:
    struct Pair {
        CRect price, volume;
    };

    Pair GetPair(int group, int top, int height) const;
    Pair GetSlot(int slot) const;

    CRect m_table;
    int m_priceWidth = 0, m_volumeWidth = 0, m_margin = 0;
    int m_headerHeight = 0, m_rowHeight = 1;
    int m_groups = 1, m_rowsPerGroup = 0;
};

// The same, the largest volume first.
class CTickPVHTableWnd1 : public CTickPVHTableWnd {
public:
    DECLARE_DYNCREATE(CTickPVHTableWnd1)

    CTickPVHTableWnd1()
        : CTickPVHTableWnd(false)
    {
    }
};
