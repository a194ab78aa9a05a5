#pragma once

#include "shell/FrameFeature.h"

// The side panel of a main frame, as a web page with a menu of its own sees it.
class IHelpPanel {
public:
    enum Content { MenuXml = 0, MenuCode = 1 };

    virtual void UpdateHelpPane(const CString& address) = 0; // of the document that is shown now
    // True: the panel shows the menu. Otherwise it hides.
    virtual bool SetHelpContent(Content type, const CString& text) = 0;
    virtual void ShowHelpPane(bool isShown) = 0;

protected:
    ~IHelpPanel() = default;
};

inline IHelpPanel* GetHelpPanel(IMainFrame* frame)
{
    return FindFrameFeature<IHelpPanel>(frame);
}
