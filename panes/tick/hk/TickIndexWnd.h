#pragma once

#include "libs/controls/IconButton.h"
#include "panes/tick/TickChildWnd.h"
#include "services/StockList.h"

// One line with the quote of an index, a near-month future or a product related to the page's symbol. Its button offers
// them all.
class CTickIndexWnd : public CTickNoToolChildWnd {
public:
    DECLARE_DYNCREATE(CTickIndexWnd)

    explicit CTickIndexWnd(int selection = 0);

    void OnShowChild(bool isShown) override;
    void OnSymbolChange() override;
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnReload() override;
    void OnDraw(CDC* dc) override;
    void Print(CDC* dc, int scale) override;

    const std::vector<CStockKey*>& GetEntries() const { return m_entries; }
    int GetSelection() const { return m_selection; }
    void Select(int index);

protected:
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnLButtonDown(UINT, CPoint) { Default(); } // it ends no drawing tool
    void OnListButton();
    DECLARE_MESSAGE_MAP()

private:
    using List = std::unique_ptr<CStockList>;

    static List LoadGroup(const char* group);
    List LoadRelated() const;
    void LoadLists();
    void ReleaseLists();
    void DrawEntry(CDC& dc, CStockKey& key);
    CStockKey* GetSelected() const;

    List m_indexes, m_futures, m_related;
    std::vector<CStockKey*> m_entries; // the lists' own, in that order
    int m_fixedCount = 0; // of those that don't depend on the page's symbol
    int m_selection;
    CQOTwoStateBtn m_button;
};

// The left and the right one in the header of the Hong Kong page.
class CTickStockIndexWnd : public CTickIndexWnd {
public:
    DECLARE_DYNCREATE(CTickStockIndexWnd)
};

class CTickIndustryWnd : public CTickIndexWnd {
public:
    DECLARE_DYNCREATE(CTickIndustryWnd)

    static constexpr int FirstSelection = 19;
    CTickIndustryWnd()
        : CTickIndexWnd(FirstSelection)
    {
    }
};
