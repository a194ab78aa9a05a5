/*
 * Looks up the WindowRecord behind a handle or object and reads or changes it there, or passes the
 * request on as a message to the window. Calls on a window that has no record mostly end quietly
 * with null, zero, FALSE or an empty rectangle. Child and top-level lists run from front to back,
 * and child rectangles count from the parent's client corner. Since messages and callbacks can
 * destroy windows, loops that run them walk over copied handles and look each one up again.
 */
#include "platform/text/number.h"
#include "platform/win/dispatch.h"

#include <algorithm>
#include <cstring>

// CWnd's smaller methods and the functions that take bare handles. Places are in place.cpp, painting in paint.cpp.

IMPLEMENT_DYNCREATE(CWnd, CCmdTarget)

const MessageMap* CWnd::GetThisMessageMap()
{
    // No entries of its own: a message lookup goes straight on to the map of CCmdTarget.
    static const MessageMap map { &CCmdTarget::GetThisMessageMap, nullptr, 0 };
    return &map;
}

namespace {

CWnd* ObjectOf(const WindowRecord* record)
{
    return record ? CWnd::FromHandle(record->handle) : nullptr;
}

// A popup without a parent reports its owner instead; another top-level window reports none, even
// if it has an owner.
HWND ParentOf(const WindowRecord& record)
{
    if (record.parent)
        return record.parent->handle;
    return record.style & WS_POPUP ? record.owner : nullptr;
}

// The action may destroy or reorder children, so the list is copied first and children that are
// gone by their turn are skipped.
template <class Action> void ForEachChild(const WindowRecord& record, Action action)
{
    std::vector<HWND> handles;
    for (auto* child : record.children)
        handles.push_back(child->handle);
    for (auto handle : handles) {
        if (auto* child = FindRecord(handle))
            action(*child);
    }
}

}

// ---- Messages ---------------------------------------------------------------------------------------------------

void CWnd::SendMessageToDescendants(UINT message, WPARAM wParam, LPARAM lParam, BOOL deep, BOOL onlyPermanent)
{
    auto* record = GetRecord();
    if (!record)
        return;
    // Each child gets the message before its own descendants do. With `onlyPermanent` a layer
    // object is passed over, but the windows below it are still reached.
    ForEachChild(*record, [&](WindowRecord& child) {
        auto handle = child.handle;
        if (!onlyPermanent || !child.isLayerObject)
            ::SendMessage(handle, message, wParam, lParam);
        // The message may have destroyed the child, so its record is used again only if the handle
        // is still valid.
        if (deep && IsWindow(handle)) {
            if (auto* object = ObjectOf(&child))
                object->SendMessageToDescendants(message, wParam, lParam, deep, onlyPermanent);
        }
    });
}

UINT_PTR CWnd::SetTimer(UINT_PTR id, UINT milliseconds, void (*callback)(HWND, UINT, UINT_PTR, DWORD))
{
    return m_hWnd ? ::SetTimer(m_hWnd, id, milliseconds, callback) : 0;
}

BOOL CWnd::KillTimer(UINT_PTR id)
{
    return m_hWnd && ::KillTimer(m_hWnd, id);
}

BOOL CWnd::PreTranslateMessage(MSG*)
{
    return FALSE;
}

// ---- Geometry ---------------------------------------------------------------------------------------------------

BOOL GetWindowRect(HWND window, RECT* rect)
{
    // A child's stored place is relative to its parent's client area and is moved to the screen
    // here; a top-level window's place is on the screen already.
    auto* record = FindRecord(window);
    if (!record)
        return FALSE;
    *rect = record->parent ? record->rect + record->parent->ClientOnScreen().TopLeft() : record->rect;
    return TRUE;
}

BOOL GetClientRect(HWND window, RECT* rect)
{
    auto* record = FindRecord(window);
    if (!record)
        return FALSE;
    *rect = record->ClientRect();
    return TRUE;
}

void CWnd::GetClientRect(RECT* rect) const
{
    if (!::GetClientRect(m_hWnd, rect))
        *rect = {};
}

void CWnd::GetWindowRect(RECT* rect) const
{
    if (!::GetWindowRect(m_hWnd, rect))
        *rect = {};
}

