/*
 * Runs a set of dialog pages in one window, either behind tabs or as a wizard. The sheet builds
 * its window hidden, in a fixed order: tabs, page area, buttons, first page. Page windows are
 * created when ShowPage first reaches them, and every change of page the user makes passes through
 * LeavePage, which lets the old page take its data or refuse, and then ShowPage. Sheet and pages
 * point at each other, and both destructors undo that link. Page handlers may close the sheet or
 * change the page list, so the sheet keeps its window handle in a local variable and tests it
 * after calling them.
 */
#include "platform/dlg/sheet.h"

#include "platform/ctl/button.h"
#include "platform/ctl/static.h"
#include "platform/ctl/tab.h"
#include "platform/res/texts.h"
#include "platform/sys/monitor.h"
#include "platform/win/adapt.h"
#include "platform/win/control.h"
#include "platform/win/scrollpart.h"

IMPLEMENT_DYNCREATE(CPropertyPage, CDialog)
IMPLEMENT_DYNCREATE(CPropertySheet, CWnd)

// ---- A page -----------------------------------------------------------------------------------------------------

CPropertyPage::CPropertyPage(UINT templateId, UINT captionId)
    : CDialog(templateId)
{
    if (captionId)
        m_strCaption.LoadString(captionId);
}

// While the page is still linked, the sheet takes it off its list, destroys its window and, if it
// was the active one, shows a neighbour. A sheet that ended first has set m_sheet to null.
CPropertyPage::~CPropertyPage()
{
    // Pages that are members of their sheet's class end before the sheet does.
    if (m_sheet)
        m_sheet->RemovePage(this);
}

// The base page always agrees. On later visits it writes the members to the controls again, so
// changes made by other pages in the meantime become visible.
BOOL CPropertyPage::OnSetActive()
{
    // The first time OnInitDialog has just done it.
    if (std::exchange(m_wasShown, true))
        UpdateData(FALSE);
    return TRUE;
}

// The result of the data exchange decides: FALSE makes LeavePage fail, and with it a change of
// tab, OK, Apply or a wizard step.
BOOL CPropertyPage::OnKillActive()
{
    return UpdateData(TRUE);
}

// The data is already in the members here: ApplyPages has made the active page exchange it, and
// the others did so when they were left. OnOK is the hook for a derived page, which then need not
// override OnApply.
BOOL CPropertyPage::OnApply()
{
    OnOK();
    return TRUE;
}

void CPropertyPage::SetModified(BOOL changed)
{
    if (m_sheet)
        m_sheet->SetModified(*this, changed);
}

CPropertySheet* CPropertyPage::GetParentSheet() const
{
    return m_sheet;
}

BOOL CPropertyPage::PreTranslateMessage(MSG* message)
{
    // The sheet navigates; Tab goes on to its buttons.
    return CWnd::PreTranslateMessage(message);
}

void CPropertyPage::MoveInto(const CRect& place)
{
    // Read before the move, while the window still has the full height of its template.
    CRect whole;
    GetClientRect(&whole);
    // Next to the tabs in the order of Tab, above them on the screen.
    SetWindowPos(&wndTop, place.left, place.top, place.Width(), place.Height(), SWP_NOACTIVATE);
    if (whole.Height() <= place.Height())
        return;
    // A page 300 high in a place of 200 gets the range 0 to 299 with a page size of 200, so the
    // furthest position is 100, where its last line is at the bottom.
    SCROLLINFO info {
        .fMask = SIF_RANGE | SIF_PAGE, .nMax = whole.Height() - 1, .nPage = static_cast<UINT>(place.Height())
    };
    SetScrollInfo(SB_VERT, &info);
}

// SetScrollPos limits the position to the range, so the distance is taken from the position read
// back. From 80, a request for 110 with a limit of 100 moves the contents up by 20, not 30.
void CPropertyPage::ScrollTo(int top)
{
    int before = GetScrollPos(SB_VERT);
    SetScrollPos(SB_VERT, top);
    ScrollWindow(0, before - GetScrollPos(SB_VERT));
}

