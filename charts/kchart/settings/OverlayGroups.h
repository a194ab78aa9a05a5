#pragma once

#include "charts/kchart/settings/FrequencyGroup.h"
#include "charts/kchart/settings/NumberField.h"

// What lies over the main chart: each overlay has a check box, and may have numbers and lists. Those of one that is
// off are neither checked nor stored.
class COverlayGroupBase : public CFrequencyGroup {
public:
    // The controls of one overlay, and where their values stand in a record.
    struct Overlay {
        struct Choice {
            int list;
            int* value;
            std::span<const UINT> texts;
        };
        int indicator;
        int check;
        int firstEdit = 0;
        std::span<int> numbers = {};
        std::vector<Choice> choices = {};
    };

    explicit COverlayGroupBase(CModePropertyPage& page);

protected:
    virtual std::vector<Overlay> GetOverlays(CKChartMainSetting& record) const = 0;

    void Bind(CDataExchange* exchange) override;
    void ShowRecord(KChartAreas& record) override;
    void CheckControls(CDataExchange* exchange) override;
    void ReadControls(KChartAreas& record) override;
    void WriteRecord(KChartAreas& record, KChartAreas& stored) override;

    std::map<int, CNumberField> m_numbers; // by the ids of their controls
    std::map<int, CComboBox> m_lists;
};

class CAveragesGroup : public COverlayGroupBase {
public:
    using COverlayGroupBase::COverlayGroupBase;

private:
    std::vector<Overlay> GetOverlays(CKChartMainSetting& record) const override;
};

// All but the averages.
class COverlaysGroup : public COverlayGroupBase {
public:
    using COverlayGroupBase::COverlayGroupBase;

    void OnControl(int id, int notification) override;
    bool CheckChoices() override; // shows the frequency that is wrong

private:
    std::vector<Overlay> GetOverlays(CKChartMainSetting& record) const override;
    void ShowRecord(KChartAreas& record) override;
    void ShowZigZagAmount(int kind, std::optional<int> amount);
};
