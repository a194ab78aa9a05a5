#pragma once

#include "charts/special/performance/EffectModeData.h"
#include "pages/settings/ControlGroups.h"
#include "pages/settings/SymbolGroup.h"

// The pages of a performance pane's settings.

// The main symbol, whether it may change, and the list that it changes through.
class CMainSymbolGroup : public CSymbolGroup {
public:
    explicit CMainSymbolGroup(CModePropertyPage& page);

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    CSecondsGroup m_rotation;
    CSymbolListGroup m_list;
};

// The frequency, the range of dates and up to six other symbols.
class CComparedGroup : public CControlGroup {
public:
    explicit CComparedGroup(CModePropertyPage& page);

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;
    bool TakesKey(const MSG& message) override;

private:
    struct DateField {
        int edit, button, mode;
        int CEffectModeData::* member;
    };
    static const DateField DateFields[3];

    int GetRangeMode() const;
    void SetRangeMode(int mode);
    std::optional<int> ReadDate(CDataExchange& exchange, const DateField& field);
    bool IsLongEnough(DateRange range);
    void CheckDates(CDataExchange& exchange);
    CEffectModeData::Others GetOthers() const;
    void ShowOthers(const CEffectModeData::Others& others);
    void CheckOthers(CDataExchange& exchange);
    void PickDate(const DateField& field);
    CString TextOf(int id) const;

    CComboBox m_frequency, m_period;
    CQOIconButton m_dateButtons[3];
    CQOToolTip m_toolTip;
    std::array<CSymbolField, CEffectModeData::MostOthers> m_others;
    CEffectModeData m_checked; // has the dates as last accepted
};

// Fonts, lines and what the chart shows.
class CLooksGroup : public CFontGroup {
public:
    explicit CLooksGroup(CModePropertyPage& page);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;

private:
    CLineWidthGroup m_lineWidth;
};
