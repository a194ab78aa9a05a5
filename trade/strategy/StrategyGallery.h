#pragma once

#include "platform/gdi/dc.h"
#include "platform/toolkit/xml/PropExchange.h"
#include "trade/strategy/StrategyPane.h"

// The strategies of one outlook, as the layout of the trade service lists them on a page.
class StrategyGallery {
public:
    void Load(const XmlNode& view, UINT pictureStrip);
    bool IsEmpty() const { return m_tiles.empty(); }
    const std::vector<std::unique_ptr<CStrategyPane>>& GetTiles() const { return m_tiles; }
    const Picture& GetPicture(const CStrategyPane& tile) const; // empty when it has none

    // Asks for what the tile needs: nothing, a choice among its packs, or the answers of its wizard. Empty: nothing was
    // chosen, or a quote is missing.
    static CStrategyPackVector Choose(CStrategyPane& tile, bool compares, CWnd& page);

private:
    std::vector<std::unique_ptr<CStrategyPane>> m_tiles;
    std::vector<Picture> m_pictures; // by IconIndex
};
