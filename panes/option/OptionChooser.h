#pragma once

#include "panes/option/OptionCatalog.h"
#include "ui/PaneSelector.h"

// Where the user chooses what an option chain shows: the product, one of its months or strikes, the side when only one
// is there, and the futures that the prices are compared with.
class COptionChooser {
public:
    bool Create(CWnd& pane);
    void ApplyLooks(const CColorSet& colors, CFontRef* font);

    void OfferProducts(const CString& shown); // those beside it in the catalogue
    void OfferFutures(std::vector<CString> symbols, const CString& shown);
    void OfferGroups(std::vector<CString> texts, int shown);
    void ShowGroup(int group) { m_groups.Select(group); }

    std::optional<CString> GetProduct() const;
    std::optional<CString> GetFutures() const;
    int GetGroup() const { return m_groups.GetCurSel(); }
    CWnd& GetGroupBox() { return m_groups; }
    bool HasSwitchedSide() const { return m_sides.GetCurSel() > 0; } // the first is the side on show

    int GetTitleHeight() const { return m_products.GetClosedHeight(); }
    int GetBandHeight() const { return m_groups.GetClosedHeight(); }
    int GetGroupWidth() const { return m_groups.GetWidthOfItems(); }
    void PlaceProducts(CRect& line); // takes its room from the left
    CRect PlaceFutures(const CRect& line, int left); // empty: hidden, as while none are offered
    void PlaceGroups(const CRect& place) { m_groups.Place(place); }
    void PlaceSides(CRect band, const CString& shown, const CString& other); // in the middle of the band

private:
    std::vector<CatalogEntry> m_productEntries;
    std::vector<CString> m_futuresSymbols;
    CPaneSelector m_products, m_groups, m_sides, m_futures;
};
