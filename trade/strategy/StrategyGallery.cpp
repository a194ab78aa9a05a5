/*
 * Reads strategy tiles and their pictures from a layout node, and gets packs from the rule of a
 * tile the user picks. Load replaces everything held before, so references to earlier tiles or
 * pictures end there.
 */
#include "trade/strategy/StrategyGallery.h"

#include "libs/controls/Pictures.h"
#include "libs/program/Common.h"
#include "trade/strategy/StrategyLookDlg.h"

void StrategyGallery::Load(const XmlNode& view, UINT pictureStrip)
{
    m_tiles.clear();
    m_pictures.clear();
    for (auto& node : view.GetChildren("Strategy")) {
        auto tile = std::make_unique<CStrategyPane>();
        tile->Name = node.GetAttribute("Name");
        tile->Description = node.GetAttribute("Description");
        tile->IconIndex = node.GetAttributeInt("IconIndex", -1);
        tile->Type = node.GetAttributeInt("Type");
        tile->CreateRule(
            CRuntimeClass::FromName(node.GetAttribute("ClassRule")), "TXO00.TF", "FITXN*1.TF", "FITXN*2.TF");
        // Grows the pictures up to the highest index met: an index of 3 in an empty list makes
        // four slots, and 0 to 2 stay empty until their tiles come. A negative index means no
        // picture.
        if (auto index = static_cast<std::size_t>(std::max(tile->IconIndex, 0)); tile->IconIndex >= 0) {
            m_pictures.resize(std::max(m_pictures.size(), index + 1));
            m_pictures[index] = CutStrip(pictureStrip, CStrategyPane::PictureSize, tile->IconIndex);
        }
        m_tiles.push_back(std::move(tile));
    }
}

const Picture& StrategyGallery::GetPicture(const CStrategyPane& tile) const
{
    static const Picture none;
    // An index of -1 becomes a huge unsigned number, fails the comparison and so yields the empty
    // picture.
    auto index = static_cast<std::size_t>(tile.IconIndex);
    return index < m_pictures.size() ? m_pictures[index] : none;
}

CStrategyPackVector StrategyGallery::Choose(CStrategyPane& tile, bool compares, CWnd& page)
{
    auto* rule = tile.GetRule();
    if (!rule)
        return {};
    if (compares) {
        CStrategyLookDlg dialog(tile, &page);
        return qoDoModal(&dialog) == IDOK ? dialog.GetChosenPacks() : CStrategyPackVector();
    }
    bool isWizard = tile.Type != 0;
    // The wizard comes first, as a cancelled one must end the choice before a pack is built. Type
    // 0 goes straight to the pack.
    if ((isWizard && !rule->RunWizard(&page, page.GetOwner(), 0)) || !rule->BuildSuggestedPack(NearMonth))
        return {};
    return { rule->GetSuggestedPack() };
}
