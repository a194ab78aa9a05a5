/*
 * Collects the codes, texts, rows and blocks of a run and turns them into one XML document. Most
 * setters also copy their value into the attached result set at once. Attaching passes on the two
 * code numbers only, so the set must be attached before the texts are set or it won't get them.
 * WriteXml only reads what was collected: for the code Again it writes a request document from the
 * echo, for other codes a result document. Records don't pass through the document; they go
 * straight into the set.
 */
#include "modules/tsOryx/requests/BrenFmt.h"

#include "modules/tsOryx/engine/Texts.h"
#include "modules/tsOryx/engine/Xml.h"

namespace oryx {

namespace {

// The place in the list is the attribute's number, so an empty value has to keep its place: "a"
// and "" become F0='a' and F1=''.
void AppendFields(std::string& xml, const TSTexts& fields)
{
    for (std::size_t i = 0; i < fields.size(); ++i) {
        xml += FormatText(" F%d='", i);
        AppendEscaped(xml, fields[i]);
        xml += "' ";
    }
}

}

void CBrenFmt::SetCode(int code, int clientError)
{
    // Both numbers are replaced together, so a call without clientError sets an earlier one back
    // to 0.
    m_code = code;
    m_clientError = clientError;
    if (m_set) {
        m_set->Code = FormatText("%d", code);
        m_set->CodeSource = FormatText("%d", clientError);
    }
}

void CBrenFmt::SetEcho(int code, TSTexts parameters)
{
    SetCode(code);
    // WriteXml reads these only while the code is Again.
    m_echo = std::move(parameters);
}

void CBrenFmt::SetErrCode(std::string_view text)
{
    // Escaped here once, and the set gets the escaped form too. WriteXml inserts it as it stands;
    // escaping there again would spoil it.
    m_errCode = XmlEscape(text);
    if (m_set)
        m_set->CodeText = m_errCode;
}

void CBrenFmt::SetDescription(std::string_view text)
{
    m_description = XmlEscape(text);
    if (m_set)
        m_set->Message = m_description;
}

void CBrenFmt::SetExtraMessage(std::string_view text)
{
    m_extraMessage = XmlEscape(text);
}

void CBrenFmt::SetServerTime(const CString& time)
{
    // Kept unescaped, unlike the texts above; WriteXml escapes it.
    m_serverTime = time;
    if (m_set)
        m_set->ServerTime = time;
}

void CBrenFmt::SetResetTime(const CString& first, const CString& second)
{
    // There is no field of its own for these times, so without a set they are lost.
    if (m_set) {
        m_set->ResetTime1 = first;
        m_set->ResetTime2 = second;
    }
}

void CBrenFmt::SetUnclear()
{
    m_isUnclear = true;
    if (m_set)
        m_set->IsUnclear = true;
}

int CBrenFmt::GetOutcome() const
{
    // Comes before the code, so an unclear run isn't reported as success or failure whatever its
    // code is. Reset leaves the flag on.
    if (m_isUnclear)
        return TSRUN_UNCLEAR;
    return m_code == 0 ? TSRUN_SUCCESS : m_code == Again ? TSRUN_AGAIN : TSRUN_FAILURE;
}

int CBrenFmt::AddOrderBlock(const CString& id, const CString& mk)
{
    m_blocks.push_back({ id, mk, {} });
    return 1;
}

int CBrenFmt::AddResultBlock()
{
    if (m_set)
        m_set->Inputs.push_back(std::make_unique<CResultBlock>());
    return m_set != nullptr;
}

CResultBlock* CBrenFmt::GetResultBlock(int index)
{
    if (!m_set || m_set->Inputs.empty() || index < -1)
        return nullptr;
    // With two blocks, index 1 gives the second, 2 and -1 give the last, and -2 has already given
    // null.
    bool isLast = index == -1 || index >= std::ssize(m_set->Inputs);
    return isLast ? m_set->Inputs.back().get() : m_set->Inputs[index].get();
}

void CBrenFmt::Reset()
{
    // Set directly and not through SetCode, so the attached set keeps the code it was told before.
    m_code = 0;
    m_clientError = 0;
    for (auto* text : { &m_errCode, &m_description, &m_extraMessage, &m_serverTime })
        text->Empty();
    m_summary.clear();
    m_rows.clear();
    m_blocks.clear();
}

CString CBrenFmt::WriteXml() const
{
    if (m_code == Again) {
        auto parameter = [this](std::size_t i) { return i < m_echo.size() ? m_echo[i] : CString(); };
        // The first two entries are market and command. Raising the size to at least 2 keeps the
        // unsigned subtraction from wrapping: one entry gives 0 parameters, five give 3, written
        // as P0 to P2 from entries 2 to 4.
        auto count = std::max<std::size_t>(m_echo.size(), 2) - 2;
        auto xml = FormatText(
            "<Request Cmd='%d' SubCmd= '%d'>\r\n\t<ParametersArray Count='1'>\r\n\t\t<Parameters Count='%d'>\r\n",
            std::atoi(parameter(0)), std::atoi(parameter(1)), count);
        for (std::size_t i = 0; i < count; ++i)
            xml += FormatText("\t\t\t<P%d>%s</P%d>\r\n", i, XmlEscape(m_echo[i + 2]), i);
        return xml + "\t\t</Parameters>\r\n\t</ParametersArray>\r\n</Request>\r\n";
    }

    auto xml = FormatText("<?xml version='1.0' encoding='big5' ?>\r\n<Result Code='%d'>\r\n", m_code);
    xml.reserve(xml.size() + m_recordsXml.size() + m_infoXml.size() + 1024);
    if (m_code) {
        xml += FormatText(
            "\t<Error>\r\n\t\t<ErrCode>%s</ErrCode>\r\n\t\t<Desc>%s</Desc>\r\n\t\t<ClientError>%d</ClientError>\r\n"
            "\t\t<ExtraMsg>%s</ExtraMsg>\r\n\t</Error>\r\n",
            m_errCode, m_description, m_clientError, m_extraMessage);
    }
    xml += FormatText("\t<Data>\r\n\t\t<ServerTime>%s</ServerTime>\r\n", XmlEscape(m_serverTime));
    xml += m_infoXml;

    // Verbatim XML wins over the collected fields; both are never written. The records below
    // follow the same rule.
    if (!m_summaryXml.empty()) {
        xml += m_summaryXml;
    } else if (!m_summary.empty()) {
        xml += "\t\t<Summary  ";
        AppendFields(xml, m_summary);
        xml += " />\r\n";
    }

    if (!m_recordsXml.empty()) {
        xml += m_recordsXml;
    } else if (!m_rows.empty()) {
        xml += "\t\t<Records>\r\n";
        for (auto& row : m_rows) {
            xml += "\t\t\t<Record  ";
            AppendFields(xml, row.Fields);
            // A row without details closes itself. With details it stays open and gets its end tag
            // after them.
            xml += row.Details.empty() ? " />\r\n" : " >\r\n";
            for (auto& detail : row.Details) {
                xml += "\t\t\t\t<Detail ";
                AppendFields(xml, detail);
                xml += " />\r\n";
            }
            if (!row.Details.empty())
                xml += "\t\t\t</Record>\r\n";
        }
        xml += "\t\t</Records>\r\n";
    }

    if (!m_blocks.empty()) {
        xml += "<OrderBlocks>\r\n";
        for (auto& block : m_blocks) {
            // Empty blocks are left out, but the enclosing element is written even when no block
            // has rows.
            if (block.Rows.empty())
                continue;
            xml += FormatText("<OrderBlock id='%s' mk='%s'>\r\n", XmlEscape(block.id), XmlEscape(block.mk));
            for (auto& row : block.Rows) {
                xml += "<Record ";
                AppendFields(xml, row);
                xml += " />\r\n";
            }
            xml += "</OrderBlock>\r\n";
        }
        xml += "</OrderBlocks>\r\n";
    }
    xml += "\t</Data>\r\n</Result>";
    return xml;
}

void TakeOverRecords(CBrenFmt& writer, CResultSet&& later)
{
    auto* set = writer.GetResultSet();
    if (!set)
        return;
    // Moves the records behind those already there, so the set owns them from here on.
    std::ranges::move(later.Records, std::back_inserter(set->Records));
    RaiseLatest(writer, later.LatestDate, later.LatestTime);
}

void RaiseLatest(CBrenFmt& writer, int date, double time)
{
    auto* set = writer.GetResultSet();
    // Date and time are replaced as a pair and only by a later one, so the order of the calls
    // doesn't matter.
    if (set && CompareIntDoublePair(date, time, set->LatestDate, set->LatestTime) > 0) {
        set->LatestDate = date;
        set->LatestTime = time;
    }
}

}
