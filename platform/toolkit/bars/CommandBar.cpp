/*
 * Implements the window behind tool bars, menu bars and pop-ups: it fills a list of controls, asks
 * the site for their state, draws them and turns mouse and keys into calls on them. Input passes
 * from hit testing to the selected or pressed control, whose click or key handler does the work.
 * Selection, press and tracking are shared state that the mouse, the keyboard and the menu tracker
 * all touch. Handlers may change or destroy the bar, so code that goes on after a call works on
 * copies, window handles or a CXTPControlCall taken beforehand.
 */
#include "platform/toolkit/bars/CommandBar.h"

#include "platform/doc/frame.h"
#include "platform/res/module.h"
#include "platform/res/template.h"
#include "platform/toolkit/barcontrols/ControlComboBox.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/win/loop.h"
#include "platform/win/menu.h"

IMPLEMENT_DYNCREATE(CXTPCommandBar, CWnd)

BEGIN_MESSAGE_MAP(CXTPCommandBar, CWnd)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_MESSAGE(WM_LBUTTONDBLCLK, OnSecondPress)
ON_WM_LBUTTONUP()
ON_WM_CANCELMODE()
ON_WM_CAPTURECHANGED()
ON_WM_CTLCOLOR()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
ON_MESSAGE(WM_XTP_DELAYEDLAYOUT, OnDelayedLayout)
ON_MESSAGE(WM_IDLEUPDATECMDUI, OnIdleUpdate)
END_MESSAGE_MAP()

namespace {

// What an update handler sets on a control. Nothing is painted when nothing changed.
class ControlState : public CCmdUI {
public:
    ControlState(CXTPControl* control, int index, int count)
        : m_control(control)
    {
        m_nID = control->GetID();
        m_nIndex = static_cast<UINT>(index);
        m_nIndexMax = static_cast<UINT>(count);
        m_pOther = control->GetParent();
    }

    // As in MFC, the changed flag tells DoUpdate that a handler has decided, so that it doesn't
    // grey the command for want of one.
    void Enable(BOOL on) override
    {
        m_bEnableChanged = TRUE;
        m_control->SetEnabled(on ? TRUE : FALSE);
    }
    // Takes back the radio look that an earlier SetRadio gave; the check value itself is passed on
    // as it is.
    void SetCheck(int check) override
    {
        m_control->SetRadio(FALSE);
        m_control->SetChecked(check);
    }
    void SetRadio(BOOL on) override
    {
        m_control->SetRadio(TRUE);
        m_control->SetChecked(on ? 1 : 0);
    }
    void SetText(const char* text) override { m_control->SetCaption(text); }

private:
    CXTPControl* m_control;
};

}

CXTPCommandBar::CXTPCommandBar() = default;

// The controls go here, while the other members still exist. m_controls is declared before them
// and would otherwise be destroyed after them.
CXTPCommandBar::~CXTPCommandBar()
{
    menu_tracker::Forget(this);
    m_controls.RemoveAll();
}

// The link to the parent control is cut before the window goes, so nothing that runs during
// destruction can reach the parent through it. Callers must not use the pointer afterwards.
void CXTPCommandBar::Free()
{
    menu_tracker::Forget(this);
    m_parentControl = nullptr;
    if (m_hWnd)
        DestroyWindow();
    DeleteSelf();
}

// The window can also go without Free. The pointers are cleared directly, not through SetSelected,
// so no control is called while the window is being destroyed.
void CXTPCommandBar::OnDestroy()
{
    menu_tracker::Forget(this);
    m_isTracking = FALSE;
    m_selected = m_pressed = nullptr;
    CWnd::OnDestroy();
}

// ---- Surroundings -----------------------------------------------------------------------------------------------

CXTPCommandBar* CXTPCommandBar::GetParentCommandBar() const
{
    return m_parentControl ? m_parentControl->GetParent() : nullptr;
}

// The first that exists wins: the bar's own site, the site found up the chain of parents, that of
// the command bars, the window's owner. The own site is kept as a handle and tested, since its
// window may be gone by now.
CWnd* CXTPCommandBar::GetOwnerSite() const
{
    if (::IsWindow(m_site))
        return FromHandle(m_site);
    if (auto* parent = GetParentCommandBar())
        return parent->GetOwnerSite();
    if (m_bars && m_bars->GetSite())
        return m_bars->GetSite();
    return GetOwner();
}

