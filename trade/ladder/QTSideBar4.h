#pragma once

#include "platform/ctl/listbox.h"
#include "trade/ladder/QTBarInterface4.h"

// For futures and options: the last five contracts, and the open position.
class CQTSideBar4 : public CQTBarInterface4 {
protected:
    std::size_t GetMostSymbols() const override { return m_products.size(); }
    std::vector<CString>& GetStored(CQTModeData4& settings) const override { return settings.futures; }
    void FillUp(std::vector<CString>& symbols) override;
    void ShowSymbols() override;
    BOOL CreateChoices() override;
    int PlaceChoices(CSize room) override;
    void AddFigures(std::vector<SideFigure>& figures) const override;

    void OnProductButton(UINT id);
    DECLARE_MESSAGE_MAP()

private:
    static constexpr UINT FirstProduct = FirstChoice + 1;

    std::array<CXTButton, 5> m_products;
};

// For stocks: the last ones, those of a list or those held, and what the user may sell.
class CQTSideBar4Stk : public CQTBarInterface4 {
public:
    void FollowAccount(); // another one holds other stocks
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    std::size_t GetMostSymbols() const override { return 100; }
    std::vector<CString>& GetStored(CQTModeData4& settings) const override { return settings.stocks; }
    bool IsStored(const CString& symbol) const override; // what one user holds isn't shown to the next
    void FillUp(std::vector<CString>& symbols) override;
    void ShowSymbols() override;
    void MarkSymbol() override;
    BOOL CreateChoices() override;
    int PlaceChoices(CSize room) override;
    void AddFigures(std::vector<SideFigure>& figures) const override;

    void LoadListSymbols();
    void LoadHeldSymbols();
    void OnSymbolChosen();
    LRESULT OnLoginNotice(WPARAM kind, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    static std::vector<CString> FilterStockSymbols(const CString& symbols);
    std::vector<CString> GetHeldStocks();
    void Show(std::vector<CString> stocks);
    bool OrdersByKeys() const;

    CXTButton m_ownList, m_held;
    CListBox m_list;
    std::optional<std::vector<CString>> m_heldShown; // the last time
};
