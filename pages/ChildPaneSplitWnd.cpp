/*
 * Lets the window be created from its runtime class and receive WM_PAINT.
 */
#include "pages/ChildPaneSplitWnd.h"

IMPLEMENT_DYNCREATE(CChildPaneSplitWnd, CWnd)

BEGIN_MESSAGE_MAP(CChildPaneSplitWnd, CWnd)
ON_WM_PAINT()
END_MESSAGE_MAP()
