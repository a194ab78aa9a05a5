/*
 * Holds the tabs of a group and makes their pages from XML descriptions. Fill inserts a tab for
 * each view; its page is created when the tab is first activated, or at once with PreCreate.
 * m_descriptions runs parallel to the tabs, so inserting, removing and moving must change both.
 * m_activeTab is the tab activated last, or -1. When the group comes back, Clear saves the
 * selected tab and the pages' state in the user's places, and CreatePage reads the state from
 * there.
 */
#include "trade/views/TradePageTabs.h"

#include "libs/orders/ActReportConfig.h"
#include "libs/orders/DealMgr.h"
#include "platform/doc/frame.h"
#include "platform/toolkit/xml/PropExchange.h"
#include "shell/IFeatureFrame.h"
#include "trade/views/ViewTabContainer.h"
#include "util/ProgramLog.h"

IMPLEMENT_DYNAMIC(CTradePageTabs, CQotMainTab)

namespace {

constexpr UINT FirstPageId = 0xE900;
constexpr int FlatAppearance = 3;

constexpr auto LastTab = "tab", State = "state"; // of a page, as XML

CString SectionOf(int index)
{
    return CString(FormatText("View-%d", index));
}

CRuntimeClass* FindPageClass(const XmlNode& view)
{
    auto name = view.GetAttribute("Class", view.GetFirstChild("Class").GetText());
    auto* found = CRuntimeClass::FromName(name);
    // Classes not derived from CViewBase count as unknown, which is what makes the static_cast in
    // CreatePage valid.
    return found && found->IsDerivedFrom(RUNTIME_CLASS(CViewBase)) ? found : nullptr;
}

bool Open(CXTPPropExchangeXMLNode& node, const CString& xml)
{
    // SaveState writes in compact mode too; the two must agree for saved state to be read back.
    node.SetCompactMode();
    return node.LoadFromString(xml) && node.OnBeforeExchange();
}

int ReadNumber(CXTPPropExchange& node, const char* name)
{
    int number = 0;
    PX_Int(&node, name, number);
    return number;
}

}

BOOL CTradePageTabs::Create(CWnd& holder, UINT id)
{
    GetPaintManager()->SetAppearance(FlatAppearance);
    return Create(WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, CRect(), &holder, id);
}

bool CTradePageTabs::CanShow(const XmlNode& view)
{
    auto* pageClass = FindPageClass(view);
    // A container is worth a tab only if at least one view inside it, at whatever depth, can be
    // shown.
    return pageClass == RUNTIME_CLASS(CViewTabContainer) ? std::ranges::any_of(view.GetChildren(), CanShow)
                                                         : pageClass != nullptr;
}

void CTradePageTabs::Fill(const CTradeGroupItem& group, CQotViewInterface* host, bool comesBack)
{
    // Must precede the assignments below: it saves the old pages by the old service, user and
    // m_comesBack.
    Clear();
    m_host = host;
    m_service = DealMgr()->GetActServiceTSID();
    m_user = DealMgr()->GetLogins(m_service).GetPlaces().GetUser();
    m_comesBack = comesBack;
    m_hasStrip = !group.HtmlMode;
    // Without a strip the user could not reach other tabs, so of three views only the first is
    // inserted.
    int count = m_hasStrip ? group.GetViewCount() : std::min(1, group.GetViewCount());
    for (int index = 0; index < count; ++index)
        InsertPage(index, group.GetViewDescription(index), group.GetViewXml(index));
    // m_hasStrip may have changed since the last layout, and pages created below take their size
    // from the result.
    Place(m_area);
    for (int index = 0; group.PreCreate && index < count; ++index)
        CreatePage(index);
}

void CTradePageTabs::InsertPage(int index, const CString& caption, const CString& xml)
{
    XmlDocument view;
    view.LoadText(xml);
    bool wasActive = m_activeTab == GetCurSel();
    m_descriptions.insert(m_descriptions.begin() + index, xml);
    // A view that can't be shown keeps a hidden tab, so that tab indexes still match the group's
    // views.
    InsertItem(index, caption)->SetVisible(CanShow(view.GetRoot()));
    // A tab inserted before the active one shifts it, so its index is read again. A value of -1
    // stays, and the first Select still activates its page.
    if (wasActive && m_activeTab >= 0)
        m_activeTab = GetCurSel();
}

