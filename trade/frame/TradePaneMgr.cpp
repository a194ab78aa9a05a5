/*
 * Keeps the docking panes of trading in a main frame: order bars for the trade services and one
 * pane of reports. CreatePanes makes the panes hidden and empty; the window of an order bar comes
 * with its first ShowOrderBar, that of the reports with the first ShowReports. ActivatePane sets
 * m_activeId, on which ShowOrderBar and HideOrderBar work, so a service is activated before its
 * bar is shown. Hiding stores what the next showing needs: whether the bar floated, and how large
 * the reports were.
 */
#include "trade/frame/TradePaneMgr.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeUtility.h"
#include "libs/program/Unasked.h"
#include "libs/text/Texts.h"
#include "libs/web/QocUtil.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/hand.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"
#include "trade/frame/TradePaneTheme.h"
#include "trade/reports/TradeReportPane.h"
#include "trade/views/TradeGroups.h"

namespace {

constexpr UINT BrokerPageText = 45900;
constexpr CSize UsualReportExtents { 300, 150 };
// Lower bound for the report pane and for what SetReportExtents accepts, and also the size with
// which a pane is created.
constexpr CSize LeastReportSize { 160, 70 };
// Large enough to leave the width of an order bar free while its greatest height is limited.
constexpr int AnyWidth = 32000;

bool IsAtSide(int direction)
{
    return direction == xtpPaneDockLeft || direction == xtpPaneDockRight;
}

// Trade panes stand above or below the pages.
class CTradePaneContext : public CXTPDockingPaneContext {
public:
    BOOL AcceptsTarget(const XTPDOCKTARGET& target) override
    {
        return target.direction == xtpPaneDockTop || target.direction == xtpPaneDockBottom;
    }
};

class CTradePaneTabbedContainer : public CXTPDockingPaneTabbedContainer {
public:
    CTradePaneTabbedContainer()
    {
        GetCaptionButtons().push_back(std::make_unique<CXTPDockingPaneCaptionButton>(
            CTradePanePaintManager::HelpButton, GetString(BrokerPageText)));
    }

    // Help shows while the container is docked, auto hide is refused in both states, and the base
    // class decides about the rest.
    BOOL IsCaptionButtonVisible(CXTPDockingPaneCaptionButton* button) override
    {
        if (button->GetID() == CTradePanePaintManager::HelpButton)
            return !IsFloating();
        return button->GetID() != XTP_IDS_DOCKINGPANE_AUTOHIDE
            && CXTPDockingPaneTabbedContainer::IsCaptionButtonVisible(button);
    }

    void OnCaptionButtonClick(CXTPDockingPaneCaptionButton* button) override
    {
        // The cast gives null when no pane is selected; a click on help then goes to the base
        // class like the other buttons.
        auto* pane = dynamic_cast<CTradePane*>(GetSelectedPane());
        if (pane && button->GetID() == CTradePanePaintManager::HelpButton)
            pane->OpenServiceWebPage();
        else
            CXTPDockingPaneTabbedContainer::OnCaptionButtonClick(button);
    }

private:
    void OnContextMenu(CWnd*, CPoint screen)
    {
        // The hit test needs client coordinates, but the menu wants the screen point, hence the
        // copy. onFloatingMenu must have been set by then, as calling an empty std::function
        // throws.
        auto point = screen;
        ScreenToClient(&point);
        if (IsFloating() && GetCaptionRect().PtInRect(point))
            static_cast<CTradePaneManager*>(m_manager)->onFloatingMenu(screen);
        else
            Default();
    }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CTradePaneTabbedContainer, CXTPDockingPaneTabbedContainer)
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

// A floating order bar keeps its size.
class CTradePaneMiniWnd : public CXTPDockingPaneMiniWnd {
public:
    void OnChildContainerChanged() override
    {
        CXTPDockingPaneMiniWnd::OnChildContainerChanged();
        // The style and the title below need a window handle, which can still be missing when the
        // container changes.
        if (!m_hWnd)
            return;
        ModifyStyle(WS_THICKFRAME, 0);
        SetWindowText(GetString(texts::OrderBar));
    }

private:
    void OnSysCommand(UINT id, LPARAM parameter)
    {
        // SC_KEYMENU is the way of the keyboard to the system menu. It leads to the same callback
        // as a right click on a floating caption, with the menu placed at the caption's lower left
        // corner.
        if (id != SC_KEYMENU)
            return CXTPDockingPaneMiniWnd::OnSysCommand(id, parameter);
        CRect caption = GetContainer()->GetCaptionRect();
        GetContainer()->ClientToScreen(&caption);
        static_cast<CTradePaneManager*>(m_manager)->onFloatingMenu({ caption.left, caption.bottom });
    }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CTradePaneMiniWnd, CXTPDockingPaneMiniWnd)
ON_WM_SYSCOMMAND()
END_MESSAGE_MAP()

// The broker's home page joins the groups, and is the first that the user sees unless it says otherwise.
void AddHomeLayout(XmlNode groups, const CString& xml)
{
    XmlDocument home;
    // Text that cannot be loaded leaves the groups as they were, without a home page and with
    // their own InitDoc.
    if (!home.LoadText(xml))
        return;
    auto group = groups.AddCopy(home.GetRoot());
    group.SetName("GroupDoc");
    // The copy needs an ID in the range of the groups, because the trade workspace looks its
    // groups up by that attribute.
    group.SetAttribute("ID", FirstGroupId + GroupHome);
    // A missing DefaultHome counts as 1, so home becomes the InitDoc unless the attribute says 0.
    if (group.GetAttributeInt("DefaultHome", 1))
        groups.SetAttribute("InitDoc", FirstGroupId + GroupHome);
}

}