// Without a manager of its own a pop-up takes that of its nearest ancestor that has one, so a menu
// looks like the bar it opened from.
CXTPPaintManager* CXTPCommandBar::GetPaintManager() const
{
    if (m_paintManager)
        return m_paintManager.get();
    auto* parent = GetParentCommandBar();
    return parent ? parent->GetPaintManager() : XTPPaintManager();
}

// Null drops the bar's own manager and returns it to the inherited one. Sizes may depend on the
// manager, hence a layout as well as a redraw.
void CXTPCommandBar::SetPaintManager(CXTPPaintManager* manager)
{
    m_paintManager.reset(manager);
    DelayLayout();
    DelayRedraw();
}

void CXTPCommandBar::SetIconSize(CSize size)
{
    m_iconSize = size;
    DelayLayout();
}

// A width of 0 means that no size was set; icons of 16 by 16 then give buttons of 22 by 22.
CSize CXTPCommandBar::GetButtonSize() const
{
    return m_buttonSize.cx > 0 ? m_buttonSize : CSize(m_iconSize.cx + 6, m_iconSize.cy + 6);
}

void CXTPCommandBar::SetButtonSize(CSize size)
{
    m_buttonSize = size;
    DelayLayout();
}

void CXTPCommandBar::ShowTextBelowIcons(BOOL below)
{
    m_isTextBelow = below;
    DelayLayout();
}

// ---- Content ----------------------------------------------------------------------------------------------------

void CXTPCommandBar::LoadMenu(CMenu* menu)
{
    m_controls.RemoveAll();
    if (!menu)
        return;
    bool beginsGroup = false;
    for (auto& item : menu->GetItems()) {
        // Separators become no controls but a mark on the next one. One at the start is ignored,
        // several in a row count once, and one at the end has no effect.
        if (item.flags & MF_SEPARATOR) {
            beginsGroup = m_controls.GetCount() > 0;
            continue;
        }
        auto* control = m_controls.Add(item.subMenu ? xtpControlPopup : xtpControlButton, item.id, -1, item.text);
        if (!item.text.IsEmpty())
            control->SetCaption(item.text);
        if (auto* popup = item.subMenu ? DYNAMIC_DOWNCAST(CXTPControlPopup, control) : nullptr;
            popup && !popup->GetCommandBar())
            popup->SetMenu(CMenu::FromHandle(item.subMenu.get()));
        // Manual update makes UpdateControls pass over the entry; otherwise an update could enable
        // again what the menu had greyed.
        if (item.flags & (MF_GRAYED | MF_DISABLED)) {
            control->SetEnabled(FALSE);
            control->SetFlags(control->GetFlags() | xtpControlManualUpdate);
        }
        if (item.flags & MF_CHECKED)
            control->SetChecked(1);
        control->SetDefault((item.flags & MF_DEFAULT) != 0);
        control->SetBeginGroup(std::exchange(beginsGroup, false));
    }
}

// On failure the bar keeps its content. Loading a second resource replaces the buttons, but an id
// or title that is already set stays.
BOOL CXTPCommandBar::LoadToolBar(UINT id)
{
    auto* table = AfxFindResourceHandle(ResourceKind::ToolBar, id);
    auto bar = table ? FindToolBar(*table, id) : std::nullopt;
    if (!bar)
        return FALSE;
    if (!m_barId)
        m_barId = id;
    if (m_title.IsEmpty())
        m_title.LoadString(id);
    auto* images = m_bars ? m_bars->GetImageManager() : XTPImageManager();
    // A command of 0 is a separator and needs no image. A single missing image is enough to load
    // the icons.
    bool isComplete
        = std::ranges::all_of(bar->commands, [&](auto command) { return !command || images->GetImage(command); });
    if (!isComplete)
        images->SetIcons(id);
    SetButtons(bar->commands.data(), static_cast<int>(bar->commands.size()));
    return TRUE;
}

