#pragma once

// Looks from a thread of its own whether the user-interface thread still answers. A second of work without a pause is
// told with the stack of that moment; a standstill ends the program.
class Watch {
public:
    void Beat(); // on the thread that it watches; the first begins the watch

private:
    bool m_isBegun = false;
};
