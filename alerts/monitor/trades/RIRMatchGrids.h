#pragma once

#include "alerts/monitor/MonitorView.h"
#include "alerts/monitor/trades/MatchCells.h"
#include "alerts/monitor/trades/MatchSource.h"

class CMatchGrid;

// The tape of trades: one to five tables side by side, which together are one page.
class RIRMatchGrids : public CWnd, public IWVRTMonitortUI {
public:
    RIRMatchGrids();
    ~RIRMatchGrids() override;

    bool Create(RIRPaneWnd& pane) override;
    void Layout(const CRect& client, const CRect& title) override;
    void ApplyFieldSettings() override;
    void OnColorChange() override;
    void DrawTitle(CDC& dc, const CRect& title, CFontRef& font) override;
    void SetHold(bool isHeld) override { m_isHeld = isHeld; }
    void SetShown(bool isShown) override;
    std::vector<CString> GetSymbols() const override;
    std::vector<MatchGridItem> TakeTrades() override;
    void ShowTrades(const std::vector<MatchGridItem>& trades) override;

    // ---- For its tables
    RIRPaneWnd& GetPane() const { return *m_pane; }
    CFontRef* GetFont(bool forDigits) const;
    const CMatchGridShowBuffer& GetTape() const { return m_tape; }
    const MatchSymbol& GetSymbol(const CString& id);

private:
    void SetUpColumns();
    void ArrangeTables();
    void RedrawRow(int pageRow);
    // False: all columns are wide enough already.
    bool WidenColumns(std::span<const MatchGridItem> items);
    void ApplyWidths();

    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnTimer(UINT_PTR id);

    RIRPaneWnd* m_pane = nullptr;
    std::vector<std::unique_ptr<CMatchGrid>> m_tables;
    std::vector<int> m_widths; // of the columns, the same in all tables
    std::map<CString, MatchSymbol> m_symbols;
    CMatchGridShowBuffer m_tape;
    bool m_isHeld = false;

    CMatchGridNotifyBuffer m_incoming;
    std::optional<MatchSource> m_source; // ends before the buffer that it fills

    DECLARE_MESSAGE_MAP()
};

bool IsLabelColumn(int field); // a text at the left of its cell, not a number
