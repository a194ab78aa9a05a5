#pragma once

#include "libs/broker/tsobj.h"

namespace oryx {

// Collects the outcome of one run, writes it as the result document and mirrors it into the caller's result set.
class CBrenFmt {
public:
    struct Detail {
        TSTexts Fields;
    };
    struct Row {
        TSTexts Fields;
        std::vector<TSTexts> Details;
    };
    struct OrderBlock {
        CString id;
        CString mk;
        std::vector<TSTexts> Rows;
    };

    static constexpr int Again = 100; // the result is a request document

    void AttachResultSet(CResultSet* set) { m_set = set, SetCode(m_code, m_clientError); }
    CResultSet* GetResultSet() const { return m_set; }

    // `clientError` 1: the run itself failed, before there was a reply.
    void SetCode(int code, int clientError = 0);
    void SetEcho(int code, TSTexts parameters); // market, command, parameters of the next request
    void SetErrCode(std::string_view text);
    void SetErrCodeNumber(int number) { SetErrCode(FormatText("%d", number)); }
    void SetDescription(std::string_view text);
    void SetExtraMessage(std::string_view text);
    void SetServerTime(const CString& time);
    void SetResetTime(const CString& first, const CString& second);
    // Orders that may have been taken although no clear answer came.
    void SetUnclear();

    // XML as it stands, in place of the elements built from the lists below.
    void SetInfoXml(std::string xml) { m_infoXml = std::move(xml); } // with its <Info> element
    void SetRecordsXml(std::string xml) { m_recordsXml = std::move(xml); }
    void SetSummaryXml(std::string xml) { m_summaryXml = std::move(xml); }

    void SetSummaryFields(TSTexts fields) { m_summary = std::move(fields); }
    void AddRow(TSTexts fields) { m_rows.push_back({ std::move(fields), {} }); }
    std::vector<Row>& GetRows() { return m_rows; }

    // Orders of several markets: blocks of rows in the document, blocks of records in the result set.
    int AddOrderBlock(const CString& id, const CString& mk);
    std::vector<TSTexts>* GetLastBlockRows() { return m_blocks.empty() ? nullptr : &m_blocks.back().Rows; }
    int AddResultBlock();
    CResultBlock* GetResultBlock(int index); // the last one for -1 and beyond the end; null when there is none
    int CurrentBlock = 0;

    int GetCode() const { return m_code; }
    int GetOutcome() const; // TSRUN
    const CString& GetErrCode() const { return m_errCode; }
    const CString& GetDescription() const { return m_description; }

    // Forgets rows and errors; verbatim XML and the result set stay.
    void Reset();
    CString WriteXml() const;

private:
    int m_code = 0;
    int m_clientError = 0;
    bool m_isUnclear = false;
    CString m_errCode; // this and the next two escaped
    CString m_description;
    CString m_extraMessage;
    CString m_serverTime;
    TSTexts m_summary;
    std::vector<Row> m_rows;
    TSTexts m_echo;
    std::string m_infoXml;
    std::string m_recordsXml;
    std::string m_summaryXml;
    std::vector<OrderBlock> m_blocks;
    CResultSet* m_set = nullptr;
};

// ---- Records in the caller's result set; without a set they do nothing ----------------------------------------------

// The record stays valid as long as the set; null without one.
template <class Record> Record* AddRecord(CBrenFmt& writer, std::unique_ptr<Record> record)
{
    auto* set = writer.GetResultSet();
    auto* kept = record.get();
    if (!set)
        return nullptr;
    set->Records.push_back(std::move(record));
    return kept;
}

// By its number from the start of the set; null when it's missing or of another class.
template <class Record> Record* RecordAt(CBrenFmt& writer, int index)
{
    auto* set = writer.GetResultSet();
    if (!set || index < 0 || index >= std::ssize(set->Records))
        return nullptr;
    return dynamic_cast<Record*>(set->Records[index].get());
}

void RaiseLatest(CBrenFmt& writer, int date, double time);
void TakeOverRecords(CBrenFmt& writer, CResultSet&& later); // as if they had been added one by one

}
