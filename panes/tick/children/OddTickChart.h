/*
 * Declares the tick chart's variant for odd lots, which adds a title and an option button and
 * replaces the notices, texts and inspected values. The title is kept ready in m_title: events
 * rebuild it and drawing only paints it, so whatever changes its content or its place has to lead
 * to UpdateTitle.
 */
#pragma once

#include "libs/controls/IconButton.h"
#include "panes/tick/chart/TickChartWnd.h"
#include "ui/table/CellSheet.h"

// The tab "零股走勢": the day's odd lots under a title of their own, with the board lots beside them on request.
class COddTickChart : public CTickChartWnd {
public:
    DECLARE_DYNCREATE(COddTickChart)

    void OnShowChild(bool isShown) override;
    void OnSymbolChange() override;
    void OnReload() override;
    void OnFontChange() override;
    void OnColorChange() override;
    void OnModeDataChanged() override;
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnDraw(CDC* dc) override;
    void Print(CDC* dc, int scale) override;
    bool DrawUnsupportedNotice(CDC* dc) override;
    bool DrawRealtimeNotice(CDC* dc, CStockKey* key) override;

    bool CanUseTool(int tool = CurrentTool) const override;
    std::optional<double> GetLineValue(int area, int bar) const override
    {
        // Passes over CTickChartWnd and takes the general version of CChartChild directly.
        return CChartChild::GetLineValue(area, bar);
    }
    std::optional<LogicPoint> SnapPoint(int area, const LogicPoint& from, int bars, int rows) override;
    CString FormatAxisValue(int area, double value) const override;
    CString GetSymbolInfoText(int area, const LogicPoint& point) const override;
    std::vector<CInspectItem> GetInspectItems(int area, const LogicPoint& point) const override;

protected:
    TickChartOptions GetChartOptions(CTickModeData& settings, CStockKey& key) const override;
    CRect GetChartBounds() const override;
    void OnBarChosen(int) override { } // the tables beside it list board lots

private:
    // MakeTitle fixes the places of the cells and of the badge together, for one area; another
    // area needs a new title.
    struct Title {
        CellSheet cells;
        CRect badge; // of a halt
    };

    CRect GetTitleRect() const;
    void UpdateTitle(); // and repaints where it has changed
    std::unique_ptr<Title> MakeTitle(CStockKey& key) const;
    void DrawTitle(CDC& dc);
    // Looks at m_title to decide whether the button is shown, so it has to run after the title is
    // set.
    void PlaceOptionButton();
    bool IsOptionOn(UINT id) const;

    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnOptionButton();
    void OnChartOption(UINT id);

    CQOIconButton m_optionButton;
    // Null while no title can be made; DrawTitle then paints nothing.
    std::unique_ptr<Title> m_title;

    DECLARE_MESSAGE_MAP()
};