// The ids 5, 0, 6 give two buttons, of which the second begins a group.
void CXTPCommandBar::SetButtons(const UINT* ids, int count)
{
    m_controls.RemoveAll();
    bool beginsGroup = false;
    for (int i = 0; i < count; ++i) {
        if (!ids[i]) {
            beginsGroup = m_controls.GetCount() > 0;
            continue;
        }
        auto* control = m_controls.Add(xtpControlButton, ids[i]);
        if (beginsGroup)
            control->SetBeginGroup(TRUE);
        beginsGroup = false;
    }
}

// The message is sent, not posted, and comes before the update: what the site adds to the bar in
// answer to it gets its state in the same pass.
void CXTPCommandBar::Prepare()
{
    auto* site = m_bars && m_bars->GetSite() ? m_bars->GetSite() : GetOwnerSite();
    auto bar = reinterpret_cast<WPARAM>(this);
    if (site)
        site->SendMessage(WM_XTP_POPUPOPENING, bar, static_cast<LPARAM>(bar));
    UpdateControls(GetOwnerSite(), DisablesUnhandled());
}

// A setting on the bar itself wins, then whatever the parents answer; only a bar without a parent
// looks at the kind of its site.
BOOL CXTPCommandBar::DisablesUnhandled() const
{
    if (m_disablesUnhandled)
        return *m_disablesUnhandled;
    auto* parent = GetParentCommandBar();
    return parent ? parent->DisablesUnhandled() : DYNAMIC_DOWNCAST(CFrameWnd, GetOwnerSite()) != nullptr;
}

void CXTPCommandBar::UpdateControls(CCmdTarget* target, BOOL disablesUnhandled)
{
    if (!target)
        return;
    // Handlers may change the bar.
    for (auto* control : std::vector<CXTPControl*>(m_controls.begin(), m_controls.end())) {
        // The copy may hold a control that an earlier handler removed. The index is tested first,
        // so such a pointer is never followed.
        int index = m_controls.IndexOf(control);
        if (index < 0 || !control->GetID() || control->GetFlags() & xtpControlManualUpdate)
            continue;
        bool isMenu = control->GetType() == xtpControlPopup;
        CXTPControlCall call(control);
        ControlState state(control, index, m_controls.GetCount());
        // Entries that open a menu aren't greyed for lack of a handler, as it is their content
        // that carries the commands.
        state.DoUpdate(target, disablesUnhandled && !isMenu);
    }
}

// ---- Selection --------------------------------------------------------------------------------------------------

CXTPControl* CXTPCommandBar::HitTest(CPoint point) const
{
    // The first visible control under the point wins, even if it is disabled; callers test for
    // that themselves.
    for (auto* control : m_controls) {
        if (control->IsVisible() && control->GetRect().PtInRect(point))
            return control;
    }
    return nullptr;
}

// Tells the old control 0, then the new one 1 for the mouse or 2 for the keyboard. A change from
// mouse to keyboard on the same control counts as a change and runs both calls.
void CXTPCommandBar::SetSelected(CXTPControl* control, BOOL isKeyboard)
{
    if (m_selected == control && m_isKeyboard == isKeyboard)
        return;
    auto* old = std::exchange(m_selected, control);
    m_isKeyboard = isKeyboard;
    // The handle is copied because the old control's handler may destroy the bar.
    auto bar = m_hWnd;
    if (old) {
        CXTPControlCall call(old);
        old->OnSetSelected(0);
    }
    // The window is tested before m_selected is read again. If the old control's handler selected
    // something else, that newer choice stands and this control isn't told.
    if (control && (!bar || ::IsWindow(bar)) && m_selected == control) {
        CXTPControlCall call(control);
        control->OnSetSelected(isKeyboard ? 2 : 1);
    }
}

void CXTPCommandBar::SetPressed(CXTPControl* control)
{
    auto* old = std::exchange(m_pressed, control);
    if (old == control)
        return;
    if (old)
        old->Redraw();
    if (control)
        control->Redraw();
}

// Only drops the pointers, without a call to the control.
void CXTPCommandBar::ForgetControl(CXTPControl* control)
{
    if (m_selected == control)
        m_selected = nullptr;
    if (m_pressed == control)
        m_pressed = nullptr;
}

