#include "libs/broker/Request.h"

#include "libs/broker/Reports.h"
#include "platform/file/path.h"
#include "platform/res/module.h"

#include <algorithm>
#include <filesystem>

namespace gxp {

namespace {

struct Registry {
    std::mutex lock;
    std::vector<CComPtr<Service>> services;
    std::vector<GxFailure> failures;
};

Registry& GetRegistry()
{
    static auto& registry = *new Registry; // a program that ends without GxFiniData must not wait for the workers
    return registry;
}

std::vector<CString> FindServiceFiles(const CString& folder)
{
    std::error_code error;
    std::filesystem::path place = (folder.IsEmpty() ? GetInstalledFolder() + "/Plugin" : folder).Std();
    std::vector<CString> paths;
    for (auto& entry : std::filesystem::directory_iterator(place, error)) {
        if (entry.path().extension() == ".xml")
            paths.emplace_back(entry.path().string());
    }
    std::ranges::sort(paths);
    return paths;
}

GxError Start(const ServiceFile& file, const GxSetup& setup)
{
    if (file.server.IsEmpty())
        return GxNoServer;
    if (!IsSafeAddress(file.server))
        return GxUnsafeServer;
    auto* module = LoadLibrary(file.module); // stays: its logs are written to the end
    auto* getPlugin = module ? GetProcAddress<GetTSObjectFunction>(module, "GetTSObject") : nullptr;
    ITSObj* plugin = nullptr;
    if (!getPlugin || !getPlugin(&plugin))
        return GxStartFailed;
    // A plug-in has one object, for one service.
    CString tsid;
    plugin->GetTSID(&tsid);
    if (std::ranges::any_of(GetRegistry().services, [&](auto& other) { return other->GetTSID() == tsid; }))
        return GxConfigurationRefused;
    GetRegistry().services.emplace_back(new Service(*plugin, file, setup));
    return GxNoError;
}

}

CComPtr<Service> FindService(const char* tsid)
{
    auto& registry = GetRegistry();
    std::lock_guard guard(registry.lock);
    auto found = std::ranges::find_if(registry.services, [&](auto& service) { return service->GetTSID() == tsid; });
    return found == registry.services.end() ? CComPtr<Service>() : *found;
}

}

int GxInitData(const GxSetup& setup)
{
    GxFiniData();
    auto& registry = gxp::GetRegistry();
    std::lock_guard guard(registry.lock);
    for (auto& path : gxp::FindServiceFiles(setup.pluginFolder)) {
        auto file = gxp::ServiceFile::Load(path, setup.server);
        if (auto error = file ? gxp::Start(*file, setup) : GxNoConfiguration)
            registry.failures.push_back({ error, file ? file->name : GetFileTitle(path), file ? file->server : path });
    }
    return 1;
}

void GxFiniData()
{
    auto& registry = gxp::GetRegistry();
    std::unique_lock guard(registry.lock);
    auto services = std::exchange(registry.services, {});
    registry.failures.clear();
    guard.unlock();
    for (auto& service : services)
        service->Stop();
    gxp::ForgetNotices();
}

std::vector<GxFailure> GxListFailures()
{
    auto& registry = gxp::GetRegistry();
    std::lock_guard guard(registry.lock);
    return registry.failures;
}

int GxPGetTSCount()
{
    auto& registry = gxp::GetRegistry();
    std::lock_guard guard(registry.lock);
    return static_cast<int>(registry.services.size());
}

int GxPGetTSInfo(int index, GxTSInfo* info)
{
    auto& registry = gxp::GetRegistry();
    std::lock_guard guard(registry.lock);
    if (index < 0 || index >= std::ssize(registry.services))
        return 0;
    auto& service = registry.services[index];
    *info = { service->GetTSID(), service->GetName() };
    return 1;
}

int GxPGetTSObject(const char* tsid, ITSObject** service)
{
    *service = gxp::FindService(tsid).Detach();
    return *service != nullptr;
}

DWORD GxGetTSServiceType(const char* tsid)
{
    auto service = gxp::FindService(tsid);
    return service ? service->serviceType.load() : 0;
}

void GxSetTSServiceType(const char* tsid, DWORD bits)
{
    if (auto service = gxp::FindService(tsid))
        service->serviceType = bits;
}

CString GxGetTradeConfig(int index, const char* tsid)
{
    auto service = gxp::FindService(tsid);
    return service ? service->GetTextResource(index) : CString();
}

HBITMAP GxLoadBitmap(const char* tsid)
{
    auto service = gxp::FindService(tsid);
    return service ? service->LoadLogo() : nullptr;
}
