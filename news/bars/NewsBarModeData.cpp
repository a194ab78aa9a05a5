/*
 * Keeps the bar's settings in the registry and brings them into range. Loading fills the inherited
 * news values, the rows and the font, then normalizes them. Saving writes the same names back, so
 * a name changed on one side must change on the other.
 */
#include "news/bars/NewsBarModeData.h"

#include "libs/files/RegConfig.h"
#include "util/TextLists.h"

namespace {

constexpr const char* Section = "Setting"; // the same for all users

CString JoinCodes(const std::vector<CString>& codes)
{
    // The comma goes in front of each code but the first, so two codes give "A,B", which SplitText
    // takes apart again on loading.
    CString text;
    for (auto& code : codes)
        text += (text.IsEmpty() ? "" : ",") + code;
    return text;
}

}

IMPLEMENT_DYNCREATE(CNewsBarModeData, CNewsModeData)

void CNewsBarModeData::Normalize()
{
    CNewsModeData::Normalize();
    // A count out of range does not go to the nearest limit: 12 becomes 3, just as 0 does.
    if (Rows < FewestRows || Rows > MostRows)
        Rows = FewestRows;
}

void CNewsBarModeData::LoadFromConfig(const CRegConfig& config)
{
    values.FilterProvider = config.Load(Section, "FilterProvider", 0);
    values.FilterCat = config.Load(Section, "FilterCat", 0);
    values.arProvider = SplitText(config.Load(Section, "arProvider", ""), ',');
    values.arCat = SplitText(config.Load(Section, "arCat", ""), ',');
    values.ContentType = config.Load(Section, "ContentType", 0);
    // The defaults apply on a first start, when nothing has been stored yet.
    Rows = config.Load(Section, "Rows", FewestRows);
    m_font.SetSize(config.Load(Section, "FontSize", 0));
    m_font.SetTextFace(config.Load(Section, "TextFontFace", ""));
    // Comes last, because the stored numbers may be outside the range that the bar can show.
    Normalize();
}

void CNewsBarModeData::SaveToConfig(CRegConfig& config) const
{
    config.Save(Section, "FilterProvider", values.FilterProvider);
    config.Save(Section, "FilterCat", values.FilterCat);
    config.Save(Section, "arProvider", JoinCodes(values.arProvider));
    config.Save(Section, "arCat", JoinCodes(values.arCat));
    config.Save(Section, "ContentType", values.ContentType);
    config.Save(Section, "Rows", Rows);
    config.Save(Section, "FontSize", m_font.GetSize());
    config.Save(Section, "TextFontFace", m_font.GetTextFace());
}
