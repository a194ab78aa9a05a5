#pragma once

#include "platform/qt/application.h"

#include <QKeyEvent>

// Between Qt's keys, which name what is printed, and virtual keys, which name the place on the keyboard.
int ToVirtualKey(const QKeyEvent& event);
int ToQtKey(int virtualKey);
