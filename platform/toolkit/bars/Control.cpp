/*
 * Implements the items of a bar and the ordered list that holds them. Setters pass a change on to
 * the parent bar as a redraw or a new layout, so an item without a parent changes silently. A
 * click leads through OnClick and OnExecute to the open menus or to the bar's notification. The
 * item may be removed on that way, so CXTPControlCall counts the running calls and puts the
 * deletion off until the last one ends. The list sets the parent, fills in missing texts from the
 * string resources, and lets the site supply its own items.
 */
#include "platform/toolkit/bars/Control.h"

#include "platform/toolkit/barcontrols/ControlComboBox.h"
#include "platform/toolkit/barcontrols/Gallery.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlCustom.h"
#include "platform/toolkit/popup/MenuTracker.h"

IMPLEMENT_DYNCREATE(CXTPControl, CObject)
IMPLEMENT_DYNCREATE(CXTPControlButton, CXTPControl)
IMPLEMENT_DYNCREATE(CXTPControlStatic, CXTPControl)

namespace {

struct CommandTexts {
    CString description;
    CString tip;
    CString caption;
};

// The string of a command: description, tip and caption, one a line.
CommandTexts LoadTexts(UINT id)
{
    CString text;
    if (!id || !text.LoadString(id))
        return {};
    CommandTexts texts;
    // "Opens a file\nOpen\n&Open" gives these three in turn. A shorter string leaves the later
    // ones empty: "Opens a file" alone is just a description.
    CString* parts[] = { &texts.description, &texts.tip, &texts.caption };
    for (auto* part : parts) {
        int end = text.Find('\n');
        *part = end < 0 ? text : text.Left(end);
        if (end < 0)
            break;
        text = text.Mid(end + 1);
    }
    return texts;
}

}

// ---- Calls ------------------------------------------------------------------------------------------------------

CXTPControlCall::CXTPControlCall(CXTPControl* control)
    : m_control(control)
{
    // A null control is allowed and makes the guard do nothing.
    if (m_control)
        ++m_control->m_runningCalls;
}

// Suppose a handler removes the item that is running it. The guard in Remove is the second call,
// so it only lowers the count from 2 to 1; the guard in OnExecute then finds 1 and the orphan
// mark, and deletes the item.
CXTPControlCall::~CXTPControlCall()
{
    if (!m_control)
        return;
    // This call counts to the end: a control that dies closes its open pop-up, which calls it once more.
    if (m_control->m_runningCalls == 1 && m_control->m_isOrphan)
        delete m_control;
    else
        --m_control->m_runningCalls;
}

// ---- Properties -------------------------------------------------------------------------------------------------

CXTPControl::~CXTPControl()
{
    // The tracker must not keep a pointer to an item that is gone.
    menu_tracker::Forget(this);
}

void CXTPControl::SetID(UINT id)
{
    m_id = id;
}

void CXTPControl::SetIconId(UINT id)
{
    // std::exchange returns the old value, so setting the same value again costs no redraw. The
    // setters below that use it work alike.
    if (std::exchange(m_iconId, id) != id)
        Redraw();
}

void CXTPControl::SetCaption(const char* caption)
{
    if (m_caption == caption)
        return;
    m_caption = caption;
    Redraw();
    // The text decides how much room the item needs, so a redraw alone would not do.
    RequestLayout();
}

CString CXTPControl::GetTooltip() const
{
    if (!m_tooltip.IsEmpty())
        return m_tooltip;
    CString caption = m_caption;
    // What follows a tab is the shortcut and does not belong in the tip.
    if (int tab = caption.Find('\t'); tab >= 0)
        caption = caption.Left(tab);
    // A doubled ampersand stands for a real one, a single one marks the mnemonic. The pairs are
    // parked as \1 while the marks are removed: "Save && &Close" becomes "Save & Close".
    caption.Replace("&&", "\1");
    caption.Remove('&');
    caption.Replace("\1", "&");
    return caption;
}

CString CXTPControl::GetShortcutText() const
{
    // A text set on the item wins, then the part of the caption behind a tab, as "Ctrl+O" in
    // "Open\tCtrl+O". The manager's shortcut for the command comes last, and needs a parent bar
    // and a number other than 0.
    if (!m_shortcut.IsEmpty())
        return m_shortcut;
    if (int tab = m_caption.Find('\t'); tab >= 0)
        return m_caption.Mid(tab + 1);
    auto* bars = GetCommandBars();
    return bars && m_id ? bars->GetShortcutManager()->FindText(m_id) : CString();
}