void CTradePageTabs::RemovePage(int index)
{
    if (!GetItem(index))
        return;
    // Fetched while the tab exists, since the page is found through the tab's handle.
    auto* page = GetPage(index);
    // Forces SelectOrFirst to activate a page even if the next tab now has the same index as the
    // removed one.
    m_activeTab = -1;
    m_descriptions.erase(m_descriptions.begin() + index);
    DeleteItem(index);
    if (page)
        page->DestroyWindow();
    SelectOrFirst(GetCurSel());
}

void CTradePageTabs::MovePage(int from, int to)
{
    if (!GetItem(from) || !GetItem(to))
        return;
    auto moved = std::move(m_descriptions[from]);
    m_descriptions.erase(m_descriptions.begin() + from);
    // The target counts after the removal: moving 0 to 2 turns A, B, C into B, C, A.
    m_descriptions.insert(m_descriptions.begin() + to, std::move(moved));
    MoveItem(from, to);
    m_activeTab = GetCurSel();
}

// A single page fills all: its strip stands above what can be seen.
void CTradePageTabs::Place(CRect area)
{
    // Keeps the area as given, before the strip is taken off, so that placing it again doesn't
    // move the window further up.
    m_area = area;
    if (!m_hasStrip)
        area.top -= GetStripThickness();
    if (m_hWnd)
        MoveWindow(area);
}

PlaceMemory* CTradePageTabs::FindMemory() const
{
    auto& places = DealMgr()->GetLogins(m_service).GetPlaces();
    // If another user has logged in since Fill, there is no memory, and one user's pages are not
    // saved among another's.
    return m_comesBack && places.GetUser() == m_user ? &places : nullptr;
}

int CTradePageTabs::GetLastTab() const
{
    auto* memory = FindMemory();
    auto tab = memory ? memory->Get(m_place.name, LastTab) : CString();
    return tab.IsEmpty() ? -1 : atoi(tab);
}

void CTradePageTabs::SaveState()
{
    auto* memory = FindMemory();
    // Clearing tabs that are already empty must not overwrite the remembered tab.
    if (!memory || GetItemCount() == 0)
        return;
    memory->Set(m_place.name, LastTab, CString(FormatText("%d", GetCurSel())));
    for (int index = 0; index < GetItemCount(); ++index) {
        CXTPPropExchangeXMLNode node(FALSE, nullptr, SectionOf(index));
        node.SetCompactMode();
        // Pages that were never created are skipped and keep the state stored for them earlier.
        if (auto* page = GetPage(index); page && node.OnBeforeExchange()) {
            page->DoPropExchange(&node);
            memory->Set(page->GetPlace().name, State, node.GetXml());
        }
    }
}

void CTradePageTabs::Clear()
{
    SaveState();
    // Nothing more is saved until the next Fill.
    m_comesBack = false;
    m_activeTab = -1;
    for (int index = 0; index < GetItemCount(); ++index) {
        if (auto* page = GetPage(index))
            page->DestroyWindow();
    }
    DeleteAllItems();
    m_descriptions.clear();
}

CString CTradePageTabs::GetPageName(int index) const
{
    return SectionOf(index);
}

