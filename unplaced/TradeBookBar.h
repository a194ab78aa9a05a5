#pragma once

#include "trade/views/TradeBook.h"

// A plain window around a book, which belongs to one frame and hides instead of closing.
class CTradeBookBar : public CWnd {
public:
    DECLARE_DYNAMIC(CTradeBookBar)

    ~CTradeBookBar() override { DestroyWindow(); }

    bool Create(CWnd& frame, UINT captionStringId); // hidden
    void LoadBook() { m_book.LoadBook(); }
    CTradeBookWnd& GetBook() { return m_book; }

private:
    void OnClose() { ShowWindow(SW_HIDE); }
    void OnSize(UINT type, int width, int height);

    CTradeBookWnd m_book;

    DECLARE_MESSAGE_MAP()
};