// ---- A pane -------------------------------------------------------------------------------------------------------

CString CTradePane::GetServiceName() const
{
    auto* sessions = GetMgrGx2();
    return sessions ? sessions->GetTradeServiceName(sessions->FindTradeServiceIndex(m_serviceId)) : CString();
}

// Builds the layout once and keeps it in m_layout. A failure is not remembered: the caller gets
// null and the next call tries again. The report pane has no service ID and gets null without a
// look at the configuration.
CQotAppProp* CTradePane::GetAppProp()
{
    if (m_layout || m_serviceId.IsEmpty())
        return m_layout.get();
    auto layout = std::make_unique<CQotAppProp>();
    auto& config = DealMgr()->GetConfigObject(m_serviceId);
    if (!layout->InitAppData(config.supportTrade, m_serviceId))
        return nullptr;
    // Home is added before m_layout takes the layout over, so later calls find it there and it is
    // not added twice.
    AddHomeLayout(layout->GetNode(), config.GetText("HomeLayout"));
    m_layout = std::move(layout);
    return m_layout.get();
}

// May be called before each showing, since a pane that has its order bar returns at once. On false
// ShowOrderBar docks nothing.
bool CTradePane::CreateContent(CWnd& site)
{
    constexpr int WebBarType = 1;
    if (m_bar.m_hWnd)
        return true;
    // An existing web bar is asked for first, so a pane that has one does not get the other kind
    // of bar as well when the setting differs later.
    if (GetWebBar() || DealMgr()->GetConfigObject().GetTradeBarType() == WebBarType)
        return CreateWebBar(site);
    m_bar.m_window = "docked";
    auto* layout = GetAppProp();
    auto handler = layout ? layout->GetNode().GetAttribute("ClassBarLayoutHandler") : CString();
    if (!CTradeUtility::SetupTradeBar(
            m_serviceId, &m_bar, &site, GetOrderBarPlace(GetMainFrameOf(&site)), CTradeBar::InPane, TRUE, handler))
        return false;
    m_bar.SetOwner(&site);
    m_bar.EnableIndicator(TRUE);
    // At the first showing the pane is not docked yet, so its limits come from the width of the
    // site; OnSizeParent corrects them later with the real width.
    FitBar(CXTPClientRect(&site).Width());
    Attach(&m_bar);
    return true;
}

// One that is narrow has more lines.
void CTradePane::FitBar(int width)
{
    // The least and the greatest height are both what the bar needs at this width, so its height
    // cannot be dragged. A bar that needs 400 by 60 gets limits of 400 by 60 and 32000 by 60. An
    // unchanged size returns early, as this runs whenever a docked bar is laid out.
    auto size = m_bar.GetMinMaxSize(width);
    if (size == GetMinTrackSize())
        return;
    SetMinTrackSize(size);
    SetMaxTrackSize({ AnyWidth, size.cy });
}

void CTradePane::OnSizeParent(CWnd* parent, CRect rect, void* layout)
{
    CXTPDockingPane::OnSizeParent(parent, rect, layout);
    // A floating bar keeps the limits that it last had.
    if (m_bar.m_hWnd && !IsFloating())
        FitBar(rect.Width());
}

