#pragma once

#include "shell/Feature.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"

// The frame manager as its features see it.
class IFeatureFrameMgr : public IFrameMgr {
public:
    virtual const CFeatureList& GetFeatures() const = 0;
    virtual bool IsExiting() const = 0;
    virtual void ExitApplication() = 0;
    virtual void AnnounceSystemParameters() = 0; // saves them, and has all windows follow
};

// Something that the program has one of; written and registered like a CFrameFeature. It is made when the frame manager
// has its window, before the service managers have theirs and before the symbol hub exists, and deleted with the
// manager object. It also gets the commands that nobody in a main frame takes. The services find it by the subjects of
// services/ServiceHost.h that it implements.
class CFrameMgrFeature : public CFeature {
public:
    using Owner = IFeatureFrameMgr;
    using Features = CFeatures<CFrameMgrFeature>;

    explicit CFrameMgrFeature(IFeatureFrameMgr& manager)
        : m_manager(manager)
    {
    }

    // ---- The life of the program, in this order
    virtual bool Init() { return true; } // the symbol hub exists, no main frame yet; false: the program doesn't start
    virtual void OnMainFrameCreated(IMainFrame& frame) { }
    virtual void OnMainFrameGone(IMainFrame& frame) { } // its windows are destroyed already
    virtual void DestroyWindows() { } // the main frames are gone; before the last logout; last feature first
    virtual void Term() { } // before the symbol hub ends; last feature first; also without Init

    virtual void OnLoginState(int state) { } // a LoginState, before the main frames hear of it
    virtual void OnSystemParametersChanged() { }
    virtual void ExtendTrayMenu(CMenu& menu) { }
    virtual bool PreTranslateMessage(MSG& message) { return false; } // of every window; true: it is done with

protected:
    IFeatureFrameMgr& Manager() const { return m_manager; }
    CWnd* ManagerWnd() const { return m_manager.GetWnd(); }
    CWnd* ActiveFrameWnd() const; // null without a main frame
    const Features& AllFeatures() const; // of the manager, to call a hook above

private:
    IFeatureFrameMgr& m_manager;
};

inline CWnd* CFrameMgrFeature::ActiveFrameWnd() const
{
    auto* frame = m_manager.GetActiveMainFrame();
    return frame ? frame->GetWnd() : nullptr;
}

inline const CFrameMgrFeature::Features& CFrameMgrFeature::AllFeatures() const
{
    return static_cast<const Features&>(m_manager.GetFeatures());
}

// By its class or an interface, which the frame manager itself may have, too; null without such a feature.
template <class T> T* FindFrameMgrFeature(IFrameMgr* manager = GetFrameMgr())
{
    auto* owner = dynamic_cast<IFeatureFrameMgr*>(manager);
    auto* feature = owner ? owner->GetFeatures().template Find<T>() : nullptr;
    return feature ? feature : dynamic_cast<T*>(manager);
}
