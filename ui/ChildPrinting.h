#pragma once

#include "platform/afx.h"

// The visible children at their places in the parent, which has drawn itself.
void PrintChildren(CWnd& parent, CDC& dc, std::initializer_list<const CWnd*> exceptions = {});
