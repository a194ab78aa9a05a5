#pragma once

#include "platform/text/time.h"

#include <vector>

struct SystemMessage;

// A message of the quote service, as the board shows and keeps it.
struct CMsgItem {
    CString Title;
    CString Content;
    CString Link;
    CString Source;
    CString SeqNo;
    COleDateTime Time;
    CString ID;
    CString IDType; // "1": of the system
    CString AppID;

    bool operator==(const CMsgItem&) const = default;
};

// One that came just now.
CMsgItem MakeMsgItem(const SystemMessage& message);

// The messages stand in one file a day below the program folder; files older than a week are deleted at the start.
void EnsureMessageFolder();
// Each behind those of its day. The language ("TW" or "CN") chooses the encoding. False: one could not be written.
bool SaveMessageRecords(const std::vector<CMsgItem>& messages, const CString& language);
std::vector<CMsgItem> LoadMessageRecords();
