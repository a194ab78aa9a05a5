#pragma once

#include "pages/settings/ControlGroups.h"
#include "util/FieldParamRecord.h"

#include <deque>

// Thresholds of single trades, one a row: a check box and its number. Rows of markets that the user has no right to are
// hidden, and unticked ones keep their number.
class CThresholdGroup : public CControlGroup {
public:
    struct Row {
        int market, kind; // as in the records
        int check, value, upDown, unit; // controls; unit 0: it has no id
        int lowest, highest, step;
    };
    struct Options {
        bool needsOverseasAccount = false; // for markets abroad, beside the right to see them
        bool locksUnticked = true; // their numbers can't be edited
    };
    CThresholdGroup(CModePropertyPage& page, std::vector<Row> rows, Options options);

    void Exchange(CDataExchange* exchange) override; // checks the ticked ones only
    void OnControl(int id, int notification) override;

    void SetConditions(const std::vector<CFieldParamRecord>& conditions);
    std::vector<CFieldParamRecord> GetConditions() const; // one for each row

private:
    void ShowPermittedRows();
    void EnableValue(std::size_t row);

    std::vector<Row> m_rows;
    Options m_options;
    std::deque<CDeltaSpinBox> m_boxes; // by row
    std::vector<int> m_values;
    std::vector<CFieldParamRecord> m_former;
};
