#pragma once

#include "platform/gdi/dc.h"

// The contexts of windows, for the DC classes of gdi/. Implemented in win/paint.cpp, which knows surfaces and update
// regions and makes each context with CreateDeviceContext.

// The client area without its child windows. Null: for measuring texts and the screen; what is drawn on it appears
// nowhere (outlines that are dragged over windows: tracker.h).
HDC GetDC(HWND window);
// The whole window; the same as GetDC for windows without a frame of their own.
HDC GetWindowDC(HWND window);
int ReleaseDC(HWND window, HDC dc);

// Takes the update region: it becomes the clip, and the window counts as painted.
HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
void EndPaint(HWND window, const PAINTSTRUCT* paint);
