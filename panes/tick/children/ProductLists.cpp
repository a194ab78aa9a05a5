/*
 * Three lists of symbols related to the page's, as thin subclasses of CProductListWnd, which does
 * the loading, sorting and scrolling. A subclass hands its column table and the order in which
 * columns give way to the base constructor, names the database item that holds its products, and
 * turns that item's text into symbols. The first two read the same item and differ in the kind of
 * row they pick. The futures list also decides whether the symbol has such a list at all, and
 * draws a notice where it has none.
 */
#include "panes/tick/children/ProductLists.h"

#include "libs/controls/FontRef.h"
#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "platform/gdi/guards.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"
#include "util/TextLists.h"

using namespace market;

namespace {

constexpr UINT NoFuturesText = 40379;

// The base keeps spans over these tables, not copies, so they must outlive the windows; at
// namespace scope they do.
constexpr ProductColumn DerivedColumns[] = {
    { FieldId, 40401 },
    { FieldName, 40402 },
    { FieldPrice, 40403 },
    { FieldChange, 40404 },
    { FieldChangeRatio, 40405 },
    { FieldLastVolume, 40406 },
    { FieldVolume, 40407 },
    { FieldTime, 40408 },
};

constexpr ProductColumn CompareColumns[] = {
    { FieldId, 40421 },
    { FieldName, 40422 },
    { FieldPrice, 40423 },
    { FieldChange, 40424 },
    { FieldChangeRatio, 40425 },
    { FieldLastVolume, 40426 },
    { FieldVolume, 40427 },
    { FieldTime, 40428 },
};
// Positions in the two tables above: the id at 0 goes first, then the time at 7, and the change
// ratio at 4 last. Name (1) and price (2) are not listed, so they stay.
constexpr int GivenUp[] = { 0, 7, 3, 5, 6, 4 };

constexpr ProductColumn FutureColumns[] = {
    { FieldId, 40361 },
    { FieldName, 40362 },
    { FieldPrice, 40363 },
    { FieldBid, 40364 },
    { FieldAsk, 40365 },
    { FieldChange, 40366 },
    { FieldChangeRatio, 40367 },
    { FieldVolume, 40368 },
    { FieldBestBidVolume, 40369 },
    { FieldBestAskVolume, 40370 },
    { FieldOpenInterest, 40371 },
    { FieldOpenInterestChange, 40372 },
};
// Positions in FutureColumns; here just the name, at 1, is not listed. Inserting or moving a
// column above means renumbering these.
constexpr int GivenUpFutureColumns[] = { 0, 11, 10, 6, 5, 8, 9, 7, 3, 4, 2 };

}

// ---- Related products ---------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CTickDerivedWnd, CProductListWnd)

CTickDerivedWnd::CTickDerivedWnd()
    : CProductListWnd({ DerivedColumns, GivenUp })
{
}

int CTickDerivedWnd::GetProductItem() const
{
    return ItemRelatedProducts;
}

std::vector<CString> CTickDerivedWnd::FindProducts(CStockKey& key) const
{
    return SplitText(FindProductText(key, ItemRelatedProducts, "1"), ',');
}

// ---- References ---------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CTickCompareWnd, CProductListWnd)

CTickCompareWnd::CTickCompareWnd()
    : CProductListWnd({ CompareColumns, GivenUp })
{
}

int CTickCompareWnd::GetProductItem() const
{
    return ItemRelatedProducts;
}

std::vector<CString> CTickCompareWnd::FindProducts(CStockKey& key) const
{
    // Kind "2" of the item whose kind "1" feeds the derived products; its text goes through
    // ResolveSymbols instead of being split at commas.
    return ResolveSymbols(FindProductText(key, ItemRelatedProducts, "2"));
}

// ---- Related futures ----------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CTickRelatedFuture, CProductListWnd)

CTickRelatedFuture::CTickRelatedFuture()
    : CProductListWnd({ FutureColumns, GivenUpFutureColumns })
{
}

int CTickRelatedFuture::GetProductItem() const
{
    return ItemRelatedFutures;
}

std::vector<CString> CTickRelatedFuture::FindProducts(CStockKey& key) const
{
    return SplitText(FindProductText(key, ItemRelatedFutures, "1"), ',');
}

bool CTickRelatedFuture::IsListSupported() const
{
    constexpr int FuturesAttribute = 21;
    auto* key = GetStockKey();
    CString futures;
    // A missing key, a missing attribute and an empty one all mean that there is no list.
    return key && key->GetExtAttrField(FuturesAttribute, "V1", futures) && !futures.IsEmpty();
}

void CTickRelatedFuture::OnDraw(CDC* dc)
{
    CProductListWnd::OnDraw(dc);
    auto* font = GetFontRef(FontText);
    // Without a key the list counts as unsupported too, so the notice also appears then.
    if (IsListSupported() || !font)
        return;
    CRect client;
    GetClientRect(client);
    CContextObjHandler<CFont> selected(dc, font->GetFont());
    CColorText color(dc, GetColor(ColorPlain));
    CColorBk back(dc, GetColor(ColorPaneBack));
    dc->DrawText(GetString(NoFuturesText), client, DT_CENTER | DT_TOP | DT_SINGLELINE | DT_NOPREFIX);
}
