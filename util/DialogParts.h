#pragma once

#include "platform/afx.h"

constexpr UINT ProgramIconId = 2;
constexpr UINT ProgramTitleText = 0xE000;

void SetProgramIcon(CWnd& window);
// Destroys a control of the template, so that another window can stand where it stood.
CRect TakeControlPlace(CWnd& dialog, int id);
