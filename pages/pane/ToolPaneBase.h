#pragma once

#include "pages/pane/ChartGeometry.h"
#include "pages/pane/ToolData.h"
#include "pages/pane/ToolMgr.h"

class CFontSize;
class CPaneData;
class CPaneWnd;

// Whether a tool with that mask works on that kind of chart.
bool DoesToolFitPane(UINT toolMask, UINT paneKind);

// A window on which the user can inspect and draw. It hands mouse and keys to the frame's current tool and draws the
// figures that its pane keeps; a chart answers IChartGeometry and calls the Draw operations as it paints.
class CToolPaneBase : public CWnd, public IToolTarget, public IChartGeometry {
public:
    DECLARE_DYNCREATE(CToolPaneBase)

    static constexpr int CurrentTool = -1;

    // ---- What a chart may answer in its own way
    virtual CPaneWnd* GetHostWnd() const; // the nearest pane around it
    virtual CPaneData* GetPaneData() const;
    virtual CToolMgr* GetToolMgr() const;
    virtual bool CanUseTool(int tool = CurrentTool) const;
    virtual bool SupportsInspector() const { return false; }
    virtual bool ShowsToolValues() const { return true; }
    virtual CFontSize GetToolFontSize() const;
    virtual int GetTitlesBottom() const { return 0; } // of those that lie on the chart
    virtual bool OnToolMouse(UINT message, UINT flags, CPoint point);
    virtual void OnToolDataChanged(int area, const CString& key) { Invalidate(FALSE); }
    // The inspector stands on that point now; null: it has left.
    virtual void OnPointInspected(int area, const LogicPoint* point) { }
    virtual bool IgnoresToolSync() const { return false; } // it shows no figures

    bool AcceptsTool(int tool) const override { return CanUseTool(tool); }
    void OnToolChanged() override { }
    void ReleaseTool() override { CancelToolOperation(); }

    // ---- The current tool
    int GetCurrentToolId() const; // the pointer without a manager
    int GetToolArea() const;
    void ActivateToolOn();
    void AttachTool(bool isOn);
    void CancelToolOperation();
    bool DispatchToolKey(UINT message, UINT key, UINT repeats, UINT flags);
    bool IsToolMode() const { return m_isToolMode; } // it holds the mouse for a tool
    void SetToolMode(bool isOn) { m_isToolMode = isOn; }
    bool IsToolTracking() const { return m_isToolTracking; } // the inspected point moves with the newest bar
    bool SetToolTracking(bool isOn) { return m_isToolTracking = isOn; }
    void ForwardToolValue(const LogicPoint* point); // see CToolMgr::SetInspectValue
    void NotifyTool(bool wasRecomputed);
    void AnchorToolToNewest(); // after a reload, or new data while tracking

    // ---- Figures. For each area: filled ones, the chart itself, lines, shared ones; DrawToolTracking last of all.
    const std::vector<ToolData>& GetTools() const; // of the pane's symbol; good until they change
    int FindRestoration(const ToolData& record) const; // of the chart's prices, as a record tells it
    void DrawFilledTools(CDC& dc, int area) { DrawTools(dc, area, Pass::Filled); }
    void DrawLineTools(CDC& dc, int area) { DrawTools(dc, area, Pass::Lines); }
    void DrawSharedTools(CDC& dc, int area) { DrawTools(dc, area, Pass::Shared); }
    void DrawToolTracking(CDC& dc);
    std::vector<CRect> GetAxisLabelsOfTools(int area) const; // the axes leave out their own where these stand
    enum class Erase { AtPoint, WholeArea, All };
    int EraseTools(int area, CPoint point, Erase what = Erase::AtPoint); // how many went
    void BroadcastToolDataChanged();

protected:
    // Each passes on to the default handling what the tool leaves.
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point) { DispatchMouseMove(flags, point); }
    bool DispatchMouseMove(UINT flags, CPoint point); // whether the tool took it
    void OnRButtonDown(UINT flags, CPoint point);
    void OnRButtonUp(UINT flags, CPoint point);
    void OnRButtonDblClk(UINT flags, CPoint point);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnKeyUp(UINT key, UINT repeats, UINT flags);
    void OnChar(UINT character, UINT repeats, UINT flags);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnCancelMode();
    void OnContextMenu(CWnd* window, CPoint point);
    void OnDestroy();

private:
    enum class Pass { Filled, Lines, Shared };

    LRESULT OnToolOwnerChanged(WPARAM, LPARAM pane);
    LRESULT OnSyncToolData(WPARAM symbol, LPARAM sender);
    bool RouteMouse(UINT message, UINT flags, CPoint point);
    bool Obey(ToolResult result);
    void EndToolMode();
    void DrawTools(CDC& dc, int area, Pass pass);
    bool IsDrawnIn(const ToolData& record, const CString& key, Pass pass) const;
    void FillDefaultStyles(CToolMgr& tools);
    void FollowDividends(ToolData& record) const;

    bool m_isToolMode = false;
    bool m_isToolTracking = false;
    mutable std::vector<CString> m_toolTexts; // that m_tools were parsed from
    mutable std::vector<ToolData> m_tools;

    DECLARE_MESSAGE_MAP()
};
