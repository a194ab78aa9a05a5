#pragma once

class CWnd;

// Whether the user types in this part of a page, brings a drawing tool to it, or chooses or drags something anywhere.
// What takes turns waits for him.
bool IsUserAtWork(const CWnd& part);
