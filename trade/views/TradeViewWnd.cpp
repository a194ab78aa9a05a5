#include "pages/ChildViewWnd.h"
#include "pages/Doc.h"
#include "shell/FrameFeature.h"
#include "trade/views/QotViewWnd.h"

namespace {

// The pages that the reports of the accounts stand on.
struct ReportPage {
    int module;
    int setId;
    int tab;
};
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
    CString m_tabKey;

    DECLARE_MESSAGE_MAP()
};

IMPLEMENT_DYNCREATE(CTradeViewWnd, CChildViewWnd)

namespace {

// On which tab the user left each set of pages, until the next login.
class CViewTabs : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    void OnLogin() override { tabs.clear(); }

    std::map<CString, int> tabs; // by the key of the view
};

}

REGISTER_FEATURE(CViewTabs)

BEGIN_MESSAGE_MAP(CTradeViewWnd, CChildViewWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
END_MESSAGE_MAP()

int CTradeViewWnd::OnCreate(CREATESTRUCT* create)
{
    constexpr UINT HostId = 9911;
    return CChildViewWnd::OnCreate(create) == -1 || !m_host.Create(*this, HostId) ? -1 : 0;
}

void CTradeViewWnd::OnInitialView()
{
    auto* document = GetDocument();
    auto* report = std::ranges::find(ReportPages, document ? document->GetModuleKind() : 0, &ReportPage::module);
    if (report != std::end(ReportPages)) {
        m_host.LoadSet(report->setId, report->tab);
        return;
    }
    int setId = document ? atoi(document->GetLinkUrl().GetQuery()) : 0, tab = -1;
    if (auto* frame = GetMainFrameOf(this)) {
        m_tabKey.Format("%d_%d", frame->GetCurrentWorkspace(), setId);
        if (auto* kept = FindFrameFeature<CViewTabs>(frame); kept && kept->tabs.contains(m_tabKey))
            tab = kept->tabs[m_tabKey];
    }
    m_host.LoadSet(setId, tab);
}

void CTradeViewWnd::OnDestroy()
{
    if (auto* kept = FindFrameFeature<CViewTabs>(GetMainFrameOf(this)); kept && !m_tabKey.IsEmpty())
        kept->tabs[m_tabKey] = m_host.GetTabs().GetCurSel();
    m_host.DestroyWindow();
    CChildViewWnd::OnDestroy();
}

void CTradeViewWnd::OnSize(UINT, int width, int height)
{
    if (m_host.m_hWnd)
        m_host.MoveWindow(0, 0, width, height);
}

// What is typed into the order bar or a page is no key command.
BOOL CTradeViewWnd::PreTranslateMessage(MSG* message)
{
    return message->hwnd == m_hWnd && CChildViewWnd::PreTranslateMessage(message);
}
