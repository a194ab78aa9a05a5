#pragma once

#include "platform/base/rect.h"
#include "platform/text/string.h"
#include "platform/win/seen.h"

#include <optional>
#include <vector>

class CWnd;

// The rows of a list, or its columns, where the user has seen them. They move by themselves, as others come or grow: a
// press means what had stood there.
class SeenPlaces {
public:
    struct Place {
        CString name;
        int begin = 0;
        int end = 0;

        bool operator==(const Place&) const = default;
    };
    using Places = std::vector<Place>;

    // What is painted now. What the user has moved himself is where he expects it.
    void Show(Places places, bool isMovedByUser);
    // What his own press there has led to: he has to see it, but not to move the mouse.
    void ShowOutcome(Places places);
    // Whether it stands there still, as when the mouse last moved.
    bool IsStill(int point, const Places& now) const;
    // Where it stands now, for a press that sends nothing; nothing: it has gone.
    std::optional<int> Follow(int point, const Places& now) const;

private:
    const Places& GetAimedAt() const { return m_moves == CountMouseMoves() ? m_aimedAt : m_places.GetLast(); }

    SeenValue<Places> m_places;
    Places m_aimedAt; // when the mouse last moved
    int m_moves = -1; // of the mouse, before the last change
};

// What the user has pressed, or chosen by a key, has gone: he is told so where he looks.
void TellGone(const CWnd& list, CPoint at);
void TellGone(const CWnd& list); // at the pointer
