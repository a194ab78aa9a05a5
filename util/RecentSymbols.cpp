#include "util/RecentSymbols.h"

#include "libs/files/RegConfig.h"
#include "util/Services.h"

namespace {

constexpr const char* Section = "RecentSymbol";
constexpr const char* HeightName = "SymbolWindowHeight";

}

void CRecentSymbolList::AddHead(const CString& symbol)
{
    for (int i = m_symbols.GetSize() - 1; i >= 0; --i) {
        if (m_symbols[i].CompareNoCase(symbol) == 0)
            m_symbols.RemoveAt(i);
    }
    m_symbols.InsertAt(0, symbol);
    if (m_symbols.GetSize() > MaximumCount)
        m_symbols.SetSize(MaximumCount);
}

void CRecentSymbolMgr::Add(const CString& symbol)
{
    if (!symbol.IsEmpty())
        m_list.AddHead(symbol);
}

int CRecentSymbolMgr::Reload()
{
    auto* settings = Services().GetRegConfig();
    if (!settings)
        return 0;
    Write(); // what was chosen since
    m_list.m_symbols.RemoveAll();
    auto count = std::min(settings->Load(Section, "Count", 0), CRecentSymbolList::MaximumCount);
    for (int i = 0; i < count; ++i)
        m_list.m_symbols.Add(settings->Load(Section, FormatText("%d", i).c_str(), ""));
    m_isLoaded = true;
    return 1;
}

void CRecentSymbolMgr::Write()
{
    auto* settings = Services().GetRegConfig();
    if (!settings || !m_isLoaded)
        return;
    CRegBatch oneWrite;
    settings->Save(Section, "Count", m_list.GetCount());
    for (int i = 0; i < m_list.GetCount(); ++i)
        settings->Save(Section, FormatText("%d", i).c_str(), m_list.GetAt(i).GetString());
}

int CRecentSymbolMgr::GetSymbolWindowHeight() const
{
    auto* settings = Services().GetRegConfig();
    return settings ? settings->Load("", HeightName, -1) : -1;
}

void CRecentSymbolMgr::SetSymbolWindowHeight(int height)
{
    if (auto* settings = Services().GetRegConfig())
        settings->Save("", HeightName, height);
}
