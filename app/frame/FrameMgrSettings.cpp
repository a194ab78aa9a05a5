#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "libs/login/QOSProxy.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/Title.h"
#include "pages/AutoPlay.h"
#include "pages/PageNoFile.h"
#include "pages/XmlConfigMgr.h"
#include "platform/file/path.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/SysParam.h"

// The user's files that all main frames share.

std::unique_ptr<IAutoPlayList> CFrameMgr::CreateAutoPlayList()
{
    return std::make_unique<CAutoPlayStore>();
}

void CFrameMgr::LoadPageNumbers(const CString& folder)
{
    if (auto* numbers = Services().GetPageNoFile())
        numbers->LoadPageNoFile(folder);
}

void CFrameMgr::ReloadMainConfiguration()
{
    if (auto* configuration = GetXmlConfigMgr())
        configuration->Reload();
}

int CFrameMgr::EditSymbolLists(HWND owner, int listType)
{
    auto* lists = m_stockMgr->GetSymbolListMgr();
    auto edit = listType == ListCloud ? CQOSymbolListMgr::DoCloudSymbolListUI : CQOSymbolListMgr::DoSymbolListUI;
    return edit(lists, lists->GetSymbolTableMgr(), CWnd::FromHandle(owner));
}

int CFrameMgr::EditTitles(HWND owner)
{
    return m_stockMgr->GetTitleMgr()->DoTitleListUI(CWnd::FromHandle(owner));
}

void CFrameMgr::AnnounceSystemParameters()
{
    constexpr int OptionGrids = 27;
    Services().GetSysParam()->SaveAndNotify();
    RebuildCommandBars();
    QOSCall("", -1, QOSC_TabFont, "1");
    for (int notice : std::initializer_list<int> { QOSC_Colors, QOSC_TabFont, QOSC_ServerSortReleased, OptionGrids,
             QOSC_QuoteGrids, QOSC_QuoteGridLines, QOSC_SignalGrids })
        QOSCall("", -1, notice);
}

void CFrameMgr::RebuildCommandBars()
{
    for (auto* frame : std::vector(m_frames))
        frame->ApplyUserSystemParameters();
    m_features.Tell(&CFrameMgrFeature::OnSystemParametersChanged);
}

void CFrameMgr::OnReloadKeys()
{
    RebuildCommandBars();
    for (auto* frame : m_frames)
        frame->SaveBarLayout();
}

void CFrameMgr::ShowHKUpdateCommand(bool isOn)
{
    for (auto* frame : m_frames)
        frame->ShowHKUpdateButton(isOn);
}

// ---- For all users, or for each -----------------------------------------------------------------------------------

bool CFrameMgr::MoveUserSettings(bool toPerUser)
{
    auto* folders = Services().GetConfig();
    auto before = folders->GetUserFolder();
    if (!folders->SetUserFolderName(toPerUser ? m_stockMgr->GetUserId() : CString()))
        return false;
    bool isWhole = CopyUserFolder(before, folders->GetUserFolder(), true);
    folders->CreateUserFolders();
    CopyFrameSettings(toPerUser);
    return Services().GetSysParam()->Load(folders->GetUserDataFolder()) && isWhole;
}

void CFrameMgr::CopyFrameSettings(bool toPerUser)
{
    auto user = m_stockMgr ? m_stockMgr->GetUserId() : CString();
    if (user.IsEmpty())
        return;
    for (auto* frame : m_frames) {
        auto base = frame->GetRegConfig()->GetPath();
        auto shared = base + "\\Setting", own = base + "\\" + user + "-Setting";
        CRegKey target;
        if (target.Open(HKEY_CURRENT_USER, toPerUser ? own : shared))
            continue;
        if (RegCopyTree(HKEY_CURRENT_USER, toPerUser ? shared : own, HKEY_CURRENT_USER, toPerUser ? own : shared)
            && toPerUser)
            RegDeleteTree(HKEY_CURRENT_USER, shared);
    }
}

bool CFrameMgr::CopyUserFolder(const CString& first, const CString& second, bool fromFirst)
{
    if (first == second)
        return true;
    auto& source = fromFirst ? first : second;
    auto& target = fromFirst ? second : first;
    bool isWhole = CreateFolder(target + "\\Data");
    for (auto* name : { "Favorite", "Layout", "Page", "Recent", "Sound", "Cloud", "Plugin" }) {
        if (PathIsDirectory(source + "\\" + name))
            isWhole = CopyFolder(source + "\\" + name, target + "\\" + name) && isWhole;
    }
    for (auto* name : { "qoSysFile.dll", "qoSysTitle.dll", "TitleList.xml", "SymbolList.xml", "AutoPlayList.xml",
             "SysParam.xml", "BookMark.xml", "minimode.xml", "MiniTradeQuote.xml", "ChartStyle.xml", "OrderBucket.xml",
             "CommonPage.xml", "AlertList.xml", "TradeSetting.xml", "StrategyHistory.xml", "PageNo.xml",
             "QoSysFileSQLiteTW.db", "QoSysFileSQLiteCN.db" }) {
        auto file = source + "\\Data\\" + name;
        if (PathFileExists(file))
            isWhole = CopyFile(file, target + "\\Data\\" + name, FALSE) && isWhole;
    }
    return isWhole;
}
