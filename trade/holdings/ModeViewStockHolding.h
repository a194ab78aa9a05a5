#pragma once

#include "libs/orders/StockMgr2.h"
#include "trade/holdings/AccountView.h"
#include "trade/holdings/HoldingStyles.h"
#include "ui/DropDownButton.h"

// The stocks of a securities or an overseas account. A click on a quantity offers the order that disposes of it.
class CModeViewStockHolding : public CAccountGridView {
public:
    DECLARE_DYNCREATE(CModeViewStockHolding)

    CModeViewStockHolding();
    ~CModeViewStockHolding() override { DestroyWindow(); }

    // Before CreateView, where there is room: all columns, and the button that hides some.
    void OfferAllColumns() { m_offersAllColumns = m_showsAllColumns = true; }
    // Of the answer that it has. It stays for the account until it has emptied, and an empty one until it has filled.
    void SetStyle(HoldingStyle style);

protected:
    CModeViewStockHolding(UINT templateId, HoldingStyle overseasStyle); // for overseas accounts only

private:
    bool Lists(int accountKind) const override;
    int GetFirstKind() const override;
    HoldingStyle GetFirstStyle() const;
    std::vector<int> GetTools() const override;
    CWnd& CreateContent() override;
    void OnAccountChanged() override;
    CComPtr<ITSRequest> MakeRequest(ITSObject& service, bool isAutomatic) override;
    void ShowAnswer(ITSResult& result) override;
    void ForgetAnswer() override;
    void AddRows() override;
    std::optional<COrder> PrepareOrder(const COrder& row, int item) override;

    bool IsOverseasOnly() const { return m_overseasStyle != HoldingStyle::Overseas; }
    void OnSelectButton() { m_selectButton.TrackMenu(); }
    void OnStyleButton();
    void ShowPart(HoldingStyle style);
    std::ptrdiff_t CountRows(HoldingStyle style) const;
    HoldingStyle FindPartToShow();
    void NameParts();
    DECLARE_MESSAGE_MAP()

    HoldingStyle m_style = HoldingStyle::Lots;
    HoldingStyle m_overseasStyle = HoldingStyle::Overseas;
    bool m_offersAllColumns = false;
    bool m_showsAllColumns = false;
    bool m_isPartChosen = false; // by the user
    bool m_hasPartFilled = false; // since then
    CDropDownButton m_selectButton;
    std::optional<std::vector<COrder>> m_holdings;
    std::vector<PooledKey> m_quotes;
};

class CModeViewHKStockHolding : public CModeViewStockHolding {
public:
    DECLARE_DYNCREATE(CModeViewHKStockHolding)

    CModeViewHKStockHolding();
};

class CModeViewBriskHolding : public CModeViewStockHolding {
public:
    DECLARE_DYNCREATE(CModeViewBriskHolding)

    CModeViewBriskHolding();
};
