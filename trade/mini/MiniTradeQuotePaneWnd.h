#pragma once

#include "panes/quote/QuotePaneWnd.h"

class CMiniTradeQuoteTab;

// The list of a CMiniTradeUDQuoteWnd. Its rows and prices go to the order forms, not to a page.
class CMiniTradeQuotePaneWnd : public CQuotePaneWnd {
public:
    DECLARE_DYNCREATE(CMiniTradeQuotePaneWnd)

    void EditList();
    void EditColumns();

    CQuoteModeData* GetQuoteModeData() const override;
    CString GetCursorMarkText() override { return {}; }
    void OpenSymbolPage(CStockKey* key, CStockList* list) override;
    void AnnounceSymbol(const CString& symbol) override;
    bool FillListSelector() override;
    // Panes leave double clicks to their page, and here is none.
    BOOL PreTranslateMessage(MSG* message) override
    {
        return message->message != WM_LBUTTONDBLCLK && CQuotePaneWnd::PreTranslateMessage(message);
    }

private:
    LRESULT OnAskForKeys(WPARAM key, LPARAM);
    void PostNcDestroy() override { }
    bool IsMiniTrade() override { return true; }
    bool FillTicketFromQuote(CStockKey* key, int field, bool onlyAsks) override;
    CMiniTradeQuoteTab* GetQuoteTab() const;

    DECLARE_MESSAGE_MAP()
};
