#pragma once

#include "modules/tsOryx/engine/RequestRecord.h"
#include "modules/tsOryx/requests/ParserEngine.h"

#include <memory>

namespace oryx {

class CFormBuffer;

// What the result takes from a reply.
enum class ReplyContent {
    Rows,
    Summary, // the only row; none of several
    Element, // the Data element as it stands
    Text, // a page of text for a browser
};

// What is fixed about a page. Whatever a request decides by itself, it overrides instead.
struct RequestPage {
    const char* page = ""; // "eOrder.aspx"
    const char* api = ""; // "eOrder": the caller may carry this request itself
    bool isOrder = false; // goes to the order server, with the password at level 0 too
    bool isAction = false; // no order, but it moves money or changes something else
    bool needsSignature = false;
    bool needsPassword = false; // sends it at level 0 although it's no order
    bool manyAccounts = false;
    bool manyRows = false;

    ReplyContent content = ReplyContent::Rows;
    const FieldTable* rows = nullptr; // null: none are read; OnRowEnd may add to what the table gives
    const FieldTable* details = nullptr;
    RowSort sort = RowSort::None;
    int (*compare)(XmlElement a, XmlElement b) = nullptr; // negative, 0 or positive
};

// Base of the requests, one class for each page of the broker. An object describes one call: it writes the form and
// reads the reply. std::out_of_range (a row or account that is too short) ends the run with code 8001.
//
//     class CXMLParser_ETDate : public CXMLParser {
//     public:
//         CXMLParser_ETDate() : CXMLParser({ .page = "etdate.aspx", .rows = &DateRows }) { }
//         int OnRowEnd(...) override;
//     };
//     const Command<CXMLParser_ETDate> tradeDates(Market::Stock, { 61 }); // see Commands.h
class CXMLParser : public IParserCallback, public ISortCallback {
public:
    explicit CXMLParser(const RequestPage& page = {})
        : m_page(page)
    {
    }
    CXMLParser(const CXMLParser&) = delete;
    CXMLParser& operator=(const CXMLParser&) = delete;
    virtual ~CXMLParser() = default;

    int OnRowBegin(XmlElement row, int context, int index, IParserContext& engine) override;
    int OnRowFieldMissing(XmlElement, const FieldEntry&, int, int, IParserContext&) override { return 0; }
    int OnRowEnd(XmlElement, int, int, IParserContext&) override { return 1; }
    int OnDetailBegin(XmlElement, int, int, int, IParserContext&) override { return 1; }
    int OnDetailFieldMissing(XmlElement, const FieldEntry&, int, int, int, IParserContext&) override { return 0; }
    int OnDetailEnd(XmlElement, int, int, int, IParserContext&) override { return 1; }
    int CompareRows(int, XmlElement a, XmlElement b) override { return m_page.compare ? m_page.compare(a, b) : 0; }

    // ---- The request ----
    virtual void BuildRequest(int passwordMode, const CString& server, const TSAccounts& accounts, const TSCARecord* ca,
        const TSRows& rows, CBrenFmt& writer);
    virtual void BuildMixedBody(int passwordMode, const CString& server, const TSAccounts& accounts, const TSRows& rows,
        const TSBlockMap* blocks, CBrenFmt& writer, int market, int command);
    virtual std::string BuildForm(
        int passwordMode, const TSAccounts& accounts, const TSCARecord* ca, const TSRows& rows, CBrenFmt& writer);
    virtual CString GetPageName() const { return m_page.page; }
    virtual CString GetApiName() const { return m_page.api; }
    virtual int SendsPassword(int passwordMode) const
    {
        return passwordMode == 1 || (passwordMode == 0 && (m_page.isOrder || m_page.needsPassword));
    }
    virtual int AllowsManyAccounts() const { return m_page.manyAccounts; }
    virtual int IsMultiRow() const { return m_page.manyRows; }
    virtual int NeedsCASign() const { return m_page.needsSignature; }
    virtual int AllowsEncryption() const { return 1; }
    virtual int IsOrderRequest() const { return m_page.isOrder; }
    // Whether it makes a difference if the broker did it: then a lost answer is unclear, not a failure.
    virtual int IsAction() const { return m_page.isAction || IsOrderRequest(); }
    virtual int IsAnyRequest() const { return 1; }
    // The parameters are secret themselves (a change of password): no log shows them.
    virtual int HidesParameters() const { return 0; }
    // Turns the caller's values into the broker's, in place; called once for each row, in order, right before it is
    // written.
    virtual void MapParameterRow(TSTexts& row, const TSAccounts& accounts, CBrenFmt& writer) { }

