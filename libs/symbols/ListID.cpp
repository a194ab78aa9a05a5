/*
 * Turns a list's kind and id into text and back. FromString also reads the longer form with name
 * and symbols, and undoes the escapes that Join puts in.
 */
#include "libs/symbols/ListID.h"

#include "libs/files/ImportJudge.h"

namespace {

constexpr std::pair<const char*, const char*> EscapedMarks[] = { { "&", "%26" }, { ";", "%3B" } };

}

void CListID::SetData(int type, const CString& id)
{
    // Name and symbols belong to the list that it named before.
    if (CListID other(type, id); other != *this)
        *this = std::move(other);
}

CString CListID::ToString() const
{
    return FormatText("%d,%s", m_type, m_id);
}

bool CListID::FromString(const CString& text)
{
    // Pages and addresses come from anybody. Of an endless list they get as much as an import may bring.
    if (text.Std().size() > LongestImportedText) {
        auto start = text.Left(LongestImportedText);
        // Cut at the last comma, so that no half code remains at the end. The shorter text passes
        // the check, so this happens once.
        return FromString(start.Left(start.ReverseFind(',')));
    }
    if (text.GetLength() < 2 || text[0] < '0' || text[0] > '9' || text[1] != ',')
        return false;
    auto id = text.Mid(2);
    for (auto& [mark, escaped] : EscapedMarks)
        id.Replace(escaped, mark);
    SetData(text[0] - '0', id);
    // "1,Mine|2330.TW,2317.TW" gives the name "Mine" and the symbols after the mark. The id
    // becomes "Mine", so it equals the one read from "1,Mine".
    if (auto separator = m_id.Find('|'); m_type == ListUser && separator >= 0) {
        m_name = m_id.Left(separator);
        m_symbols = m_id.Mid(separator + 1);
        m_id = m_name;
    }
    return true;
}

CString CListID::Join(const CString& symbol, CString listText)
{
    if (symbol.IsEmpty() || listText.IsEmpty())
        return symbol;
    for (auto& [mark, escaped] : EscapedMarks)
        listText.Replace(mark, escaped);
    return symbol + "|" + listText;
}

bool CListID::IsEqualGroup(const CListID& other) const
{
    // The ids "5,12" and "5,7" both give "5" and are equal here if the kinds are, too.
    return m_type == other.m_type && m_id.SpanExcluding(",") == other.m_id.SpanExcluding(",");
}

void CListID::SetNameAndList(const CString& name, const CString& symbols)
{
    m_name = name;
    m_symbols = symbols;
}
