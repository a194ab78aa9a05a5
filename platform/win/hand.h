#pragma once

#include <cstdint>
#include <functional>

class CRect;
class CWnd;

// The hand comes later than the eye: a press or key means what the user saw a moment before. Most of it is in
// input.cpp, beside the record of the last press.

constexpr std::int64_t HandDelay = 400'000; // microseconds
constexpr std::int64_t RepeatDelay = 500'000; // two presses of one place or key within it are one

// Whether what happened at that steady time is too recent for whoever presses now to act on it.
bool IsTooRecent(std::int64_t time, std::int64_t delay = HandDelay);

// The input in hand is late by so much: the program was busy when it was made.
void NoteInputDelay(std::int64_t delay);

// Whether the user has pressed a key or button in a window of the program since that steady time.
bool HasPressedSince(std::int64_t time);

// Whether the press in hand is the first one since then.
bool IsFirstPressSince(std::int64_t time);

// Whether he has pressed the same key or place again since then, and entered nothing else.
bool HasOnlyRepeatedSince(std::int64_t time);

// Whether the press in hand is an answer to the window that got it.
bool MayAnswer();

// The mouse has rested for as long as this stays the same.
int CountMouseMoves();

// Whether what happens now follows from a key, click or command of the user, and not from a timer or from news.
bool IsLedByUser();

// When the window, or the page that it lies on, last came into view.
std::int64_t GetComingTime(const CWnd& window);

// Whether the program has by itself just shown the window, or a page around it, or put other things there. Whoever
// sends or deletes by a press asks for it, and tells the user that he hasn't.
bool HasJustCome(const CWnd& window);

// By itself the program now shows other things in the window.
void NoteReplaced(const CWnd& window);

// The same, unless the user has led to it.
void NoteFollowing(const CWnd& window);

// Lays the window out anew. If that moves its parts, it is as with NoteFollowing.
void LayOutAnew(const CWnd& window, const std::function<void()>& layOut);

// A notice has gone from that place on the screen by itself: what lies below has just come.
void NoteUncovered(const CRect& place);

// The modal dialog with the keyboard was typed into, and that took no text: it has opened under typing hands. Until it
// goes, only a click answers it, neither Return nor Space.
void NoteStrayText();
void NoteTakenText(); // by a field of it

// All that has happened until now has been seen. For tests, which look faster than a user.
void NoteLook();
