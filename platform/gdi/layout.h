#pragma once

#include "platform/gdi/font.h"

// A text as DrawText shows it: without prefix marks, divided into lines, shortened where it must be.
struct TextLine {
    std::string_view text;
    int width = 0;
};

class TextLayout {
public:
    // `width` is what the lines have to fit into, where the format asks for that (DT_*).
    TextLayout(const FontFace& face, std::string_view text, UINT format, int width);
    TextLayout(const TextLayout&) = delete;
    TextLayout& operator=(const TextLayout&) = delete;

    const std::vector<TextLine>& Lines() const { return m_lines; }
    int Width() const;
    // The marked character as a part of a line's text; empty when none is marked.
    std::string_view Mnemonic() const { return m_mnemonic; }

private:
    void RemovePrefixes();
    void ExpandTabs(const FontFace& face);
    void Wrap(const FontFace& face, std::string_view text, int width, bool breaksWords);
    std::string_view Shorten(const FontFace& face, std::string_view text, int width, UINT format);

    std::string m_text;
    std::string_view m_mnemonic;
    std::vector<TextLine> m_lines;
    std::vector<std::unique_ptr<std::string>> m_shortened;
};
