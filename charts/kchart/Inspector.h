#pragma once

#include "pages/pane/ChartGeometry.h"
#include "platform/doc/bars.h"

#include <span>

class CFontRef;
class IMainFrame;

// ---- The grid of the floating inspector. Items fill it column by column.

struct InspectorGrid {
    struct Widths {
        int name = 0;
        int value = 0; // with its mark
    };

    int rows = 0;
    std::vector<Widths> columns;
    CSize size;
};

// With more and more columns; those that the screen has room for.
std::vector<InspectorGrid> CalcLayouts(std::span<const InspectorGrid::Widths> items, int lineHeight, CSize screen);

// Beside the chart where there is room, else in a corner of it that keeps clear of the inspected x. On the screen.
CPoint CalcFramePos(CSize frame, const CRect& chart, int inspectedX, const CRect& workspace, const CRect& monitor);

// The small frame around it. Closing it ends the inspector tool.
class CInspectFrame : public CMiniDockFrameWnd {
public:
    DECLARE_DYNCREATE(CInspectFrame)

private:
    void OnClose();
    LRESULT OnNcHitTest(CPoint point);

    DECLARE_MESSAGE_MAP()
};

// Shows the values of the inspected bar next to its chart. Each main frame has one: IMainFrame::GetInspectorBar.
class CInspector : public CDialogBar {
public:
    DECLARE_DYNAMIC(CInspector)

    static CInspector* Of(const CWnd& window); // of its main frame

    bool Create(CFrameWnd& frame, UINT titleId, UINT barId); // hidden
    // `point` is the inspected one, in the chart. With `follows` the frame steps aside when the point comes near.
    void UpdateItems(
        CWnd& chart, CPoint point, std::vector<CInspectItem> items, bool follows = true, bool shows = true);
    void Hide();
    const std::vector<CInspectItem>& GetItems() const { return m_items; }

    CSize CalcDynamicLayout(int length, DWORD mode) override;

private:
    void OnPaint();
    void Draw(CDC& dc);
    CFontRef* GetItemFont() const;
    bool MeasureItems(); // true: they need more room than they have
    void PlaceFrame(const CWnd& chart, int inspectedX);

    HWND m_target = nullptr;
    std::vector<CInspectItem> m_items;
    std::vector<InspectorGrid::Widths> m_widths; // the widest that each item has been
    std::vector<InspectorGrid> m_layouts;
    size_t m_layout = 0;

    DECLARE_MESSAGE_MAP()
};