bool CTradePane::CreateWebBar(CWnd& site)
{
    constexpr CSize LeastSize { 100, 55 };
    if (!GetWebBar()) {
        if (!m_webBar.Create(nullptr, "", WS_CHILD | WS_CLIPCHILDREN, CRect(), &site, CHtmlPaneWnd::ControlId))
            return false;
        SetMinTrackSize(LeastSize);
        Attach(&m_webBar);
    }
    // Also reached when the window exists: a page that is not trading is loaded again at the next
    // showing, one that is trading is left alone.
    if (!m_webBar.IsTrading())
        m_webBar.LoadTradePage();
    return true;
}

void CTradePane::OpenServiceWebPage() const
{
    // Without a home page in the configuration the help button does nothing.
    if (auto& page = DealMgr()->GetConfigObject(m_serviceId).homePage; !page.IsEmpty())
        CQocUtil::IEBrowser(page);
}

// ---- All of them --------------------------------------------------------------------------------------------------

CTradePaneManager::CTradePaneManager()
    : m_reportExtents(UsualReportExtents)
{
    SetDockingContext(new CTradePaneContext);
}

CTradePaneManager::~CTradePaneManager()
{
    // The panes go while m_reports still exists, since one of them has that window attached; the
    // members are destroyed right after this body.
    DestroyAll();
}

// The reports also live in a CTradePane, so CreatePanes and GetOrderPanes may use static_cast on
// what the toolkit hands back.
CXTPDockingPaneBase* CTradePaneManager::OnCreatePane(XTPDockingPaneType type)
{
    switch (type) {
    case xtpPaneTypeDockingPane:
        return new CTradePane;
    case xtpPaneTypeTabbedContainer:
        return new CTradePaneTabbedContainer;
    case xtpPaneTypeMiniWnd:
        return new CTradePaneMiniWnd;
    default:
        return CXTPDockingPaneManager::OnCreatePane(type);
    }
}

void CTradePaneManager::CreatePanes(CWnd& site)
{
    auto add = [this](int id, UINT title, DWORD options) {
        auto* pane = static_cast<CTradePane*>(CreatePane(id, CRect(CPoint(), LeastReportSize), xtpPaneDockBottom));
        pane->SetTitle(GetString(title));
        pane->SetOptions(options);
        pane->Hide();
        return pane;
    };
    // The theme and the report pane depend on this installation. The order panes below are added
    // whatever it returns, so a repeated call can bring in new services.
    if (InstallDockingPanes(&site)) {
        SetCustomTheme(new CTradePanePaintManager);
        add(ReportPane, texts::Reports, xtpPaneNoFloatable | xtpPaneNoCaption)->SetMinTrackSize(LeastReportSize);
    }
    // Asked before the loop: m_activeId starts as FirstOrderPane, so once that pane exists
    // GetActivePane() finds it and the frame no longer looks new.
    bool isFirst = !GetActivePane();
    auto* sessions = GetMgrGx2();
    // The IDs 6600 to 6619 have room for 20 panes; of 25 services the last five would get none.
    // Without a session manager the count is 0.
    int count = std::min(sessions ? sessions->GetTradeServiceCount() : 0, LastOrderPane - FirstOrderPane + 1);
    for (int index = 0; index < count; ++index) {
        // An ID that has its pane is skipped, so that pane keeps its service and content.
        if (!FindPane(FirstOrderPane + index))
            add(FirstOrderPane + index, texts::OrderBar, xtpPaneNoFloatable)->m_serviceId = sessions->GetTSID(index);
    }
    // Another frame begins with the broker who is chosen.
    if (auto* pane = isFirst ? FindPaneByService(DealMgr()->GetActServiceTSID()) : nullptr)
        m_activeId = pane->GetID();
}

std::vector<CTradePane*> CTradePaneManager::GetOrderPanes() const
{
    std::vector<CTradePane*> panes;
    for (auto& pane : GetPanes()) {
        if (pane->GetID() != ReportPane)
            panes.push_back(static_cast<CTradePane*>(pane.get()));
    }
    return panes;
}

CTradePane* CTradePaneManager::FindPaneByService(const CString& serviceId) const
{
    for (auto* pane : GetOrderPanes()) {
        if (pane->GetServiceId().CompareNoCase(serviceId) == 0)
            return pane;
    }
    return nullptr;
}

void CTradePaneManager::ActivatePane(int id)
{
    auto* pane = dynamic_cast<CTradePane*>(FindPane(id));
    if (!pane || id == ReportPane)
        return;
    // The old bar is hidden while m_activeId still names it, because HideOrderBar works on the
    // active pane. The new one is not shown here; that takes a call of ShowOrderBar.
    if (id != m_activeId)
        HideOrderBar();
    m_activeId = id;
    DealMgr()->SetActService(pane->GetServiceId());
}

