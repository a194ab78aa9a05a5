#pragma once

#include "host/mini/DisplayState.h"
#include "host/mini/MiniChartDlg.h"
#include "libs/mini/MiniWV.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"

// Puts the mini window in the place of the main frames, or hides all of the program, and brings it back. Two keys do so
// whatever window has the focus. Without its key the program never hides: nothing could bring it back.
class CMiniMode : public CFrameMgrFeature, public IMiniModeFeature, public CHotkeySetting {
public:
    explicit CMiniMode(IFeatureFrameMgr& manager);

    bool Init() override;
    void OnMainFrameGone(IMainFrame& frame) override;
    void DestroyWindows() override;
    void Term() override { DestroyWindows(); }
    void OnLoginState(int state) override;
    void OnSystemParametersChanged() override { ReloadHotkeys(); }

    bool IsMiniMode() const override { return m_state == DisplayState::Mini; }
    bool IsHidden() const override { return m_state == DisplayState::Hidden; }
    int GetHotkey(int kind) const override;
    void ReturnToNormal(CWnd* front = nullptr) override;

    // False: another program has that key, or the kind is none of the two.
    bool SetHotkey(int kind, int virtualKey) override;
    void ReloadHotkeys();
    void SetDisplayState(DisplayState state, const CWnd* front = nullptr);

    bool OnMiniChartRequest(const MiniChartRequest& request);
    CMiniWVChartDlg& GetMiniChartWindow() { return m_chart; }

private:
    struct Hotkey {
        int virtualKey = 0;
        bool isGrabbed = false;
    };

    bool CanLeaveNormal(DisplayState next) const;
    void HideProgram();
    void ShowProgram(const CWnd* front);
    void ShowMiniWindow(bool isShown);

    LRESULT OnHotkey(WPARAM virtualKey, LPARAM);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    void OnCommand(UINT id);
    void OnUpdateCommand(CCmdUI* command);
    DECLARE_MESSAGE_MAP()

    DisplayState m_state = DisplayState::Normal;
    DisplayState m_before = DisplayState::Normal;
    std::array<Hotkey, 2> m_keys;
    IMiniWindow* m_miniWindow = nullptr;
    CMiniWVChartDlg m_chart;
};
