/*
 * Declares the color source that add-ons use through IWVColorSet, bound at construction to one
 * frame that it doesn't own. The host reports a new style, and listeners learn of it.
 */
#pragma once

#include "host/plugins/Listeners.h"
#include "libs/addons/WVViews.h"

class IMainFrame;

// The colors of one main frame.
class CWVColorSetImp : public IWVColorSet {
public:
    explicit CWVColorSetImp(IMainFrame* frame = nullptr)
        : m_pFrame(frame)
    {
    }

    // Carries no colors: a listener has to ask for them again.
    void OnStyleChosen() { m_vecListeners.Tell(&IWVListener::OnChanged); }

    int GetStyle() override;
    COLORREF GetColor(int id) override;
    int GetAlpha(int id) override;
    COLORREF GetSymbolColor(const CString& symbol) override;
    COLORREF GetStyleColor(int id, int style) override;
    // Opacity doesn't depend on the style.
    int GetStyleAlpha(int id, int style) override { return GetAlpha(id); }
    COLORREF GetStyleSymbolColor(const CString& symbol, int style) override;
    bool AddListener(IWVListener* listener) override { return m_vecListeners.Add(listener); }
    bool RemoveListener(IWVListener* listener) override { return m_vecListeners.Remove(listener); }

private:
    class CColorSet* Colors() const;

    IMainFrame* m_pFrame; // null: every answer is 0
    Listeners<IWVListener> m_vecListeners;
};
