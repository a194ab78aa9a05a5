#include "libs/qoCloud/QOCloud.h"

#include "libs/qoCommon/Common.h"
#include "libs/qoUtil/UserFile.h"
#include "platform/dlg/texts.h"
#include "platform/file/path.h"
#include "platform/xml/dom.h"

#include <atomic>
#include <chrono>
#include <thread>

constexpr DialogText NoServiceText { 61620, "此版本未提供雲端同步服務" };

struct CQOCloud::Listener {
    std::atomic<IQOCloudSyncEvent*> event = nullptr;
};

CQOCloud::CQOCloud()
    : m_listener(std::make_shared<Listener>())
{
}
CQOCloud::~CQOCloud()
{
    FiniQOCloud();
}

int CQOCloud::InitQOCloud(ICloudUserInfo* user, IWVCloudAuth* authorization)
{
    m_folder = user->GetUserPath() + "\\Cloud";
    m_authorization = authorization;
    m_bLogin = true;
    Load();
    return 1;
}

void CQOCloud::FiniQOCloud()
{
    m_listener->event = nullptr;
    m_bLogin = false;
}

void CQOCloud::AddCloudSyncEvent(IQOCloudSyncEvent* listener)
{
    m_listener->event = listener;
}

void CQOCloud::RemoveCloudSyncEvent(IQOCloudSyncEvent* listener)
{
    m_listener->event.compare_exchange_strong(listener, nullptr);
}

int CQOCloud::DoSync(int type, int)
{
    if (!m_bLogin || !m_authorization || !m_authorization->IsAuthorized())
        return 0;
    std::thread([type, listener = m_listener] {
        std::this_thread::sleep_for(std::chrono::milliseconds(200)); // never within the call
        if (auto* event = listener->event.load())
            event->OnSyncResult(type, CloudUnchanged);
    }).detach();
    return 1;
}

void CQOCloud::DoSyncDlg(CWnd* parent)
{
    qoShowMessageStr(parent, CString(NoServiceText), MB_OK | MB_ICONINFORMATION);
}

void CQOCloud::Load()
{
    XmlDocument document;
    auto file = m_folder + "\\cloud.xml";
    if (!LoadUserFile(document, file))
        return;
    auto root = document.GetRoot();
    m_isFirstLogin = root.GetAttributeInt("FirstLogin", 1) != 0;
    m_asksAlways = root.GetAttributeInt("AlwaysAsk") != 0;
    m_setting.areListsSynced = root.GetAttributeInt("SyncLists") != 0;
    m_setting.areAlertsSynced = root.GetAttributeInt("SyncAlerts") != 0;
    m_option = root.GetAttributeInt("Option");
}

int CQOCloud::Save()
{
    XmlDocument document;
    auto root = document.CreateRoot("Cloud");
    root.SetAttribute("FirstLogin", m_isFirstLogin);
    root.SetAttribute("AlwaysAsk", m_asksAlways);
    root.SetAttribute("SyncLists", m_setting.areListsSynced);
    root.SetAttribute("SyncAlerts", m_setting.areAlertsSynced);
    root.SetAttribute("Option", m_option);
    return CreateFolder(m_folder) && document.SaveFile(m_folder + "\\cloud.xml", "utf-8");
}
