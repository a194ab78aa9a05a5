#pragma once

#include "platform/base/constants.h"
#include "platform/base/object.h"
#include "platform/base/rect.h"

// What a routed message carries to an entry of a message map.
struct MessageCall {
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
};

class CCmdTarget;

// One line of a message map. `call` unpacks the parameters for its member function; false: go on searching.
struct MessageEntry {
    UINT message;
    UINT code; // notification code; CodeCommand, CodeUpdate
    UINT firstId;
    UINT lastId;
    bool (*call)(CCmdTarget& target, const MessageCall& call, LRESULT& result);
};

struct MessageMap {
    const MessageMap* (*getBase)();
    const MessageEntry* entries;
    std::size_t count;
};

constexpr int CN_COMMAND = 0;
constexpr int CN_UPDATE_COMMAND_UI = -1;

struct HandlerInfo {
    CCmdTarget* target = nullptr;
    const MessageEntry* entry = nullptr;
};

class CCmdTarget : public CObject {
public:
    DECLARE_DYNAMIC(CCmdTarget)

    // Code 0: a command, `extra` unused. Code -1: `extra` is a CCmdUI. Else (message << 16 | code) of a notification
    // with its NotifyCall behind `extra`. With handlerInfo the handler is only looked for.
    virtual BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo);

    static const MessageMap* GetThisMessageMap();
    virtual const MessageMap* GetMessageMap() const { return GetThisMessageMap(); }
};

class CMenu;
class CWnd;

// The state of one menu item, button or status pane, as its update handler sets it.
class CCmdUI {
public:
    virtual ~CCmdUI() = default;

    virtual void Enable(BOOL on = TRUE);
    virtual void SetCheck(int check = 1); // 0 off, 1 on, 2 undecided
    virtual void SetRadio(BOOL on = TRUE);
    virtual void SetText(const char* text);
    void ContinueRouting() { m_bContinueRouting = TRUE; }

    // Asks the route; an item without any handler is disabled when `disableIfNoHandler`.
    BOOL DoUpdate(CCmdTarget* target, BOOL disableIfNoHandler);

    UINT m_nID = 0;
    UINT m_nIndex = 0;
    UINT m_nIndexMax = 0;
    CMenu* m_pMenu = nullptr;
    CMenu* m_pSubMenu = nullptr;
    CWnd* m_pOther = nullptr;
    BOOL m_bEnableChanged = FALSE;
    BOOL m_bContinueRouting = FALSE;
};
