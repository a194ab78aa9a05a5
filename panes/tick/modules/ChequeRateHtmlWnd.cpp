/*
 * Hosts a web page on which the user filters bills, and passes the choice on as one text of three
 * parts. At the start the last choice is taken from the navigation record and sent to the parent
 * before the page loads; later GetQueryRange hands it to the page, and SetQueryRange takes a new
 * one. A choice with a fault brings up a message and is not sent. The derived class also serves a
 * second window, and keeps even a faulty choice.
 */
#include "panes/tick/modules/ChequeRateHtmlWnd.h"

#include "pages/Doc.h"
#include "pages/NavMgr.h"
#include "panes/tick/tables/TickTSModuleWnd.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/TextLists.h"
#include "web/WebAddress.h"

IMPLEMENT_DYNCREATE(CTickChartChequeRateHtmlWnd, CHtmlViewWnd)
IMPLEMENT_DYNCREATE(RIRChequeRateDetailHtmlWnd, CTickChartChequeRateHtmlWnd)

namespace {

constexpr UINT WM_SHOW_FAULT = WM_APP + 2;
enum Faults : UINT { NoUnderlying = 60309, NoCategory = 60310, BadTerms = 60311 };

}

BEGIN_MESSAGE_MAP(CTickChartChequeRateHtmlWnd, CHtmlViewWnd)
ON_MESSAGE(WM_SHOW_FAULT, OnShowFault)
END_MESSAGE_MAP()

std::optional<ChequeSelection> ChequeSelection::Parse(const CString& text)
{
    // Only the number of parts is checked here; what they hold is left to FindFault.
    auto parts = SplitText(text, '-');
    return parts.size() == 3 ? std::optional(ChequeSelection { parts[0], parts[1], parts[2] }) : std::nullopt;
}

// The terms come first, so they are what is reported when all three parts are empty. They may hold
// only digits and commas: SpanIncluding stops at the first other character, so "10,x" gives "10,"
// and differs. The other parts just mustn't be empty.
UINT ChequeSelection::FindFault() const
{
    if (terms.IsEmpty() || terms.SpanIncluding("0123456789,") != terms)
        return BadTerms;
    return underlyings.IsEmpty() ? NoUnderlying : categories.IsEmpty() ? NoCategory : 0;
}

CTickChartChequeRateHtmlWnd::CTickChartChequeRateHtmlWnd(ChequeSelection selection, int pageNumber)
    : m_selection(std::move(selection))
    , m_pageNumber(pageNumber)
{
    m_followsCss = true;
}

CString CTickChartChequeRateHtmlWnd::BuildPageAddress() const
{
    return ExpandWebAddress(FormatText("http://[ZOLT.HTMLSERVER]/zoltweb/qov1.aspx?a=S&c=%d", m_pageNumber));
}

void CTickChartChequeRateHtmlWnd::OnInitialView()
{
    m_address = BuildPageAddress();
    // Done before the page loads, so that GetQueryRange has the restored choice from the first
    // call on.
    RestoreSelection();
    NavigateControl(m_address, false);
}

// As the module was left.
void CTickChartChequeRateHtmlWnd::RestoreSelection()
{
    auto* frame = GetMainFrameOf(this);
    auto* document = frame ? frame->GetWorkspaceDoc(frame->GetCurrentWorkspace()) : nullptr;
    auto* record = document ? document->GetNavMgr()->GetCurrentRecord() : nullptr;
    if (!record || record->link.GetTarget().IsEmpty())
        return;
    // A target that can't be parsed leaves the selection of the constructor, which is sent all the
    // same. Without a record or target the return above sends nothing.
    m_selection = ChequeSelection::Parse(record->link.GetTarget()).value_or(m_selection);
    SendSelection(GetParent(), m_selection);
}

void CTickChartChequeRateHtmlWnd::SendSelection(CWnd* target, const ChequeSelection& selection)
{
    // The message carries the address of this local string, so it must be sent and not posted. A
    // receiver has to copy what it wants to keep.
    auto text = selection.GetText();
    if (target && target->GetSafeHwnd())
        target->SendMessage(WM_BILLS_FILTER, 0, reinterpret_cast<LPARAM>(&text));
}

void CTickChartChequeRateHtmlWnd::SetQueryRange(
    const CString& terms, const CString& underlyings, const CString& categories)
{
    ChequeSelection chosen { terms, underlyings, categories };
    // On a fault the former selection stands, and the parent hears nothing.
    if (auto fault = chosen.FindFault())
        return ShowFault(fault);
    SendSelection(GetParent(), chosen);
    m_selection = chosen;
}

void CTickChartChequeRateHtmlWnd::GetQueryRange(const CString&, const CString&, const CString&, CString& text)
{
    // With a part missing, the caller's text stays as it came. The three ranges passed in aren't
    // looked at.
    if (m_selection.IsComplete())
        text = m_selection.GetText();
    RelayoutControl();
}

// After the page's call, during which all pages stand still.
void CTickChartChequeRateHtmlWnd::ShowFault(UINT text)
{
    PostMessage(WM_SHOW_FAULT, text);
}

LRESULT CTickChartChequeRateHtmlWnd::OnShowFault(WPARAM text, LPARAM)
{
    ShowMessageBoxById(this, static_cast<UINT>(text), MB_OK | MB_ICONEXCLAMATION);
    return 0;
}

void CTickChartChequeRateHtmlWnd::OnTradeDateChange(const CString& date)
{
    if (m_control.GetSafeHwnd())
        FireEvent("chgTradeDateChange", { date });
}

void RIRChequeRateDetailHtmlWnd::ShowDealType(int dealType)
{
    // Deal type 3 gives "3,1". A choice that RestoreSelection finds later takes its place.
    if (dealType > 0)
        m_selection.categories.Format("%d,1", dealType);
}

// The page's choice stays even when it can't be used, so that it shows what the user has left out.
void RIRChequeRateDetailHtmlWnd::SetQueryRangeDetail(
    const CString& terms, const CString& underlyings, const CString& categories)
{
    m_selection = { terms, underlyings, categories };
    if (auto fault = m_selection.FindFault())
        return ShowFault(fault);
    // The handle is looked up anew each time. If it isn't set or its window object is gone, the
    // result is null, which SendSelection passes over.
    SendSelection(CWnd::FromHandlePermanent(m_target), m_selection);
    SendSelection(GetParent(), m_selection);
}
