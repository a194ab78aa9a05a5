#pragma once

#include <functional>

// Runs it as soon as no dialog is open and the user types nothing; not any more when the program ends before. For boxes
// that nobody asked for.
void RunWhenFree(std::function<void()> task);
// Serves messages until what the user is typing is whole. For a box that somebody else opens and whose answer he
// awaits.
void WaitUntilTyped();
