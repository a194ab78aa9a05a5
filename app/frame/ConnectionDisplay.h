#pragma once

#include "shell/FrameFeature.h"

#include <optional>

class CQOStatusBar;

// The lights and the clock of the status bar, and what the title says of the connections.
class CConnectionDisplay : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    void ShowClock(long long time);
    void OnLoginStateChanged(int state); // a LoginState
    CString GetTitlePart() const;

    void OnInitialLayout() override;

private:
    CQOStatusBar* GetStatusBar() const; // null while the frame is made
    LRESULT OnReportChannel(WPARAM kind, LPARAM state);

    std::optional<int> m_reportChannelState; // once order reports are on

    DECLARE_MESSAGE_MAP()
};
