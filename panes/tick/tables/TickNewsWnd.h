#pragma once

#include "news/stock/StockNewsView.h"
#include "panes/tick/TickChildWnd.h"

// The news about the symbol in the last 31 days.
class CTickNewsWnd : public CTickNoToolChildWnd {
public:
    DECLARE_DYNCREATE(CTickNewsWnd)

    void OnShowChild(bool isShown) override;
    void OnSymbolChange() override { ShowSymbol(); }
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnReload() override { m_view.Reload(); }
    void OnFontChange() override { m_view.UpdateLook(); }
    void OnColorChange() override;
    void Print(CDC* dc, int) override { m_view.Draw(*dc); }

    const CNewsArray* GetNews() const { return m_view.GetNews(); }

protected:
    virtual int GetFrameWidth() const { return 0; } // around the list

private:
    class CView : public CStockNewsView {
    public:
        explicit CView(const CTickNewsWnd& child)
            : m_child(child)
        {
        }
        CFontRef* GetNewsFont() const override;

    private:
        const CTickNewsWnd& m_child;
    };

    void ShowSymbol();

    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnKeyDown(UINT key, UINT, UINT) { m_view.HandleKey(key); }

    CView m_view { *this };
    int m_lastDay = 0; // of the list, as yyyymmdd

    DECLARE_MESSAGE_MAP()
};

// The same in a frame, on the page of a Hong Kong stock.
class CTickNewsHKModuleWnd : public CTickNewsWnd {
public:
    DECLARE_DYNCREATE(CTickNewsHKModuleWnd)

    void OnDraw(CDC* dc) override;
    void Print(CDC* dc, int scale) override;

protected:
    int GetFrameWidth() const override { return 1; }
};
