#pragma once

class CPaneData;

// The user's defaults for every kind of pane, kept in def.xml of the user's data folder.

CPaneData* GetModeTemplate(); // null before they were loaded
// Kinds that the file lacks get fresh settings. False when there is a file that can't be read.
bool LoadUserDefaults();
bool WriteDefaultPageXml();