// Goes by way of the screen: adds this window's client corner and subtracts the target's. From a
// corner at (100, 50) to one at (30, 20), the point (5, 5) becomes (75, 35). A null target means
// screen coordinates.
void CWnd::MapWindowPoints(CWnd* to, POINT* points, UINT count) const
{
    auto* from = GetRecord();
    auto* target = to ? to->GetRecord() : nullptr;
    CPoint offset;
    if (from)
        offset += from->ClientOnScreen().TopLeft();
    if (target)
        offset -= target->ClientOnScreen().TopLeft();
    for (UINT i = 0; i < count; ++i) {
        points[i].x += offset.x;
        points[i].y += offset.y;
    }
}

void CWnd::MapWindowPoints(CWnd* to, RECT* rect) const
{
    POINT corners[2] = { { rect->left, rect->top }, { rect->right, rect->bottom } };
    MapWindowPoints(to, corners, 2);
    *rect = { corners[0].x, corners[0].y, corners[1].x, corners[1].y };
}

void CWnd::ClientToScreen(POINT* point) const
{
    MapWindowPoints(nullptr, point, 1);
}
void CWnd::ClientToScreen(RECT* rect) const
{
    MapWindowPoints(nullptr, rect);
}

void CWnd::ScreenToClient(POINT* point) const
{
    // Without a record the point stays as it was.
    if (auto* record = GetRecord()) {
        auto corner = record->ClientOnScreen().TopLeft();
        point->x -= corner.x;
        point->y -= corner.y;
    }
}

void CWnd::ScreenToClient(RECT* rect) const
{
    if (auto* record = GetRecord())
        *rect = CRect(*rect) - record->ClientOnScreen().TopLeft();
}

// ---- State ------------------------------------------------------------------------------------------------------

BOOL IsWindowVisible(HWND window)
{
    auto* record = FindRecord(window);
    return record && record->IsVisible();
}

BOOL IsWindowEnabled(HWND window)
{
    // Looks at the window's own style only; a disabled parent does not show here.
    auto* record = FindRecord(window);
    return record && !(record->style & WS_DISABLED);
}

BOOL CWnd::ShowWindow(int command)
{
    return ::ShowWindow(m_hWnd, command);
}
BOOL CWnd::IsWindowVisible() const
{
    return ::IsWindowVisible(m_hWnd);
}
BOOL CWnd::EnableWindow(BOOL enable)
{
    return ::EnableWindow(m_hWnd, enable);
}
BOOL CWnd::IsWindowEnabled() const
{
    return ::IsWindowEnabled(m_hWnd);
}
BOOL CWnd::IsIconic() const
{
    return (GetStyle() & WS_MINIMIZE) != 0;
}

DWORD CWnd::GetStyle() const
{
    auto* record = GetRecord();
    return record ? record->style : 0;
}

DWORD CWnd::GetExStyle() const
{
    auto* record = GetRecord();
    return record ? record->exStyle : 0;
}

INT_PTR GetWindowLong(HWND window, int index)
{
    auto* record = FindRecord(window);
    if (!record)
        return 0;
    switch (index) {
    case GWL_STYLE:
        // The cast to a signed LONG makes a style with its top bit set, such as WS_POPUP, come out
        // negative. ModifyLong casts back to DWORD before it compares bits.
        return static_cast<LONG>(record->style);
    case GWL_EXSTYLE:
        return static_cast<LONG>(record->exStyle);
    case GWL_ID:
        return record->id;
    case GWL_USERDATA:
        return record->userData;
    default: {
        // Other indexes are byte offsets into the window's extra bytes. The whole value must fit:
        // with 8 extra bytes and a four-byte LONG, 4 is the last good offset. Negative or larger
        // ones read as 0. The copy by memcpy allows offsets that are not aligned.
        LONG value = 0;
        if (index >= 0 && static_cast<std::size_t>(index) + sizeof value <= record->extra.size())
            std::memcpy(&value, &record->extra[index], sizeof value);
        return value;
    }
    }
}