void CXTPControl::SetShortcutText(const char* text)
{
    m_shortcut = text;
    RequestLayout();
}

void CXTPControl::SetBeginGroup(BOOL begins)
{
    if (std::exchange(m_beginsGroup, begins) != begins)
        RequestLayout();
}

void CXTPControl::SetEnabled(BOOL enabled)
{
    if (std::exchange(m_isEnabled, enabled) != enabled)
        Redraw();
}

void CXTPControl::SetChecked(int checked)
{
    if (std::exchange(m_checked, checked) != checked)
        Redraw();
}

void CXTPControl::SetRadio(BOOL radio)
{
    if (std::exchange(m_isRadio, radio) != radio)
        Redraw();
}

void CXTPControl::SetVisible(BOOL visible)
{
    // Showing clears the marks of the user and of the program but leaves the others, so an item
    // that found no room stays hidden until a layout finds some. Hiding sets the program's mark
    // alone.
    SetHideFlags(visible ? m_hideFlags & ~(xtpHideByUser | xtpHideByProgram) : m_hideFlags | xtpHideByProgram);
}

void CXTPControl::SetHideFlags(DWORD flags)
{
    if (std::exchange(m_hideFlags, flags) != flags)
        RequestLayout();
}

void CXTPControl::SetStyle(XTPButtonStyle style)
{
    if (std::exchange(m_style, style) != style)
        RequestLayout();
}

void CXTPControl::SetWidth(int width)
{
    if (std::exchange(m_width, width) != width)
        RequestLayout();
}

// ---- Its place --------------------------------------------------------------------------------------------------

CXTPCommandBars* CXTPControl::GetCommandBars() const
{
    return m_parent ? m_parent->GetCommandBars() : nullptr;
}
CXTPPaintManager* CXTPControl::GetPaintManager() const
{
    // An item without a parent falls back on the shared paint manager, so it can still be
    // measured.
    return m_parent ? m_parent->GetPaintManager() : XTPPaintManager();
}
int CXTPControl::GetIndex() const
{
    return m_parent ? m_parent->GetControls()->IndexOf(this) : -1;
}
BOOL CXTPControl::IsOnPopup() const
{
    return m_parent && m_parent->GetType() == xtpBarTypePopup;
}
int CXTPControl::GetSelected() const
{
    // 0 is not selected, 2 selected by the keyboard, 1 selected in another way.
    return !m_parent || m_parent->GetSelected() != this ? 0 : m_parent->IsSelectedByKeyboard() ? 2 : 1;
}
int CXTPControl::GetPressed() const
{
    return m_parent && m_parent->GetPressed() == this;
}

void CXTPControl::Redraw()
{
    if (m_parent)
        m_parent->RedrawControl(this);
}

void CXTPControl::RequestLayout()
{
    if (m_parent)
        m_parent->DelayLayout();
}

// ---- What bars call ---------------------------------------------------------------------------------------------

CSize CXTPControl::GetSize(CDC* dc)
{
    // Measuring and drawing are the same call with a different last argument, so the size follows
    // from the same rules as the picture.
    return GetPaintManager()->DrawControl(dc, this, FALSE);
}
void CXTPControl::Draw(CDC* dc)
{
    GetPaintManager()->DrawControl(dc, this, TRUE);
}
void CXTPControl::SetRect(CRect rect)
{
    m_rect = rect;
}

void CXTPControl::OnClick(BOOL, CPoint)
{
    // The check for enabled items is made here and not in OnExecute, so whoever calls OnExecute
    // directly runs a disabled item too.
    if (GetEnabled())
        OnExecute();
}

void CXTPControl::OnExecute()
{
    if (!m_parent)
        return;
    // Keeps the item alive to the end of this method, even if the command removes it.
    CXTPControlCall call(this);
    // The pop-ups close first and may take the bar with them.
    auto site = HandleOf(m_parent->GetOwnerSite());
    // Handles are fetched now because m_parent may be deleted by the time they are used.
    auto bar = m_parent->GetSafeHwnd();
    if (!menu_tracker::Choose(this))
        CXTPCommandBar::NotifyExecute(site, bar, this);
}

