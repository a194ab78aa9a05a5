#pragma once

#include "libs/controls/MainTab.h"
#include "trade/mini/MiniTradeQuoteFile.h"

class CMiniTradeBaseWnd;
class CMiniTradeQuoteWnd;
class COrder;
class CQuickReportWnd;
class CTradePaneBase;
struct TradePlace;

// The quotes beside the order forms of a mini trade window: of one symbol, of the user's lists and of his holdings;
// then his orders and fills.
class CMiniTradeQuoteTab : public CQotMainTab {
public:
    DECLARE_DYNAMIC(CMiniTradeQuoteTab)

    explicit CMiniTradeQuoteTab(CTradePaneBase& trade);
    ~CMiniTradeQuoteTab() override;

    using CQotMainTab::Create;
    BOOL Create(CWnd& host, const TradePlace& place);
    void ApplyTradeState(); // after a login or logout
    void RefreshShownReport();

    CTradePaneBase& GetTradePane() const { return m_trade; }
    MiniTradeQuoteFile& GetFile() { return m_file; }
    void SetFontSize(int size); // of all quotes

    void TrackTradeSymbol(const COrder& order);
    void ShowSymbol(const CString& symbol); // in the first tab, which comes to the front
    void GiveSymbolToTrade(const CString& symbol); // to the form of its market, with its price and nothing else

protected:
    void OnItemClick(CXTPTabManagerItem* item) override;
    void OnDestroy();
    LRESULT OnColorsChanged(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    template <class Visit> void ForEachPage(Visit visit) const
    {
        for (int index = 0; index < GetItemCount(); ++index)
            visit(CWnd::FromHandle(GetItem(index)->GetHandle()));
    }

    CTradePaneBase& m_trade;
    MiniTradeQuoteFile m_file;
    std::vector<std::unique_ptr<CWnd>> m_pages;
    CMiniTradeQuoteWnd* m_single = nullptr;
};