INT_PTR SetWindowLong(HWND window, int index, INT_PTR value)
{
    auto* record = FindRecord(window);
    if (!record)
        return 0;
    // Read before the change, since this is the result. A result of 0 can mean an old value of 0
    // as well as no window.
    auto old = GetWindowLong(window, index);
    switch (index) {
    case GWL_STYLE:
        // Visible and disabled have consequences that only ShowWindow and EnableWindow draw.
        record->style
            = (static_cast<DWORD>(value) & ~(WS_VISIBLE | WS_DISABLED)) | (record->style & (WS_VISIBLE | WS_DISABLED));
        SendMessage(window, WM_STYLECHANGED, static_cast<WPARAM>(index), 0);
        break;
    case GWL_EXSTYLE:
        record->exStyle = static_cast<DWORD>(value);
        SendMessage(window, WM_STYLECHANGED, static_cast<WPARAM>(index), 0);
        break;
    case GWL_ID:
        record->id = static_cast<int>(value);
        break;
    case GWL_USERDATA:
        record->userData = value;
        break;
    default: {
        // Extra bytes hold a LONG, so a wider value is cut down here, whereas GWL_USERDATA keeps
        // the full INT_PTR. An offset that does not fit changes nothing.
        auto small = static_cast<LONG>(value);
        if (index >= 0 && static_cast<std::size_t>(index) + sizeof small <= record->extra.size())
            std::memcpy(&record->extra[index], &small, sizeof small);
    }
    }
    return old;
}

namespace {

// Bits named in both masks end up set, because `add` is applied last. FALSE means that nothing had
// to change, and then no message is sent and `flags` has no effect.
BOOL ModifyLong(HWND window, int index, DWORD remove, DWORD add, UINT flags)
{
    auto old = static_cast<DWORD>(GetWindowLong(window, index));
    auto changed = (old & ~remove) | add;
    if (changed == old)
        return FALSE;
    SetWindowLong(window, index, static_cast<LONG>(changed));
    // Looked up only now, because WM_STYLECHANGED may have ended the window. Size, place and order
    // are kept, so the call serves only what `flags` asks for, such as SWP_FRAMECHANGED.
    if (auto* record = FindRecord(window); record && flags)
        PlaceWindow(*record, nullptr, record->rect, SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | flags);
    return TRUE;
}

}

BOOL CWnd::ModifyStyle(DWORD remove, DWORD add, UINT flags)
{
    auto before = GetStyle();
    auto after = (before & ~remove) | add;
    if (before == after)
        return FALSE;
    // SetWindowLong keeps the visible and disabled bits as they are, so these two go through their
    // own functions first and ModifyLong handles the rest. The result is TRUE even if nothing is
    // left for it. SW_SHOWNA shows the window without activating it.
    if ((before ^ after) & WS_VISIBLE)
        ShowWindow(after & WS_VISIBLE ? SW_SHOWNA : SW_HIDE);
    if ((before ^ after) & WS_DISABLED)
        EnableWindow(!(after & WS_DISABLED));
    ModifyLong(m_hWnd, GWL_STYLE, remove, add, flags);
    return TRUE;
}

BOOL CWnd::ModifyStyleEx(DWORD remove, DWORD add, UINT flags)
{
    return ModifyLong(m_hWnd, GWL_EXSTYLE, remove, add, flags);
}

int GetDlgCtrlID(HWND window)
{
    auto* record = FindRecord(window);
    return record ? record->id : 0;
}

int CWnd::GetDlgCtrlID() const
{
    return ::GetDlgCtrlID(m_hWnd);
}
int CWnd::SetDlgCtrlID(int id)
{
    // The result is the id before the change.
    return static_cast<int>(::SetWindowLong(m_hWnd, GWL_ID, id));
}

// ---- Tree -------------------------------------------------------------------------------------------------------

HWND GetParent(HWND window)
{
    auto* record = FindRecord(window);
    return record ? ParentOf(*record) : nullptr;
}

HWND GetDlgItem(HWND parent, int id)
{
    auto* record = FindRecord(parent);
    if (!record)
        return nullptr;
    // Searches direct children only; if several share the id, the one nearest the front is taken.
    for (auto* child : record->children) {
        if (child->id == id)
            return child->handle;
    }
    return nullptr;
}

CWnd* CWnd::GetParent() const
{
    return FromHandle(::GetParent(m_hWnd));
}
CWnd* CWnd::GetDlgItem(int id) const
{
    return FromHandle(::GetDlgItem(m_hWnd, id));
}
CWnd* CWnd::GetOwner() const
{
    // The owner is held as a handle, so one that was destroyed is noticed here and the parent
    // takes its place.
    return IsWindow(m_hWndOwner) ? FromHandle(m_hWndOwner) : GetParent();
}
void CWnd::SetOwner(CWnd* owner)
{
    m_hWndOwner = owner ? owner->m_hWnd : nullptr;
}

