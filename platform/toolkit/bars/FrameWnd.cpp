/*
 * Supplies the run-time class data of the two frame classes.
 */
#include "platform/toolkit/bars/FrameWnd.h"

IMPLEMENT_DYNCREATE(CXTPFrameWnd, CFrameWnd)
IMPLEMENT_DYNCREATE(CXTPMDIFrameWnd, CMDIFrameWnd)
