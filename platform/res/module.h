#pragma once

#include "platform/base/types.h"
#include "platform/res/resource.h"
#include "platform/text/string.h"

// Libraries that are loaded at run time, and whose resources answer. A null module is the program itself.

// By base name, whatever folder and ending stand around it ("tsOryx.dll"), from the folder of the program and its
// Plugin folder only. Null when it isn't there.
HMODULE LoadLibrary(std::string_view name);
HMODULE LoadPlugIn(std::string_view name); // from the Plugin folder alone
BOOL FreeLibrary(HMODULE module);
void* GetProcAddress(HMODULE module, const char* name);
template <class Function> Function* GetProcAddress(HMODULE module, const char* name)
{
    return reinterpret_cast<Function*>(GetProcAddress(module, name));
}
// Null when the library has none.
const ResourceTable* GetModuleResources(HMODULE module);

// ---- Where texts, dialogs and pictures come from ------------------------------------------------------------------
// A lookup asks the module whose code runs (AFX_MANAGE_STATE), then the resource library, then the program.

void AfxSetResourceHandle(HMODULE library);
HMODULE AfxGetResourceHandle();
void SetProgramResources(const ResourceTable* table);
// The table that has this resource; null when none has.
const ResourceTable* AfxFindResourceHandle(ResourceKind kind, UINT id);
std::string_view FindResourceText(ResourceKind kind, UINT id);

// For calls that enter from another module: its own resources come first until the scope ends.
class ModuleStateScope {
public:
    explicit ModuleStateScope(const ResourceTable* resources);
    ModuleStateScope(const ModuleStateScope&) = delete;
    ModuleStateScope& operator=(const ModuleStateScope&) = delete;
    ~ModuleStateScope();

private:
    const ResourceTable* m_previous;
};
// `resources` is the module's table (tsOryxResources()), null for the program.
#define AFX_MANAGE_STATE(resources) const ModuleStateScope moduleStateScope(resources)
