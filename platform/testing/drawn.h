#pragma once

#include "platform/afx.h"
#include "platform/gdi/recorder.h"

#include <iosfwd>

// Every text that the window shows, with its rectangle in client coordinates and its color. Without its child windows.
std::vector<DrawnText> DrawnTexts(HWND window);
// The first one that reads exactly so; null when the window shows none.
std::optional<DrawnText> FindText(HWND window, std::string_view text);
inline bool ShowsText(HWND window, std::string_view text)
{
    return FindText(window, text).has_value();
}

// The window with its children and native controls, as a PNG file. False when it can't be written.
bool SavePicture(HWND window, const char* path);
std::unique_ptr<Surface> TakePicture(HWND window);

// For messages of failed checks.
void PrintTo(const DrawnText& text, std::ostream* out);