CWnd* CWnd::SetParent(CWnd* parent)
{
    auto* record = GetRecord();
    auto* next = parent ? parent->GetRecord() : nullptr;
    // A window can't move into itself or one of its own descendants, as the tree would become a
    // ring. Null is also the result when there was no parent before, so it doesn't prove a
    // refusal.
    if (!record || (next && IsInside(next, *record)))
        return nullptr;
    auto* old = GetParent();
    if (record->parent == next)
        return old;
    // Hidden in the old place and shown again in the new one, so that both steps see the tree that
    // fits them.
    bool wasVisible = record->style & WS_VISIBLE;
    if (wasVisible)
        HideWindow(*record);
    // Both lists must be chosen before `parent` changes, because the old parent decides which list
    // the record is taken out of.
    auto& before = record->parent ? record->parent->children : const_cast<std::vector<WindowRecord*>&>(GetTopLevels());
    auto& after = next ? next->children : const_cast<std::vector<WindowRecord*>&>(GetTopLevels());
    std::erase(before, record);
    // The window arrives in front of its new siblings.
    after.insert(after.begin(), record);
    record->parent = next;
    // WS_CHILD follows the parent: set below a window, cleared at the top level.
    record->style = next ? record->style | WS_CHILD : record->style & ~WS_CHILD;
    if (record->display && next)
        record->display->SetParent(GetDisplayWindow(*next));
    else if (record->display)
        record->display->SetParent(nullptr);
    // The numbers of the rectangle stay the same but now count from the new parent's client
    // corner, or from the screen's. The frame is worked out again, as the style may have changed.
    PlaceWindow(
        *record, nullptr, record->rect, SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    if (wasVisible && record->object == this)
        ShowRecord(*record, false);
    return old;
}

CWnd* CWnd::GetDescendantWindow(int id, BOOL onlyPermanent) const
{
    auto* record = GetRecord();
    if (!record)
        return nullptr;
    // All direct children are tried before any grandchild. If the first child contains an item 5
    // and the second child is itself 5, the second child is returned.
    for (auto* child : record->children) {
        if (child->id == id && !(onlyPermanent && child->isLayerObject))
            return ObjectOf(child);
    }
    // Layer objects are searched below as well, even where `onlyPermanent` kept them from being
    // the result.
    for (auto* child : record->children) {
        if (auto* found = ObjectOf(child)->GetDescendantWindow(id, onlyPermanent))
            return found;
    }
    return nullptr;
}

CWnd* CWnd::GetWindow(UINT relation) const
{
    auto* record = GetRecord();
    if (!record)
        return nullptr;
    if (relation == GW_CHILD)
        return record->children.empty() ? nullptr : ObjectOf(record->children.front());
    if (relation == GW_OWNER)
        return FromHandle(record->owner);
    // Each record stands in its parent's list, or in the top-level list if it has no parent. So
    // the siblings include the window itself and are never empty.
    auto& siblings = record->parent ? record->parent->children : GetTopLevels();
    auto place = std::find(siblings.begin(), siblings.end(), record);
    switch (relation) {
    case GW_HWNDFIRST:
        return ObjectOf(siblings.front());
    case GW_HWNDLAST:
        return ObjectOf(siblings.back());
    // The next sibling lies behind this one, the previous one in front of it; at either end the
    // result is null.
    case GW_HWNDNEXT:
        return place + 1 == siblings.end() ? nullptr : ObjectOf(place[1]);
    case GW_HWNDPREV:
        return place == siblings.begin() ? nullptr : ObjectOf(place[-1]);
    default:
        return nullptr;
    }
}

CWnd* CWnd::GetTopLevelParent() const
{
    auto* record = GetRecord();
    return record ? ObjectOf(GetTopLevel(*record)) : nullptr;
}

CWnd* CWnd::GetTopLevelOwner() const
{
    auto* record = GetRecord();
    if (!record)
        return nullptr;
    auto* top = GetTopLevel(*record);
    // An owner may itself be a child, so each step goes to its top-level window and asks again
    // there. It ends at one whose owner is null or gone.
    while (auto* owner = FindRecord(top->owner))
        top = GetTopLevel(*owner);
    return ObjectOf(top);
}

BOOL CWnd::IsChild(const CWnd* window) const
{
    auto* record = GetRecord();
    auto* other = window ? window->GetRecord() : nullptr;
    // A window does not count as its own child, though any deeper descendant does.
    return record && other && other != record && IsInside(other, *record);
}

CWnd* CWnd::ChildWindowFromPoint(POINT point) const
{
    auto* record = GetRecord();
    if (!record || !record->ClientRect().PtInRect(point))
        return nullptr;
    // The point is in client coordinates. Hidden children are hit too, and grandchildren are not
    // looked at; where no child lies, the window itself is the result, and outside the client area
    // it is null.
    for (auto* child : record->children) {
        if (child->rect.PtInRect(point))
            return ObjectOf(child);
    }
    return ObjectOf(record);
}

BOOL EnumThreadWindows(DWORD threadId, BOOL (*callback)(HWND, LPARAM), LPARAM param)
{
    ASSERT(threadId == GetCurrentThreadId());
    std::vector<HWND> handles;
    for (auto* record : GetTopLevels())
        handles.push_back(record->handle);
    // Stops at the first callback that returns FALSE and passes that on. A window closed by an
    // earlier callback is skipped and counts as success.
    return std::all_of(
        handles.begin(), handles.end(), [&](HWND handle) { return !IsWindow(handle) || callback(handle, param); });
}

BOOL EnumChildWindows(HWND parent, BOOL (*callback)(HWND, LPARAM), LPARAM param)
{
    auto* record = FindRecord(parent);
    bool goesOn = record != nullptr;
    if (record)
        ForEachChild(*record, [&](WindowRecord& child) {
            auto handle = child.handle;
            // Visits a child, then everything below it, then its next sibling. After the first
            // FALSE the loop still runs on, but no callback is made. IsWindow comes before the
            // look at `children`, because the callback may have destroyed the child.
            goesOn = goesOn && callback(handle, param)
                && (!IsWindow(handle) || child.children.empty() || EnumChildWindows(handle, callback, param));
        });
    return goesOn;
}

// A child that lies there, by its window: its owner is asked for the text.
INT_PTR CWnd::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    constexpr UINT IdIsWindow = 1; // TTF_IDISHWND
    auto* child = ChildWindowFromPoint(point);
    // The window's own bare area is no tool, so it gives -1 just as a point outside does.
    if (!child || child == this)
        return -1;
    // `info` may be null when only the id is wanted. The child's rectangle is already in this
    // window's client coordinates, and the flag marks `uId` as a window handle instead of a
    // number.
    if (info) {
        info->hwnd = m_hWnd;
        info->uId = reinterpret_cast<UINT_PTR>(child->m_hWnd);
        info->uFlags |= IdIsWindow;
        info->rect = child->GetRecord()->rect;
        info->lpszText = LPSTR_TEXTCALLBACK;
    }
    return child->GetDlgCtrlID();
}

