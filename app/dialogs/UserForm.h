#pragma once

#include "platform/toolkit/dialogs/ResizeDialog.h"

// A page of the user's details.
class CUserForm : public CXTResizeDialog {
public:
    using CXTResizeDialog::CXTResizeDialog;

    virtual void Refresh() { }
    void OnOK() override { }
    void OnCancel() override { }
};