BOOL CXTPControl::OnSetSelected(int)
{
    Redraw();
    return TRUE;
}

CXTPControl* CXTPControl::Clone(BOOL isRecursive) const
{
    // The copy has the runtime class of the original, so a derived class needs IMPLEMENT_DYNCREATE
    // of its own, and an override of Copy for the fields it adds.
    auto* copy = static_cast<CXTPControl*>(GetRuntimeClass()->CreateObject());
    if (copy)
        copy->Copy(this, isRecursive);
    return copy;
}

// The parent, the rectangle, the count of calls and the orphan mark are left out, as they belong
// to one object in one place. The hide flags are copied, so a clone of a hidden item is hidden
// too.
void CXTPControl::Copy(const CXTPControl* source, BOOL)
{
    m_id = source->m_id;
    m_iconId = source->m_iconId;
    m_caption = source->m_caption;
    m_tooltip = source->m_tooltip;
    m_description = source->m_description;
    m_parameter = source->m_parameter;
    m_shortcut = source->m_shortcut;
    m_tag = source->m_tag;
    m_hideFlags = source->m_hideFlags;
    m_flags = source->m_flags;
    m_style = source->m_style;
    m_width = source->m_width;
    m_checked = source->m_checked;
    m_isRadio = source->m_isRadio;
    m_isEnabled = source->m_isEnabled;
    m_beginsGroup = source->m_beginsGroup;
    m_isDefault = source->m_isDefault;
}

CXTPControlStatic::CXTPControlStatic()
{
    SetFlags(xtpControlManualUpdate);
}

void CXTPControlStatic::OnCalcDynamicSize(DWORD mode)
{
    // Changes just the one mark, so an item hidden for another reason does not reappear when its
    // bar turns horizontal.
    SetHideFlags(mode & xtpLayoutVertical ? GetHideFlags() | xtpHideVertical : GetHideFlags() & ~xtpHideVertical);
}

// ---- The list ---------------------------------------------------------------------------------------------------

CXTPControl* CXTPControls::CreateControl(XTPControlType type)
{
    switch (type) {
    case xtpControlPopup:
    // Both kinds share a class, which learns from `type` which one it is.
    case xtpControlSplitButton:
        return new CXTPControlPopup(type);
    case xtpControlComboBox:
        return new CXTPControlComboBox;
    case xtpControlEdit:
        return new CXTPControlEdit;
    case xtpControlStatic:
        return new CXTPControlStatic;
    case xtpControlCustom:
        return new CXTPControlCustom;
    case xtpControlGallery:
        return new CXTPControlGallery;
    // Also catches types without a class of their own.
    default:
        return new CXTPControlButton;
    }
}

CXTPControl* CXTPControls::Add(XTPControlType type, UINT id, int position, const char* caption)
{
    // The site is asked first and may put a control of its own into the request. SendMessage waits
    // for the answer, so the address of a local is enough.
    XTPCREATECONTROL request {
        .id = id, .caption = caption, .isForToolBar = m_bar->GetType() != xtpBarTypePopup, .bar = m_bar
    };
    auto* bars = m_bar->GetCommandBars();
    if (auto* site = bars ? bars->GetSite() : nullptr; site && id)
        site->SendMessage(WM_XTP_CREATECONTROL, 0, reinterpret_cast<LPARAM>(&request));
    auto* control = request.control ? request.control : CreateControl(type);
    if (request.style != xtpButtonAutomatic)
        control->m_style = request.style;
    // A caption that the site's control brought along is kept.
    if (control->m_caption.IsEmpty())
        control->m_caption = request.caption;
    // With 0 the other Add leaves the number alone, so one that the site has set stays.
    Add(control, control->m_id ? 0 : id, position);
    if (auto* site = bars ? bars->GetSite() : nullptr; site && id)
        site->SendMessage(WM_XTP_CONTROLCREATED, 0, reinterpret_cast<LPARAM>(control));
    return control;
}

