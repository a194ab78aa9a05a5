#pragma once

#include "platform/doc/print.h"

// The frame's title and the page's number above, the time below, at twice the screen's size.
void PrintMargins(CDC& dc, const CPrintInfo& info, const CWnd& view);
