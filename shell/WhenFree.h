#pragma once

#include <functional>

// Runs it as soon as no dialog is open; not any more when the program ends before. For questions that nobody asked for.
void RunWhenFree(std::function<void()> task);
