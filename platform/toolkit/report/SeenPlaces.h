#pragma once

#include "platform/text/string.h"

#include <cstdint>
#include <vector>

// Since when the user has seen each row, or each column, where it stands. They are known by their names.
class CXTPReportSeenPlaces {
public:
    struct Place {
        CString name;
        int begin = 0;
        int end = 0;

        bool operator==(const Place&) const = default;
    };

    // What is painted now. Those that the user has moved himself are where he expects them.
    void Show(const std::vector<Place>& places, std::int64_t time, bool isMovedByUser);
    bool HasJustMoved(const Place& place) const;

private:
    struct Seen {
        Place place;
        std::int64_t since = 0;
    };
    const Seen* Find(const Place& place) const;

    std::vector<Seen> m_seen;
};
