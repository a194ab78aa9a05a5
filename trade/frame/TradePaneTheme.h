#pragma once

#include "platform/toolkit/docking/DockingPaintManager.h"
#include "platform/toolkit/tabs/TabPaintManager.h"

// The look of the trade panes: narrow captions with a button for help.
class CTradePanePaintManager : public CXTPDockingPanePaintManager {
public:
    static constexpr UINT HelpButton = 6620;

    CTradePanePaintManager();
    void RefreshMetrics() override;
    void DrawCaptionButton(CDC* dc, CXTPDockingPaneCaptionButton* button, COLORREF color) override;

    // What is lit of a button: no more than its usual height, around its middle.
    static CRect GetLitRect(CRect button, int usualSize);
};
