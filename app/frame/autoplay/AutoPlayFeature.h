#pragma once

#include "shell/FeatureRoles.h"
#include "shell/FrameFeature.h"

#include <optional>

// Opens the pages of the frame's play list in turn.
class CAutoPlayFeature : public CFrameFeature, public IAutoPlayFeature {
public:
    using CFrameFeature::CFrameFeature;

    bool Stop(); // false: it wasn't playing

    void StopCountdownTimer() override { Stop(); }
    void DestroyWindows() override { Stop(); }
    bool OnEscape() override { return Stop(); }

private:
    struct Position {
        std::size_t next = 0; // in the list
        int ticksLeft = 0;
    };

    void OnAutoPlay();
    void OnTimer(UINT_PTR id);
    LRESULT OnTick(WPARAM, LPARAM);

    const UINT_PTR m_timer = MakeTimerId();
    std::optional<Position> m_position; // while it plays

    DECLARE_MESSAGE_MAP()
};
