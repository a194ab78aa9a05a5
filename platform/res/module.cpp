/*
 * Loads shared libraries by base name, counts their uses, and finds which resource table answers
 * for a kind and id. Load and FreeLibrary work on one locked list, whose entries are the handles
 * that callers hold. Lookups take no lock: they read the module state of the current thread, then
 * the resource library, then the program's table. AfxSetResourceHandle, SetProgramResources and
 * ModuleStateScope decide what stands in these three places.
 */
#include "platform/res/module.h"

#include "platform/base/log.h"
#include "platform/file/path.h"

#include <algorithm>
#include <atomic>
#include <dlfcn.h>
#include <memory>
#include <mutex>
#include <unistd.h>
#include <utility>
#include <vector>

struct ModuleData {
    CString name;
    void* library = nullptr;
    const ResourceTable* resources = nullptr;
    int uses = 0;
};

namespace {

struct Modules {
    std::recursive_mutex lock; // a library may load others while it is loaded
    // Held by pointer, so that a handle keeps its address when the list grows.
    std::vector<std::unique_ptr<ModuleData>> loaded;
} theModules;

std::atomic<HMODULE> theResourceLibrary = nullptr;
std::atomic<const ResourceTable*> theProgramResources = nullptr;
// One for each thread, so a scope opened on one leaves lookups on the others as they were.
thread_local const ResourceTable* theModuleState = nullptr;

CString GetExecutable()
{
    char path[4096];
    auto length = readlink("/proc/self/exe", path, sizeof path);
    // readlink writes no terminating zero, so the length must be passed on; a failure (-1) becomes
    // an empty path.
    return CString(path, static_cast<int>(std::max<ssize_t>(length, 0)));
}

CString GetBaseName(std::string_view name)
{
    auto base = GetFileName(name);
    auto extension = GetFileExtension(name);
    if (extension.CompareNoCase(".dll") == 0 || extension == ".so")
        base = base.Left(base.GetLength() - extension.GetLength());
    // OpenLibrary puts "lib" in front again, so "tsOryx.dll" and "libtsOryx.so" both have to end
    // as "tsOryx" here.
    return base.Left(3) == "lib" ? base.Mid(3) : base;
}

constexpr const char* PlugInPlace = "/Plugin/lib";

void* OpenLibrary(const CString& base, const std::vector<const char*>& places)
{
    // The folder of the executable comes first. A missing file is passed over silently; one that
    // fails to load is logged, and the search goes on.
    for (auto& folder : { GetFolderOf(GetExecutable()), GetProgramFolder() }) {
        for (auto* sub : places) {
            auto path = ToNativePath(folder + sub + base + ".so");
            if (!PathFileExists(path))
                continue;
            // RTLD_NOW makes an unresolved symbol fail here and not at a later call; RTLD_LOCAL
            // keeps the library's symbols from those loaded after it.
            if (auto* library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL))
                return library;
            LogProblem(FormatText("%s cannot be loaded: %s", base, dlerror()));
        }
    }
    return nullptr;
}

// A library exports "<name>Resources"; the editions of the resource library share one name.
const ResourceTable* FindTable(const ModuleData& module)
{
    for (auto& name : { module.name + "Resources", CString("qoResources") }) {
        if (auto* function = reinterpret_cast<ResourceTableFunction*>(dlsym(module.library, name)))
            return function();
    }
    return nullptr;
}

}

// ---- Libraries ----------------------------------------------------------------------------------------------------

static HMODULE Load(std::string_view name, const std::vector<const char*>& places)
{
    auto base = GetBaseName(name);
    std::lock_guard lock(theModules.lock);
    // A loaded library is found whatever the case of its name, and wherever it came from: `places`
    // matters only for the first load.
    for (auto& module : theModules.loaded) {
        if (module->name.CompareNoCase(base) == 0) {
            ++module->uses;
            return module.get();
        }
    }
    auto module = std::make_unique<ModuleData>();
    module->name = base;
    module->library = OpenLibrary(base, places);
    if (!module->library)
        return nullptr;
    module->resources = FindTable(*module);
    module->uses = 1;
    return theModules.loaded.emplace_back(std::move(module)).get();
}

HMODULE LoadLibrary(std::string_view name)
{
    return Load(name, { "/lib", PlugInPlace });
}

HMODULE LoadPlugIn(std::string_view name)
{
    return Load(name, { PlugInPlace });
}

// Needed once for each successful load. After two loads the first call only lowers the count to 1;
// the second unloads and ends the handle. A handle that is not in the list gives FALSE without
// being read.
BOOL FreeLibrary(HMODULE module)
{
    std::lock_guard lock(theModules.lock);
    auto found = std::find_if(
        theModules.loaded.begin(), theModules.loaded.end(), [&](auto& loaded) { return loaded.get() == module; });
    if (found == theModules.loaded.end())
        return FALSE;
    if (--module->uses > 0)
        return TRUE;
    // Clears the resource library only if it is this one, and before dlclose, since its table goes
    // with the library. The exchange overwrites its first argument when it fails, hence the copy.
    auto current = module;
    theResourceLibrary.compare_exchange_strong(current, nullptr);
    dlclose(module->library);
    theModules.loaded.erase(found);
    return TRUE;
}

void* GetProcAddress(HMODULE module, const char* name)
{
    return dlsym(module ? module->library : RTLD_DEFAULT, name);
}

const ResourceTable* GetModuleResources(HMODULE module)
{
    return module ? module->resources : theProgramResources.load();
}

// ---- Resources ----------------------------------------------------------------------------------------------------

void AfxSetResourceHandle(HMODULE library)
{
    theResourceLibrary = library;
}

HMODULE AfxGetResourceHandle()
{
    return theResourceLibrary;
}

void SetProgramResources(const ResourceTable* table)
{
    theProgramResources = table;
}

const ResourceTable* AfxFindResourceHandle(ResourceKind kind, UINT id)
{
    // An empty resource counts as missing, so the next table is asked. Without a resource library
    // the second place is already the program's table.
    for (auto* table : { theModuleState, GetModuleResources(theResourceLibrary), theProgramResources.load() }) {
        if (table && !table->FindResource(kind, id).empty())
            return table;
    }
    return nullptr;
}

std::string_view FindResourceText(ResourceKind kind, UINT id)
{
    auto* table = AfxFindResourceHandle(kind, id);
    return table ? table->FindText(kind, id) : std::string_view();
}

// Scopes nest: each keeps the table that it replaces and puts it back at its end, so they must end
// in reverse order on their own thread.
ModuleStateScope::ModuleStateScope(const ResourceTable* resources)
    : m_previous(std::exchange(theModuleState, resources))
{
}

ModuleStateScope::~ModuleStateScope()
{
    theModuleState = m_previous;
}

BOOL CString::LoadString(UINT id)
{
    auto text = FindResourceText(ResourceKind::String, id);
    // Assigned even when nothing was found: a missing id empties the string and returns FALSE.
    m_text = text;
    return !text.empty();
}
