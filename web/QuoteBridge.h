#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "libs/web/HtmlExternal.h"

#include <array>
#include <map>

// Live data for a page: quotes, ticks and the data service's pieces of HTML. The page subscribes, reads, and hears of
// changes through events.
class CQuoteBridge : public CHtmlExternal {
public:
    ~CQuoteBridge() override { UnregisterHtmlData(); }

    virtual void FireEvent(const CString& name, const std::vector<CString>& arguments = {}) = 0;

    int SetQuoteSymbols(const CString& symbols) override;
    void ClearQuoteSymbols() override;
    int AddTickSymbol(const CString& symbol, const CString& kinds) override;
    void RemoveTickSymbol(const CString& symbol, const CString&) override;
    int ReadQuoteFields(const CString& symbols, const CString& fields, CString& text) override;
    int ReadTickFields(const CString& symbol, const CString& fields, const CString& range, CString& text) override;
    int SetQuoteSymbolsJSON(char** json) override;
    int AddTickJSON(char** json) override;
    int ReadSymbolQuoteJSON(char** json, CString& text) override;
    int ReadTickJSON(char** json, CString& text) override;

    void AddHtmlData(const CString& key1, const CString& key2, const CString& key3) override;
    void RemoveHtmlData(const CString& key1, const CString& key2, const CString& key3) override;
    void ClearHtmlData(const CString& key1, const CString& key2, const CString& key3) override;
    void GetHtmlData(const CString& key1, const CString& key2, const CString& key3, CString& data) override;

    // Quote events are gathered, one for each symbol, since each costs the page a call; true: some wait now.
    bool TakeNotify(const DataNotify& notify);
    void FireQuoteEvents();

    // What a page has subscribed to.
    struct PageData {
        CString quoteSymbols;
        std::map<CString, std::vector<int>> tickKinds; // by symbol
        std::set<std::array<CString, 3>> htmlKeys;
    };
    PageData GetPageData() const { return { m_quoteSymbols, m_tickKinds, m_htmlKeys }; }
    void StopPageData(); // the page goes
    void ResumePageData(const PageData& data); // it has stayed
    void ReleasePageFeeds(bool isShown); // a hidden page hears nothing, and catches up when it comes back
    void RefreshPooledSymbols();
    void ResetHtmlData();

private:
    using HtmlKey = std::array<CString, 3>;

    int AddTicks(const CString& symbol, std::vector<int> kinds);
    bool SubscribeTicks(const CString& symbol, const std::vector<int>& kinds);
    void TellTicks(const DataNotify& notify, const CString& symbol);
    void NoteAskedIds();
    void UnregisterHtmlData();

    CStockkeyPoolMgr m_quotes, m_ticks;
    unsigned long m_quoteList = 0;
    CString m_quoteSymbols;
    std::map<CString, std::vector<int>> m_tickKinds; // by symbol
    std::map<CString, CString> m_askedIds; // by the present ones, of stocks that the page knows from another board
    std::map<CString, int> m_changedQuotes; // the kind of the last notification
    std::set<HtmlKey> m_htmlKeys;
    std::map<HtmlKey, CString> m_htmlCache;
    bool m_isShown = true;
};
