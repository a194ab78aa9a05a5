#pragma once

// The lines of a channel and account, as the trade-message manager gets them.

// Forgets which were delivered.
void RwMsgClearBuffer(const char* channel, const char* account);
// Delivers those that weren't.
void RwMsgUpdateData(const char* channel, const char* account);
