#pragma once

#include "platform/text/string.h"
#include "platform/win/seen.h"

#include <vector>

// Where the user has seen each row, or each column. They are known by their names.
class CXTPReportSeenPlaces {
public:
    struct Place {
        CString name;
        int begin = 0;
        int end = 0;

        bool operator==(const Place&) const = default;
    };

    // What is painted now. What the user has moved himself is where he expects it.
    void Show(std::vector<Place> places, bool isMovedByUser);
    // Since whoever presses there now had looked.
    bool HasJustMoved(const Place& place) const;
    bool StoodAt(const CString& name, int point) const;

private:
    SeenValue<std::vector<Place>> m_places;
};
