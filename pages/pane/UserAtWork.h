#pragma once

class CPaneWnd;
class CWnd;

// Whether the user types in this part of a page, has begun an order there, brings a drawing tool to it, or chooses or
// drags something anywhere. What takes turns waits for him.
bool IsUserAtWork(const CWnd& part);
bool IsPointedAt(const CWnd& part); // the mouse is on it, or on a window in it
// Whether the pane may go on to its next symbol by itself. Those that follow it go along, under whatever the user does
// there.
bool MayRotateSymbol(const CPaneWnd& pane);
