#pragma once

#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"
#include "platform/ctl/listbox.h"

// Framework controls with a border one pixel wide, whatever their template says.
class CXTFlatEdit : public CEdit {
public:
    DECLARE_DYNCREATE(CXTFlatEdit)

protected:
    void PreSubclassWindow() override;
};

class CXTFlatComboBox : public CComboBox {
public:
    DECLARE_DYNCREATE(CXTFlatComboBox)

protected:
    void PreSubclassWindow() override;
};

class CXTCheckListBox : public CCheckListBox {
public:
    DECLARE_DYNCREATE(CXTCheckListBox)

protected:
    void PreSubclassWindow() override;
};
