#pragma once

#include "platform/toolkit/report/Columns.h"

// One line of a grid's table of columns.
struct ZoltFieldReport {
    CRuntimeClass* ColumnClass = nullptr;
    int ItemIndex = 0;
    UINT CaptionID = 0;
    int Width = 60;
    int IconID = -1;
    bool Sortable = true;
    int Alignment = DT_CENTER | DT_VCENTER;
    bool Editable = false;
    bool Visible = true;
    bool ExtraFlag = true; // its width follows its content
};

// A caption of a header in two levels. The first of a table is the root, which is not shown.
struct TreeReportHeaderField : ZoltFieldReport {
    const TreeReportHeaderField* Parent = nullptr;
};

constexpr int AlignLeft = DT_LEFT | DT_VCENTER;
constexpr int AlignCenter = DT_CENTER | DT_VCENTER;
constexpr int AlignRight = DT_RIGHT | DT_VCENTER;

class CQotReportCol : public CXTPReportColumn {
public:
    DECLARE_DYNCREATE(CQotReportCol)

    virtual void Init(int itemIndex, const CString& caption, int width, BOOL isAutoSize, int icon, BOOL isSortable,
        int alignment, BOOL isEditable, BOOL isVisible, BOOL followsContent);

    // Not once the user has given it a width of his own.
    bool FollowsContent() const { return m_followsContent && GetWantedWidth() == m_fittedWidth; }
    void FitTo(int width); // an auto-size column goes beyond its own only into the room that the others leave
    void GrowTo(int width);

private:
    bool m_followsContent = false;
    int m_fittedWidth = 0;
    int m_contentWidth = 0;
};

class CQotRepColCheck : public CQotReportCol {
public:
    DECLARE_DYNCREATE(CQotRepColCheck)
};

// The columns of order entry: side, order type, price and quantity.
class CQotRepColBS : public CQotReportCol {
public:
    DECLARE_DYNCREATE(CQotRepColBS)
};

class CQotRepColOT : public CQotReportCol {
public:
    DECLARE_DYNCREATE(CQotRepColOT)
};

class CQotRepColPrice : public CQotReportCol {
public:
    DECLARE_DYNCREATE(CQotRepColPrice)
};

class CQotRepColVol : public CQotReportCol {
public:
    DECLARE_DYNCREATE(CQotRepColVol)
};
