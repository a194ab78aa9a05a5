/*
 * Shows a list of quotes chosen from a combo box in the tool bar; the user's lists and the
 * holdings share this code and differ in list type and bar. The panel keeps the settings that the
 * pane inside it works with. FillListBox rereads the available lists into m_lists, in the order of
 * the combo box, and SelectList sends the chosen one to the pane as a message. The pane in turn
 * calls FillListBox when its own selector is filled.
 */
#include "trade/mini/MiniTradeUDQuoteWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/toolkit/barcontrols/ControlComboBox.h"
#include "services/StockMgr.h"
#include "shell/Messages.h"

IMPLEMENT_DYNCREATE(CMiniTradeUDQuoteWnd, CMiniTradeBaseWnd)
IMPLEMENT_DYNCREATE(CMiniTradeTSQuoteWnd, CMiniTradeUDQuoteWnd)

namespace {

constexpr UINT WM_SHOWFIRSTLIST = WM_USER + 0x1f5;
constexpr UINT UserBar = 25282, HoldingsBar = 25283, PaneId = 1001;
constexpr int ListBoxWidth = 120, LeastDropWidth = 150, DropMargin = 6;

}

BEGIN_MESSAGE_MAP(CMiniTradeUDQuoteWnd, CMiniTradeBaseWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_SHOWFIRSTLIST, OnShowFirstList)
ON_COMMAND_RANGE(LargerFont, SmallerFont, OnFontCommand)
ON_COMMAND(EditSymbols, OnEditSymbols)
ON_COMMAND(EditColumns, OnEditColumns)
ON_COMMAND(FitColumns, OnFitColumns)
END_MESSAGE_MAP()

CMiniTradeUDQuoteWnd::CMiniTradeUDQuoteWnd()
    : CMiniTradeUDQuoteWnd(ListUser, UserBar)
{
}

CMiniTradeTSQuoteWnd::CMiniTradeTSQuoteWnd()
    : CMiniTradeUDQuoteWnd(ListHolding, HoldingsBar)
{
}

CMiniTradeUDQuoteWnd::CMiniTradeUDQuoteWnd(int listType, UINT barId)
    : m_barId(barId)
{
    m_settings.SetShowTitle(0);
    m_settings.SetListID(CListID(listType, ""));
}

CMiniTradeUDQuoteWnd::~CMiniTradeUDQuoteWnd()
{
    DestroyWindow();
}

int CMiniTradeUDQuoteWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CMiniTradeBaseWnd::OnCreate(create) == -1 || !LoadBar(m_barId))
        return -1;
    auto& controls = *GetBar().GetControls();
    controls.Remove(controls.FindControl(UINT { ListBox }));
    m_listBox = static_cast<CXTPControlComboBox*>(controls.Add(new CXTPControlComboBox, ListBox, 0));
    m_listBox->SetWidth(ListBoxWidth);
    // The lists are read before the pane is created, so that it starts with the first of them
    // instead of the nameless id from the constructor.
    FillListBox();
    if (!m_lists.empty())
        m_settings.SetListID(m_lists.front().id);
    if (!m_pane.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), this, PaneId))
        return -1;
    m_pane.Initialize();
    return 0;
}

void CMiniTradeUDQuoteWnd::OnDestroy()
{
    m_pane.DestroyWindow();
    CMiniTradeBaseWnd::OnDestroy();
}

// ---- The list -----------------------------------------------------------------------------------------------------

void CMiniTradeUDQuoteWnd::FillListBox()
{
    auto* lists = GetSymbolLists();
    if (!lists || !m_listBox)
        return;
    m_lists = GetListsOfCategory(*lists, { m_settings.GetStoredListID().GetType(), {} });
    m_listBox->ResetContent();
    int width = LeastDropWidth;
    for (auto& list : m_lists) {
        m_listBox->AddString(list.name);
        if (auto* font = m_settings.GetFontRef(FontText))
            width = std::max<int>(width, font->CalcTextSize(nullptr, list.name).cx);
    }
    // The widest name sets the width, with 150 as the least: a widest name of 120 gives 156, one
    // of 180 gives 186.
    m_listBox->SetDropDownWidth(width + DropMargin);
    auto shown = std::ranges::find(m_lists, lists->GetShownList(m_settings.GetStoredListID()), &QuoteListChoice::id);
    if (shown != m_lists.end())
        m_listBox->SetCurSel(static_cast<int>(shown - m_lists.begin()));
    else if (!m_lists.empty() && m_settings.GetStoredListID().GetType() != ListHolding) // they come after the login
        PostMessage(WM_SHOWFIRSTLIST); // the pane may be in the middle of a change
}

LRESULT CMiniTradeUDQuoteWnd::OnShowFirstList(WPARAM, LPARAM)
{
    // The message was posted, so the pane may have settled on a listed choice meanwhile. The
    // stored id is looked up again, and one that is in the list is kept.
    if (std::ranges::find(m_lists, m_settings.GetStoredListID(), &QuoteListChoice::id) == m_lists.end())
        SelectList(0);
    return 0;
}

void CMiniTradeUDQuoteWnd::SelectList(int index)
{
    // GetCurSel gives -1 when nothing is chosen, and OnShowFirstList may find m_lists empty; both
    // end here.
    if (index < 0 || index >= std::ssize(m_lists))
        return;
    // The id is copied because the pane may call FillListBox while it handles the message, which
    // replaces m_lists. SendMessage returns only after the handling, so the address of the local
    // stays valid for that time.
    auto list = m_lists[index].id;
    m_pane.SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list));
}

BOOL CMiniTradeUDQuoteWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto& header = *reinterpret_cast<const NMHDR*>(lParam);
    if (header.code != XTP_NOTIFY_EXECUTE || header.idFrom != ListBox)
        return CMiniTradeBaseWnd::OnNotify(wParam, lParam, result);
    SelectList(m_listBox->GetCurSel());
    *result = 1;
    return TRUE;
}

// ---- Looks --------------------------------------------------------------------------------------------------------

void CMiniTradeUDQuoteWnd::ApplyFontSize(int size)
{
    if (m_settings.GetFontSize() == size)
        return;
    m_settings.SetFontSize(size);
    m_pane.Refresh();
}

void CMiniTradeUDQuoteWnd::OnFontCommand(UINT id)
{
    // The range in the message map runs from LargerFont to SmallerFont, so an id other than
    // LargerFont means a step down.
    StepFontSize(m_settings.GetFontSize(), id == LargerFont);
}

void CMiniTradeUDQuoteWnd::OnFitColumns()
{
    m_pane.SendMessage(WM_COMMAND, ID_QUOTE_AUTOWIDTH);
}

LRESULT CMiniTradeUDQuoteWnd::OnColorsChanged(WPARAM wParam, LPARAM lParam)
{
    Invalidate(FALSE);
    return m_pane.SendMessage(WM_PANE_COLORSCHANGED, wParam, lParam);
}
