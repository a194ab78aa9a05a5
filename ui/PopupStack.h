#pragma once

#include "platform/afx.h"

class IMainFrame;

IMainFrame* FindNoticeFrame(); // the one in use, beside which notices stand. Null before there is one
CRect GetNoticeArea(); // its screen
