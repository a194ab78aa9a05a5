#include "panes/tick/hk/children/HKTable.h"
#include "panes/tick/tables/TickPVHTableWnd.h"
#include "panes/tick/tables/TickRSInfoWnd.h"

// Tables of the tick page, as the Hong Kong page has them in its tabs.

class CTickRSInfoHKModuleWnd : public HKTable<CTickRSInfoWnd> {
public:
    DECLARE_DYNCREATE(CTickRSInfoHKModuleWnd)

protected:
    bool IsSupported(CStockKey&) override { return true; }
    CRect GetScrollBarRect() const override
    {
        auto strip = CTickRSInfoWnd::GetScrollBarRect();
        if (!strip.IsRectEmpty())
            strip.OffsetRect(2, 0); // the frame ends there
        return strip;
    }
};

class CTickHKModulePVHTableWnd1 : public HKTable<CTickPVHTableWnd1> {
public:
    DECLARE_DYNCREATE(CTickHKModulePVHTableWnd1)

protected:
    bool IsSupported(CStockKey&) override { return true; }
    bool NeedsLiveData() const override { return false; }
};

IMPLEMENT_DYNCREATE(CTickRSInfoHKModuleWnd, CTickRSInfoWnd)
IMPLEMENT_DYNCREATE(CTickHKModulePVHTableWnd1, CTickPVHTableWnd1)