CViewBase* CTradePageTabs::CreatePage(int index)
{
    if (!HasPage(index))
        return nullptr;
    auto xml = m_descriptions[index];
    XmlDocument view;
    view.LoadText(xml);
    CXTPPropExchangeXMLNode description(TRUE, nullptr, view.GetRoot().GetName());
    auto* pageClass = Open(description, xml) ? FindPageClass(description.GetNode()) : nullptr;
    auto* page = pageClass ? static_cast<CViewBase*>(pageClass->CreateObject()) : nullptr;
    if (page) {
        page->SetOwner(GetParent());
        page->SetFooterID(ReadNumber(description, "Footer"));
        page->EnableIndicator(ReadNumber(description, "NoTitle") != 1);
        // Place, host and configuration are set before Create, so that they are there for code
        // that runs while the window is made.
        page->SetPlace(m_place.GetNeighbour(m_place.name + "/" + GetPageName(index)));
        page->SetQotViewFace(m_host);
        page->SetActiveConfigFace(GetActReportConfig(DealMgr()->GetActServiceTSID()));
    }
    if (!page || !page->Create(nullptr, "", WS_CHILD, GetPageRect(), this, FirstPageId + static_cast<UINT>(index))) {
        WriteProgramLog(LogError, "couldn't create client tab for view. %s", xml);
        return nullptr;
    }
    page->SetOwner(GetParent());
    // This handle is the only link from a tab to its page; GetPage relies on it.
    GetItem(index)->SetHandle(page->m_hWnd);
    page->SetViewData(ReadNumber(description, "ViewData"));
    // The description is applied first and the saved state over it, so the user's settings win.
    page->DoPropExchange(&description);
    auto* memory = FindMemory();
    auto state = memory ? memory->Get(page->GetPlace().name, State) : CString();
    if (CXTPPropExchangeXMLNode saved(TRUE, nullptr, SectionOf(index)); !state.IsEmpty() && Open(saved, state))
        page->DoPropExchange(&saved);
    // A page created late has missed earlier EnableDeal calls, so it is told the present state
    // here.
    page->EnableDeal(DealMgr()->GetActServiceTSID(), DealMgr()->IsConnected());
    OnPageCreated(index, *page);
    return page;
}

bool CTradePageTabs::HasPage(int index) const
{
    // Tells whether the tab may be shown, not whether its page has been created yet.
    return GetItem(index) && GetItem(index)->IsVisible();
}

CViewBase* CTradePageTabs::GetPage(int index) const
{
    auto* item = GetItem(index);
    // FromHandlePermanent gives null instead of a temporary object when no page object belongs to
    // the handle.
    return item && item->GetHandle() ? dynamic_cast<CViewBase*>(FromHandlePermanent(item->GetHandle())) : nullptr;
}

CString CTradePageTabs::GetCaption(int index) const
{
    return GetItem(index) ? GetItem(index)->GetCaption() : CString();
}

bool CTradePageTabs::Select(int index)
{
    if (!HasPage(index))
        return false;
    SetCurSel(index);
    // When the tab is already the current one, as it can be after Fill, no selection change may
    // arrive and the page is activated here.
    if (index != m_activeTab)
        ActivateShownPage();
    return true;
}

void CTradePageTabs::SelectOrFirst(int index)
{
    // Tries the given tab, then 0, 1, 2 and so on. Select stands before the bound test, so the
    // last tab is tried as well.
    for (int next = 0; !Select(index) && next < GetItemCount(); ++next)
        index = next;
}

void CTradePageTabs::SelectNext(int step)
{
    int count = GetItemCount();
    for (int distance = 1; distance < count; ++distance) {
        // Adding count keeps the sum from going negative: with 4 tabs, from tab 0 a step of -1
        // gives (0 + 4 - 1) % 4 = 3. Hidden tabs fail in Select and are passed over.
        if (Select((GetCurSel() + count + distance * step) % count))
            return;
    }
}

void CTradePageTabs::OnSelectionChanged(CXTPTabManagerItem*)
{
    ActivateShownPage();
}

void CTradePageTabs::ActivateShownPage()
{
    int index = GetCurSel();
    if (auto* left = GetPage(std::exchange(m_activeTab, index)); left && left != GetShownPage())
        left->ResetQuest();
    // The calls below run page code that may destroy this window; after them, members may be used
    // only while the guard holds.
    WindowGuard alive(this);
    auto* page = GetShownPage() ? GetShownPage() : CreatePage(index);
    if (!page)
        return;
    page->MoveWindow(GetPageRect());
    page->ShowWindow(SW_SHOWNA);
    // Sent at each activation, not just the first, so a page's handler must bear being called
    // again.
    page->SendMessage(WM_INITIALUPDATE);
    if (alive && onPageShown)
        onPageShown();
    if (auto* frame = alive ? dynamic_cast<IFeatureFrame*>(GetMainFrameOf(this)) : nullptr)
        frame->GetFrameWnd().OnUpdateFrameTitle(TRUE); // it names the page
}

void CTradePageTabs::EnableDeal(const char* tsid, BOOL enable)
{
    for (int index = 0; index < GetItemCount(); ++index) {
        if (auto* page = GetPage(index))
            page->EnableDeal(tsid, enable);
    }
}
