#pragma once

#include "trade/ladder/QTModeData4.h"

// The controls for quantities, clicks and spread orders. They stand on the settings sheet and in a dialog of their own.
class OrderOptionsForm {
public:
    enum Control : int {
        FirstQuantity = 1121,
        CancelsByRightClick = 1198,
        SkipsConfirmation = 1199,
        LaysOrders = 1200,
        SingleClick = 1178,
        DoubleClick = 1179,
        SpreadTicks = 1275,
        SpreadCount = 1276,
    };
    struct Refusal {
        int control = 0;
        UINT textId = 0;
    };

    explicit OrderOptionsForm(CWnd& dialog)
        : m_dialog(dialog)
    {
    }

    void Show(const CQTModeData4& settings);
    void ShowSpread(const CQTModeData4& settings);
    void EnableSpread(); // by its box
    // Writes nothing when a quantity is refused. `needsAll`: each box must have one.
    std::optional<Refusal> Read(CQTModeData4& settings, bool needsAll) const;
    void Refuse(const Refusal& refusal); // tells the user and brings him there
    void LogConfirmation() const; // whether he has switched it off

private:
    bool IsChecked(int control) const;
    int GetChoice(int combo) const;

    CWnd& m_dialog;
};
