/*
 * Routes commands, notifications and update requests through the message maps of an object, from
 * its own class up to the bases. OnCommand and OnNotify first offer a control's message to the
 * control itself by reflection, then pass it as an id and a packed code to OnCmdMsg, which
 * searches the maps. DoUpdate sends a CCmdUI along the same route so that handlers can set an
 * item's state, and UpdateDialogControls does this for the children that have an object.
 */
#include "platform/win/dispatch.h"
#include "platform/win/msgmap.h"

// The way of commands, notifications and update requests.

IMPLEMENT_DYNAMIC(CCmdTarget, CObject)

const MessageMap* CCmdTarget::GetThisMessageMap()
{
    // No base and no entries: the walk up the chain ends here.
    static const MessageMap map { nullptr, nullptr, 0 };
    return &map;
}

BOOL CCmdTarget::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    // Notifications name their message in the high half; a plain code is a command's.
    bool isUpdate = code == CN_UPDATE_COMMAND_UI;
    // The update code -1 has 0xFFFF as its high half, so it must be told apart first. NM_CLICK,
    // which is -2, comes from OnNotify with WM_NOTIFY in the high half and 0xFFFE in the low one.
    auto message = isUpdate || !HIWORD(static_cast<UINT>(code)) ? WM_COMMAND : HIWORD(static_cast<UINT>(code));
    auto wanted = isUpdate ? static_cast<UINT>(code) : LOWORD(static_cast<UINT>(code));
    auto shortId = LOWORD(id);

    for (auto* map = GetMessageMap(); map; map = map->getBase ? map->getBase() : nullptr) {
        for (std::size_t i = 0; i < map->count; ++i) {
            auto& entry = map->entries[i];
            if (entry.message != message || entry.code != wanted || shortId < entry.firstId || shortId > entry.lastId)
                continue;
            // A match is enough here: the entry is not called, though it might have declined with
            // false.
            if (handlerInfo) {
                *handlerInfo = { this, &entry };
                return TRUE;
            }
            LRESULT result = 0;
            auto* update = isUpdate ? static_cast<CCmdUI*>(extra) : nullptr;
            // A wish to go on that an earlier handler left behind must not count for this one.
            if (update)
                update->m_bContinueRouting = FALSE;
            // The object may be gone after its handler, and only a handler that asks for it goes on.
            if (entry.call(*this, { message, id, reinterpret_cast<LPARAM>(extra) }, result))
                return !update || !update->m_bContinueRouting;
        }
    }
    return FALSE;
}

// ---- Windows ----------------------------------------------------------------------------------------------------

BOOL CWnd::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    return CCmdTarget::OnCmdMsg(id, code, extra, handlerInfo);
}

BOOL CWnd::OnCommand(WPARAM wParam, LPARAM lParam)
{
    UINT id = LOWORD(wParam);
    auto control = reinterpret_cast<HWND>(lParam);
    if (control) {
        LRESULT result = 0;
        auto* child = FromHandle(control);
        if (child && WindowDispatcher::Reflect(child, WM_COMMAND, wParam, lParam, &result))
            return TRUE;
        return OnCmdMsg(id, HIWORD(wParam), nullptr, nullptr);
    }
    // A menu item or key whose command has become disabled since does nothing.
    struct Probe : CCmdUI {
        void Enable(BOOL on) override
        {
            isEnabled = on;
            m_bEnableChanged = TRUE;
        }
        void SetCheck(int) override { }
        void SetRadio(BOOL) override { }
        void SetText(const char*) override { }
        // Stays TRUE when no update handler answers, so a command without one still runs.
        BOOL isEnabled = TRUE;
    } probe;
    probe.m_nID = id;
    // An update handler may destroy this window, and then the command must not be routed through
    // it any more.
    WindowGuard alive(this);
    OnCmdMsg(id, CN_UPDATE_COMMAND_UI, &probe, nullptr);
    if (!probe.isEnabled || !alive)
        return TRUE;
    return OnCmdMsg(id, CN_COMMAND, nullptr, nullptr);
}

BOOL CWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto* header = reinterpret_cast<NMHDR*>(lParam);
    if (!header)
        return FALSE;
    auto* control = FromHandle(header->hwndFrom);
    // The control comes before the parent's own handlers. A window that notifies itself is not
    // reflected, only routed.
    if (control && control != this && WindowDispatcher::Reflect(control, WM_NOTIFY, wParam, lParam, result))
        return TRUE;
    auto id = control ? static_cast<UINT>(control->GetDlgCtrlID()) : static_cast<UINT>(header->idFrom);
    NotifyCall call { header, result };
    return OnCmdMsg(id, MAKELONG(static_cast<int>(header->code & 0xFFFF), WM_NOTIFY), &call, nullptr);
}

