/*
 * Edits a comma-joined field list as text by cutting at the commas around a column, so that an
 * entry such as 48:78 is handled as a whole.
 */
#include "panes/quote/QuoteFieldList.h"

#include "ui/grid/FieldRoles.h"
#include "util/TextLists.h"

namespace {

// The place of the comma behind that column, or the end of the text.
int FindEndOf(const CString& fields, int column)
{
    // For column 1 of "1,2,51" the first comma is at 1, and one turn of the loop moves on to the
    // one at 3.
    int end = fields.Find(',');
    for (; end >= 0 && column > 0; --column)
        end = fields.Find(',', end + 1);
    return end < 0 ? fields.GetLength() : end;
}

}

// Field 7 after column 0 turns "1,2,51" into "1,7,2,51".
CString WithFieldAfter(const CString& fields, int column, int field)
{
    auto end = FindEndOf(fields, column);
    return FormatText("%s,%d%s", fields.Left(end), field, fields.Mid(end));
}

// The comma before the column goes with it: without column 1, "1,2,51" becomes "1" + ",51". Beyond
// the last column both cuts fall on the end, and the list stays as it is.
CString WithoutColumn(const CString& fields, int column)
{
    return column < 1 ? fields : fields.Left(FindEndOf(fields, column - 1)) + fields.Mid(FindEndOf(fields, column));
}

int FindSeenColumn(const CString& fields, const CString& seen, int column)
{
    auto before = SplitText(seen, ','), now = SplitText(fields, ',');
    // The same place is tried first, because a field that occurs twice would otherwise be found at
    // its first place.
    auto isThere = [&](int place) { return place < std::ssize(now) && now[place] == before[column]; };
    if (column >= std::ssize(before) || isThere(column))
        return column;
    auto found = std::ranges::find(now, before[column]);
    return found == now.end() ? -1 : static_cast<int>(found - now.begin());
}

CString GetExportedFields(const CString& fields)
{
    constexpr int DrawnFields[] = { FieldKBar, market::FieldTrend };
    auto exported = fields;
    for (auto field : DrawnFields)
        exported.Replace(std::to_string(field).c_str(), "");
    return exported;
}
