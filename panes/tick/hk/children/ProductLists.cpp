#include "panes/tick/children/ProductLists.h"

#include "panes/tick/TickChildTypes.h"

// The product lists of the tick page, as the Hong Kong page has them in its tabs: below a line of the ground.
template <class Base, int Type> class HKProductList : public Base {
public:
    HKProductList() { this->SetChildType(Type); }

protected:
    CRect GetListArea() const override
    {
        auto area = Base::GetListArea();
        area.top = std::min(area.top + 1, area.bottom);
        return area;
    }
};

class CTickHKModuleDerivedWnd : public HKProductList<CTickDerivedWnd, ChildRelated> {
public:
    DECLARE_DYNCREATE(CTickHKModuleDerivedWnd)
};

class CTickHKModuleCompareWnd : public HKProductList<CTickCompareWnd, ChildReferences> {
public:
    DECLARE_DYNCREATE(CTickHKModuleCompareWnd)
};

IMPLEMENT_DYNCREATE(CTickHKModuleDerivedWnd, CTickDerivedWnd)
IMPLEMENT_DYNCREATE(CTickHKModuleCompareWnd, CTickCompareWnd)
