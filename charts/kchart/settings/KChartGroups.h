#pragma once

#include "charts/kchart/settings/FrequencyGroup.h"
#include "charts/kchart/settings/NumberField.h"
#include "pages/settings/ControlGroups.h"
#include "pages/settings/SymbolGroup.h"

// The pages of a chart's settings that hold for all frequencies.

// The symbol, its list, the frequency and what is marked.
class CKSymbolGroup : public CSymbolGroup {
public:
    explicit CKSymbolGroup(CModePropertyPage& page);

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    void StoreForOtherPages(CKChartModeData& settings);

    CSecondsGroup m_rotation;
    CSymbolListGroup m_list;
    CLineWidthGroup m_lineWidth;
    CFrequencyComboBox m_frequency;
};

// The kind of main chart with its parameters, and the price axis. Its symbol is the compared one.
class CKMainChartGroup : public CSymbolGroup {
public:
    explicit CKMainChartGroup(CModePropertyPage& page);

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    int GetType() const;
    void ShowBoxValue(const CKChartMainSetting& record);

    CComboBox m_boxKind;
    CNumberField m_boxValue, m_reversal, m_breakLines;
    CString m_offeredSymbol;
};

struct CKFontGroup : CFontGroup {
    explicit CKFontGroup(CModePropertyPage& page)
        : CFontGroup(page, { .size = 1276, .textFace = 1275, .digitFace = 1277 })
    {
    }
};
