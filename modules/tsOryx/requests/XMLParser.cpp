#include "modules/tsOryx/requests/XMLParser.h"

#include "modules/tsOryx/engine/Cipher.h"
#include "modules/tsOryx/engine/FormBuffer.h"
#include "modules/tsOryx/engine/RIRObj.h"
#include "modules/tsOryx/engine/Texts.h"
#include "modules/tsOryx/requests/Conversions.h"

#include <algorithm>
#include <iterator>

namespace oryx {

namespace {

constexpr int ReplyFailed = 8200;
constexpr UINT IdBlankReply = 4004;

std::size_t CountRows(XmlElement result)
{
    std::size_t count = 0;
    for (auto data : result.children("Data")) {
        auto rows = data.children("Row");
        count += static_cast<std::size_t>(std::distance(rows.begin(), rows.end()));
    }
    return count;
}

// The broker looked at the form (E0..) or at the order (E1..) and says no. Any other error, as that of a busy server,
// may come after the order was taken.
bool IsRefusal(const CString& code)
{
    return code.GetLength() == 4 && (code.Left(2) == "E0" || code.Left(2) == "E1");
}

bool IsOne(const TSTexts& row, std::size_t index)
{
    return index < row.size() && row[index] == "1";
}

struct BlockKind {
    CString mk;
    CString orderType = "NEW";
};

// How the broker files a block: by its account, and for orders of several markets by the first order's marks.
BlockKind KindOfBlock(int accountKind, int market, int command, const TSTexts& marks)
{
    BlockKind kind;
    bool isMix = market == 6;
    bool isNew = isMix && command == 1;
    bool isCancel = isMix && command == 2;
    if (accountKind == 1) {
        kind.mk = isMix ? "S" : "";
        if ((isNew || isCancel) && IsOne(marks, 1))
            kind.orderType = "OLD";
        if ((isNew || isCancel) && IsOne(marks, 2))
            kind.mk = "EMG";
    } else if (accountKind == 2) {
        kind.mk = "F";
        if ((isNew && IsOne(marks, 10)) || (isCancel && IsOne(marks, 3)))
            kind.orderType = "OLD";
    } else if (accountKind == 3) {
        kind.mk = "HK";
    }
    return kind;
}

}

// ---- The form -----------------------------------------------------------------------------------------------------

void CXMLParser::BuildRequest(int passwordMode, const CString& server, const TSAccounts& accounts, const TSCARecord* ca,
    const TSRows& rows, CBrenFmt& writer)
{
    Url = server + GetPageName();
    Body = BuildForm(passwordMode, accounts, ca, rows, writer);
}

CFormBuffer CXMLParser::StartForm(int passwordMode, const TSAccounts& accounts)
{
    Stamp = MakeTimeStamp();
    CFormBuffer form(ClientText, Stamp);
    form.SetSessionInfo(UserIds, AccountIds, LoginInfoText);
    if (accounts.size() == 1 || (accounts.size() > 1 && AllowsManyAccounts()))
        form.AddStandardFields(accounts, SendsPassword(passwordMode));
    return form;
}

void CXMLParser::SelectRow(std::size_t index)
{
    if (RowObjects)
        CurrentRow = index < RowObjects->size() ? static_cast<int>(index) : -1;
}

std::string CXMLParser::BuildForm(
    int passwordMode, const TSAccounts& accounts, const TSCARecord* ca, const TSRows& rows, CBrenFmt& writer)
{
    auto form = StartForm(passwordMode, accounts);
    if (NeedsCASign() && ca && !ca->front().IsEmpty())
        form.AddCAFields(*ca);
    if (IsMultiRow()) {
        RowsSent = rows.size();
        form.AddField("p0", FormatText("%d", rows.size()));
        for (std::size_t i = 0; i < rows.size(); ++i) {
            SelectRow(i);
            auto row = rows[i];
            MapParameterRow(row, accounts, writer);
            if (std::any_of(row.begin(), row.end(), [](auto& value) { return value.Find('|') >= 0; }))
                throw std::invalid_argument("a value that would pass for two");
            form.AddJoinedField(FormatText("p%d", i + 1), row);
        }
    } else if (rows.size() == 1) {
        SelectRow(0);
        auto row = rows.front();
        MapParameterRow(row, accounts, writer);
        form.AddParameters(row);
    }
    CurrentRow = -1;
    return form.TakeText();
}

void CXMLParser::BuildMixedBody(int passwordMode, const CString& server, const TSAccounts& accounts, const TSRows& rows,
    const TSBlockMap* blocks, CBrenFmt& writer, int market, int command)
{
    Url = server + GetPageName();
    auto form = StartForm(passwordMode, accounts);
    if (CallerText.IsEmpty()) {
        if (!blocks || blocks->empty())
            throw std::out_of_range("no blocks");
        form.AddField("p0", BuildBlocks(*blocks, writer, market, command));
    } else if (rows.size() == 1) {
        SelectRow(0);
        auto row = rows.front();
        MapParameterRow(row, accounts, writer);
        form.AddParameters(row);
    }
    CurrentRow = -1;
    Body = form.TakeText();
}

std::string CXMLParser::BuildBlocks(const TSBlockMap& blocks, CBrenFmt& writer, int market, int command)
{
    constexpr std::size_t caOrder[] = { 3, 0, 1, 5, 4, 2, 6 };
    RowsSent = 0;
    std::string xml = "<Result>";
    for (auto& [number, block] : blocks) {
        auto* account = block.Accounts.at(0);
        auto* marks = block.RowObjects.at(0);
        if (!account || !marks)
            throw std::invalid_argument("a block that can't be filed");
        RowObjects = &block.RowObjects;
        writer.AddResultBlock();

        std::string rows;
        for (std::size_t i = 0; i < block.Rows.size(); ++i) {
            SelectRow(i);
            auto row = block.Rows[i];
            MapParameterRow(row, block.Accounts, writer);
            rows += FormatText("<Row aid='%s' ", XmlEscape(row.at(0)));
            for (std::size_t k = 1; k < row.size(); ++k)
                rows += FormatText(" p%d='%s'", k - 1, XmlEscape(row[k]));
            rows += " />";
        }
        RowsSent += block.Rows.size();
        for (std::size_t i = 0; i < std::size(caOrder); ++i)
            rows += FormatText("<CA%d>%s</CA%d>", i, XmlEscape(block.CA[caOrder[i]]), i);
        auto kind = KindOfBlock(account->MarketKind, market, command, *marks);
        xml += FormatText("<Data id='%s' mk='%s' orderType='%s'>%s</Data>", XmlEscape(account->BlockId), kind.mk,
            kind.orderType, rows);
    }
    RowObjects = nullptr;
    return xml + "</Result>";
}

// ---- What the run hands over --------------------------------------------------------------------------------------

void CXMLParser::SetSessionLists(const TSTexts& userIds, const TSTexts& accountIds, const CString& loginInfo)
{
    AddMissing(UserIds, userIds);
    AddMissing(AccountIds, accountIds);
    LoginInfoText = loginInfo;
}

int CXMLParser::SetRowObjects(const TSRowObjects* objects)
{
    if (objects)
        RowObjects = objects;
    return objects != nullptr;
}

const TSTexts* CXMLParser::GetRowObject(int index) const
{
    if (index == -1)
        index = CurrentRow;
    bool isThere = RowObjects && index >= 0 && index < std::ssize(*RowObjects);
    return isThere ? (*RowObjects)[index] : nullptr;
}

bool CXMLParser::ShouldLogContent(int optionBits) const
{
    return (optionBits & 1 && IsOrderRequest()) || (optionBits & 2 && NeedsCASign())
        || (optionBits & 4 && IsAnyRequest());
}

// ---- The reply ----------------------------------------------------------------------------------------------------

void CXMLParser::ResetReplyState()
{
    for (auto* text : { &ErrorCode, &ErrorMessage, &ExtraMessage, &ServerTime })
        text->Empty();
}

int CXMLParser::ProcessReply(TSRequestRecord& record, CBrenFmt& writer)
{
    ResetReplyState();
    int isRead = 0;
    if (IsXmlReply()) {
        isRead = ParseReply(record.ReplyText, writer);
    } else if (!ParseTextReply(record.ReplyText)) {
        Refuse(writer, IdWrongFormat);
    } else if (!ErrorCode.IsEmpty() || !ErrorMessage.IsEmpty()) {
        CopyErrorToWriter(writer, ReplyFailed);
    } else {
        isRead = WriteTextResult(writer);
        if (!isRead)
            Refuse(writer, IdUnexpectedFormat);
    }
    if (!isRead)
        record.ErrorCode = writer.GetCode();
    return isRead;
}

int CXMLParser::Refuse(CBrenFmt& writer, UINT messageId)
{
    SetErrorResource(writer, ReplyFailed, messageId);
    if (IsAction())
        writer.SetUnclear();
    return 0;
}

int CXMLParser::ParseReply(const CString& reply, CBrenFmt& writer)
{
    pugi::xml_document document;
    if (!AreRowsIndependent() || !LoadLongList(reply, document, m_longList)) {
        m_longList.clear();
        if (!LoadDocumentText(reply, document))
            return Refuse(writer, IdWrongFormat);
    }
    auto result = document.child("Result");
    if (!result)
        return Refuse(writer, IdUnexpectedFormat);
    if (ReadError(result)) {
        CopyErrorToWriter(writer, ReplyFailed);
        if (IsAction() && !IsRefusal(ErrorCode))
            writer.SetUnclear();
        return 0;
    }
    ReadServerTime(result);
    writer.SetServerTime(ServerTime);
    if (!ReadResetTime(result))
        ReadResetTime(result.child("Data"));
    writer.SetResetTime(ResetTime1, ResetTime2);
    try {
        if (!ParseElement(result, writer))
            return Refuse(writer, IdUnexpectedFormat);
    } catch (int messageId) {
        return Refuse(writer, static_cast<UINT>(messageId));
    } catch (...) {
        return Refuse(writer, IdUnexpectedFormat);
    }
    if (!ErrorCode.IsEmpty() || !ErrorMessage.IsEmpty()) { // of its only row
        CopyErrorToWriter(writer, ReplyFailed);
        return 0;
    }
    if (NeedsReplyRow() && CountRows(result) < std::max<std::size_t>(RowsSent, 1))
        return Refuse(writer, IdBlankReply);
    return 1;
}

int CXMLParser::ParseElement(XmlElement result, CBrenFmt& writer)
{
    switch (m_page.content) {
    case ReplyContent::Rows:
    case ReplyContent::Summary:
        return ReadRows(result, writer);
    case ReplyContent::Element: {
        auto data = result.child("Data");
        if (data)
            writer.SetInfoXml("<Info>" + ElementXml(data) + "</Info>");
        return static_cast<bool>(data);
    }
    case ReplyContent::Text: {
        CString text;
        SelectText(result, ".", text);
        if (IsAction() && CString(text).Trim().IsEmpty())
            throw static_cast<int>(IdBlankReply);
        text.Replace("]]>", "]]]]><![CDATA[>"); // it can't end the section
        writer.SetRecordsXml("<Info><Data><![CDATA[" + text.Std() + "]]></Data></Info>");
        return 1;
    }
    }
    return 0;
}

// The only row of an action tells whether it was done.
int CXMLParser::OnRowBegin(XmlElement row, int, int, IParserContext&)
{
    if (!m_page.isAction || m_page.manyRows || ReadErrCodeAttributes(row, ErrorCode, ErrorMessage))
        return 1;
    if (auto code = AttributeText(row, "Code"); !IsSuccess(code)) {
        ErrorCode = code;
        ErrorMessage = ReadAttribute(row, "Msg", AttributeText(row, "CodeMsg"));
    }
    return 1;
}

int CXMLParser::ReadRows(XmlElement result, CBrenFmt& writer)
{
    if (!m_page.rows)
        return 1;
    bool isSummary = m_page.content == ReplyContent::Summary;
    auto* set = writer.GetResultSet();
    CParserEngine engine(writer, isSummary || !set || set->WantsRowsInXml);
    engine.SetSort(this, m_page.sort);
    engine.SetLongList(m_longList);
    if (!engine.ParseData(result, *m_page.rows, this, isSummary ? RowMode::Summary : RowMode::Records, m_page.details))
        return 0;
    isSummary ? writer.SetSummaryXml(std::move(engine.GetText())) : writer.SetRecordsXml(std::move(engine.GetText()));
    return 1;
}

bool CXMLParser::ReadError(XmlElement result)
{
    auto error = result.child("Error");
    ErrorCode = ReadAttribute(error, "Code");
    ErrorMessage = ReadAttribute(error, "Msg");
    ExtraMessage = ReadAttribute(error, "ExtraMsg");
    return !ErrorCode.IsEmpty() || !ErrorMessage.IsEmpty();
}

int CXMLParser::ReadServerTime(XmlElement element)
{
    ServerTime = ReadAttribute(element, "ServerTime");
    return static_cast<bool>(element);
}

int CXMLParser::ReadResetTime(XmlElement element)
{
    auto text = ReadAttribute(element, "ResetTime");
    bool isValid = text.GetLength() == 13 && text[6] == '-';
    ResetTime1 = isValid ? text.Left(6) : CString();
    ResetTime2 = isValid ? text.Right(6) : CString();
    return isValid;
}

bool CXMLParser::ReadErrCodeAttributes(XmlElement element, CString& code, CString& message)
{
    code = ReadAttribute(element, "ErrCode");
    message = ReadAttribute(element, "ErrMsg");
    return !code.IsEmpty() || !message.IsEmpty();
}

void CXMLParser::CopyErrorToWriter(CBrenFmt& writer, int code)
{
    writer.SetCode(code);
    writer.SetErrCode(ErrorCode);
    writer.SetDescription(ErrorMessage);
    writer.SetExtraMessage(ExtraMessage);
}

void CXMLParser::SetErrorText(CBrenFmt& writer, int code, const CString& text)
{
    ErrorCode = FormatText("%d", code);
    ErrorMessage = text;
    CopyErrorToWriter(writer, code);
}

void CXMLParser::SetErrorResource(CBrenFmt& writer, int code, UINT messageId)
{
    SetErrorText(writer, code, GetModuleText(messageId));
}

}
