#pragma once

// Takes over what the edition of 2005 kept for the main frame of that number, but its section "Setting", and removes it
// there.
void MigrateOldFrameKey(int frameNumber);
