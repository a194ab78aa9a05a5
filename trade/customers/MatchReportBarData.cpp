/*
 * Keeps the bar's settings in the registry, and the followed accounts in an XML file as well. The
 * order of loading matters: LoadAccountsXml empties the accounts and fills them from the file, and
 * LoadRegistry takes those of the registry only if there are still none. Both savers write the
 * accounts as one joined text.
 */
#include "trade/customers/MatchReportBarData.h"

#include "libs/files/AttrSet.h"
#include "libs/files/RegConfig.h"
#include "platform/file/file.h"
#include "platform/xml/dom.h"
#include "shell/AppValues.h"
#include "util/TextLists.h"

namespace {

constexpr const char* Section = "Setting";

// Bytes, since a text value of the registry ends too soon for many accounts.
CString LoadBytes(const CRegConfig& config, const char* name)
{
    constexpr int MostBytes = 16 * 1024;
    std::string bytes(MostBytes, '\0');
    int size = config.Load(Section, name, bytes.data(), MostBytes);
    // The size is clamped before the resize, so a negative result counts as no bytes and a size
    // above the buffer can't lengthen the string.
    bytes.resize(static_cast<std::size_t>(std::clamp(size, 0, MostBytes)));
    // With no bytes under this name the value is read as text instead.
    return bytes.empty() ? config.Load(Section, name, "") : CString(bytes);
}

}

void CMatchReportBarData::Normalize()
{
    CModeData::Normalize();
    // A count outside 3 to 10 becomes 3, not the nearest bound: 12 gives 3, not 10.
    if (Rows < FewestRows || Rows > MostRows)
        Rows = FewestRows;
}

void CMatchReportBarData::LoadRegistry(const CRegConfig& config)
{
    if (m_accounts.empty()) {
        auto branch = config.Load(Section, "BID", "");
        SetStoredAccounts(branch.IsEmpty() ? GetSalesBranch() : branch, SplitText(LoadBytes(config, "Accounts"), ','));
    }
    std::vector<int> types;
    attr_text::Read(config.Load(Section, "DisType", ""), types);
    SetDisTypes(types);
    Rows = config.Load(Section, "MatchRows", FewestRows);
    m_font.SetSize(config.Load(Section, "MatchFontSize", 0));
    m_font.SetTextFace(config.Load(Section, "MatchTextFontFace", ""));
    m_font.SetDigitFace(config.Load(Section, "MatchDigitFontFace", ""));
    // Comes last, because the row count above is taken from the registry unchecked.
    Normalize();
}

void CMatchReportBarData::SaveRegistry(CRegConfig& config) const
{
    // Without a branch the stored accounts stay as they are and aren't overwritten with an empty
    // list.
    if (!m_branch.IsEmpty()) {
        auto accounts = JoinText(GetStoredAccounts());
        config.Save(Section, "BID", m_branch);
        config.Save(Section, "Accounts", static_cast<const void*>(accounts.GetString()), accounts.GetLength());
    }
    config.Save(Section, "DisType", attr_text::Write(m_types));
    config.Save(Section, "MatchRows", Rows);
    config.Save(Section, "MatchFontSize", m_font.GetSize());
    config.Save(Section, "MatchTextFontFace", m_font.GetTextFace());
    config.Save(Section, "MatchDigitFontFace", m_font.GetDigitFace());
}

bool CMatchReportBarData::LoadAccountsXml(const CString& path)
{
    // Cleared first, so that a file that can't be loaded leaves no accounts and LoadRegistry can
    // supply them.
    SetStoredAccounts({}, {});
    XmlDocument document;
    if (!document.LoadFile(path))
        return false;
    auto accounts = SplitText(document.SelectNode("/Info").GetAttribute("Accounts"), ',');
    if (!accounts.empty())
        SetStoredAccounts(accounts.front().Left(BranchLength), accounts);
    return true;
}

bool CMatchReportBarData::SaveAccountsXml(const CString& path) const
{
    XmlDocument document;
    document.CreateRoot("Info").SetAttribute("Accounts", JoinText(GetStoredAccounts()));
    auto content = document.ToBytes(AppValues().GetXmlEncoding().GetString());
    // A file that already has this content isn't written again, and that counts as success.
    return ReadWholeFile(path) == content || WriteWholeFile(path, content);
}
