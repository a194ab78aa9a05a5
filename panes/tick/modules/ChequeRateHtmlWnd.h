#pragma once

#include "web/HtmlViewWnd.h"

#include <optional>

// What the user has chosen of the bills market: "<terms>-<underlyings>-<categories>", each numbers between commas.
struct ChequeSelection {
    static std::optional<ChequeSelection> Parse(const CString& text); // none unless there are three parts
    CString GetText() const { return terms + "-" + underlyings + "-" + categories; }
    bool IsComplete() const { return !terms.IsEmpty() && !underlyings.IsEmpty() && !categories.IsEmpty(); }
    UINT FindFault() const; // the text that says what is wrong; 0: nothing

    CString terms, underlyings, categories;
};

// A web page that chooses among the bills of a module: that of the chart of their rates.
class CTickChartChequeRateHtmlWnd : public CHtmlViewWnd {
public:
    DECLARE_DYNCREATE(CTickChartChequeRateHtmlWnd)

    CTickChartChequeRateHtmlWnd()
        : CTickChartChequeRateHtmlWnd({ "10,1,30", "1,2,3,4", "1,2" }, 10)
    {
    }

    const ChequeSelection& GetSelection() const { return m_selection; }
    void OnTradeDateChange(const CString& date);

    // CHtmlViewWnd
    void OnInitialView() override;
    bool Navigate(const CString&) override { return false; }
    void OnDocumentComplete(const CString&) override { }
    void OnBeforeNavigate(const char*, unsigned long, const char*, CByteArray&, const char*, int*) override { }
    void GetViewSize(CString&) override { }
    void SetQueryRange(const CString& terms, const CString& underlyings, const CString& categories) override;
    void GetQueryRange(const CString&, const CString&, const CString&, CString& text) override;

protected:
    CTickChartChequeRateHtmlWnd(ChequeSelection selection, int pageNumber);

    void PostNcDestroy() override { } // a member of its module
    void RestoreSelection();
    static void SendSelection(CWnd* target, const ChequeSelection& selection);
    void ShowFault(UINT text);

    ChequeSelection m_selection;

private:
    CString BuildPageAddress() const;
    LRESULT OnShowFault(WPARAM text, LPARAM);

    int m_pageNumber;

    DECLARE_MESSAGE_MAP()
};

// The same above a list of trades, which gets what is chosen.
class RIRChequeRateDetailHtmlWnd : public CTickChartChequeRateHtmlWnd {
public:
    DECLARE_DYNCREATE(RIRChequeRateDetailHtmlWnd)

    static constexpr int LineCount = 8; // of text, that it needs

    RIRChequeRateDetailHtmlWnd()
        : CTickChartChequeRateHtmlWnd({ "10,1,180", "1,2,3,4,5", "1,2,1" }, 12)
    {
    }

    void SetTargetWnd(HWND target) { m_target = target; }
    void ShowDealType(int dealType); // the only one of the list below; before OnInitialView

    void SetQueryRangeDetail(const CString& terms, const CString& underlyings, const CString& categories) override;
    void GetQueryRangeDetail(const CString&, const CString&, const CString&, CString& text) override
    {
        GetQueryRange({}, {}, {}, text);
    }

private:
    HWND m_target = nullptr;
};
