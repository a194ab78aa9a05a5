#pragma once

#include "pages/settings/ControlGroups.h"
#include "pages/settings/SymbolGroup.h"

// The list whose symbols are charted, whether the pane keeps it, and whether titles show the codes.
class CChartedListGroup : public CSymbolListGroup {
public:
    CChartedListGroup(CModePropertyPage& page, int showCodesId);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;

private:
    int m_showCodesId;
};

// How the charts are arranged and what they show.
class CChartGridGroup : public CFontGroup {
public:
    explicit CChartGridGroup(CModePropertyPage& page);

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    bool TakesKey(const MSG& message) override { return m_mark.TakesKey(message); }
    void OnControl(int id, int notification) override { m_mark.OnControl(id, notification); }

private:
    CNumberGroup m_columns, m_rows;
    CSymbolField m_mark;
    CLineWidthGroup m_lineWidth;
    CSecondsGroup m_cycle;
};