// The order bar stands next to the pages, the reports outside of it.
void CTradePaneManager::ShowOrderBar(XTPDockingPaneDirection side, bool redocks)
{
    auto* pane = GetActivePane();
    // CreateContent stands last, so it does not run for a bar that is already in place.
    if (!pane || (IsPaneShown(pane) && !redocks) || !pane->CreateContent(*GetSite()))
        return;
    // Taken before docking, for NoteReportsMoved to compare with afterwards.
    auto corner = GetReportCorner();
    if (pane->m_wasFloating && !redocks) {
        FloatPane(pane);
    } else {
        auto* reports = FindPane(ReportPane);
        // With the reports at the left or right the bar is docked without a neighbour, otherwise
        // beside the pages. ShowReports chooses the other way round, so the two have to be changed
        // together.
        bool hasReportsBeside = IsPaneShown(reports) && IsAtSide(reports->GetDirection());
        DockPane(pane, side, hasReportsBeside ? nullptr : GetClientPane());
    }
    NoteReportsMoved(corner);
    UncoverOrderForms();
}

void CTradePaneManager::HideOrderBar()
{
    if (auto* pane = GetActivePane(); IsPaneShown(pane)) {
        auto corner = GetReportCorner();
        // Read before Hide(), which takes the pane out of its container.
        pane->m_wasFloating = pane->IsFloating();
        pane->Hide();
        NoteReportsMoved(corner);
    }
}

CPoint CTradePaneManager::GetReportCorner() const
{
    return m_reports ? CXTPWindowRect(m_reports->m_hWnd).TopLeft() : CPoint();
}

void CTradePaneManager::NoteReportsMoved(CPoint from)
{
    // If a bar docked above pushes the corner of the reports from y 100 to 160, NoteReplaced runs;
    // a bar below them leaves the corner where it was. Without a report window nothing happens.
    if (m_reports && GetReportCorner() != from)
        NoteReplaced(*m_reports);
}

void CTradePaneManager::ShowReports(XTPDockingPaneDirection side)
{
    auto* pane = FindPane(ReportPane);
    if (!pane || (IsPaneShown(pane) && pane->GetDirection() == side))
        return;
    // A change of side is a hiding and a new docking. HideReports also stores the present size,
    // which SetDockingSize needs below.
    HideReports();
    // The window is created at the first showing and kept when the pane is hidden.
    if (!m_reports) {
        m_reports = std::make_unique<CTradeReportPane>();
        m_reports->Create(GetSite(), GetPlaceIn(GetMainFrameOf(GetSite()), "reports"));
        m_reports->SetOwner(GetSite());
        m_reports->ModifyStyleEx(0, WS_EX_KEEPSCLEAR);
        pane->Attach(m_reports.get());
    }
    m_reports->SetDockSide(IsAtSide(side));
    pane->SetDockingSize(m_reportExtents);
    DockPane(pane, side, IsAtSide(side) ? GetClientPane() : nullptr);
    UncoverOrderForms(); // they have pushed the order bar
}

void CTradePaneManager::HideReports()
{
    if (auto* pane = FindPane(ReportPane); IsPaneShown(pane)) {
        // Has to precede Hide(), as a pane without a container cannot be measured. Reports at the
        // bottom, 800 by 200, with stored extents of 300 by 150 leave 300 by 200: the width for a
        // side is kept, the height is measured.
        m_reportExtents = { GetReportExtent(true), GetReportExtent(false) };
        pane->Hide();
    }
}

int CTradePaneManager::GetReportExtent(bool isAtSide) const
{
    auto* pane = FindPane(ReportPane);
    // The live size counts just for the orientation in which the pane stands now; for the other
    // one, or while it is hidden, the stored extent is used.
    bool isCurrent = IsPaneShown(pane) && IsAtSide(pane->GetDirection()) == isAtSide;
    auto size = isCurrent ? pane->GetContainer()->GetDockingSize() : m_reportExtents;
    return isAtSide ? size.cx : size.cy;
}

void CTradePaneManager::SetReportExtents(CSize extents)
{
    // Hiding comes first because HideReports writes m_reportExtents and would replace the new
    // values.
    HideReports();
    // A measure that is too small becomes the usual one, not the least one: 120 by 200 turns into
    // 300 by 200.
    m_reportExtents = { extents.cx >= LeastReportSize.cx ? extents.cx : UsualReportExtents.cx,
        extents.cy >= LeastReportSize.cy ? extents.cy : UsualReportExtents.cy };
}
