#pragma once

#include "charts/kchart/KChartModeData.h"
#include "pages/settings/ModePropertyPage.h"
#include "platform/ctl/combobox.h"

#include <map>

inline CKChartModeData& AsKChart(CModeData& settings)
{
    return dynamic_cast<CKChartModeData&>(settings);
}

// A list whose items stand for numbers.
class CValueComboBox : public CComboBox {
public:
    void Add(const CString& text, int value) { SetItemData(AddString(text), value); }
    bool Select(int value);
    int GetValue() const { return static_cast<int>(GetItemData(GetCurSel())); }
};

// All frequencies but ticks, which count as one minute.
class CFrequencyComboBox : public CValueComboBox {
public:
    void Show(int frequency);
};

// Edits what each frequency shows, one frequency at a time, and copies it to others.
class CFrequencyGroup : public CControlGroup {
public:
    CFrequencyGroup(CModePropertyPage& page, int listId);

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

protected:
    virtual void Bind(CDataExchange* exchange) = 0;
    virtual void ShowRecord(KChartAreas& record) = 0;
    virtual void CheckControls(CDataExchange* exchange) = 0;
    virtual void ReadControls(KChartAreas& record) = 0;
    virtual void WriteRecord(KChartAreas& record, KChartAreas& stored) = 0;
    virtual void CopyRecord(const KChartAreas& from, KChartAreas& to) { to = from; }

    void ShowFrequency(int frequency);

    std::map<int, KChartAreas> m_records; // by frequency
    int m_shown = FreqNone;

private:
    void FollowPane(const CKChartModeData& settings);
    void ApplyToOtherFrequencies();

    int m_listId;
    CFrequencyComboBox m_list;
    int m_paneFrequency = FreqNone;
};
