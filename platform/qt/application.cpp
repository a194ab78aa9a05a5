#include "platform/qt/application.h"

#include "platform/backend/surface.h"

#include <private/qfont_p.h>
#include <private/qfontengine_ft_p.h>
#include <QPainter>
#include <QStyleFactory>

#include <ft2build.h>

#include FT_FREETYPE_H
#include FT_MODULE_H

#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <thread>
#include <xcb/xcb.h>

namespace {

// Qt thickens the stems of CFF fonts, which all our Chinese faces are: small texts turn into bold ones.
void KeepStemsThin()
{
    QFont font(QStringList { "Noto Sans CJK TC" });
    font.setPixelSize(5); // a size that is never shown: what it loads here stays thick
    auto* engine = QFontPrivate::get(font)->engineForScript(QChar::Script_Latin);
    if (engine && engine->type() == QFontEngine::Multi)
        engine = static_cast<QFontEngineMulti*>(engine)->engine(0);
    if (!engine || engine->type() != QFontEngine::Freetype)
        return;
    auto* freeType = static_cast<QFontEngineFT*>(engine);
    FT_Bool isOff = 1;
    FT_Property_Set(freeType->lockFace()->glyph->library, "cff", "no-stem-darkening", &isOff);
    freeType->unlockFace();
}

// Wayland desktops name their input method only for the X11 programs that they run, of which we are one.
void ChooseInputMethod()
{
    for (const char* name : { "fcitx", "ibus" }) {
        if (qEnvironmentVariableIsEmpty("QT_IM_MODULE") && qgetenv("XMODIFIERS").contains(name))
            qputenv("QT_IM_MODULE", name);
    }
}

// Without one Qt would end the program as a crash does.
void RequireDisplay()
{
    auto platform = qgetenv("QT_QPA_PLATFORM");
    if (platform.isEmpty() ? qEnvironmentVariableIsSet("WAYLAND_DISPLAY") : platform != "xcb")
        return;
    auto* connection = xcb_connect(nullptr, nullptr);
    bool isThere = !xcb_connection_has_error(connection);
    xcb_disconnect(connection);
    if (isThere)
        return;
    std::fputs("There is no X display here, or it refuses this user.\n", stderr);
    std::_Exit(EXIT_FAILURE);
}

std::thread::id theUiThread;

QApplication* MakeApplication()
{
    theUiThread = std::this_thread::get_id();
    static int argumentCount = 1;
    static char name[] = "terminal";
    static char* arguments[] = { name, nullptr };

    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM") && !qEnvironmentVariableIsEmpty("DISPLAY"))
        qputenv("QT_QPA_PLATFORM", "xcb"); // the program places and stacks its windows itself, which Wayland forbids
    RequireDisplay();
    // The processor paints our windows and web pages; the graphics driver would take half a second of every start.
    for (auto [name, value] : { std::pair("QT_XCB_GL_INTEGRATION", "none"), { "QT_QUICK_BACKEND", "software" } }) {
        if (qEnvironmentVariableIsEmpty(name))
            qputenv(name, value);
    }
    ChooseInputMethod();
    qputenv("QT_RELY_ON_NET_WORKAREA_ATOM", "1"); // else panels of the desktop count on a single monitor only
    qputenv("QT_NO_GLIB", "1"); // its loop takes one event source a turn; we want all that waits
    QGuiApplication::setHighDpiScaleFactorRoundingPolicy(Qt::HighDpiScaleFactorRoundingPolicy::PassThrough);
    QGuiApplication::setDesktopSettingsAware(false);
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QCoreApplication::setAttribute(Qt::AA_DontCreateNativeWidgetSiblings);

    // Never deleted: windows of static objects may outlive main.
    auto* application = new QApplication(argumentCount, arguments);
    for (auto category : { LC_NUMERIC, LC_TIME }) // files and peers know no other numbers and dates
        std::setlocale(category, "C");
    QApplication::setStyle(QStyleFactory::create("Fusion"));
    QApplication::setQuitOnLastWindowClosed(false);
    KeepStemsThin();
    return application;
}

}

QApplication& EnsureApplication()
{
    static QApplication* application = MakeApplication();
    return *application;
}

bool IsUiThread()
{
    EnsureApplication();
    return std::this_thread::get_id() == theUiThread;
}

QImage ViewSurface(const Surface& surface)
{
    QImage image(reinterpret_cast<const uchar*>(surface.Row(0)), surface.DeviceWidth(), surface.DeviceHeight(),
        surface.Stride() * 4, surface.IsOpaque() ? QImage::Format_RGB32 : QImage::Format_ARGB32_Premultiplied);
    image.setDevicePixelRatio(surface.Scale());
    return image;
}

QImage ViewSurface(Surface& surface)
{
    QImage image(reinterpret_cast<uchar*>(surface.Row(0)), surface.DeviceWidth(), surface.DeviceHeight(),
        surface.Stride() * 4, surface.IsOpaque() ? QImage::Format_RGB32 : QImage::Format_ARGB32_Premultiplied);
    image.setDevicePixelRatio(surface.Scale());
    return image;
}

std::unique_ptr<Surface> CopyToSurface(const QImage& image, int scale)
{
    if (image.isNull())
        return nullptr;
    auto isOpaque = !image.hasAlphaChannel();
    auto converted = image.convertToFormat(isOpaque ? QImage::Format_RGB32 : QImage::Format_ARGB32_Premultiplied);
    auto width = (image.width() + scale - 1) / scale;
    auto height = (image.height() + scale - 1) / scale;
    auto surface = std::make_unique<Surface>(width, height, scale, isOpaque);
    for (int y = 0; y < image.height(); ++y)
        std::memcpy(surface->Row(y), converted.constScanLine(y), static_cast<std::size_t>(image.width()) * 4);
    return surface;
}
