/*
 * Gives CQotMainTab the class data for creation at run time.
 */
#include "libs/qoUI/MainTab.h"

IMPLEMENT_DYNCREATE(CQotMainTab, CXTPTabControl)
