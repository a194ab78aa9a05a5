#pragma once

#include "platform/afx.h"

// That a file or a page wasn't opened or written, with the reason that was noted last.
void ShowFileError(CWnd* parent, UINT textId, const CString& file);
