#pragma once

// Waits until the threads that ended by themselves have left nothing behind. Those that still run are not waited for,
// nor are those that were given up. Happens by itself at the program's end, but after the first static objects are
// gone.
void JoinEndedThreads();