void CPropertyPage::ScrollToFocus()
{
    auto* focus = GetFocus();
    if (!(GetStyle() & WS_VSCROLL) || !focus || !IsChild(focus))
        return;
    CRect client, place;
    GetClientRect(&client);
    focus->GetWindowRect(&place);
    ScreenToClient(&place);
    // A control that is wholly visible leaves the page where it is. Otherwise its centre goes to
    // the centre of the page: at position 0 in a client height of 200, a control from 230 to 250
    // asks for 0 + 240 - 100 = 140.
    if (place.top < 0 || place.bottom > client.bottom)
        ScrollTo(GetScrollPos(SB_VERT) + place.CenterPoint().y - client.CenterPoint().y);
}

LRESULT CPropertyPage::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    constexpr int Line = 30;
    // Without a scroll bar the page is an ordinary dialog. A WM_VSCROLL with an lParam comes from
    // a scroll bar control inside the page, not from the page's own bar.
    if (!(GetStyle() & WS_VSCROLL) || (message != WM_MOUSEWHEEL && (message != WM_VSCROLL || lParam)))
        return CDialog::WindowProc(message, wParam, lParam);
    SCROLLINFO info;
    GetScrollInfo(SB_VERT, &info);
    // The high word is signed: a notch of 120 away from the user moves up 30 pixels, and half a
    // notch moves 15.
    if (message == WM_MOUSEWHEEL)
        return ScrollTo(info.nPos - Line * static_cast<short>(HIWORD(wParam)) / WHEEL_DELTA), TRUE;
    int page = static_cast<int>(info.nPage);
    // In the order of the codes SB_LINEUP, SB_LINEDOWN, SB_PAGEUP, SB_PAGEDOWN, SB_THUMBPOSITION
    // and SB_THUMBTRACK, which are 0 to 5. Higher codes, such as SB_ENDSCROLL, do nothing.
    const int tops[]
        = { info.nPos - Line, info.nPos + Line, info.nPos - page, info.nPos + page, info.nTrackPos, info.nTrackPos };
    if (LOWORD(wParam) < std::size(tops))
        ScrollTo(tops[LOWORD(wParam)]);
    return 0;
}

// ---- The sheet --------------------------------------------------------------------------------------------------

namespace {

// These measures are pixels, unlike the page templates, whose dialog units are converted in
// MeasurePages.
constexpr int Margin = 7;
constexpr int ButtonWidth = 75;
constexpr int SheetButtonHeight = 23;
constexpr int ButtonGap = 6;
constexpr int WizardLine = 3; // above the buttons

constexpr const char* SheetClass = "PropertySheet";
// Initialised at program start, so that the class is registered before a sheet is created.
const bool isSheetRegistered = AfxRegisterClass({ .style = CS_DBLCLKS, .lpszClassName = SheetClass });

CFont* SheetFont()
{
    return GetDialogFont("", 9);
}

}

CPropertySheet::CPropertySheet(const char* caption, CWnd* parent, UINT startPage)
    : m_pParentWnd(parent)
    , m_caption(caption)
{
    m_psh.nStartPage = static_cast<int>(startPage);
}

CPropertySheet::CPropertySheet(UINT captionId, CWnd* parent, UINT startPage)
    : CPropertySheet("", parent, startPage)
{
    m_caption.LoadString(captionId);
}

// The window goes first, while the pages are still linked. Then the remaining pages forget the
// sheet, since they belong to the caller and their destructors would otherwise call into a dead
// object.
CPropertySheet::~CPropertySheet()
{
    if (m_hWnd)
        DestroyWindow();
    for (auto* page : m_pages)
        page->m_sheet = nullptr;
}

// Width and height are maximised separately: pages of 300 x 120 and 220 x 250 give 300 x 250. Each
// template is converted with its own font size, and pages without a template do not count.
CSize CPropertySheet::MeasurePages() const
{
    CSize largest { 200, 100 };
    for (auto* page : m_pages) {
        auto dialog = page->FindTemplate();
        if (!dialog)
            continue;
        auto size = DialogUnits::ForFontSize(dialog->fontSize).ToPixels(dialog->rect).Size();
        largest = { std::max(largest.cx, size.cx), std::max(largest.cy, size.cy) };
    }
    return largest;
}

