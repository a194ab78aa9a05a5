#pragma once

#include "platform/base/rect.h"

#include <vector>

class CComboBox;
class CWnd;

class LayoutUIUtil {
public:
    // Wide enough for the longest item, with the list below it.
    static void CalcFitComboBoxWidth(CComboBox* combo);
};

struct FieldLayoutSet {
    UINT id;
    int takesPart;
    int stretches; // to the space that its row leaves
    int endsRow;
};

// Places controls in rows from the rectangle's top left. A rectangle without a right end keeps their widths.
class LayoutUtil {
public:
    LayoutUtil(const RECT& rect, const std::vector<FieldLayoutSet>& fields, CWnd* parent, int indent, int columnGap,
        int rowGap);

    int GetBottom() const { return m_bottom; } // of the last row

private:
    int m_bottom;
};
