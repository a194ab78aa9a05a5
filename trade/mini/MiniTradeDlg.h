#pragma once

#include "trade/frame/QuoteToOrder.h"
#include "trade/mini/MiniTradeMainTab.h"
#include "trade/mini/MiniTradeQuoteTab.h"
#include "ui/PinnedDlg.h"

class IMainFrame;

// A small floating window to trade from: order forms, and quotes beside them when the user wants those. Its height is
// that of the forms.
class CMiniTradeDlg : public CPinnedDlg, public CTradePaneBase {
public:
    DECLARE_DYNAMIC(CMiniTradeDlg)

    explicit CMiniTradeDlg(const TradePlace& place); // where the next window goes on as this one was left
    ~CMiniTradeDlg() override;

    using CPinnedDlg::Create;
    BOOL Create(IMainFrame& frame); // hidden
    void Show(); // a hidden one over the middle of its frame
    void Hide() override;
    const TradePlace& GetPlace() const { return m_place; }
    bool IsUsable() const { return m_hWnd; } // also one that was closed while its order awaits an answer
    bool MayBeDeleted() const { return (!m_hWnd || m_isClosed) && !m_sendings; }

    void FollowFrame(IMainFrame* frame) { m_frame = frame; } // its orders go the way of that frame's
    IMainFrame* GetFrame() const { return m_frame; }
    bool SetOrder(const COrder& order, int priceRule); // from elsewhere: its quotes follow
    CTradeBarCtxInterface* GetShownForm() const override { return m_trade.GetShownForm(); }

    // CTradePaneBase, for its own quotes, which stay as they are
    CString GetTradeServiceID() const override; // that the user has chosen in its frame
    const COrder* GetCurrentOrder();
    int GetStockPage() const override { return m_trade.GetStockPage(); }
    void ApplyOrder(const QuoteOrder& order) override;
    void Refuse(const CString& symbol) override;

    BOOL OnInitDialog() override;

private:
    struct Sections {
        bool hasTrade = true;
        bool hasQuotes = false;
    };
    void ShowSections(Sections sections);
    void ToggleSection(bool Sections::* section);
    void LayOut();

    CRect GetMenuButtonRect() const;
    void DrawTitleBarDetail(CDC* dc, const CCaptionRect& caption) override;
    void TrackSectionMenu();

    void OnDestroy();
    void OnClose();
    void OnSize(UINT type, int width, int height);
    UINT OnNcHitTest(CPoint screen);
    void OnNcLButtonDown(UINT hitTest, CPoint screen);
    void OnShowTrade() { ToggleSection(&Sections::hasTrade); }
    void OnShowQuotes() { ToggleSection(&Sections::hasQuotes); }
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

    void ApplyTradeState();
    int SendOrder(COrder& order);
    void AskForDeletion();

    TradePlace m_place;
    IMainFrame* m_frame = nullptr;
    CMiniTradeMainTab m_trade;
    CMiniTradeQuoteTab m_quotes { *this };
    Sections m_sections;
    int m_quotesWidth = 0;
    bool m_isClosed = false;
    int m_sendings = 0; // messages run meanwhile, also those that close it
};