bool CPropertySheet::CreateSheet(CWnd* parent, DWORD style, DWORD exStyle)
{
    // Everything left from an earlier run is reset, so the same sheet object can be opened again.
    m_isEnded = false;
    m_active = -1;
    for (auto* page : m_pages)
        page->m_isModified = page->m_wasShown = false;
    if (!style)
        style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
    // The size is provisional and the window stays hidden, because CreateButtons can set the real
    // size only when the page area is known.
    if (!CreateEx(exStyle | WS_EX_CONTROLPARENT, SheetClass, m_caption, style & ~WS_VISIBLE, CRect(0, 0, 100, 100),
            parent, 0))
        return false;
    HWND window = m_hWnd;
    SetFont(SheetFont(), FALSE);

    if (!IsWizard())
        CreateTabs();
    // Needs the tab control, whose borders it adds, and comes before the buttons, which are placed
    // below the page area.
    PlacePages(parent);
    CreateButtons();
    // A sheet without pages still counts as created, but OnInitDialog is not called for it.
    if (!::IsWindow(window) || m_pages.empty())
        return ::IsWindow(window);
    // A start page of 5 among 3 pages becomes 2. If it and all the pages after it refuse, the
    // search goes back towards the first, and if none agrees the sheet fails.
    int start = std::clamp(m_psh.nStartPage, 0, GetPageCount() - 1);
    if (!ShowPage(start, 1) && !ShowPage(start, -1))
        return false;
    OnInitDialog();
    return ::IsWindow(window);
}

void CPropertySheet::CreateTabs()
{
    auto* tabs = CreateTemplateControl(
        0, "SysTabControl32", "", WS_CHILD | WS_VISIBLE | WS_TABSTOP, {}, this, ID_PSTABCONTROL);
    tabs->SetFont(SheetFont(), FALSE);
    for (int i = 0; i < GetPageCount(); ++i) {
        auto* page = m_pages[i];
        auto caption = page->m_strCaption;
        // A caption set in the page wins over the title of its template.
        if (auto dialog = page->FindTemplate(); dialog && caption.IsEmpty())
            caption = CString(dialog->title);
        GetTabControl()->InsertItem(i, caption);
    }
}

void CPropertySheet::PlacePages(const CWnd* parent)
{
    auto* tabs = GetTabControl();
    // Starts as the bare page size. AdjustRect with TRUE enlarges it to the tab control that has
    // that much room inside, which may give it a negative corner; only its size matters until
    // MoveToXY.
    CRect outer(CPoint(0, 0), MeasurePages()), near, window, client;
    if (tabs)
        tabs->AdjustRect(TRUE, &outer);
    (parent ? parent : this)->GetWindowRect(&near);
    GetWindowRect(&window);
    GetClientRect(&client);
    // The buttons stay on the screen: pages that find no room above them scroll.
    int others = window.Height() - client.Height() + SheetButtonHeight + 2 * Margin + (tabs ? Margin : WizardLine);
    // Whatever is not page is subtracted from the work area of the parent's monitor. With a frame
    // of 30 and tabs that is 30 + 23 + 14 + 7 = 74, so a work area of 600 leaves 526. Higher pages
    // are cut to that and the area is widened by the scroll bar, so that the bar does not cover
    // controls.
    if (int room = CMonitor().GetWorkArea(near).Height() - others; outer.Height() > room) {
        outer.bottom = outer.top + room;
        outer.right += ScrollBarPart::Thickness;
    }
    outer.MoveToXY(tabs ? CPoint(Margin, Margin) : CPoint());
    m_pageRect = outer;
    if (tabs) {
        tabs->MoveWindow(outer);
        // The reverse adjustment: from the tab control's rectangle to the area inside it, where
        // the pages go.
        tabs->AdjustRect(FALSE, &m_pageRect);
    }
}

