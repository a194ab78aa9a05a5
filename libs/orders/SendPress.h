#pragma once

// Whether a press on what sends orders is the second of two that mean one: the same key or place again and nothing else
// entered since the last ones left, before their answer can have been seen. The order gate asks for whatever it is
// given, and a window for what it does beside.
class SendPress {
public:
    static void NoteLeft(); // to a broker, whose answer is awaited
    static void NoteAnswered();
    static void NoteStored(); // in the program instead
    static bool IsSecond();
};