CXTPControl* CXTPCommandBar::GetPoppedUp() const
{
    for (auto* control : m_controls) {
        if (control->IsPoppedUp())
            return control;
    }
    return nullptr;
}

// Wraps around at both ends and tries the starting control last, so a lone selectable control
// stays selected. If none qualifies, the selection stays as it is.
void CXTPCommandBar::SelectNext(int step)
{
    int count = m_controls.GetCount();
    // With four controls and no selection, a step of 1 starts at -1 and reaches 0; a step of -1
    // starts at 4 and reaches 3.
    int start = m_selected ? m_controls.IndexOf(m_selected) : step > 0 ? -1 : count;
    for (int tried = 1; tried <= count; ++tried) {
        // The remainder of a negative number is negative in C++, so count is added once more: from
        // 0 with step -1 and four controls, -1 becomes 3.
        auto* control = m_controls.GetAt(((start + step * tried) % count + count) % count);
        // Menus also stop at what is grey.
        if (control->IsVisible() && control->IsSelectable() && (control->GetEnabled() || control->IsOnPopup())) {
            SetSelected(control, TRUE);
            return;
        }
    }
}

// Prefers the character that was really typed. Otherwise the key code serves for A to Z and 0 to
// 9, where it equals the character; 0 means no letter.
char32_t CXTPCommandBar::GetMnemonicOf(UINT key)
{
    auto typed = menu_tracker::GetTypedCharacter();
    if (typed > ' ')
        return typed;
    return (key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9') ? key : 0;
}

// The search begins after the selected control and wraps, so pressing a letter again reaches the
// next control with it. Only ASCII letters are matched without regard to case.
CXTPControl* CXTPCommandBar::FindMnemonic(char32_t character) const
{
    auto fold = [](char32_t c) { return c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c; };
    auto isMeant = [&](CXTPControl* control) {
        if (!control->IsVisible() || !control->GetEnabled() || !control->IsSelectable())
            return false;
        auto& caption = control->GetCaption().Std();
        // A doubled ampersand is a literal one and is jumped over: in "Cut && &Paste" the letter
        // is P. The first single ampersand decides.
        for (std::size_t i = caption.find('&'); i != std::string::npos && i + 1 < caption.size();
            i = caption.find('&', i + 2)) {
            if (caption[i + 1] != '&')
                return fold(static_cast<unsigned char>(caption[i + 1])) == fold(character);
        }
        return false;
    };
    int count = m_controls.GetCount(), first = m_selected ? m_controls.IndexOf(m_selected) + 1 : 0;
    for (int i = 0; i < count; ++i) {
        if (auto* control = m_controls.GetAt((first + i) % count); isMeant(control))
            return control;
    }
    return nullptr;
}

// The flag changes before the tracker is called, so a nested call with the same value returns at
// once.
void CXTPCommandBar::SetTrackingMode(BOOL on)
{
    if (std::exchange(m_isTracking, on) == on)
        return;
    if (on)
        menu_tracker::Open(this);
    else {
        menu_tracker::Close(this);
        SetSelected(nullptr);
    }
    DelayRedraw();
}

int CXTPCommandBar::ProcessSpecialKey(XTPSpecialKey)
{
    return xtpKeyIgnored;
}

// The selected control comes first, and any result but zero ends the matter. What it leaves alone
// is offered to the bar as a special key.
int CXTPCommandBar::OnHookKeyDown(UINT key, LPARAM lParam)
{
    if (auto* control = m_selected) {
        CXTPControlCall call(control);
        if (int result = control->OnHookKeyDown(key, lParam))
            return result;
        // The control didn't outlast its own handler, so the key counts as taken and nothing more
        // is done with the bar.
        if (!call)
            return xtpKeyTaken;
    }
    return OfferSpecialKey(key);
}

int CXTPCommandBar::OfferSpecialKey(UINT key)
{
    // The index in this list becomes the XTPSpecialKey value, so both must keep the same order.
    constexpr UINT special[] = { VK_UP, VK_DOWN, VK_LEFT, VK_RIGHT, VK_ESCAPE, VK_RETURN };
    auto found = std::find(std::begin(special), std::end(special), key);
    return found == std::end(special) ? xtpKeyIgnored : ProcessSpecialKey(static_cast<XTPSpecialKey>(found - special));
}

// Static and based on handles, so it works without a live bar object. An answer other than zero to
// the notification suppresses the command.
void CXTPCommandBar::NotifyExecute(HWND site, HWND bar, CXTPControl* control)
{
    if (!::IsWindow(site))
        return;
    // Read first, because the control may be gone once the site has handled the notification.
    auto id = control->GetID();
    NMXTPCONTROL notification { { bar, id, XTP_NOTIFY_EXECUTE }, control };
    if (!::SendMessage(site, WM_NOTIFY, id, reinterpret_cast<LPARAM>(&notification)) && ::IsWindow(site))
        ::SendMessage(site, WM_COMMAND, MAKEWPARAM(static_cast<int>(id), 0));
}

// Creates an object of the actual class, so a derived bar yields one of its own kind. The caller
// owns the copy; it is null if creation fails.
CXTPCommandBar* CXTPCommandBar::Clone() const
{
    auto* copy = static_cast<CXTPCommandBar*>(GetRuntimeClass()->CreateObject());
    if (copy)
        copy->Copy(this);
    return copy;
}

// The controls are cloned, not shared. Window, selection, parent control and paint manager are not
// taken over.
void CXTPCommandBar::Copy(const CXTPCommandBar* source)
{
    m_bars = source->m_bars;
    m_site = source->m_site;
    m_barId = source->m_barId;
    m_title = source->m_title;
    m_iconSize = source->m_iconSize;
    m_buttonSize = source->m_buttonSize;
    m_isTextBelow = source->m_isTextBelow;
    m_controls.RemoveAll();
    for (auto* control : source->m_controls)
        m_controls.AddClone(control, -1, TRUE);
}

// ---- Layout and painting ----------------------------------------------------------------------------------------

void CXTPCommandBar::DelayLayout()
{
    // The flag lets only the first of many changes post a message. Before the window exists
    // nothing is posted or noted.
    if (m_hWnd && !std::exchange(m_isLayoutDue, true))
        PostMessage(WM_XTP_DELAYEDLAYOUT);
}

LRESULT CXTPCommandBar::OnDelayedLayout(WPARAM, LPARAM)
{
    // Cleared before the layout runs, so a change made during it can ask for another.
    if (std::exchange(m_isLayoutDue, false))
        OnRecalcLayout();
    return 0;
}

void CXTPCommandBar::DelayRedraw()
{
    if (m_hWnd)
        Invalidate(FALSE);
}

void CXTPCommandBar::RedrawControl(const CXTPControl* control)
{
    if (m_hWnd && !control->GetRect().IsRectEmpty())
        InvalidateRect(control->GetRect(), FALSE);
}

void CXTPCommandBar::DrawCommandBar(CDC* dc, const CRect& clip)
{
    auto* painter = GetPaintManager();
    painter->FillCommandBarEntry(dc, this);
    // Drawing goes over a copy of the list, so a change to it doesn't disturb the loop.
    for (auto* control : std::vector<CXTPControl*>(m_controls.begin(), m_controls.end())) {
        CRect reach = control->GetRect();
        // A margin of 8 pixels also repaints controls just outside the clip: one whose left edge
        // is at 100 is drawn once the clip reaches past 92.
        reach.InflateRect(8, 8);
        if (!control->IsVisible() || (reach & clip).IsRectEmpty())
            continue;
        if (control->GetBeginGroup() && !control->IsFirstInRow())
            painter->DrawCommandBarSeparator(dc, this, control, TRUE);
        // Each control may leave its own fonts, colors or clipping in the context; the next one
        // starts afresh.
        auto saved = dc->SaveDC();
        control->Draw(dc);
        dc->RestoreDC(saved);
    }
}

void CXTPCommandBar::OnPaint()
{
    CPaintDC dc(this);
    DrawCommandBar(&dc, dc.m_ps.rcPaint);
}

LRESULT CXTPCommandBar::OnPrintClient(WPARAM wParam, LPARAM)
{
    DrawCommandBar(CDC::FromHandle(reinterpret_cast<HDC>(wParam)), CXTPClientRect(this));
    return 0;
}

LRESULT CXTPCommandBar::OnIdleUpdate(WPARAM, LPARAM)
{
    // While the bar is tracked its states stay as they are, and a hidden bar costs no handler
    // calls.
    if (IsWindowVisible() && !m_isTracking)
        UpdateControls(GetOwnerSite(), DisablesUnhandled());
    return 0;
}

// The fields on a bar have the colors of their control.
HBRUSH CXTPCommandBar::OnCtlColor(CDC* dc, CWnd* window, UINT kind)
{
    auto* edit = dynamic_cast<CXTPControlEditCtrl*>(window);
    auto* control = edit ? edit->GetControl() : nullptr;
    if (!control)
        return CWnd::OnCtlColor(dc, window, kind);
    XTPEDITFORMAT format { GetPaintManager()->GetColor(control->GetEnabled() ? xtpColorText : xtpColorDisabledText),
        GetPaintManager()->GetControlEditBackColor(control) };
    // A combo box may replace the default colors filled in above.
    if (auto* combo = DYNAMIC_DOWNCAST(CXTPControlComboBox, control))
        combo->GetDefaultCharFormat(&format);
    dc->SetTextColor(format.text);
    dc->SetBkColor(format.background);
    // The brush must outlive this call, as Windows paints with it afterwards. It is made anew only
    // when the color differs from that of the last field.
    if (std::exchange(m_fieldColor, format.background) != format.background) {
        m_fieldBrush.DeleteObject();
        m_fieldBrush.CreateSolidBrush(format.background);
    }
    return m_fieldBrush;
}

// ---- The mouse --------------------------------------------------------------------------------------------------

void CXTPCommandBar::OnMouseMove(UINT, CPoint point)
{
    auto* control = HitTest(point);
    // During a press only the pressed control can be selected, and only while the pointer is over
    // it, which shows whether a release would click.
    if (m_pressed) {
        SetSelected(control == m_pressed ? control : nullptr);
        return;
    }
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&track);
    if (control && !(control->IsSelectable() && control->GetEnabled()))
        control = nullptr;
    auto* open = GetPoppedUp();
    // An open pop-up holds the selection on bars, while within a pop-up it goes on following the
    // mouse.
    if (!open || m_type == xtpBarTypePopup) {
        SetSelected(control);
        return;
    }
    // With one menu of the menu bar open, its neighbours follow the mouse.
    bool follows
        = control && control != open && DYNAMIC_DOWNCAST(CXTPMenuBar, this) && control->GetType() == xtpControlPopup;
    if (!follows)
        return;
    // Closing the menus may run code that destroys this bar or the control, so both are secured
    // first and tested before the neighbour opens.
    auto bar = m_hWnd;
    CXTPControlCall call(control);
    menu_tracker::CloseAll();
    if (call && ::IsWindow(bar)) {
        SetSelected(control);
        static_cast<CXTPControlPopup*>(control)->OpenPopup(FALSE);
    }
}

