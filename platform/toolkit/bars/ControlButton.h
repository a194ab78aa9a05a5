/*
 * Two controls that get their measuring, drawing and layout from the base class and differ in the
 * type they report; the static one also ignores clicks and cannot be selected.
 */
#pragma once

#include "platform/toolkit/bars/Control.h"

class CXTPControlButton : public CXTPControl {
public:
    DECLARE_DYNCREATE(CXTPControlButton)

    XTPControlType GetType() const override { return xtpControlButton; }
};

// A caption only.
class CXTPControlStatic : public CXTPControl {
public:
    DECLARE_DYNCREATE(CXTPControlStatic)

    CXTPControlStatic();
    XTPControlType GetType() const override { return xtpControlStatic; }
    BOOL IsSelectable() const override { return FALSE; }
    void OnClick(BOOL, CPoint) override { }
    void OnCalcDynamicSize(DWORD mode) override; // no room for it on upright bars
};
