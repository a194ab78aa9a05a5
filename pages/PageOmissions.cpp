/*
 * Builds the user's text from the counts, in the order of the table and without those that are
 * zero; nothing omitted gives an empty text.
 */
#include "pages/PageOmissions.h"

CString PageOmissions::Describe() const
{
    // The two flags count as 0 or 1.
    const std::pair<int, UINT> countsAndTexts[] = {
        { isNewerVersion, 35101 },
        { isCutOff, 35102 },
        { pages, 35103 },
        { cells, 35104 },
        { tabs, 35105 },
        { unknownPanes, 35106 },
        { layouts, 35107 },
    };
    CString lines;
    for (auto [count, text] : countsAndTexts) {
        if (count == 0)
            continue;
        CString line;
        line.Format(text, count);
        lines += line + "\n";
    }
    return lines;
}
