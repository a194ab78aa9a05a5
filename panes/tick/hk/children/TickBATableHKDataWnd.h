#pragma once

#include "panes/tick/hk/children/HKBrokerRows.h"
#include "panes/tick/hk/children/HKTable.h"
#include "panes/tick/tables/TickRowsWnd.h"

// What shows who is queued behind the bids and asks of a Hong Kong stock.
class CTickBATableHKDataWnd : public HKTable<CTickRowsWnd> {
public:
    DECLARE_DYNAMIC(CTickBATableHKDataWnd)

protected:
    explicit CTickBATableHKDataWnd(UINT scrollBarId);

    virtual void OnQueueRead(CStockKey& key) { }
    virtual void OnQueueChange(CStockKey& key) { Rearrange(); }

    bool IsSupported(CStockKey&) override { return true; } // it stands beside the tabs
    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;

    struct Halves {
        CRect bid, ask;
    };
    // The titles of both sides, over the width that is left of the scroll bar and the button.
    Halves GetTitles(int height, int reservedRight) const;

    CTickHKBrokerData m_queue;
};
