#pragma once

#include "charts/indicators/IndexList.h"
#include "charts/kchart/settings/NumberField.h"
#include "pages/settings/SymbolGroup.h"

// The controls for the parameters of one sub chart: four fields, a symbol and two pairs of radio buttons. The
// indicator decides which of them show.
class CIndicatorRows {
public:
    // Of four or two controls the first.
    struct Ids {
        int label, check, edit, arrows;
        int symbolLabel, symbol, pick, pickKey; // the last may be 0
        int jForm, chartStyle;
    };
    CIndicatorRows(CWnd& dialog, Ids ids);

    void Bind(CDataExchange* exchange);
    void Show(int indicator, const TAIndexParam& params); // all hide for an unknown one
    bool HasParameters() const;
    void Check(CDataExchange* exchange);
    TAIndexParam Read() const;

    void OnControl(int id, int notification);
    bool TakesKey(const MSG& message);

private:
    bool Is(IndicatorSetup setup) const { return m_spec && m_spec->setup == setup; }
    const TAParamDef* FindField(int row) const;
    UINT GetSwitchText(int row) const; // 0: the row has no check box
    void ShowControl(int id, bool isShown);
    void ShowRow(int row);
    void ShowPair(int first, bool isShown, int value);
    int ReadPair(int first) const;
    void ShowSymbol();
    void PickItem();

    CWnd& m_dialog;
    Ids m_ids;
    std::array<CNumberField, 4> m_fields;
    CSymbolField m_symbol;
    const IndicatorSpec* m_spec = nullptr;
    TAIndexParam m_params; // as given, with the item that was picked
};