BOOL CWnd::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    bool isNotify = message == WM_NOTIFY;
    if (!isNotify && message != WM_COMMAND) {
        auto* entry = FindMessageEntry(GetMessageMap(), WM_REFLECT + message);
        // For the colour messages a result of 0 means no brush and counts as not taken, even
        // though a handler ran.
        return entry && entry->call(*this, { WM_REFLECT + message, wParam, lParam }, *result)
            && (message < WM_CTLCOLORMSGBOX || message > WM_CTLCOLORSTATIC || *result);
    }
    auto* header = isNotify ? reinterpret_cast<NMHDR*>(lParam) : nullptr;
    auto code = isNotify ? LOWORD(header->code) : HIWORD(wParam);
    NotifyCall call { header, result };
    for (auto* map = GetMessageMap(); map; map = map->getBase ? map->getBase() : nullptr) {
        for (std::size_t i = 0; i < map->count; ++i) {
            // Unlike in OnCmdMsg, the first match decides: if it declines, neither later entries
            // nor base classes are asked.
            auto& entry = map->entries[i];
            if (entry.message == WM_REFLECT + message && entry.code == code)
                return entry.call(
                    *this, { entry.message, wParam, isNotify ? reinterpret_cast<LPARAM>(&call) : lParam }, *result);
        }
    }
    return FALSE;
}

LRESULT NotifyCommand(HWND control, UINT code)
{
    auto id = static_cast<UINT>(GetDlgCtrlID(control));
    // The handle in lParam is what makes OnCommand treat this as a notification and not as a menu
    // command.
    return SendMessage(GetParent(control), WM_COMMAND,
        MAKEWPARAM(static_cast<int>(id & 0xFFFF), static_cast<int>(code)), reinterpret_cast<LPARAM>(control));
}

LRESULT NotifyParent(HWND control, NMHDR& header, UINT code)
{
    header.hwndFrom = control;
    header.idFrom = static_cast<UINT_PTR>(GetDlgCtrlID(control));
    header.code = code;
    return SendMessage(GetParent(control), WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

// ---- Update requests --------------------------------------------------------------------------------------------

BOOL CCmdUI::DoUpdate(CCmdTarget* target, BOOL disableIfNoHandler)
{
    if (m_nID == 0 || LOWORD(m_nID) == 0xFFFF)
        return TRUE; // a separator, or a control that stands for nothing
    // Cleared so that only an Enable during this request counts.
    m_bEnableChanged = FALSE;
    BOOL isHandled = target->OnCmdMsg(m_nID, CN_UPDATE_COMMAND_UI, this, nullptr);
    if (disableIfNoHandler && !m_bEnableChanged) {
        HandlerInfo handler;
        m_bEnableChanged = TRUE;
        // With handlerInfo the route only looks for a command handler and runs nothing. An item
        // that has one is enabled, an item without is disabled.
        Enable(target->OnCmdMsg(m_nID, CN_COMMAND, this, &handler));
    }
    return isHandled;
}

void CWnd::UpdateDialogControls(CCmdTarget* target, BOOL disableIfNoHandler)
{
    auto* record = GetRecord();
    if (!record)
        return;
    // Update handlers may create or destroy children, so the handles are copied first and each is
    // looked up again before use.
    std::vector<HWND> children;
    for (auto* child : record->children)
        children.push_back(child->handle);
    for (auto window : children) {
        auto* control = FromHandle(window);
        if (!control)
            continue;
        CCmdUI state;
        state.m_pOther = control;
        // An id of -1 becomes 0xFFFF, which DoUpdate skips.
        state.m_nID = LOWORD(static_cast<UINT>(control->GetDlgCtrlID()));
        // Only push buttons follow their commands; fields and lists keep the state that the program gave them.
        char className[16];
        GetClassName(window, className, sizeof className);
        // The low four style bits hold the kind of button: 0 and 1 are the plain and the default
        // push button, while 2, a check box, is left out.
        bool isPushButton = CString(className).CompareNoCase("Button") == 0 && (control->GetStyle() & 0xF) <= 1;
        state.DoUpdate(target, disableIfNoHandler && isPushButton);
    }
}
