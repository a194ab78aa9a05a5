/*
 * Nests a strip of further trade pages inside one trade page. Loading the layout in DoPropExchange
 * fills the tabs and notes which comes first, and OnInitialUpdate then selects it, so loading has
 * to come before the first update.
 */
#include "trade/views/ViewTabContainer.h"

#include "platform/toolkit/xml/PropExchange.h"

IMPLEMENT_DYNCREATE(CViewTabContainer, CViewBase)

BEGIN_MESSAGE_MAP(CViewTabContainer, CViewBase)
ON_WM_CREATE()
ON_WM_SIZE()
END_MESSAGE_MAP()

namespace {

constexpr UINT EmptyForm = 400;
constexpr UINT TabContainerTabsId = 6946;

}

CViewTabContainer::CViewTabContainer()
    : CViewBase(EmptyForm)
{
}

int CViewTabContainer::OnCreate(CREATESTRUCT* create)
{
    return CViewBase::OnCreate(create) == -1 || !m_tabs.Create(*this, TabContainerTabsId) ? -1 : 0;
}

void CViewTabContainer::OnSize(UINT type, int width, int height)
{
    CViewBase::OnSize(type, width, height);
    m_tabs.Place({ 0, 0, width, height });
}

void CViewTabContainer::DoPropExchange(CXTPPropExchange* exchange)
{
    // Until the noted tab has been selected, it is the one that gets stored, not the current
    // selection.
    int tab = m_firstTab >= 0 ? m_firstTab : m_tabs.GetCurSel();
    PX_Int(exchange, "InitView", tab);
    auto* section = dynamic_cast<CXTPPropExchangeXMLNode*>(exchange);
    if (!section || section->IsStoring())
        return;
    m_firstTab = tab;
    // Tabs that are already filled are kept; only the tab to select has changed.
    if (m_tabs.GetItemCount() > 0)
        return;
    auto element = section->GetNode();
    // The group is read from this same element, so the number of pages must be written into it
    // before Fill.
    element.SetAttribute("ViewCount", GetViewData());
    m_tabs.SetPlace(GetPlace());
    m_tabs.Fill(CTradeGroupItem(element), GetQotViewFace());
}

void CViewTabContainer::OnInitialUpdate()
{
    CRect client;
    GetClientRect(&client);
    m_tabs.Place(client);
    // The exchange resets the note to -1, so a later update leaves the user on the tab he has
    // chosen.
    if (m_firstTab >= 0)
        m_tabs.SelectOrFirst(std::exchange(m_firstTab, -1));
    else
        m_tabs.ActivateShownPage();
}

void CViewTabContainer::ResetQuest()
{
    if (auto* page = m_tabs.GetShownPage())
        page->ResetQuest();
}