void CXTPCommandBar::OnMouseLeave()
{
    // Selection by keyboard, a press in progress and an open pop-up outlast the mouse's departure.
    if (!m_pressed && !m_isKeyboard && !GetPoppedUp())
        SetSelected(nullptr);
}

void CXTPCommandBar::OnLButtonDown(UINT, CPoint point)
{
    auto* control = HitTest(point);
    CancelToolTips();
    if (!control || !control->GetEnabled() || !control->IsSelectable())
        return;
    SetSelected(control);
    // Such controls act at once and never become pressed; the others wait for the release.
    if (control->ActsOnPress(point)) {
        CXTPControlCall call(control);
        control->OnClick(FALSE, point);
        return;
    }
    SetPressed(control);
    // With the capture, the release arrives here even when the pointer has left the bar.
    SetCapture();
}

LRESULT CXTPCommandBar::OnSecondPress(WPARAM wParam, LPARAM lParam)
{
    // The second press of a double click is an ordinary press; otherwise every other one of
    // several quick clicks would be lost.
    return SendMessage(WM_LBUTTONDOWN, wParam, lParam);
}

void CXTPCommandBar::OnLButtonUp(UINT, CPoint point)
{
    auto* control = m_pressed;
    if (!control)
        return;
    // Cleared before the capture is released, since that sends WM_CAPTURECHANGED at once. The
    // local pointer still says which control was meant.
    SetPressed(nullptr);
    if (::GetCapture() == m_hWnd)
        ReleaseCapture();
    // Releasing elsewhere calls the click off.
    if (HitTest(point) != control) {
        SetSelected(nullptr);
        return;
    }
    CXTPControlCall call(control);
    control->OnClick(FALSE, point);
}

