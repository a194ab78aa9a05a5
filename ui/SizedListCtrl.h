#pragma once

#include "platform/toolkit/dialogs/HeaderCtrl.h"
#include "platform/toolkit/dialogs/ListCtrl.h"

#include <span>

// A list with grid lines that a click on a heading sorts.
class CSizedListCtrl : public CXTListCtrl {
public:
    DECLARE_DYNCREATE(CSizedListCtrl)

    void InitColumns(std::span<const UINT> titleIds, bool hasCheckBoxes);

private:
    void OnColumnClick(NMHDR* header, LRESULT* result);

    CXTFlatHeaderCtrl m_header;

    DECLARE_MESSAGE_MAP()
};
