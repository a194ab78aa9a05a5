#pragma once

#include "shell/IMainFrame.h"

// The navigation pane of a main frame, as web pages steer it.
class IHelpPanes {
public:
    enum Content { MenuXml, MenuCode };

    virtual bool LocateInHelpPane(int content, const CString& text) = 0; // true: the pane shows it
    virtual void UpdateHelpPane(const CString& address) = 0;

protected:
    ~IHelpPanes() = default;
};

class IHelpPanesOwner {
public:
    virtual IHelpPanes* GetHelpPanes() = 0;

protected:
    ~IHelpPanesOwner() = default;
};

inline IHelpPanes* GetHelpPanes(IMainFrame* frame)
{
    auto* owner = dynamic_cast<IHelpPanesOwner*>(frame);
    return owner ? owner->GetHelpPanes() : nullptr;
}
