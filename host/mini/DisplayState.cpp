#include "host/mini/DisplayState.h"

std::optional<DisplayState> GetStateAfterKey(HotkeyKind key, DisplayState now, DisplayState before)
{
    if (key == HiddenModeKey)
        return now == DisplayState::Hidden ? before : DisplayState::Hidden;
    if (now == DisplayState::Hidden)
        return {};
    return now == DisplayState::Mini ? DisplayState::Normal : DisplayState::Mini;
}
