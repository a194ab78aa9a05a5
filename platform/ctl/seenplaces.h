#pragma once

#include "platform/base/rect.h"
#include "platform/text/string.h"
#include "platform/win/seen.h"

#include <optional>
#include <vector>

class CWnd;

// The rows of a list, or its columns, where the user has seen them. They move by themselves, as others come or grow: a
// press means what had stood there, wherever that stands now.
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
    const Place* Find(int point) const; // what he had seen there; null: nothing
    std::optional<int> Follow(int point, const Places& now) const; // nothing: what he had seen there has gone

private:
    SeenValue<Places> m_places;
};

// What the user has pressed, or chosen by a key, has gone: he is told so where he looks.
void TellGone(const CWnd& list, CPoint at);
void TellGone(const CWnd& list); // at the pointer
