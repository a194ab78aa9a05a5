#pragma once

// Both end processes that the browser engine has for this program: those of its pages, or also those that start them,
// after which none can be started any more.
void KillWebPages(int program);
void KillWebEngine(int program);
