#pragma once

#include <QWidget>

// What the window manager will put around a top-level window that need not be on the screen yet.
QMargins AskFrameMargins(QWidget& widget);
