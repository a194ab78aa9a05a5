#pragma once

#include "charts/tools/Handles.h"
#include "charts/tools/Tool.h"

// The pointer: selects a figure, moves and reshapes it, deletes it, and opens its menu or its editor.
class CModifyTool : public CTool {
public:
    ToolResult OnMouse(CToolPaneBase& host, UINT message, UINT flags, CPoint point) override;
    ToolResult OnKey(CToolPaneBase& host, UINT message, UINT key) override;
    void CancelOperation(CToolPaneBase* host) override;
    Tracking GetTracking(const CToolPaneBase& host) const override;

    UINT GetCursor(const CToolPaneBase& host, CPoint point) const;
    void DrawSelection(const CToolPaneBase& host, CDC& dc, const CRect& area) const;

private:
    struct Drag {
        Handle handle;
        CPoint start;
        ToolData record;
        bool hasMoved = false;
    };

    bool HasSelection(const CToolPaneBase& host) const;
    std::optional<Figure> GetSelectedFigure(const CToolPaneBase& host) const;
    void Select(CToolPaneBase& host, int index);
    std::optional<Handle> SelectAt(CToolPaneBase& host, CPoint point);
    void ApplyDrag(const CToolPaneBase& host, CPoint point);
    ToolResult EndDrag(CToolPaneBase& host);
    void Store(CToolPaneBase& host, const ToolData& record);
    void ShowMenu(CToolPaneBase& host, CPoint point);

    int m_selected = -1;
    ToolData m_selectedRecord; // the list may change under the index
    std::optional<Drag> m_drag;
};
