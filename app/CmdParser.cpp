#include "app/CmdParser.h"

std::optional<CmdParam> CCmdParser::GetFirstParam()
{
    m_next = 0;
    return GetNextParam();
}

std::optional<CmdParam> CCmdParser::GetNextParam()
{
    if (m_next >= m_arguments.size())
        return {};
    auto& token = m_arguments[m_next++];
    if (token.IsEmpty() || (token[0] != '/' && token[0] != '-'))
        return CmdParam { {}, token };
    return CmdParam { token.Mid(1), m_next < m_arguments.size() ? m_arguments[m_next++] : CString() };
}
