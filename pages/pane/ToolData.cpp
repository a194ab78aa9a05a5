/*
 * Turns a figure into the text that a page stores and back. Seven fields are separated by ':', the
 * points within the fifth by ';', and the values of a point by '#'. The style at the end depends
 * on the type, so the type has to be read before it. Both directions must keep the same order of
 * fields.
 */
#include "pages/pane/ToolData.h"

#include "libs/web/QocUtil.h"
#include "pages/pane/ToolMgr.h"
#include "platform/text/mbcs.h"
#include "util/TextLists.h"

#include <cmath>

namespace {

constexpr double NoValueMagnitude = 2147483648.0;

class Pieces {
public:
    Pieces(const CString& text, char separator) { SplitToArray(text, &m_pieces, separator, FALSE); }

    int Count() const { return static_cast<int>(m_pieces.GetSize()); }
    // A place beyond the end gives an empty text, so shorter records can be read without checks.
    CString Text(int index) const { return index < Count() ? m_pieces[index] : CString(); }
    template <class Number> void Read(int index, Number& number) const
    {
        // An empty piece leaves the number at its default. Reading in 64 bits and then narrowing
        // lets colors survive: NoColor is written as -1 and becomes 0xFFFFFFFF again.
        if (auto text = Text(index); !text.IsEmpty())
            number = static_cast<Number>(std::atoll(text));
    }

private:
    CStringArray m_pieces;
};

CString FirstCharacters(const CString& text, int count)
{
    // `end` counts bytes but advances by whole characters, so the cut doesn't split a character of
    // several bytes.
    std::size_t end = 0;
    for (; count > 0 && end < text.Std().size(); --count)
        NextCharacter(text, end);
    return text.Left(static_cast<int>(end));
}

void ParsePoint(const CString& text, ToolPoint& point)
{
    Pieces values(text, '#');
    if (values.Count() != 3 && values.Count() != 4)
        return;
    values.Read(0, point.Date);
    values.Read(1, point.Time);
    double value = std::atof(values.Text(2));
    point.Value = std::isfinite(value) ? value : 0;
    // Three values with a date and a price leave the bar to be searched: "20240105#0#12.5" gives
    // -1. A fourth value, as in "20240105#0#12.5#7", replaces that with 7.
    point.BarIndex = point.Date != 0 && point.Value != 0 ? -1 : 0;
    values.Read(3, point.BarIndex);
}

void ParseStyle(const CString& text, ToolData& record)
{
    if (record.Type == ToolComment) {
        Pieces style(text, '?');
        style.Read(0, record.TextFlags);
        style.Read(1, record.TextAlign);
        style.Read(2, record.TextColor);
        // Base64 contains none of the separators, so a comment may hold ':' or '?' without
        // breaking the record.
        record.Text = FirstCharacters(CQocUtil::Base64Dec(style.Text(3)), ToolData::LongestText);
        style.Read(4, record.FontSize);
        return;
    }
    Pieces style(text, '#');
    style.Read(0, record.PenStyle);
    style.Read(1, record.PenWidth);
    style.Read(2, record.FillColor);
    style.Read(3, record.LineColor);
}

CString FormatStyle(const ToolData& record)
{
    if (record.Type == ToolComment) {
        return FormatText("%d?%d?%d?%s?%d", record.TextFlags, record.TextAlign, static_cast<int>(record.TextColor),
            CQocUtil::Base64Enc(record.Text), record.FontSize);
    }
    return FormatText("%d#%d#%d#%d", record.PenStyle, record.PenWidth, static_cast<int>(record.FillColor),
        static_cast<int>(record.LineColor));
}

}

ToolData ParseToolRecord(const CString& text)
{
    ToolData record;
    Pieces fields(text, ':');
    fields.Read(0, record.Type);
    record.Key = fields.Text(1);
    fields.Read(2, record.Frequency);
    fields.Read(3, record.AllAreas);
    Pieces points(fields.Text(4), ';');
    for (int index = 0; auto& point : record.Points)
        ParsePoint(points.Text(index++), point);
    fields.Read(5, record.Restoration);
    ParseStyle(fields.Text(6), record);
    return record;
}

CString FormatToolRecord(const ToolData& record)
{
    CString points;
    for (auto& point : record.Points) {
        // Either sign of the magnitude 2147483648 is stored as 0. Other values keep six decimals,
        // so 1.23456789 comes back as 1.234568.
        points.AppendFormat("%s%d#%d#%f#%d", points.IsEmpty() ? "" : ";", point.Date, point.Time,
            std::abs(point.Value) == NoValueMagnitude ? 0.0 : point.Value, point.BarIndex);
    }
    // The key is written as it is and therefore must not contain ':'.
    return FormatText("%d:%s:%d:%d:%s:%d:%s", record.Type, record.Key, record.Frequency,
        static_cast<int>(record.AllAreas), points, record.Restoration, FormatStyle(record));
}
