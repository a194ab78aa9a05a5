#pragma once

#include "shell/Feature.h"
#include "shell/IFeatureFrame.h"

class CXTPControls;
class CXTPPopupBar;
struct XTPCREATECONTROL;

// A part of every main frame that stands in a folder of its own:
//
//     class CNewsBars : public CFrameFeature {
//     public:
//         using CFrameFeature::CFrameFeature;
//         bool CreateWindows() override;
//     private:
//         void OnToggle();
//         DECLARE_MESSAGE_MAP()
//     };
//     REGISTER_FEATURE(CNewsBars)
//     BEGIN_MESSAGE_MAP(CNewsBars, CFrameFeature) ...
//
// It is made when the frame has its window and nothing else yet, and deleted with the frame object. Its commands pass
// the frame's gates (login, exchange rights) and the active view first.
class CFrameFeature : public CFeature {
public:
    using Owner = IFeatureFrame;
    using Features = CFeatures<CFrameFeature>;

    explicit CFrameFeature(IFeatureFrame& frame)
        : m_frame(frame)
    {
    }

    // ---- The life of the frame, in this order. False: the frame is not made.
    virtual void LoadSettings() { } // first before there is any bar; again when a user logs in
    virtual bool CreateToolBars() { return true; } // the status bar and the menu bar exist
    virtual bool CreateWindows() { return true; } // docking bars, panes, hidden windows
    virtual void OnInitialLayout() { } // the workspaces exist; before the frame is shown
    virtual void SaveSettings() { } // at a logout, and when the frame closes
    virtual void DestroyWindows() { } // last feature first; also after a creation that failed

    // ---- The user. Before his pages open; not for the login that follows a lost connection.
    virtual void OnLogin() { }
    virtual void OnLogout() { } // before anything is saved
    virtual void OnSystemParametersChanged() { }
    virtual void OnColorStyleChosen() { } // the frame and its panes have it already

    // ---- Bars and menus
    virtual void OnBarsRestored() { } // as they stand around pages
    virtual void OnBarsHidden() { } // for a full screen, a print preview or a report
    virtual bool OffersMenu(UINT id) const { return false; } // a trade menu that nobody offers leaves the menu bar
    virtual void OnMenuBarCreated(CXTPControls& menus) { } // anew at each login, also of a trade service
    virtual void OnMenusRebuilt() { } // from the configuration
    virtual bool CreateControl(XTPCREATECONTROL& request) { return false; } // true: the request has its control
    virtual void OnPopupOpening(CXTPPopupBar& popup, UINT controlId) { } // after the frame has filled it
    virtual void ExtendSymbolMenu(CMenu& menu, const CString& symbol) { }
    virtual bool DescribeCommand(UINT id, CString& text) const { return false; } // one made at run time

    // ---- Addresses. The first feature that takes one opens it, and the frame doesn't look at it.
    virtual bool TakesAddress(const CString& address) const { return false; }
    virtual bool OpenAddress(const CString& address, int flags) { return false; }

    // ---- What the user looks at
    virtual bool SwitchWorkspace(int workspace, bool redraws, bool locks) { return false; } // true: it has done so
    virtual void OnWorkspaceChanged(int before, int now) { }
    virtual void OnActivePaneChanged() { } // or its page, kind or list; also when nothing has
    virtual void OnSymbolEntered(const CString& symbol) { } // in a symbol box, and now shown
    virtual bool OnEscape() { return false; } // true: it has ended something, and that is all
    virtual bool PreTranslateMessage(MSG& message) { return false; }

protected:
    IFeatureFrame& Frame() const { return m_frame; }
    CWnd* FrameWnd() const { return m_frame.GetWnd(); }
    const Features& AllFeatures() const; // of this frame, to call a hook above

private:
    IFeatureFrame& m_frame;
};

inline const CFrameFeature::Features& CFrameFeature::AllFeatures() const
{
    return static_cast<const Features&>(m_frame.GetFeatures());
}

// By its class or an interface, which the frame itself may have, too; null without a frame or without such a feature.
template <class T> T* FindFrameFeature(IMainFrame* frame)
{
    auto* owner = dynamic_cast<IFeatureFrame*>(frame);
    auto* feature = owner ? owner->GetFeatures().template Find<T>() : nullptr;
    return feature ? feature : dynamic_cast<T*>(frame);
}

// What the feature answers that has this operation; none, empty or false without one.
template <class Role, class Result, class... Parameters, class... Arguments>
Result AskFeature(IMainFrame* frame, Result (Role::*operation)(Parameters...), Arguments&&... arguments)
{
    auto* feature = FindFrameFeature<Role>(frame);
    return feature ? (feature->*operation)(std::forward<Arguments>(arguments)...) : Result();
}
