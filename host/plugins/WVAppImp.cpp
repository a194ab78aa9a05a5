/*
 * Answers the calls of plug-ins by handing them to the program's services, its first main frame
 * and the symbol lists. The frame is looked up anew at each call and may be missing, so the
 * methods that need it test for that. Work that opens addresses or changes symbol lists first asks
 * CSingleDBChecker and is dropped when it refuses. In the other direction, login and connection
 * changes go out to the registered event sinks, and changed symbol lists are announced through
 * QOSCall.
 */
#include "host/plugins/WVAppImp.h"

#include "host/plugins/PluginCommands.h"
#include "libs/alerts/SymbolAlertData.h"
#include "libs/alerts/SymbolAlertMgr.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/Fields.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/RwCmdSvc.h"
#include "libs/quotes/RwService.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "platform/res/module.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/FrameFeature.h"
#include "shell/FrameMgrFeature.h"
#include "util/ProgramLog.h"
#include "util/SymbolSearch.h"

namespace {

constexpr UINT QuickTradeId = 3; // of its window
constexpr UINT AddToList = 6118;
constexpr UINT FirstFrameCommand = 3501, LastFrameCommand = 4000, PassedCommand = 8070;

// Tells the state of this moment, as the checker is gone on return. The methods with list dialogs
// keep a checker of their own until they end.
bool IsFree()
{
    CSingleDBChecker checker;
    return checker.Check(nullptr);
}

}

// The font manager is fetched right here, so Services() must be ready before this object is made.
CWVAppImp::CWVAppImp(IFeatureFrameMgr& manager)
    : m_manager(manager)
    , m_fonts(Services().GetFontMgr())
{
}

BOOL CWVAppImp::Init()
{
    // If the tasks can't start, the helper window isn't created, and GetQTHelper goes on returning
    // null.
    return m_tasks.Init() && m_qtHelper.Create(m_manager.GetWnd(), QuickTradeId);
}

IFeatureFrame* CWVAppImp::GetFrame() const
{
    // A cast of null gives null, so a missing frame needs no test of its own.
    return dynamic_cast<IFeatureFrame*>(m_manager.GetMainFrame(0));
}

IFeatureFrame* CWVAppImp::GetNormalFrame() const
{
    auto* frame = GetFrame();
    // Ends the bare screen only if the frame is in it; a frame in normal display is left alone.
    if (frame && frame->IsDispMode2())
        frame->SetDisplayMode(IFeatureFrame::Normal);
    return frame;
}

// ---- Services -----------------------------------------------------------------------------------------------------

int CWVAppImp::GetLoginState()
{
    // The numbers go out to plug-ins, so their order must stay: 0 logged in, 1 logged out, 2 no
    // frame. NotifyLoginState uses the same 0 and 1.
    enum State { LoggedIn, LoggedOut, NoFrame };
    return !GetFrame() ? NoFrame : GetSymbolHub() && QOSIsLogin() ? LoggedIn : LoggedOut;
}

void CWVAppImp::NotifyLoginState(bool isLoggedIn)
{
    m_vecSinks.Tell(&IWVAppEventSink::OnLoginStateChanged, isLoggedIn ? 0 : 1);
}

void CWVAppImp::NotifyConnection(bool isLost)
{
    m_vecSinks.Tell(&IWVAppEventSink::OnConnectionChanged, isLost);
}

RwService::IRwService* CWVAppImp::GetRwService()
{
    return qoRwServiceGetRwService(GetApplicationId());
}

RwCmdSvr::IRwCmdService* CWVAppImp::GetCmdService()
{
    return rwCmdSvcGetService();
}

void* CWVAppImp::GetInterface(int id)
{
    switch (id) {
    case WVAlertMgr:
        // The manager may not exist yet, so a plug-in has to expect null here.
        return Services().GetQocMgr() ? Services().GetQocMgr()->GetAlertMgrInterface() : nullptr;
    case WVSymbolAlertMgr:
        if (!GetIWVSymbolAlertMgr())
            WriteProgramLog(LogError, "Get IWVSymbolAlertMgr fail!");
        return GetIWVSymbolAlertMgr();
    case WVSymbolAlertData:
        return GetIWVSymbolAlertData();
    case WVUtil:
        // The cast matters because the result is a void pointer. The plug-in turns it back into
        // the interface, so it has to point at exactly that base of the object.
        return static_cast<IWVUitl*>(&m_util);
    default:
        return nullptr;
    }
}

CString CWVAppImp::ExpandUserMacro(CString& out, const CString& name)
{
    // The text is both stored in out and returned. Without a frame both are empty, so an old value
    // in out doesn't survive.
    return out = GetFrame() ? AppValues().GetUserMacroValue(name) : CString();
}

CString CWVAppImp::GetAppInfo(CString& out, const CString& key)
{
    return out = AppValues().GetAppInfo(key);
}