CXTPControl* CXTPControls::Add(CXTPControl* control, UINT id, int position)
{
    // Null is passed through, as AddClone hands over whatever Clone returned.
    if (!control)
        return nullptr;
    if (id)
        control->m_id = id;
    // Loaded with the final number. The texts fill empty fields only, so what the caller or the
    // site has set wins.
    auto texts = LoadTexts(control->m_id);
    if (control->m_description.IsEmpty())
        control->m_description = texts.description;
    if (control->m_tooltip.IsEmpty())
        control->m_tooltip = texts.tip;
    // The caption falls back on the tip and then on the description, so a command whose string has
    // one line still gets a label.
    if (control->m_caption.IsEmpty())
        control->m_caption = !texts.caption.IsEmpty() ? texts.caption
            : !texts.tip.IsEmpty()                    ? texts.tip
                                                      : texts.description;
    // With three items, -1 and 7 append, as does 3, while 0 puts the item first.
    auto at = position < 0 || position > GetCount() ? m_controls.end() : m_controls.begin() + position;
    m_controls.insert(at, control);
    control->m_parent = m_bar;
    // Called once the item is in the list and knows its bar, so that an override can use both.
    control->OnAdded();
    m_bar->DelayLayout();
    return control;
}

CXTPControl* CXTPControls::AddClone(const CXTPControl* control, int position, BOOL isRecursive)
{
    return Add(control->Clone(isRecursive), 0, position);
}

void CXTPControls::Remove(CXTPControl* control)
{
    auto found = std::find(m_controls.begin(), m_controls.end(), control);
    // Null or an item of another list is ignored.
    if (!control || found == m_controls.end())
        return;
    m_controls.erase(found);
    // The bar drops its own pointers to the item before it can be deleted. OnRemoved follows while
    // m_parent is still set, so an override can still reach the bar.
    m_bar->ForgetControl(control);
    control->OnRemoved();
    control->m_parent = nullptr;
    control->m_isOrphan = true;
    // Takes effect at the end of this method, after the layout request. The caller must not use
    // the item afterwards.
    CXTPControlCall last(control); // deletes it, or whoever still calls it does
    m_bar->DelayLayout();
}

void CXTPControls::RemoveAll()
{
    // The list is looked at afresh each time, because OnRemoved may change it.
    while (!m_controls.empty())
        Remove(m_controls.back());
}

void CXTPControls::Move(CXTPControl* control, int position)
{
    auto found = std::find(m_controls.begin(), m_controls.end(), control);
    if (found == m_controls.end())
        return;
    m_controls.erase(found);
    // The position counts in the list without the item: moving A to 2 in A B C D gives B C A D.
    // Values out of range end up at the nearer end.
    m_controls.insert(m_controls.begin() + std::clamp(position, 0, GetCount()), control);
    m_bar->DelayLayout();
}

CXTPControl* CXTPControls::FindControl(UINT id, BOOL isRecursive) const
{
    // xtpControlNone stands for a control of any type.
    return FindControl(xtpControlNone, id, isRecursive);
}

CXTPControl* CXTPControls::FindControl(XTPControlType type, UINT id, BOOL isRecursive) const
{
    for (auto* control : m_controls) {
        if (control->m_id == id && (type == xtpControlNone || control->GetType() == type))
            return control;
        // An item is compared before its pop-up is searched, and the pop-up before the next item,
        // so the first match from top to bottom wins.
        auto* popup = isRecursive ? DYNAMIC_DOWNCAST(CXTPControlPopup, control) : nullptr;
        if (popup && popup->GetCommandBar()) {
            if (auto* below = popup->GetCommandBar()->GetControls()->FindControl(type, id, TRUE))
                return below;
        }
    }
    return nullptr;
}

int CXTPControls::IndexOf(const CXTPControl* control) const
{
    auto found = std::find(m_controls.begin(), m_controls.end(), control);
    return found == m_controls.end() ? -1 : static_cast<int>(found - m_controls.begin());
}

CXTPControl* CXTPControls::GetNextVisible(const CXTPControl* control) const
{
    // An item that is null or not in the list has index -1, so the search starts at 0 and gives
    // the first visible one. It does not wrap round at the end.
    for (int index = IndexOf(control) + 1; index < GetCount(); ++index) {
        if (GetAt(index)->IsVisible())
            return GetAt(index);
    }
    return nullptr;
}
