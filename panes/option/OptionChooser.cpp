/*
 * Fills and places the four drop-down boxes above an option chain. Each Offer method gives a box
 * its names and, for products and futures, keeps a list of keys in the same order; GetProduct and
 * GetFutures turn the selected index back into a key through it. The Place methods then lay the
 * boxes out by the width of their items, so the offers have to come first.
 */
#include "panes/option/OptionChooser.h"

#include "libs/quotes/StockKey.h"
#include "panes/option/OptionPane.h"
#include "panes/option/OptionPaneGeometry.h"

bool COptionChooser::Create(CWnd& pane)
{
    // Stops at the first box that fails, leaving those after it without a window.
    return m_products.Create(&pane, ProductComboId) && m_groups.Create(&pane, GroupComboId)
        && m_sides.Create(&pane, CallSideComboId) && m_futures.Create(&pane, FuturesComboId);
}

void COptionChooser::ApplyLooks(const CColorSet& colors, CFontRef* font)
{
    for (auto* box : { &m_products, &m_groups, &m_sides, &m_futures }) {
        box->ApplyColors(colors);
        // Without a font the boxes keep the one they have and take only the colours.
        if (font)
            box->ApplyFont(*font);
    }
}

// ---- Choices

void COptionChooser::OfferProducts(const CString& shown)
{
    // A product missing from the catalogue leaves the box empty with nothing selected.
    auto place = FindCatalogPlace(shown);
    m_productEntries = place ? GetCatalogItems(place->market, place->group) : std::vector<CatalogEntry>();
    std::vector<CString> names;
    for (auto& product : m_productEntries)
        names.push_back(product.text);
    auto selected = std::ranges::find(m_productEntries, shown, &CatalogEntry::key);
    m_products.SetItems(std::move(names),
        selected == m_productEntries.end() ? -1 : static_cast<int>(selected - m_productEntries.begin()));
}

std::optional<CString> COptionChooser::GetProduct() const
{
    auto item = m_products.GetCurSel();
    // With no selection the index is negative, and the result is then empty.
    return item >= 0 && item < std::ssize(m_productEntries) ? std::optional(m_productEntries[item].key) : std::nullopt;
}

void COptionChooser::OfferFutures(std::vector<CString> symbols, const CString& shown)
{
    constexpr UINT NearMonthText = 43456;
    auto nearMonth = GetString(NearMonthText);
    std::vector<CString> names;
    for (auto& symbol : symbols) {
        CString name;
        CStockAttr(symbol).GetName(name);
        // Cuts the near-month wording out of the name, at its first place only.
        if (int place = name.Find(nearMonth); place >= 0)
            name.Delete(place, nearMonth.GetLength());
        names.push_back(name);
    }
    auto selected = std::ranges::find(symbols, shown);
    m_futures.SetItems(std::move(names), selected == symbols.end() ? -1 : static_cast<int>(selected - symbols.begin()));
    // Moved last, since the selection above is counted from the beginning of symbols.
    m_futuresSymbols = std::move(symbols);
}

std::optional<CString> COptionChooser::GetFutures() const
{
    auto item = m_futures.GetCurSel();
    return item >= 0 && item < std::ssize(m_futuresSymbols) ? std::optional(m_futuresSymbols[item]) : std::nullopt;
}

void COptionChooser::OfferGroups(std::vector<CString> texts, int shown)
{
    m_groups.SetItems(std::move(texts), shown);
}

// ---- Places

void COptionChooser::PlaceProducts(CRect& line)
{
    constexpr int Narrowest = 90;
    CRect box = line;
    // Items 60 wide still get a box of 90, but a line only 50 wide limits it to 50.
    box.right = std::min<int>(line.left + std::max(m_products.GetWidthOfItems(), Narrowest), line.right);
    m_products.Place(box);
    // What follows on the line starts where this box ends.
    line.left = box.right;
}

CRect COptionChooser::PlaceFutures(const CRect& line, int left)
{
    CRect box;
    // Otherwise the box stays an empty rectangle, which hides it.
    if (!line.IsRectEmpty() && !m_futuresSymbols.empty())
        box = { left, line.top, std::min<int>(left + m_futures.GetWidthOfItems(), line.right), line.bottom };
    m_futures.Place(box);
    return box;
}

void COptionChooser::PlaceSides(CRect band, const CString& shown, const CString& other)
{
    if (!band.IsRectEmpty()) {
        constexpr int RoomForArrows = 2 * OptionPaneGeometry::StripWidth;
        // Selects the side on show again, so a switch by the user must be read through
        // HasSwitchedSide before this call.
        m_sides.SetItems({ shown, other }, 0);
        // Negative in a band narrower than the arrows' room; the right edge below then falls on
        // the left one. In a band from 0 to 200, items 60 wide give a box from 70 to 130.
        int width = std::min(m_sides.GetWidthOfItems(), band.Width() - RoomForArrows);
        band.left = band.CenterPoint().x - width / 2;
        band.right = band.left + std::max(width, 0);
    }
    m_sides.Place(band);
}
