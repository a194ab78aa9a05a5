#pragma once

#include "charts/tools/Figure.h"

#include <functional>

class CColorSet;

constexpr int ColorToolValueText = 281;

enum TextFlag { TextBold = 1, TextItalic = 2, TextUnderlined = 4 };
enum TextAlignment { TextLeft, TextCentred, TextRight };

void DrawFigure(CDC& dc, const Figure& figure, const ToolData& record, const CColorSet& colors);
CRect GetAxisLabelRect(const Figure& figure); // empty when it writes on no axis
void InvertShape(CDC& dc, const Shape& shape); // a second call takes it away

LOGFONT GetCommentFont(const CDC& dc, const ToolData& comment);
// Breaks between any two characters, and gives no more than that many lines.
std::vector<CString> BreakIntoLines(
    const CString& text, int mostLines, const std::function<bool(const CString&)>& fits);
