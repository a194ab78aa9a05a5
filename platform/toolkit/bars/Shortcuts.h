#pragma once

#include "platform/toolkit/core/XtDefs.h"
#include "platform/win/accel.h"

#include <unordered_map>

// The keys of commands: translated for the frame, and shown behind the captions in menus.
class CXTPShortcutManager {
public:
    void Clear();
    // From the resources. The table lives until the next one or Clear.
    BOOL SetAccelerators(UINT id);
    void SetAcceleratorTable(HACCEL table); // takes it over
    HACCEL GetAcceleratorTable() const { return m_table; }
    ~CXTPShortcutManager() { Clear(); }

    // "Ctrl+Shift+F5"; empty when the command has no key.
    CString FindText(UINT command) const;
    BOOL TranslateKey(CWnd* site, const MSG* message) const
    {
        return m_table && TranslateAccelerator(site->GetSafeHwnd(), m_table, message);
    }

private:
    HACCEL m_table = nullptr;
    std::unordered_map<UINT, CString> m_texts;
};

CString GetKeyText(const AcceleratorTemplate& key);
