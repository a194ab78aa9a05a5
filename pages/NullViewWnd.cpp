#include "pages/ChildViewWnd.h"

// The start page of a workspace that shows nothing yet: only the ground. Made by name.
class CNullViewWnd : public CChildViewWnd {
public:
    DECLARE_DYNCREATE(CNullViewWnd)
};

IMPLEMENT_DYNCREATE(CNullViewWnd, CChildViewWnd)
