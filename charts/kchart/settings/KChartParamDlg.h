#pragma once

#include "charts/kchart/settings/ListBox2.h"
#include "platform/dlg/dialog.h"

class CKChartModeData;

// One value of a chart's settings, as a choice from a list.
struct CKChartParamData {
    struct Item {
        int value;
        CString name;
    };
    UINT title = 0;
    std::vector<Item> items;
    int value = 0;
};
CKChartParamData MakeFreqParamData(const CKChartModeData& settings);
CKChartParamData MakeTypeParamData(const CKChartModeData& settings);

// OK sets the data's value; without a selection it stays.
class CKChartParamDlg : public CDialog {
public:
    CKChartParamDlg(CWnd* parent, CKChartParamData& data);

private:
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    void ShrinkToItems();

    CKChartParamData& m_data;
    CListBox2 m_list;
};
