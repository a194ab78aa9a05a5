#include "shell/MenuHandler.h"

#include "libs/broker/gxconfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/web/QocUtil.h"
#include "libs/web/WebRequest.h"

IMPLEMENT_DYNCREATE(CMenuCustomHandler, CObject)

namespace {

constexpr const char* ActionMark = "Action://";
constexpr const char* BrowserHandler = "CHideMenuOpenIE";

CRuntimeClass* FindHandlerClass(const CString& name)
{
    auto* found = CRuntimeClass::FromName(name);
    return found && found->IsDerivedFrom(RUNTIME_CLASS(CMenuCustomHandler)) ? found : nullptr;
}

CRuntimeClass* FindActionClass(const CString& address)
{
    int open = address.Find('['), close = address.Find(']');
    bool isNamed = IsMenuAction(address) && open >= 0 && close > open;
    return isNamed ? FindHandlerClass(address.Mid(open + 1, close - open - 1)) : nullptr;
}

CString GetParameter(const CString& address)
{
    int question = address.Find('?');
    return question < 0 ? CString() : address.Mid(question);
}

bool Run(CRuntimeClass* handlerClass, const CString& parameter, int item)
{
    std::unique_ptr<CObject> handler(handlerClass ? handlerClass->CreateObject() : nullptr);
    if (!handler)
        return false;
    // The cast relies on FindHandlerClass, which lets through only classes derived from
    // CMenuCustomHandler. The handler's own result is dropped: true means that one was made and
    // run.
    static_cast<CMenuCustomHandler&>(*handler).Run(parameter, DealMgr()->GetActServiceTSID(), item);
    return true;
}

}

bool CMenuCustomHandler::Run(const CString& parameter, const CString&, int)
{
    // An action's parameter still has its question mark, a menu item's is a plain address;
    // trimming fits both.
    auto address = parameter;
    return !address.TrimLeft('?').IsEmpty() && CQocUtil::IEBrowser(address);
}

bool IsCommandEnabled(CWnd& window, UINT id)
{
    struct State : CCmdUI {
        void Enable(BOOL on) override
        {
            isEnabled = on;
            // DoUpdate sees by this that an update handler has decided. Otherwise it would set the
            // state anew by whether anything handles the command.
            m_bEnableChanged = TRUE;
        }
        bool isEnabled = true;
    } state;
    state.m_nID = id;
    state.DoUpdate(&window, TRUE);
    return state.isEnabled;
}

bool MayKnowLogin(const CString& address)
{
    auto site = GetOrigin(address); // an empty one would fit every text of the broker's that is no address
    if (site.IsEmpty() || !IsSafeAddress(address))
        return false;
    auto isOfSite = [&](auto& view) { return GetOrigin(view.text.SpanExcluding("?")) == site; };
    return IsSessionHost(address) || std::ranges::any_of(DealMgr()->GetConfigObject().viewSettings, isOfSite);
}

bool RunMenuHandler(const CString& address, const CString& className, int item)
{
    if (address.IsEmpty() || className.IsEmpty())
        return false;
    // A class that exists but is no handler does not fall back to the browser: FindHandlerClass
    // gives null for it and Run returns false.
    return Run(
        FindHandlerClass(CRuntimeClass::FromName(className) ? className : CString(BrowserHandler)), address, item);
}

bool IsMenuAction(const CString& address)
{
    return address.Find(ActionMark) >= 0;
}
bool CanRunMenuAction(const CString& address)
{
    auto* handlerClass = FindActionClass(address);
    // Made just to be asked; HandleMenuAction makes another one to run.
    std::unique_ptr<CObject> handler(handlerClass ? handlerClass->CreateObject() : nullptr);
    return handler && static_cast<CMenuCustomHandler&>(*handler).CanRun(GetParameter(address));
}

bool HandleMenuAction(const CString& address)
{
    return Run(FindActionClass(address), GetParameter(address), 0);
}