// ---- Text, font, icons ------------------------------------------------------------------------------------------

void CWnd::SetWindowText(const char* text)
{
    // A null text is sent as an empty one, so handlers of WM_SETTEXT get a valid pointer from
    // here.
    SendMessage(WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text ? text : ""));
}

void CWnd::GetWindowText(CString& text) const
{
    // WM_GETTEXTLENGTH leaves out the terminator but WM_GETTEXT counts it: for "Save" the length
    // is 4 and the buffer size 5.
    auto length = GetWindowTextLength();
    auto* buffer = text.GetBuffer(length + 1);
    // If the handler writes nothing, ReleaseBuffer still finds an end and the text becomes empty.
    buffer[0] = '\0';
    ::SendMessage(m_hWnd, WM_GETTEXT, static_cast<WPARAM>(length) + 1, reinterpret_cast<LPARAM>(buffer));
    text.ReleaseBuffer();
}

int CWnd::GetWindowText(char* buffer, int size) const
{
    return static_cast<int>(
        ::SendMessage(m_hWnd, WM_GETTEXT, static_cast<WPARAM>(size), reinterpret_cast<LPARAM>(buffer)));
}

int CWnd::GetWindowTextLength() const
{
    return static_cast<int>(::SendMessage(m_hWnd, WM_GETTEXTLENGTH));
}