void CXTPCommandBar::OnCancelMode()
{
    SetPressed(nullptr);
    CWnd::OnCancelMode();
}

// Losing the capture ends the press without a click.
void CXTPCommandBar::OnCaptureChanged(CWnd*)
{
    SetPressed(nullptr);
}

// ---- Keys and the windows that bars carry -----------------------------------------------------------------------

BOOL CXTPCommandBar::PreTranslateMessage(MSG* message)
{
    if (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN)
        return CWnd::PreTranslateMessage(message);
    // Keys go to the control that has the focus, then to the bar as special keys if the control
    // ignored them and still exists.
    for (auto* control : m_controls) {
        if (!control->IsFocused())
            continue;
        CXTPControlCall call(control);
        auto key = static_cast<UINT>(message->wParam);
        int result = control->OnHookKeyDown(key, message->lParam);
        if (result == xtpKeyIgnored && call)
            result = OfferSpecialKey(key);
        // The key is delivered to the window here, and TRUE below keeps the message loop from
        // delivering it again.
        if (result == xtpKeyForWindow) {
            TranslateMessage(message);
            DispatchMessage(message);
        }
        return result != xtpKeyIgnored;
    }
    return CWnd::PreTranslateMessage(message);
}

BOOL CXTPCommandBar::OnCommand(WPARAM wParam, LPARAM lParam)
{
    // Notices from edit fields end here and don't reach the site; of these only changes of the
    // text go on to the field's owner.
    auto* edit = dynamic_cast<CXTPControlEditCtrl*>(CWnd::FromHandlePermanent(reinterpret_cast<HWND>(lParam)));
    if (edit) {
        CXTPControlCall call(edit->GetControl());
        if (edit->GetFieldOwner() && HIWORD(wParam) == EN_CHANGE)
            edit->GetFieldOwner()->OnFieldChanged();
        return TRUE;
    }
    if (CWnd::OnCommand(wParam, lParam))
        return TRUE;
    auto* site = GetOwnerSite();
    // A bar that is its own site must not send to itself, or the message would go round forever.
    return site && site != this && site->SendMessage(WM_COMMAND, wParam, lParam);
}

