#include "shell/MenuHandler.h"

#include "libs/qoTrade/DealMgr.h"

IMPLEMENT_DYNAMIC(CMenuCustomHandler, CObject)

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

bool Run(CRuntimeClass* handlerClass, const CString& parameter, int item)
{
    std::unique_ptr<CObject> handler(handlerClass ? handlerClass->CreateObject() : nullptr);
    if (!handler)
        return false;
    static_cast<CMenuCustomHandler&>(*handler).Run(parameter, DealMgr()->GetActServiceTSID(), item);
    return true;
}

}

bool RunMenuHandler(const CString& address, const CString& className, int item)
{
    if (address.IsEmpty() || className.IsEmpty())
        return false;
    return Run(
        FindHandlerClass(CRuntimeClass::FromName(className) ? className : CString(BrowserHandler)), address, item);
}

bool IsMenuAction(const CString& address)
{
    return address.Find(ActionMark) >= 0;
}
bool CanRunMenuAction(const CString& address)
{
    return FindActionClass(address) != nullptr;
}

bool HandleMenuAction(const CString& address)
{
    int question = address.Find('?');
    return Run(FindActionClass(address), question < 0 ? CString() : address.Mid(question), 0);
}
