#pragma once

#include <QWidget>

// What the display will put around a top-level window that need not be on the screen yet. All frames of a window
// manager are alike, or nearly so; what differs is corrected when the window is there.
QMargins ExpectFrameMargins(QWidget& widget);
