#pragma once

#include "platform/toolkit/docking/TabbedContainer.h"

// How captions, splitters and tabs of panes look.
class CXTPDockingPanePaintManager : public CObject {
public:
    DECLARE_DYNCREATE(CXTPDockingPanePaintManager)

    CXTPDockingPanePaintManager();
    ~CXTPDockingPanePaintManager() override;

    int m_splitterSize = 4;
    int m_captionButtonSize = 16;
    int m_captionHeight = 0; // 0: as the font needs

    virtual void RefreshMetrics();
    // Owned; the tabs of all containers draw with its settings.
    void SetTabPaintManager(CXTPTabPaintManager* manager);
    CXTPTabPaintManager* GetTabPaintManager() const { return m_tabPaintManager.get(); }

    virtual int GetCaptionHeight();
    virtual void DrawCaption(CDC* dc, CXTPDockingPaneTabbedContainer* container, CRect rect);
    virtual void DrawCaptionButton(CDC* dc, CXTPDockingPaneCaptionButton* button, COLORREF color);
    virtual void DrawSplitter(CDC* dc, const CRect& rect, BOOL isHorizontal);
    virtual void FillPane(CDC* dc, const CRect& rect); // without a window
    virtual void DrawFloatingFrame(CDC* dc, const CRect& rect);

private:
    std::unique_ptr<CXTPTabPaintManager> m_tabPaintManager;
    int m_measuredHeight = 0;
};
