#pragma once

#include "platform/afx.h"

class CFontSize;
class CStockKey;

// One line above a page about a symbol: its name, which can be clicked, and its last trade.
class CBaseAttrWnd : public CWnd {
public:
    // Both are the parent's; the key may be null.
    CBaseAttrWnd(const std::unique_ptr<CStockKey>& key, const CFontSize& font)
        : m_key(key)
        , m_font(font)
    {
    }

    int GetHeight() const;
    void PrintTo(CDC& dc);

private:
    CString GetSymbol() const;
    CRect GetTitleRect() const;
    void SetHot(bool isHot);

    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnMouseMove(UINT flags, CPoint point);
    LRESULT OnMouseLeave(WPARAM, LPARAM);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint point);

    const std::unique_ptr<CStockKey>& m_key;
    const CFontSize& m_font;
    bool m_isHot = false;

    DECLARE_MESSAGE_MAP()
};

using CF10QuoteWnd = CBaseAttrWnd;
