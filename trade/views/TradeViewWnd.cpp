/*
 * Fills the window of a document with one child, the host of the trade pages, and decides which
 * set of pages it loads. OnCreate makes the host, and OnInitialView reads the document's module to
 * choose between a fixed report page and the set named in the link. Size and destruction are
 * passed on to the host.
 */
#include "pages/ChildViewWnd.h"
#include "pages/Doc.h"
#include "shell/IMainFrame.h"
#include "trade/views/QotViewWnd.h"

namespace {

// The pages that the reports of the accounts stand on.
struct ReportPage {
    int module;
    int setId;
    int tab;
};
// Module 10, for example, opens set 4 at tab 6.
constexpr ReportPage ReportPages[]
    = { { 8, 1, 0 }, { 9, 1, 3 }, { 10, 4, 6 }, { 11, 2, 0 }, { 12, 2, 3 }, { 13, 5, 0 } };

}

// What a document shows for "module://23?<trade view set>", and for the modules of reports.
class CTradeViewWnd : public CChildViewWnd {
public:
    DECLARE_DYNCREATE(CTradeViewWnd)

    void OnInitialView() override;
    int AcceptsTyping() override { return !m_host.IsChild(GetFocus()); }
    BOOL PreTranslateMessage(MSG* message) override;

private:
    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);

    CQotViewWnd m_host;

    DECLARE_MESSAGE_MAP()
};

IMPLEMENT_DYNCREATE(CTradeViewWnd, CChildViewWnd)

BEGIN_MESSAGE_MAP(CTradeViewWnd, CChildViewWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
END_MESSAGE_MAP()

int CTradeViewWnd::OnCreate(CREATESTRUCT* create)
{
    constexpr UINT HostId = 9911;
    // Returning -1 makes the creation of the window fail, so the view doesn't exist without its
    // host.
    return CChildViewWnd::OnCreate(create) == -1 || !m_host.Create(*this, HostId) ? -1 : 0;
}

void CTradeViewWnd::OnInitialView()
{
    // Without a document the module and the set are both 0, which matches no report and loads set
    // 0.
    auto* document = GetDocument();
    int module = document ? document->GetModuleKind() : 0;
    if (auto* report = std::ranges::find(ReportPages, module, &ReportPage::module); report != std::end(ReportPages)) {
        // The name must be set before LoadSet, and holds the module so that each report has a
        // place of its own.
        m_host.SetPlaceName(CString(FormatText("report %d", module)));
        return m_host.LoadSet(report->setId, report->tab);
    }
    auto* frame = GetMainFrameOf(this);
    int setId = document ? atoi(document->GetLinkUrl().GetQuery()) : 0;
    m_host.SetPlaceName(CString(FormatText("page %d/%d", frame ? frame->GetCurrentWorkspace() : 0, setId)));
    m_host.LoadSet(setId);
}

void CTradeViewWnd::OnDestroy()
{
    m_host.DestroyWindow();
    CChildViewWnd::OnDestroy();
}

void CTradeViewWnd::OnSize(UINT, int width, int height)
{
    // A size message can come while the host has no window yet.
    if (m_host.m_hWnd)
        m_host.MoveWindow(0, 0, width, height);
}

// What is typed into the order bar or a page is no key command.
BOOL CTradeViewWnd::PreTranslateMessage(MSG* message)
{
    return message->hwnd == m_hWnd && CChildViewWnd::PreTranslateMessage(message);
}