    // ---- The reply ----
    virtual void OnReplyReceived(TSRequestRecord& record) { } // RunBatchByUrl only; may rewrite the reply
    // Orders whose reply names fewer are unclear, not done.
    virtual int NeedsReplyRow() const { return IsAction() && m_page.content == ReplyContent::Rows; }
    virtual void ResetReplyState();
    virtual int IsXmlReply() const { return 1; }
    virtual int ParseTextReply(const CString& reply) { return 0; } // only when IsXmlReply is 0, like the next
    virtual int WriteTextResult(CBrenFmt& writer) { return 0; }
    virtual int ParseReply(const CString& reply, CBrenFmt& writer);
    // The /Result element. 0 or an exception: not what was expected; a thrown int is the number of the message.
    virtual int ParseElement(XmlElement result, CBrenFmt& writer);

    int ProcessReply(TSRequestRecord& record, CBrenFmt& writer); // 1 when it was read without an error
    bool ReadError(XmlElement result); // into ErrorCode and so on
    int ReadServerTime(XmlElement element);
    int ReadResetTime(XmlElement element);
    static bool ReadErrCodeAttributes(XmlElement element, CString& code, CString& message);
    void CopyErrorToWriter(CBrenFmt& writer, int code);
    void SetErrorText(CBrenFmt& writer, int code, const CString& text);
    void SetErrorResource(CBrenFmt& writer, int code, UINT messageId);

    // ---- What the run hands over ----
    void SetSessionLists(const TSTexts& userIds, const TSTexts& accountIds, const CString& loginInfo);
    int SetRowObjects(const TSRowObjects* objects);
    const TSTexts* GetRowObject(int index = -1) const; // -1: that of the row being built; null when there is none
    bool ShouldLogContent(int optionBits) const;
    const CString& GetUrlText() const { return Url; }
    const std::string& GetBodyText() const { return Body; }

    // ---- Values as the broker writes them; numbers come and go as texts ----
    static CString TradeTypeToCode(const CString& number); // 1 to 6: B, S, MB, MS, OB, OS
    static CString CodeToTradeType(std::string_view code);
    static CString ConditionToCode(const CString& number); // 0 to 2: R, F, I
    static CString CodeToCondition(std::string_view code); // "99" for anything else
    static CString KindToCode(const CString& number); // 0, 1: S, F
    static CString ZeroOneToCode(std::string_view text); // "0", "1", else "999"
    static CString YesFlags3(std::string_view a, std::string_view b, std::string_view c); // 1, 2, 4
    static CString YesFlags4(
        std::string_view a, std::string_view b, std::string_view c, std::string_view d); // 1, 2, 8 (c), 4 (d)
    static int CheckStatusA(CString& status); // of an event; 0 and "99" for an unknown one
    static int CheckStatusB(CString& status);
    static CString StatusFlagC(const CString& status); // "0" while the order lives
    static CString StatusFlagD(const CString& status);
    static CString StateFromStatus(const CString& status, const CString& quantity); // "0", "1" failed, "2"
    static CString SubtractByStatus(
        std::string_view a, std::string_view b, std::string_view c, std::string_view status);
    static CString SubtractByStatusFloat(const CString& a, const CString& b, const CString& c, const CString& status);
    static CString DifferenceByStatus(std::string_view a, std::string_view b, std::string_view status);
    static CString Difference(std::string_view a, std::string_view b);
    static CString DifferenceFloat(const CString& a, const CString& b); // 6 decimals
    static CString Sum(std::string_view a, std::string_view b);
    static CString Product4(const CString& a, const CString& b); // 4 decimals
    static CString Net3(const CString& a, const CString& b, const CString& c); // a + b - c
    static CString Net3Float(const CString& a, const CString& b, const CString& c); // 6 decimals
    static CString NetIfNotNegative(const CString& a, const CString& b, const CString& c, const CString& d);
    static CString SplitBoardUnits(const CString& a1, const CString& a2, const CString& a3, const CString& b1,
        const CString& b2, const CString& b3, const CString& symbol, bool oddPart);
    // "yyyymmdd hhmmss..." to yyyymmdd and hhmmss; outputs stay when it fails.
    static int GetUnitSize(const CString& symbol);

    CString ErrorCode;
    CString ErrorMessage;
    CString ExtraMessage;
    CString ServerTime;
    CString ResetTime1;
    CString ResetTime2;
    CString Url;
    std::string Body;
    int RequestOption = 0; // a request's own
    CString ClientText;
    CString CallerText; // of RunByUrl; empty: an order of several markets
    CString Stamp; // time of the form (t0), set before MapParameterRow is called
    const TSRowObjects* RowObjects = nullptr;
    int CurrentRow = -1;
    std::size_t RowsSent = 1;
    TSTexts UserIds;
    TSTexts AccountIds;
    CString LoginInfoText;

private:
    int ReadRows(XmlElement result, CBrenFmt& writer);
    void SelectRow(std::size_t index);
    std::string BuildBlocks(const TSBlockMap& blocks, CBrenFmt& writer, int market, int command);
    CFormBuffer StartForm(int passwordMode, const TSAccounts& accounts);
    int Refuse(CBrenFmt& writer, UINT messageId); // a reply that can't be understood

    RequestPage m_page;
    std::vector<pugi::xml_document> m_longList; // the reply's rows, when they were loaded apart
};

}
