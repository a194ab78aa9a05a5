/*
 * Edits a frequency's sub charts with one Slot per indicator area, in which the category narrows
 * the indicators and the chosen indicator determines the rows.
 */
#pragma once

#include "charts/kchart/settings/FrequencyGroup.h"
#include "charts/kchart/settings/IndicatorRows.h"

#include <deque>

// The five sub charts and the news beneath them.
class CSubChartsGroup : public CFrequencyGroup {
public:
    explicit CSubChartsGroup(CModePropertyPage& page);

    void OnControl(int id, int notification) override;
    bool TakesKey(const MSG& message) override;

private:
    struct Slot {
        Slot(CWnd& page, int index);

        CComboBox categories;
        CValueComboBox indicators;
        CIndicatorRows rows;
    };

    void Bind(CDataExchange* exchange) override;
    void ShowRecord(KChartAreas& record) override;
    void CheckControls(CDataExchange* exchange) override;
    void ReadControls(KChartAreas& record) override;
    void WriteRecord(KChartAreas& record, KChartAreas& stored) override;
    void CopyRecord(const KChartAreas& from, KChartAreas& to) override;

    void FillIndicatorList(int slot);
    void OnIndicatorChanged(int slot);

    // A deque builds each Slot in place and does not move it when more are appended, so a Slot
    // needs no copy or move and its address stays valid.
    std::deque<Slot> m_slots;
};
