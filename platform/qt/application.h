#pragma once

#include "platform/base/rect.h"
#include "platform/text/string.h"

// Qt's header calls the X server's connection Display, as we call ours.
#define Display XServerDisplay
#include <QApplication>
#undef Display

#include <QImage>
#include <QRect>
#include <QString>
#include <QtMath>

class Surface;

// The one QApplication; made at the first call, which decides the UI thread.
QApplication& EnsureApplication();
bool IsUiThread();

inline QString ToQt(std::string_view text)
{
    return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}
inline CString FromQt(const QString& text)
{
    return CString(text.toStdString());
}
inline QRect ToQt(const RECT& rect)
{
    return { rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top };
}
inline CRect FromQt(const QRect& rect)
{
    return { rect.x(), rect.y(), rect.x() + rect.width(), rect.y() + rect.height() };
}
inline CPoint FromQt(const QPoint& point)
{
    return { point.x(), point.y() };
}

// Surfaces have whole scales. On a screen between two of them they have the larger one, and are shown reduced.
inline int ToSurfaceScale(double screenScale)
{
    return qCeil(screenScale);
}

// A view of the surface's own pixels, not a copy.
QImage ViewSurface(const Surface& surface);
QImage ViewSurface(Surface& surface);
std::unique_ptr<Surface> CopyToSurface(const QImage& image, int scale);

// The font that is drawn for this face, height and weight; the same for our texts and Qt's edits.
struct FontDescription;
QFont MakeFont(const FontDescription& font, int scale = 1);
