/*
 * Declares the font source for add-ons over a font manager that it doesn't own. The shorter
 * getters lead to GetFontByKind, and the listeners are merely kept in a list.
 */
#pragma once

#include "host/plugins/Listeners.h"
#include "libs/addons/WVViews.h"

class CFontMgr2;

class CWVFontImp final : public IWVFontMgr {
public:
    explicit CWVFontImp(CFontMgr2* fonts)
        : m_pFontMgr(fonts)
    {
    }

    int GetDefaultFontSize() override;
    CString GetDigitFontFace() override;
    CString GetTextFontFace() override;
    BOOL GetFont(const char* face, int size, BOOL bold, CFont** font) override;
    BOOL GetFontByKind(int kind, const char* face, int size, CFont** font) override;
    // The empty face leaves the choice of face to the manager; a size of 0 gets the default one.
    BOOL GetKindFont(int kind, int size, CFont** font) override { return GetFontByKind(kind, "", size, font); }
    BOOL GetSizeFont(int size, CFont** font) override { return GetFontByKind(0, "", size, font); }
    BOOL NewFont(const char* face, int size, BOOL bold, CFont** font) override;
    BOOL NewFontByKind(int kind, const char* face, int size, CFont** font) override;
    int OffsetSize(int size, int steps) override;
    // StepSize gives 0 when there is no step to take, which is also its answer without a font
    // manager.
    bool CanStepSize(int size, BOOL up) override { return StepSize(size, up) != 0; }
    int StepSize(int size, BOOL up) override;
    bool AddListener(IWVListener* listener) override { return m_vecListeners.Add(listener); }
    bool RemoveListener(IWVListener* listener) override { return m_vecListeners.Remove(listener); }

private:
    // Has to outlive this object, which neither deletes nor resets it.
    CFontMgr2* m_pFontMgr; // null: no fonts
    Listeners<IWVListener> m_vecListeners; // the fonts of a running program don't change
};
