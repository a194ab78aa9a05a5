/*
 * Keeps a small XML document in the user's data folder, with a font size on its root and a
 * synchronization flag on a child element. Construction loads it or puts saved defaults in its
 * place. The getters answer from the copy in memory, while both setters go through Change, which
 * edits that copy and a freshly loaded one and saves the latter.
 */
#include "trade/mini/MiniTradeQuoteFile.h"

#include "libs/program/Common.h"
#include "util/Config.h"
#include "util/FontMgr2.h"
#include "util/Services.h"

namespace {

constexpr int CurrentVersion = 116, OldestVersion = 110;
constexpr auto FontSizeName = "MiniTradeFontSize", SynchronizedName = "MiniTradeSyn";
constexpr auto DefaultContent
    = "<Mode Version='%d' MiniTradeFontSize='%d'><TickQuote MiniTradeSyn='1' /><Optional />"
      "<Treasury ID= '52F10142-C3F5-4f8b-AFA2-EC35474C243E' Name= 'Default' CycleTime= '10' "
      "Value= '1,2,47,49,50,48,78,79,51,52,101,102,8,9,6,77,80,13,103'/><Commision /><Trunover /></Mode>";

int GetUsualFontSize()
{
    auto* fonts = Services().GetFontMgr();
    return fonts ? fonts->GetDefaultFontSize() : 0;
}

}

MiniTradeQuoteFile::MiniTradeQuoteFile()
{
    if (Load())
        return;
    m_document.LoadText(FormatText(DefaultContent, CurrentVersion, GetUsualFontSize()));
    Save();
}

CString MiniTradeQuoteFile::GetPath()
{
    auto* config = Services().GetConfig();
    return config ? config->GetUserDataFolder() + "\\MiniTradeQuote.xml" : CString();
}

bool MiniTradeQuoteFile::Load()
{
    // The version has a floor and no ceiling: 110 and 120 load, while 109 gives false and the
    // constructor writes the defaults over it.
    return !GetPath().IsEmpty() && m_document.LoadFile(GetPath())
        && m_document.SelectNode("/Mode").GetAttributeInt("Version") >= OldestVersion;
}

void MiniTradeQuoteFile::Save() const
{
    if (!GetPath().IsEmpty())
        m_document.SaveFile(GetPath(), GetXmlEncoding());
}

void MiniTradeQuoteFile::Change(const std::function<void(XmlDocument& document)>& change)
{
    // The change runs twice, on this copy and on one just read from disk, so it must have the same
    // effect each time. Saving m_document instead would undo what another instance has stored
    // since this one loaded.
    change(m_document);
    MiniTradeQuoteFile stored;
    change(stored.m_document);
    stored.Save();
}

int MiniTradeQuoteFile::GetFontSize() const
{
    int size = m_document.GetRoot().GetAttributeInt(FontSizeName);
    return CFontMgr2::IsInRange(size) ? size : GetUsualFontSize();
}

void MiniTradeQuoteFile::SetFontSize(int size)
{
    Change([=](auto& document) { document.GetRoot().SetAttribute(FontSizeName, size); });
}

bool MiniTradeQuoteFile::IsSynchronized() const
{
    // A missing attribute counts as 1, so synchronization is on until it is switched off.
    return TickQuoteOf(m_document).GetAttributeInt(SynchronizedName, 1) != 0;
}

void MiniTradeQuoteFile::SetSynchronized(bool isOn)
{
    Change([=](auto& document) {
        auto quote = TickQuoteOf(document);
        if (!quote)
            quote = document.GetRoot().AddChild("TickQuote");
        quote.SetAttribute(SynchronizedName, isOn);
    });
}
