/*
 * Lets the framework create the tab control from its runtime class.
 */
#include "libs/controls/MainTab.h"

IMPLEMENT_DYNCREATE(CQotMainTab, CXTPTabControl)
