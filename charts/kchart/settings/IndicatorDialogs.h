#pragma once

#include "charts/engine/ChartSettings.h"
#include "charts/kchart/settings/IndicatorRows.h"
#include "charts/kchart/settings/ListBox2.h"

#include <map>

// Edits one sub chart, which only OK changes.
class CIndicatorDlgBase : public CDialog {
protected:
    CIndicatorDlgBase(UINT dialog, CWnd* parent, int symbolLabel, CKChartSubSetting& sub);

    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL PreTranslateMessage(MSG* message) override;

    CKChartSubSetting& m_sub;
    CIndicatorRows m_rows;
};

// The parameters of its indicator.
class CKChartParamDlg2 : public CIndicatorDlgBase {
public:
    CKChartParamDlg2(CWnd* parent, CKChartSubSetting& sub);

private:
    BOOL OnInitDialog() override;
    void OnOK() override;
};

// Its indicator, from a numbered list of all, and the parameters.
class CKSubChartParamDlg : public CIndicatorDlgBase {
public:
    CKSubChartParamDlg(CWnd* parent, CKChartSubSetting& sub, int frequency, bool isNew);

private:
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnSelectionChanged();
    LRESULT OnNumberTyped(WPARAM, LPARAM);

    int m_frequency;
    bool m_isNew;
    CListBox2 m_list;
    int m_indicator = 0; // whose rows show
    std::map<int, TAIndexParam> m_seen; // by indicator

    DECLARE_MESSAGE_MAP()
};