void CWnd::SetFont(CFont* font, BOOL redraw)
{
    // Without a font a null handle is sent, which by the rules of WM_SETFONT selects the system
    // font.
    SendMessage(WM_SETFONT, reinterpret_cast<WPARAM>(font ? font->GetSafeHandle() : nullptr), redraw);
}

CFont* CWnd::GetFont() const
{
    return CFont::FromHandle(reinterpret_cast<HFONT>(::SendMessage(m_hWnd, WM_GETFONT)));
}

HICON CWnd::SetIcon(HICON icon, BOOL big)
{
    // WM_SETICON answers with the icon that was set before.
    return reinterpret_cast<HICON>(SendMessage(WM_SETICON, static_cast<WPARAM>(big), reinterpret_cast<LPARAM>(icon)));
}

HICON CWnd::GetIcon(BOOL big) const
{
    return reinterpret_cast<HICON>(::SendMessage(m_hWnd, WM_GETICON, static_cast<WPARAM>(big)));
}

// ---- Dialog items by id -----------------------------------------------------------------------------------------

namespace {

constexpr UINT ButtonGetCheck = 0xF0; // BM_GETCHECK and BM_SETCHECK of ctl/button.h
constexpr UINT ButtonSetCheck = 0xF1;

}

LRESULT CWnd::SendDlgItemMessage(int id, UINT message, WPARAM wParam, LPARAM lParam)
{
    return ::SendMessage(::GetDlgItem(m_hWnd, id), message, wParam, lParam);
}

void CWnd::SetDlgItemText(int id, const char* text)
{
    if (auto* item = GetDlgItem(id))
        item->SetWindowText(text);
}

int CWnd::GetDlgItemText(int id, CString& text) const
{
    // Emptied first, so a missing item yields an empty text and length 0.
    text.Empty();
    if (auto* item = GetDlgItem(id))
        item->GetWindowText(text);
    return text.GetLength();
}

void CWnd::SetDlgItemInt(int id, UINT value, BOOL isSigned)
{
    // The same bits read in two ways: 4294967295 is written as "-1" if signed and in full if not.
    auto text = isSigned ? std::to_string(static_cast<int>(value)) : std::to_string(value);
    SetDlgItemText(id, text.c_str());
}

UINT CWnd::GetDlgItemInt(int id, BOOL* translated, BOOL isSigned) const
{
    CString text;
    GetDlgItemText(id, text);
    auto number = ReadNumber(text);
    // Converting a double beyond the target's range is undefined, hence the limit first. It lies
    // outside both 32-bit ranges, so a number that was cut down can't pass the test below.
    auto value = static_cast<std::int64_t>(std::clamp(number.value_or(0), -1e10, 1e10));
    // Only whole numbers in range are good. 2.5 becomes 2 and no longer matches; unsigned, -1
    // turns into 4294967295 and fails; signed, 3000000000 fails likewise.
    bool isGood = number && *number == static_cast<double>(value)
        && (isSigned ? value == static_cast<int>(value) : value == static_cast<std::int64_t>(static_cast<UINT>(value)));
    if (translated)
        *translated = isGood;
    // A signed -5 comes back as 4294967291 and must be cast to int. Failure gives 0, which only
    // `translated` tells apart from a real zero.
    return isGood ? static_cast<UINT>(value) : 0;
}

void CWnd::CheckDlgButton(int id, UINT check)
{
    SendDlgItemMessage(id, ButtonSetCheck, check);
}

UINT CWnd::IsDlgButtonChecked(int id) const
{
    return static_cast<UINT>(::SendMessage(::GetDlgItem(m_hWnd, id), ButtonGetCheck));
}

void CWnd::CheckRadioButton(int first, int last, int checked)
{
    // Both ends are included. Each button gets 1 or 0, so a `checked` outside the range clears the
    // whole group.
    for (int id = first; id <= last; ++id)
        CheckDlgButton(id, id == checked);
}

int CWnd::GetCheckedRadioButton(int first, int last) const
{
    for (int id = first; id <= last; ++id) {
        // Any state other than 0 counts as checked, and the lowest such id wins.
        if (IsDlgButtonChecked(id))
            return id;
    }
    return 0;
}
