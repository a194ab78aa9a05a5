#include "panes/tick/children/TickKWnd.h"

// The bars of a Hong Kong stock. It has those of earlier days for everybody, so no notice ever takes their place.
class CTickKHKModuleWnd : public CTickKWnd {
public:
    DECLARE_DYNCREATE(CTickKHKModuleWnd)

    CTickKHKModuleWnd()
        : CTickKWnd({ .hasEndOfDayNotice = false })
    {
    }
};

IMPLEMENT_DYNCREATE(CTickKHKModuleWnd, CTickKWnd)
