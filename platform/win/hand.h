#pragma once

#include <cstdint>
#include <functional>

class CRect;
class CWnd;

// The hand comes later than the eye: a press or key means what the user saw a moment before.

constexpr std::int64_t HandDelay = 400'000; // microseconds
constexpr std::int64_t RepeatDelay = 500'000; // whoever presses again within it means no second order

// Whether what happened at that steady time is too recent for whoever presses now to act on it.
bool IsTooRecent(std::int64_t time, std::int64_t delay = HandDelay);

// The input in hand is late by so much: the program was busy when it was made.
void NoteInputDelay(std::int64_t delay);

// Whether the user has pressed a key or button in a window of the program since that steady time.
bool HasPressedSince(std::int64_t time);

// Whether the press in hand is the first one since then.
bool IsFirstPressSince(std::int64_t time);

// The same, by Return or Space: he may answer what has come by itself.
bool IsFirstAnswerSince(std::int64_t time);

// Whether the window of the press in hand was there long enough for it to be an answer.
bool MayAnswer();

// Whether what happens now follows from a key, click or command of the user, and not from a timer or from news.
bool IsLedByUser();

// The window has followed another one. If that has turned by itself, it is as with NoteReplaced.
void NoteFollowing(const CWnd& window);

// Whether the pointer is on the top-level window, and on no other one that covers it there.
bool IsPointedAt(const CWnd& topLevel);

// When the window, or the page that it lies on, last came into view.
std::int64_t GetComingTime(const CWnd& window);

// Whether the window, or the page that it lies on, has come into view or been replaced too recently for whoever presses
// there now. What had happened by `knownAt` he knows, for he has led to it.
bool HasJustCome(const CWnd& window, std::int64_t knownAt = 0);

// By itself the program now shows other things in the window. A press there that comes too early meant the last ones.
void NoteReplaced(const CWnd& window);

// Lays the window out anew. It counts as replaced if that moves its parts, unless the user has led to it.
void LayOutAnew(const CWnd& window, const std::function<void()>& layOut);

// A notice has gone from that place on the screen. Unless the user has led to it, a press there that comes too early
// meant the notice, and not what lay below.
void NoteUncovered(const CRect& place);

// The dialog has no place for the text that the user types. If that is the first thing he does there, it has opened
// under his hands: he means what he saw before it, also by the Return that ends the text.
void NoteStrayText();

// The dialog has taken text: it is meant from now on, unless he was typing on without a pause.
void NoteTakenText();

// All that has happened until now has been seen. For tests, which look faster than a user.
void NoteLook();
