/*
 * Gives a window ready answers to what a browser control and its pages ask, so that it overrides
 * just the calls it serves. CQOHtmlCtrl holds the object by a plain pointer that SetHtmlExternal
 * sets, so the pointer must be set to null before the object goes if the control lives on. Answers
 * come back as an int or through a reference or pointer parameter, which the empty bodies leave as
 * the caller set it. Write `override` in derived classes: with a slip in the parameters the empty
 * body would go on being called.
 */
#pragma once

#include "platform/coll/arrays.h"
#include "platform/text/string.h"

// How a browser control reaches the window that shows it: its events, and what pages call on their external object. The
// order is that of the pages' bridge. All calls come on the user-interface thread, perhaps inside another message. What
// a window does not serve does nothing; an out text is assigned only when there is something to say.
class CHtmlExternal {
public:
    virtual ~CHtmlExternal() = default;

    virtual void SetPageTitle(const CString& address, const CString& title) { }
    virtual void SetPageInfo(const CString& area, const CString& symbol, const CString& mode) { }
    // The parameters without names are still part of the signature, so an override has to list
    // them.
    virtual void FindSymbol(const CString& query, const CString&, const CString&, CString& result) { }
    virtual void OpenSymbolPage(const CString& symbol, const CString& mode) { }
    virtual void OpenSymbolChart(const CString& symbol, const CString&) { }
    virtual void AddToSymbolList(const CString& symbols, const CString&) { }
    virtual void SetSymbolInput(const CString& text) { }
    virtual void SetFrameTexts(const CString& first, const CString& second, const CString& third) { }
    virtual void GetFrameText(int index, CString& value) { }
    virtual void SetNeighbourSymbols(const CString& previous, const CString& next) { }
    // Two whole numbers joined by a capital X without spaces, as in "800X600".
    virtual void GetViewSize(CString& size) { } // "%dX%d"
    virtual void OnDocumentComplete(const CString& address) { }
    // The empty body leaves `cancel` untouched, so the caller has to give it a value before the
    // call. `postData` is no const reference: an override can change the bytes in place.
    virtual void OnBeforeNavigate(const char* address, unsigned long flags, const char* target, CByteArray& postData,
        const char* headers, int* cancel)
    {
    }
    virtual void OnPageStayed() { } // the navigation that began last has brought no page
    virtual void GetPaneState(int* isActive) { }
    virtual void ShowQuickMenu(const CString& symbol) { }
    // Nothing is kept here: a value set by this call comes back from GetFrameNamedText only in a
    // window that serves both.
    virtual void SetFrameNamedText(const CString& name, const CString& value) { }
    virtual void GetFrameNamedText(const CString& name, CString& value) { }
    virtual void OnWriteLog(const CString& text) { }
    virtual void GetHtmlData(const CString& key1, const CString& key2, const CString& key3, CString& data) { }
    virtual void AddHtmlData(const CString& key1, const CString& key2, const CString& key3) { }
    virtual void RemoveHtmlData(const CString& key1, const CString& key2, const CString& key3) { }
    virtual void ClearHtmlData(const CString& key1, const CString& key2, const CString& key3) { }
    virtual void GetAppValue(const CString& name, const CString& argument, const CString&, CString& value) { }
    virtual void SetFlag(const CString& name, const CString& value) { }
    virtual void OpenUrlPopup(const CString& address) { }
    virtual void OpenUrlItem(const CString& text) { }
    virtual void SetQueryRange(const CString& list, const CString& from, const CString& to) { }
    virtual void GetQueryRange(const CString&, const CString&, const CString&, CString& text) { }
    virtual void ReadRegistry(const CString& path, int* exists) { }
    virtual void DownloadFile(const CString&, const CString& address, const CString&, int* isDone) { }
    virtual void RelayoutControl() { }
    // 0 is the default answer of the quote and tick calls, whereas ExecCommand and the OnAction
    // calls further down answer 1.
    virtual int SetQuoteSymbols(const CString& symbols) { return 0; }
    virtual int AddTickSymbol(const CString& symbol, const CString& kinds) { return 0; }
    virtual void ClearQuoteSymbols() { }
    virtual void RemoveTickSymbol(const CString& symbol, const CString&) { }
    virtual int ReadQuoteFields(const CString& symbols, const CString& fields, CString& text) { return 0; }
    virtual int ReadTickFields(const CString& symbol, const CString& fields, const CString& range, CString& text)
    {
        return 0;
    }
    virtual void OpenSearchUrl(const CString& parameter) { }
    virtual void SetQueryRangeDetail(const CString& list, const CString& from, const CString& to) { }
    virtual void GetQueryRangeDetail(const CString&, const CString&, const CString&, CString& text) { }
    virtual void GetSymbolLists(const CString&, CString& text) { }
    virtual void GetTradeHoldings(const CString& account, CString& text) { }
    virtual void OnPageHook(const CString& text) { }
    virtual void DoPaneAction(const CString& name) { }
    virtual void SetPaneValue(const CString& name, const CString& value) { }
    virtual void GetPaneValue(const CString& name, CString& value) { }
    virtual void OnGetHtmlMenuData(const CString& group, const CString& menu) { }
    virtual void SetMenuXml(const CString& text) { }
    virtual void SetMenuParams(const CString& text) { }
    virtual void SetMenuCode(const CString& text) { }
    virtual void GetSymbolText(const CString& symbol, CString& text) { } // "%s %s"
    virtual void SetSymbolClassPages(const CString& list) { }
    // The default neither reads nor replaces the pointer behind `json`.
    virtual int SetQuoteSymbolsJSON(char** json) { return 0; }
    virtual int AddTickJSON(char** json) { return 0; }
    // The call inside is virtual, so a window that overrides ClearQuoteSymbols serves both;
    // override this one only where the two must differ.
    virtual void ClearQuoteSymbols2() { ClearQuoteSymbols(); }
    virtual int ReadSymbolQuoteJSON(char** json, CString& text) { return 0; }
    virtual int ReadTickJSON(char** json, CString& text) { return 0; }
    // Answers 1 although nothing was done, so that value doesn't tell the caller whether a window
    // served the command.
    virtual int ExecCommand(const CString& name, const CString& parameter, const CString&) { return 1; }
    virtual void SaveHtmlData(const CString& name, const CString& value) { }
    virtual void LoadHtmlData(const CString& name, CString& value) { }
    virtual int OnActionSubmit(const CString& parameter, const CString&) { return 1; }
    virtual int OnActionNavigate(const CString& parameter, const CString&) { return 1; }
    virtual int OnActionAlert(const CString& parameter, const CString&) { return 1; }
    virtual int OnActionNotify(const CString& parameter, const CString&) { return 1; }
    virtual int OnActionReserved(const CString& parameter, const CString&) { return 1; }
    // Not pure, so a window needn't override it, but its default isn't written inline as those
    // above are.
    virtual int OpenDefaultBrowser(const CString& address, const CString&);
};
