#pragma once

#include "trade/holdings/AccountView.h"
#include "ui/DropDownButton.h"

// The open positions of a futures account, with their profit at the present prices. A click on a quantity offers the
// order that closes it.
class CModeViewFutOptTFXQueryOI : public CAccountGridView {
public:
    DECLARE_DYNCREATE(CModeViewFutOptTFXQueryOI)

    enum Item : int { ProductItem, SideItem, QuantityItem, PriceItem, ProfitItem, CurrencyItem };

    CModeViewFutOptTFXQueryOI();
    ~CModeViewFutOptTFXQueryOI() override { DestroyWindow(); }

    void SetKind(GX_TT kind);

private:
    bool Lists(int accountKind) const override { return accountKind == GX_ACCOUNT_FUTOPT; }
    std::vector<int> GetTools() const override { return { AccountBox, QueryButton, SelectButton }; }
    CWnd& CreateContent() override;
    CComPtr<ITSRequest> MakeRequest(ITSObject& service, bool isAutomatic) override;
    void ShowAnswer(ITSResult& result) override;
    void ForgetAnswer() override;
    void AddRows() override;
    std::optional<COrder> PrepareOrder(const COrder& row, int item) override;

    void OnSelectButton();
    LRESULT OnQuote(WPARAM kind, LPARAM payload);
    DECLARE_MESSAGE_MAP()

    GX_TT m_kind = GX_TT_ALLFUTOPT;
    CDropDownButton m_selectButton;
    CString m_selectCaption;
    std::vector<COrder> m_positions; // merged
};