// In a row at the lower right; the sheet takes its size from page and buttons.
void CPropertySheet::CreateButtons()
{
    struct Button {
        UINT id;
        DialogText text;
        bool isShown;
        // Stands on the place of the button before it in the list. Finish does so with Next, and
        // ShowWizardButtons shows one of the two.
        bool sharesPlace;
    };
    bool hasFinish = m_psh.dwFlags & PSH_WIZARDHASFINISH;
    bool hasHelp = m_psh.dwFlags & PSH_HASHELP;
    std::vector<Button> buttons;
    if (IsWizard())
        buttons = { { ID_WIZBACK, dialog_text::Back, true, false }, { ID_WIZNEXT, dialog_text::Next, true, false },
            { ID_WIZFINISH, dialog_text::Finish, hasFinish, !hasFinish },
            { IDCANCEL, dialog_text::Cancel, true, false } };
    else
        buttons = { { IDOK, dialog_text::Ok, true, false }, { IDCANCEL, dialog_text::Cancel, true, false },
            { ID_APPLY_NOW, dialog_text::Apply, !(m_psh.dwFlags & PSH_NOAPPLYNOW), false } };
    buttons.push_back({ IDHELP, dialog_text::Help, hasHelp, false });

    CRect outer = m_pageRect;
    if (auto* tabs = GetTabControl()) {
        tabs->GetWindowRect(&outer);
        ScreenToClient(&outer);
    }
    int count
        = static_cast<int>(std::count_if(buttons.begin(), buttons.end(), [](auto& button) { return button.isShown; }));
    // The wider of page area and button row decides. Three buttons need 3 * 81 + 14 = 257, and
    // their row then starts at 257 - 7 - 225 - 12 = 13 and ends at 250, a margin before the edge.
    int width = std::max<int>(outer.right + (IsWizard() ? 0 : Margin), count * (ButtonWidth + ButtonGap) + 2 * Margin);
    int top = outer.bottom + Margin + (IsWizard() ? WizardLine : 0);
    if (IsWizard()) {
        CRect line(0, outer.bottom, width, outer.bottom + 2);
        CreateTemplateControl(0, "STATIC", "", WS_CHILD | WS_VISIBLE | SS_ETCHEDHORZ, line, this, 0xFFFF);
    }
    int left = width - Margin - count * ButtonWidth - (count - 1) * ButtonGap;
    for (auto& button : buttons) {
        // Goes back one place, and the step after the button goes forward again, so Cancel follows
        // directly. A hidden button with no shared place is created too, but takes no room.
        if (button.sharesPlace)
            left -= ButtonWidth + ButtonGap;
        CRect rect(CPoint(left, top), CSize(ButtonWidth, SheetButtonHeight));
        auto* made = CreateTemplateControl(0, "BUTTON", CString(button.text),
            WS_CHILD | WS_TABSTOP | (button.isShown ? WS_VISIBLE : 0), rect, this, button.id);
        made->SetFont(SheetFont(), FALSE);
        if (button.isShown || button.sharesPlace)
            left += ButtonWidth + ButtonGap;
    }
    // Sent after the loop, because the look of the default button can only move to a button that
    // exists.
    SendMessage(DM_SETDEFID, IsWizard() ? ID_WIZNEXT : IDOK);
    // Stays disabled until a page reports a change through SetModified.
    if (auto* apply = GetDlgItem(ID_APPLY_NOW))
        apply->EnableWindow(FALSE);

    CRect client, window;
    GetClientRect(&client);
    GetWindowRect(&window);
    // The contents need width and the bottom of the buttons plus a margin; the difference between
    // window and client size adds the frame.
    SetWindowPos(nullptr, 0, 0, window.Width() - client.Width() + width,
        window.Height() - client.Height() + top + SheetButtonHeight + Margin,
        SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// The modeless way. The mode is set before the window is created, because a page may call
// EndDialog during creation, and EndDialog depends on it.
BOOL CPropertySheet::Create(CWnd* parent, DWORD style, DWORD exStyle)
{
    m_isModal = false;
    if (!CreateSheet(parent ? parent : m_pParentWnd, style, exStyle))
        return FALSE;
    ShowWindow(SW_SHOW);
    return TRUE;
}

INT_PTR CPropertySheet::DoModal()
{
    auto* owner = m_pParentWnd ? m_pParentWnd : GetDefaultDialogOwner();
    auto windowsToDisable = TakeWindowsToDisable(owner);
    m_isModal = true;
    // A page may end the sheet while it is being created or focused. m_isEnded then keeps the
    // modal loop from starting, and the result given to EndDialog is returned instead of -1.
    if (CreateSheet(owner, 0, 0)) {
        CenterWindow(owner);
        FocusPage();
        if (!m_isEnded)
            m_result = RunModal(*this, windowsToDisable);
    } else if (!m_isEnded)
        m_result = -1;
    if (m_hWnd)
        DestroyWindow();
    return m_result;
}

// A modeless sheet loses its window right here, so code that runs after this call has to test the
// window. A modal one only leaves its loop, and DoModal destroys the window.
void CPropertySheet::EndDialog(int result)
{
    m_isEnded = true;
    m_result = result;
    if (m_isModal)
        EndModal(m_hWnd, result);
    else
        DestroyWindow();
}

BOOL CPropertySheet::OnInitDialog()
{
    return TRUE;
}

// ---- Pages ------------------------------------------------------------------------------------------------------

void CPropertySheet::AddPage(CPropertyPage* page)
{
    // Works before and after the window exists. In an open sheet the tab is added at the end, so
    // that tab and page indexes stay equal, but the page area keeps its size and a higher page
    // scrolls.
    page->m_sheet = this;
    m_pages.push_back(page);
    if (auto* tabs = GetTabControl()) {
        auto dialog = page->FindTemplate();
        auto caption = page->m_strCaption.IsEmpty() && dialog ? CString(dialog->title) : page->m_strCaption;
        tabs->InsertItem(GetPageCount() - 1, caption);
    }
}

void CPropertySheet::RemovePage(CPropertyPage* page)
{
    // A page that is not in this sheet gives -1, which the other overload ignores.
    RemovePage(GetPageIndex(page));
}

void CPropertySheet::RemovePage(int index)
{
    auto* page = GetPage(index);
    if (!page)
        return;
    bool wasActive = index == m_active;
    // The page leaves the list and loses its link before its window is destroyed, so whatever it
    // does while closing no longer reaches the sheet.
    m_pages.erase(m_pages.begin() + index);
    page->m_sheet = nullptr;
    if (auto* tabs = GetTabControl())
        tabs->DeleteItem(index);
    // Keeps the index on the same page: with page 2 active, removing page 0 makes it 1.
    if (index <= m_active)
        --m_active;
    if (page->GetSafeHwnd())
        page->DestroyWindow();
    if (!wasActive || !m_hWnd || m_pages.empty())
        return;
    // No page is active until ShowPage succeeds. It begins with the page that moved into the gap,
    // or with the last one: removing page 2 of 3 shows page 1.
    m_active = -1;
    ShowPage(std::min(index, GetPageCount() - 1), 1);
}

CPropertyPage* CPropertySheet::GetPage(int index) const
{
    return index >= 0 && index < GetPageCount() ? m_pages[index] : nullptr;
}

int CPropertySheet::GetPageIndex(const CPropertyPage* page) const
{
    auto found = std::find(m_pages.begin(), m_pages.end(), page);
    return found == m_pages.end() ? -1 : static_cast<int>(found - m_pages.begin());
}

// Without a window this only sets the start page. Otherwise the active page must agree to be left,
// and since ShowPage passes over pages that refuse, TRUE can also mean that a later page was
// shown.
BOOL CPropertySheet::SetActivePage(int index)
{
    if (!GetPage(index))
        return FALSE;
    if (!m_hWnd) {
        m_psh.nStartPage = index;
        return TRUE;
    }
    return index == m_active || (LeavePage() && ShowPage(index, 1));
}

bool CPropertySheet::CreatePage(CPropertyPage& page)
{
    auto dialog = page.FindTemplate();
    if (!dialog)
        return false;
    // Of the template's style only DS_SETFONT survives. A caption, a popup style or WS_VISIBLE
    // would not suit a child that stays hidden until ShowPage shows it.
    dialog->style = WS_CHILD | DS_CONTROL | (dialog->style & DS_SETFONT);
    if (!page.CreateFrom(std::move(*dialog), this, false))
        return false;
    page.MoveInto(m_pageRect);
    return true;
}

// Creates each candidate when needed and asks it, until one agrees or the index runs off the list.
// It does not ask the old page; callers do that with LeavePage first.
bool CPropertySheet::ShowPage(int index, int direction)
{
    HWND window = m_hWnd;
    for (; auto* page = GetPage(index); index += direction) {
        if (!page->GetSafeHwnd() && !CreatePage(*page))
            return false;
        if (!::IsWindow(window))
            return false;
        if (IsWizard()) {
            bool isLast = index == GetPageCount() - 1;
            // Set before OnSetActive, so that the page can still change them there. Of three pages
            // the first gets Next, the second Back and Next, the last Back and Finish; a single
            // page gets Finish alone.
            ShowWizardButtons((index > 0 ? PSWIZB_BACK : 0) | (isLast ? PSWIZB_FINISH : PSWIZB_NEXT));
        }
        // Already changed during OnSetActive, so that GetActivePage names the new page there. A
        // refusal puts the old index back.
        int old = std::exchange(m_active, index);
        bool isAccepted = page->OnSetActive();
        if (!::IsWindow(window))
            return false;
        if (!isAccepted) {
            m_active = old;
            continue;
        }
        // The page may have gone on to another one itself.
        if (m_active != index)
            return true;
        // Brings the tab in line when the change did not come from a click, or when pages were
        // passed over. A wizard takes the page's title only if the sheet has no caption of its
        // own.
        if (auto* tabs = GetTabControl())
            tabs->SetCurSel(index);
        else if (auto dialog = page->FindTemplate(); dialog && m_caption.IsEmpty())
            SetWindowText(CString(dialog->title));
        page->ShowWindow(SW_SHOW);
        for (auto* other : m_pages) {
            if (other != page && other->GetSafeHwnd())
                other->ShowWindow(SW_HIDE);
        }
        // Focus on the tabs stays there, so the arrow keys can go on from tab to tab. While the
        // sheet is hidden nothing is focused; DoModal does it after centring the sheet.
        auto* focus = CWnd::GetFocus();
        if (IsWindowVisible() && focus != GetTabControl())
            FocusPage();
        return true;
    }
    return false;
}

void CPropertySheet::FocusPage()
{
    auto* page = GetActivePage();
    auto* first = page && page->GetSafeHwnd() ? GetNextDlgTabItem(page, nullptr) : nullptr;
    // A page without a control that takes the focus passes it on to the sheet's buttons, after the
    // tabs. In a wizard the tab control is null and the search starts at the beginning.
    if (!first)
        first = GetNextDlgTabItem(this, GetTabControl());
    if (first)
        FocusDialogControl(first);
}

// True when there is nothing to leave, or when the page agrees and the sheet still exists
// afterwards. It neither hides the page nor changes m_active.
bool CPropertySheet::LeavePage()
{
    auto* page = GetActivePage();
    HWND window = m_hWnd;
    return !page || !page->GetSafeHwnd() || (page->OnKillActive() && ::IsWindow(window));
}

// ---- Buttons ----------------------------------------------------------------------------------------------------

bool CPropertySheet::ApplyPages()
{
    if (!LeavePage())
        return false;
    HWND window = m_hWnd;
    // Runs over a copy, because OnApply may add or remove pages. The index test compares pointers
    // only, so a removed page is skipped before it is touched. Pages that were never shown have no
    // window and nothing to apply.
    for (auto* page : std::vector(m_pages)) {
        if (GetPageIndex(page) < 0 || !page->GetSafeHwnd())
            continue;
        bool isApplied = page->OnApply();
        if (!::IsWindow(window))
            return false;
        if (!isApplied) {
            // The page that refuses is the one to look at.
            if (page != GetActivePage())
                ShowPage(GetPageIndex(page), 1);
            return false;
        }
    }
    // Reached only when no page refused, so after a refusal the marks stay and Apply remains
    // enabled.
    for (auto* page : m_pages)
        page->m_isModified = false;
    return true;
}

void CPropertySheet::PressOk()
{
    if (ApplyPages())
        EndDialog(static_cast<int>(IDOK));
}

void CPropertySheet::PressApply()
{
    if (!ApplyPages())
        return;
    if (auto* apply = GetDlgItem(ID_APPLY_NOW))
        apply->EnableWindow(FALSE);
}

// Only the active page is asked and can keep the sheet open. After that every page with a window
// gets OnReset, and the sheet ends even if one of them changes the list.
void CPropertySheet::PressCancel()
{
    HWND window = m_hWnd;
    if (auto* page = GetActivePage(); page && page->GetSafeHwnd() && !page->OnQueryCancel())
        return;
    for (auto* page : std::vector(m_pages)) {
        if (::IsWindow(window) && GetPageIndex(page) >= 0 && page->GetSafeHwnd())
            page->OnReset();
    }
    if (::IsWindow(window))
        EndDialog(static_cast<int>(IDCANCEL));
}

// Neither OnKillActive nor OnApply is called on this way, so a page that needs its last input has
// to fetch it in OnWizardFinish.
void CPropertySheet::PressFinish()
{
    HWND window = m_hWnd;
    auto* page = GetActivePage();
    if (page && page->OnWizardFinish() && ::IsWindow(window))
        EndDialog(static_cast<int>(ID_WIZFINISH));
}

void CPropertySheet::TurnPage(int direction)
{
    auto* page = GetActivePage();
    if (!page)
        return;
    HWND window = m_hWnd;
    auto answer = direction > 0 ? page->OnWizardNext() : page->OnWizardBack();
    // The page answers first and exchanges its data second, so Back is held up by a failed
    // exchange just as Next is.
    if (answer == -1 || !::IsWindow(window) || !LeavePage())
        return;
    if (answer == 0) {
        // Beyond either end GetPage gives null, and ShowPage leaves the current page in place.
        ShowPage(m_active + direction, direction);
        return;
    }
    auto named = std::find_if(m_pages.begin(), m_pages.end(),
        [answer](auto* each) { return each->GetTemplateId() == static_cast<UINT>(answer); });
    // An id that no page has leaves the wizard where it is. If the named page refuses, the search
    // goes on from it in the same direction.
    if (named != m_pages.end())
        ShowPage(static_cast<int>(named - m_pages.begin()), direction);
}

void CPropertySheet::ShowWizardButtons(DWORD flags)
{
    auto* back = GetDlgItem(ID_WIZBACK);
    auto* next = GetDlgItem(ID_WIZNEXT);
    auto* finish = GetDlgItem(ID_WIZFINISH);
    // A sheet with tabs has none of these buttons, so the message has no effect there.
    if (!back || !next || !finish)
        return;
    bool isLast = flags & (PSWIZB_FINISH | PSWIZB_DISABLEDFINISH);
    // The disabling flag wins if both are given. PSWIZB_BACK with PSWIZB_DISABLEDFINISH, 1 + 8 =
    // 9, shows Finish in the place of Next, but greyed.
    bool canFinish = (flags & PSWIZB_FINISH) && !(flags & PSWIZB_DISABLEDFINISH);
    back->EnableWindow((flags & PSWIZB_BACK) != 0);
    next->EnableWindow((flags & PSWIZB_NEXT) != 0);
    finish->EnableWindow(canFinish);
    if (!(m_psh.dwFlags & PSH_WIZARDHASFINISH)) {
        next->ShowWindow(isLast ? SW_HIDE : SW_SHOW);
        finish->ShowWindow(isLast ? SW_SHOW : SW_HIDE);
    }
    SendMessage(DM_SETDEFID, flags & PSWIZB_NEXT ? ID_WIZNEXT : ID_WIZFINISH);
}

void CPropertySheet::SetModified(CPropertyPage& page, bool isModified)
{
    page.m_isModified = isModified;
    // Looks at all the pages, so one that takes back its change does not disable Apply while
    // another is still modified. A wizard has no such button.
    if (auto* apply = GetDlgItem(ID_APPLY_NOW))
        apply->EnableWindow(std::any_of(m_pages.begin(), m_pages.end(), [](auto* each) { return each->m_isModified; }));
}

BOOL CPropertySheet::PressButton(int button)
{
    return static_cast<BOOL>(SendMessage(PSM_PRESSBUTTON, static_cast<WPARAM>(button)));
}

void CPropertySheet::SetTitle(const char* text)
{
    m_caption = text;
    if (m_hWnd)
        SetWindowText(text);
}

// Null before the window exists and after it is gone, which is why callers test the result.
CTabCtrl* CPropertySheet::GetTabControl() const
{
    return m_hWnd ? static_cast<CTabCtrl*>(GetDlgItem(ID_PSTABCONTROL)) : nullptr;
}

// ---- Messages ---------------------------------------------------------------------------------------------------

BOOL CPropertySheet::OnCommand(WPARAM wParam, LPARAM lParam)
{
    // Goes first, so that handlers of a derived class can replace the sheet's own buttons. Help
    // has no case below and depends on such a handler.
    if (CWnd::OnCommand(wParam, lParam))
        return TRUE;
    if (HIWORD(wParam) != BN_CLICKED)
        return FALSE;
    switch (LOWORD(wParam)) {
    case IDOK:
        return PressOk(), TRUE;
    case IDCANCEL:
        return PressCancel(), TRUE;
    case ID_APPLY_NOW:
        return PressApply(), TRUE;
    case ID_WIZBACK:
        return TurnPage(-1), TRUE;
    case ID_WIZNEXT:
        return TurnPage(1), TRUE;
    case ID_WIZFINISH:
        return PressFinish(), TRUE;
    default:
        return FALSE;
    }
}

BOOL CPropertySheet::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto& header = *reinterpret_cast<const NMHDR*>(lParam);
    auto* tabs = GetTabControl();
    if (tabs && header.hwndFrom == tabs->GetSafeHwnd()) {
        // Sent before the tab changes; a result other than zero forbids it. The old page has thus
        // been left by the time TCN_SELCHANGE arrives, and ShowPage can follow without asking it
        // again.
        if (header.code == TCN_SELCHANGING) {
            *result = !LeavePage();
            return TRUE;
        }
        if (header.code == TCN_SELCHANGE) {
            ShowPage(tabs->GetCurSel(), 1);
            return TRUE;
        }
    }
    return CWnd::OnNotify(wParam, lParam, result);
}

BOOL CPropertySheet::PreTranslateMessage(MSG* message)
{
    if (CWnd::PreTranslateMessage(message))
        return TRUE;
    if (message->message < WM_KEYFIRST || message->message > WM_KEYLAST)
        return FALSE;
    bool isTabKey = message->wParam == VK_TAB || message->wParam == VK_PRIOR || message->wParam == VK_NEXT;
    if (message->message == WM_KEYDOWN && isTabKey && GetKeyState(VK_CONTROL) < 0 && GetTabControl()) {
        bool isBackwards = message->wParam == VK_PRIOR || (message->wParam == VK_TAB && GetKeyState(VK_SHIFT) < 0);
        // Adding the count less one steps back without going negative: from page 0 of 3 that is (0
        // + 2) % 3 = 2. Forwards from page 2 it is 3 % 3 = 0.
        SetActivePage((m_active + (isBackwards ? GetPageCount() - 1 : 1)) % GetPageCount());
        return TRUE;
    }
    // The key may press OK or Cancel and so end the sheet, hence the test before the page is used.
    // Otherwise the focus may have moved to a control that is scrolled out of sight.
    HWND window = m_hWnd;
    bool isHandled = IsDialogMessage(this, message);
    if (auto* page = ::IsWindow(window) ? GetActivePage() : nullptr; page && page->GetSafeHwnd())
        page->ScrollToFocus();
    return isHandled;
}

LRESULT CPropertySheet::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    LRESULT result = 0;
    if (OnWndMsg(message, wParam, lParam, &result))
        return result;
    switch (message) {
    case WM_ERASEBKGND: {
        CRect client;
        GetClientRect(&client);
        CDC::FromHandle(reinterpret_cast<HDC>(wParam))->FillSolidRect(client, theme::Adapt(theme::Face));
        return TRUE;
    }
    // The close box acts like Cancel, so OnQueryCancel can refuse here too.
    case WM_CLOSE:
        PressCancel();
        return 0;
    case WM_SETFOCUS:
        FocusPage();
        return 0;
    case DM_GETDEFID:
        // The id is in the low word and the mark in the high word: IDOK, which is 1, gives
        // 0x534B0001.
        return static_cast<LRESULT>(static_cast<DWORD>(MAKELONG(static_cast<int>(m_defaultId), DC_HASDEFID)));
    case DM_SETDEFID:
        // The new id is stored before the look moves, so a DM_GETDEFID sent meanwhile already gets
        // the new one.
        MoveDefaultLook(this, std::exchange(m_defaultId, static_cast<UINT>(wParam)), static_cast<UINT>(wParam));
        return TRUE;
    case PSM_SETCURSEL:
        return SetActivePage(static_cast<int>(wParam));
    case PSM_SETWIZBUTTONS:
        // Takes the flags from either parameter. SetWizardButtons posts them, so a call from
        // OnSetActive takes effect after ShowPage has finished.
        ShowWizardButtons(static_cast<DWORD>(lParam ? lParam : static_cast<LPARAM>(wParam)));
        return 0;
    case PSM_GETTABCONTROL:
        return reinterpret_cast<LRESULT>(GetTabControl() ? GetTabControl()->GetSafeHwnd() : nullptr);
    case PSM_PRESSBUTTON: {
        // In the order of PSBTN_BACK to PSBTN_HELP, 0 to 6, since the parameter is used as the
        // index. A negative number becomes a huge WPARAM and is refused by the size test.
        constexpr UINT ids[] = { ID_WIZBACK, ID_WIZNEXT, ID_WIZFINISH, IDOK, ID_APPLY_NOW, IDCANCEL, IDHELP };
        if (wParam >= std::size(ids))
            return FALSE;
        SendMessage(WM_COMMAND, ids[wParam]);
        return TRUE;
    }
    }
    return DefWindowProc(message, wParam, lParam);
}
