#pragma once

#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/modules/FXTableBuf.h"
#include "shell/IFrameMgr.h"
#include "ui/table/RowScrollBar.h"
#include "ui/table/RowView.h"
#include "util/FontSize.h"

#include <memory>

// The cross rates between the US dollar and the currencies of a module map, under a title. Header row and column stay
// in sight.
class CFXTableWnd : public CWnd, private IServerTimeNotify {
public:
    DECLARE_DYNCREATE(CFXTableWnd)

    void SetActive(bool isActive); // no quotes are asked for in between
    void Reload();
    void OnDataNotify(const DataNotify& notify);
    void OnFontCommand(UINT command);
    void OnColorsChanged();
    void UpdateLayout(); // font and column width
    const CFontSize& GetFontSize() const { return m_font; }
    void Print(CDC& dc, int scale);

    const CFXTableBuf& GetRates() const { return m_rates; }
    CRect GetCellRect(CFXTableBuf::Place place) const; // -1: the headers; beyond the window for cells out of sight

private:
    struct Currency {
        std::unique_ptr<CStockKey> key;
        bool isPerDollar = true;
    };

    void LoadCurrencies();
    void RebuildMatrix();
    CString GetCurrencyName(int index) const;

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnServerTimeNotify() override;

    CRect GetTableRoom() const; // the client area without the scroll bars
    void ShowViews();
    void InvalidateCurrency(int index);
    void Draw(CDC& dc, const CRect& clip) const;
    void DrawCell(CDC& dc, CRect cell, int backColor, const CString& text, int textColor) const;

    std::vector<Currency> m_currencies;
    CFXTableBuf m_rates;
    bool m_isActive = true;

    CFontSize m_font;
    CSize m_cellSize { 1, 1 };
    RowView m_rowView, m_columnView;
    CRowScrollBar m_rowBar, m_columnBar;

    DECLARE_MESSAGE_MAP()
};
