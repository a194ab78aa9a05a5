#pragma once

#include "panes/tick/children/ProductListWnd.h"

// What derives from the page's symbol: futures, warrants.
class CTickDerivedWnd : public CProductListWnd {
public:
    DECLARE_DYNCREATE(CTickDerivedWnd)

    CTickDerivedWnd();

protected:
    int GetProductItem() const override;
    std::vector<CString> FindProducts(CStockKey& key) const override;
};

// What it may be compared with.
class CTickCompareWnd : public CProductListWnd {
public:
    DECLARE_DYNCREATE(CTickCompareWnd)

    CTickCompareWnd();

protected:
    int GetProductItem() const override;
    std::vector<CString> FindProducts(CStockKey& key) const override;
};

// The futures of a stock or an index, with their open interest.
class CTickRelatedFuture : public CProductListWnd {
public:
    DECLARE_DYNCREATE(CTickRelatedFuture)

    CTickRelatedFuture();

    bool IsSymbolSupported() override { return IsListSupported(); }
    void OnDraw(CDC* dc) override;

protected:
    int GetProductItem() const override;
    std::vector<CString> FindProducts(CStockKey& key) const override;
    bool IsListSupported() const override;
    bool IsServerSorted() const override { return false; }
    int GetWidestName() const override;
};