IWVColorSet* CWVAppImp::GetColorSet()
{
    auto* plugins = FindFrameFeature<CPluginCommands>(GetFrame());
    // The colors belong to the command feature of the first frame, so the pointer is good no
    // longer than that feature.
    return plugins ? &plugins->Colors() : nullptr;
}

BOOL CWVAppImp::CheckDB()
{
    return IsFree();
}

// ---- Addresses and menus ------------------------------------------------------------------------------------------

BOOL CWVAppImp::OpenUrlItem(const CString& text, int kind)
{
    // A call from a plug-in may arrive with the MFC module state of its library. Null selects the
    // program's own state until the method returns, so that resources and window objects are
    // looked up there.
    AFX_MANAGE_STATE(nullptr);
    // Tested before GetNormalFrame, so that a refused call leaves the display mode as it is.
    if (!GetFrame() || !IsFree())
        return FALSE;
    auto* frame = GetNormalFrame();
    if (kind != 0 && kind != 1)
        return FALSE;
    frame->OpenUrlItem(kind, text);
    return TRUE;
}

void CWVAppImp::TrackMenu(CMenu* menu, int, int x, int y, CWnd* owner)
{
    if (!menu || !owner)
        return;
    // The menu runs its own message loop, in which the owner may be destroyed; the guard is asked
    // before anything is sent to it.
    WindowGuard alive(owner);
    // With TPM_RETURNCMD the chosen id comes back as the result, so it can be sorted here.
    auto command = CXTPCommandBars::TrackPopupMenu(menu, TPM_RETURNCMD, x, y, owner);
    // Ids from 3501 to 4000 and 8070 are for the frame, others for the owner. So 3600 goes to the
    // frame and 6118, the entry that BuildSymbolMenu adds, to the owner.
    bool isOfFrame = (command >= FirstFrameCommand && command <= LastFrameCommand) || command == PassedCommand;
    if (!isOfFrame) {
        if (alive)
            owner->SendMessage(WM_COMMAND, command);
    } else if (auto* frame = GetNormalFrame(); frame && IsFree())
        frame->GetWnd()->SendMessage(WM_COMMAND, command);
}

CMenu* CWVAppImp::BuildSymbolMenu(const CString& symbol)
{
    AFX_MANAGE_STATE(nullptr);
    auto* frame = GetFrame();
    if (!frame || symbol.IsEmpty())
        return nullptr;
    auto menu = frame->BuildSymbolMenu(symbol);
    if (menu)
        menu->AppendMenu(MF_STRING, AddToList, GetString(texts::AddToList));
    // The frame has to know the symbol before one of its commands is chosen from this menu.
    frame->SetMenuSymbol(symbol);
    // The caller owns the menu from here on and has to delete it.
    return menu.release();
}

// ---- Symbol lists -------------------------------------------------------------------------------------------------

void CWVAppImp::AddSymbolsToList(HWND owner, const CString& symbols, BOOL isGroup)
{
    AFX_MANAGE_STATE(nullptr);
    CSingleDBChecker checker;
    auto* lists = GetSymbolLists();
    if (!owner || symbols.IsEmpty() || !lists || !checker.Check(nullptr))
        return;
    auto* table = lists->GetSymbolTableMgr();
    auto* parent = CWnd::FromHandle(owner);
    BOOL isChanged = isGroup ? CQOSymbolListMgr::DoGroupSymbolAdd(lists, table, parent, symbols)
                             : CQOSymbolListMgr::DoSymbolAddUI(lists, table, parent, symbols, "");
    // Announced only after a real change, so a cancelled dialog causes no reloading elsewhere.
    if (isChanged)
        QOSCall("", -1, QOSC_SymbolLists);
}

CString CWVAppImp::SearchSymbol(CString& out, HWND owner, const CString& text, int)
{
    AFX_MANAGE_STATE(nullptr);
    CSingleDBChecker checker;
    auto* lists = GetSymbolLists();
    RwSymbolInfo found {};
    // Emptied first, so that a cancelled search or a failed condition leaves no earlier text
    // behind.
    out.Empty();
    // The order counts: the dialog comes last, so it doesn't open unless all the conditions before
    // it hold.
    if (GetFrame() && owner && lists && checker.Check(nullptr)
        && CQOSymbolListMgr::DoSearchUI(lists, lists->GetSymbolTableMgr(), CWnd::FromHandle(owner), text, &found))
        out = found.id;
    return out;
}

void CWVAppImp::ShowSymbolListDialog(HWND owner)
{
    AFX_MANAGE_STATE(nullptr);
    CSingleDBChecker checker;
    if (GetFrame() && owner && GetSymbolHub() && checker.Check(nullptr) && GetSymbolHub()->ShowSymbolListUI(owner))
        QOSCall("", -1, QOSC_SymbolLists);
}

void CWVAppImp::NotifySymbolListChanged(BOOL isChanged, const CString& list)
{
    // The name of the list is merely tested for being empty; the announcement is the same for
    // every list.
    if (isChanged && !list.IsEmpty() && IsFree())
        QOSCall("", -1, QOSC_SymbolLists);
}
