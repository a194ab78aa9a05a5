/*
 * Loads add-on libraries by name, opens their windows through the exported functions and passes
 * messages and user actions on to them. Activate leads through Load and Open. A window leaves by
 * way of Release, whether its own event or the frame manager reports the closing, and UnloadAll
 * closes what remains before it frees the code.
 */
#include "host/plugins/PluginRegistry.h"

#include "platform/res/module.h"

#include <algorithm>

constexpr int WindowClosed = 2;

bool CPluginRegistry::Activate(const CString& name, bool hasManyWindows)
{
    auto* library = Load(name);
    if (!library)
        return false;
    auto* window = hasManyWindows || library->windows.empty() ? Open(*library) : library->windows.front();
    if (window && window->IsAlive())
        window->Show(true);
    // True even if no window came, since the result tells whether the library is there.
    return true;
}

CPluginRegistry::Library* CPluginRegistry::Load(const CString& name)
{
    // Entries of a map keep their address when others are added, so the pointer may be handed out.
    // A failed load isn't stored, and the next call tries again.
    if (auto known = m_libraries.find(name); known != m_libraries.end())
        return &known->second;
    Library library { LoadPlugIn(name) };
    // The program's own windows step in only when the library can't be loaded. The copied entry
    // has no module and just the two functions to open and close.
    if (auto own = m_own.find(name); !library.module && own != m_own.end())
        return &m_libraries.emplace(name, own->second).first->second;
    if (!library.module)
        return nullptr;
    library.init = GetProcAddress<WVPluginInitFunction>(library.module, "WVPluginInit");
    library.finish = GetProcAddress<WVPluginFiniFunction>(library.module, "WVPluginFini");
    library.preTranslate
        = GetProcAddress<WVPluginPreTranslateMessageFunction>(library.module, "WVPluginPreTranslateMessage");
    library.tellAction = GetProcAddress<WVPluginUIActionFunction>(library.module, "WVPluginUIAction");
    return &m_libraries.emplace(name, std::move(library)).first->second;
}

IExtUIWindow* CPluginRegistry::Open(Library& library)
{
    auto* window = library.init ? library.init(&m_app, m_manager) : nullptr;
    if (!window)
        return nullptr;
    // Listed before the sink is attached, because Release closes only windows that it finds in a
    // list.
    library.windows.push_back(window);
    window->AttachEventSink(this);
    return window;
}

void CPluginRegistry::Close(const Library& library, IExtUIWindow* window)
{
    // Detached first, so that what the window reports while it is being finished doesn't come back
    // here.
    window->DetachEventSink(this);
    if (library.finish)
        library.finish(window);
}

void CPluginRegistry::OnWindowEvent(IExtUIWindow* window, int code)
{
    if (code == WindowClosed)
        Release(window);
}

void CPluginRegistry::Release(IExtUIWindow* window)
{
    for (auto& [name, library] : m_libraries) {
        // Erased before it is closed. A second report of the same window then finds nothing, and
        // finish runs once.
        if (std::erase(library.windows, window))
            Close(library, window);
    }
}

void CPluginRegistry::UnloadAll()
{
    // The map is emptied first, so calls that arrive during the closing find no library, and a
    // further UnloadAll, as from the destructor, has nothing to do.
    for (auto& [name, library] : std::exchange(m_libraries, {})) {
        for (auto* window : library.windows)
            Close(library, window);
        FreeLibrary(library.module);
    }
}

bool CPluginRegistry::PreTranslateMessage(MSG& message) const
{
    // Stops at the first library that takes the message; those after it don't see it.
    return std::ranges::any_of(
        m_libraries, [&](auto& entry) { return entry.second.preTranslate && entry.second.preTranslate(&message); });
}

void CPluginRegistry::TellUIAction(int action, int value) const
{
    for (auto& [name, library] : m_libraries) {
        if (!library.tellAction)
            continue;
        // A library without windows is still told once, with null for the window.
        if (library.windows.empty())
            library.tellAction(nullptr, action, value);
        // Goes through a copy, because Release may shorten the real list during a call.
        for (auto* window : std::vector(library.windows)) {
            if (std::ranges::count(library.windows, window)) // one may close another
                library.tellAction(window, action, value);
        }
    }
}
