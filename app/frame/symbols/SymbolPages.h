#pragma once

#include "shell/FeatureRoles.h"
#include "shell/FrameFeature.h"

#include <array>

enum SymbolPageKind { ChartKind = 0, TrendKind = 1 };

// Shows a symbol: in the page in view, or in the trend or chart page that the program or the user has for it.
class CSymbolPages : public CFrameFeature, public ISymbolPagesFeature {
public:
    using CFrameFeature::CFrameFeature;

    bool HasPage(SymbolPageKind kind) const { return m_hasSymbolPage[kind]; }
    bool TryOpenSymbolPage(const CString& symbol, int kind);

    bool OpenSymbol(const CString& symbol) override;
    void OpenSymbolChartPage(const CString& symbol, int kind) override;
    void OnMenusRebuilt() override { FindSymbolPages(); }
    void OnSystemParametersChanged() override { FindSymbolPages(); }

private:
    void FindSymbolPages();
    void OnUpdateSymbolPage(CCmdUI* command);

    std::array<bool, 2> m_hasSymbolPage {}; // by SymbolPageKind

    DECLARE_MESSAGE_MAP()
};
