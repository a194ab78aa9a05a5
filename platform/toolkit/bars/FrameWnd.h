/*
 * Adds command bars to a frame class by way of a template, so the plain and the MDI frame share
 * one implementation. Layout and accelerators go to the command bars when there are any and fall
 * back to the frame's own handling otherwise.
 */
#pragma once

#include "platform/doc/mdi.h"
#include "platform/toolkit/bars/CommandBars.h"

// Frames with command bars: the bars lay them out, their keys and menus come from there.
template <class Frame> class CXTPBarsFrame : public Frame, public CXTPCommandBarsSiteBase {
public:
    void RecalcLayout(BOOL notify = TRUE) override
    {
        if (m_pCommandBars)
            m_pCommandBars->LayOutSite();
        else
            Frame::RecalcLayout(notify);
    }
    BOOL PreTranslateMessage(MSG* message) override
    {
        // The frame translates first; the bars see only messages it has not taken.
        return Frame::PreTranslateMessage(message) || (m_pCommandBars && m_pCommandBars->PreTranslateMessage(message));
    }

protected:
    // Once, when the window exists.
    BOOL InitCommandBars(CRuntimeClass* barsClass = RUNTIME_CLASS(CXTPCommandBars))
    {
        return CXTPCommandBarsSiteBase::InitCommandBars(this, barsClass);
    }
    HACCEL GetDefaultAccelerator() override
    {
        // A table in the shortcut manager replaces the frame's own; the two are not merged.
        auto table = m_pCommandBars ? m_pCommandBars->GetShortcutManager()->GetAcceleratorTable() : nullptr;
        return table ? table : Frame::GetDefaultAccelerator();
    }
};

class CXTPFrameWnd : public CXTPBarsFrame<CFrameWnd> {
public:
    DECLARE_DYNCREATE(CXTPFrameWnd)
};

class CXTPMDIFrameWnd : public CXTPBarsFrame<CMDIFrameWnd> {
public:
    DECLARE_DYNCREATE(CXTPMDIFrameWnd)
};