BOOL CXTPCommandBar::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (CWnd::OnNotify(wParam, lParam, result))
        return TRUE;
    auto* site = GetOwnerSite();
    if (!site || site == this)
        return FALSE;
    *result = site->SendMessage(WM_NOTIFY, wParam, lParam);
    // Counts as handled whatever the site answered; the answer itself is in the result.
    return TRUE;
}

INT_PTR CXTPCommandBar::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto* control = HitTest(point);
    if (!control || GetPoppedUp())
        return -1;
    auto* tips = m_bars ? m_bars->GetToolTipContext() : nullptr;
    auto title = control->GetTooltip();
    CString text = title;
    if (tips && tips->IsDescriptionShown() && !control->GetDescription().IsEmpty())
        text = tips->IsTitleShown() ? title + "\n" + control->GetDescription() : control->GetDescription();
    // A title of "Save" with the shortcut Ctrl+S reads "Save (Ctrl+S)".
    auto key = control->GetShortcutText();
    if (!key.IsEmpty() && (!m_bars || m_bars->GetOptions()->showKeysInTips))
        text += CString(" (") + key + ")";
    // Entries of a pop-up already show their title, so they get a tip only if it says more.
    if (text.IsEmpty() || (m_type == xtpBarTypePopup && text == title))
        return -1;
    if (tips)
        tips->Apply();
    CXTPToolTipContext::FillInToolInfo(info, this, control->GetRect(), control->GetID(), text);
    return control->GetID();
}
