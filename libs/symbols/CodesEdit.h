#pragma once

#include "platform/ctl/edit.h"

// Takes all lines of a pasted column of codes, not only the first.
class CCodesEdit : public CEdit {
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
};
