#include "libs/symbols/ListID.h"

void CListID::SetData(int type, const CString& id, int)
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
    if (text.GetLength() < 2 || text[0] < '0' || text[0] > '9' || text[1] != ',')
        return false;
    SetData(text[0] - '0', text.Mid(2));
    if (auto separator = m_id.Find('|'); m_type == ListUser && separator >= 0) {
        m_name = m_id.Left(separator);
        m_symbols = m_id.Mid(separator + 1);
        m_id = m_name;
    }
    return true;
}

bool CListID::IsEqualGroup(const CListID& other) const
{
    return m_type == other.m_type && m_id.SpanExcluding(",") == other.m_id.SpanExcluding(",");
}

void CListID::SetNameAndList(const CString& name, const CString& symbols)
{
    m_name = name;
    m_symbols = symbols;
}
