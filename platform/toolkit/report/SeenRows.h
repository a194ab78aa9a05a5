#pragma once

#include "platform/text/string.h"

#include <cstdint>
#include <vector>

// Since when the user has seen each row where it stands. Rows are known by their names.
class CXTPReportSeenRows {
public:
    struct Line {
        CString name;
        int top;
        std::int64_t since = 0;
    };

    // What is painted now. Those that the user has moved himself are where he expects them.
    void Show(std::vector<Line> lines, std::int64_t time, bool isMovedByUser);
    bool HasJustMoved(const CString& name, int top) const;

private:
    const Line* Find(const CString& name, int top) const;

    std::vector<Line> m_lines;
};
