#pragma once

#include "libs/addons/WVApp.h"

#include <map>

// The add-on libraries that are loaded, and their windows. Each stays until the program ends.
class CPluginRegistry : private IExtUIWindowEvent {
public:
    CPluginRegistry(IWVApp& app, CWnd* manager)
        : m_app(app)
        , m_manager(manager)
    {
    }
    ~CPluginRegistry() { UnloadAll(); }

    // The program's own windows for those who haven't installed that library.
    void SetOwnWindows(const CString& library, WVPluginInitFunction* open, WVPluginFiniFunction* close)
    {
        m_own[library] = { .init = open, .finish = close };
    }

    // Loads the library at its first use. Then shows its window again, or opens one more. False: it isn't installed.
    bool Activate(const CString& library, bool hasManyWindows);
    void Release(IExtUIWindow* window); // it has closed; others are ignored
    void UnloadAll(); // closes their windows

    bool PreTranslateMessage(MSG& message) const;
    void TellUIAction(int action, int value) const;

private:
    struct Library {
        HMODULE module = nullptr;
        WVPluginInitFunction* init = nullptr;
        WVPluginFiniFunction* finish = nullptr; // from here on they may be missing
        WVPluginPreTranslateMessageFunction* preTranslate = nullptr;
        WVPluginUIActionFunction* tellAction = nullptr;
        std::vector<IExtUIWindow*> windows;
    };

    void OnWindowNotify(int, int) override { }
    void OnWindowEvent(IExtUIWindow* window, int code) override;

    Library* Load(const CString& name);
    IExtUIWindow* Open(Library& library);
    void Close(const Library& library, IExtUIWindow* window);

    IWVApp& m_app;
    CWnd* m_manager;
    std::map<CString, Library> m_libraries;
    std::map<CString, Library> m_own;
};
