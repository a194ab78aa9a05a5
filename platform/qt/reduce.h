#pragma once

#include <QImage>
#include <QPainter>

// Fills what a widget is repainting from the window's opaque image, which has more pixels than the screen. Each pixel
// is the mean of what it covers, so that all lines weigh the same and parts join without seams. False: not that case.
bool DrawReduced(QPainter& painter, const QImage& image);
