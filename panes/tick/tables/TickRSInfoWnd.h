#pragma once

#include "panes/tick/tables/TickRowsWnd.h"

struct CTickRSInfoData {
    int price = 0;
    CString key; // in market::InfoLevelNames, or the name of the present price

    auto operator<=>(const CTickRSInfoData&) const = default;
};

// The levels of support and resistance from the highest down, with the present price among them.
class CTickRSInfoWnd : public CTickRowsWnd {
public:
    DECLARE_DYNCREATE(CTickRSInfoWnd)

    static constexpr UINT AutoCentreId = 7608;

    CTickRSInfoWnd();

protected:
    virtual CRect GetTableRect() const; // with the titles
    virtual CRect GetScrollBarRect() const; // with the button; empty: neither shows

    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    void OnUserScrolled(bool hasMoved) override;
    bool CreateControls() override;

private:
    void ReadLevels(CStockKey& key);
    bool UpdateCurrentRow(CStockKey& key); // true when it has changed
    void OnAutoCentre();

    std::vector<CTickRSInfoData> m_rows;
    CTickRSInfoData m_current;
    bool m_keepsCentred = true;
    int m_priceWidth = 0;
    CQOTwoStateBtn m_autoButton;

    DECLARE_MESSAGE_MAP()
};
