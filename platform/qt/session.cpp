#include "platform/afx.h"
#include "platform/qt/application.h"
#include "platform/sys/sessionend.h"

#include <QSessionManager>

void WatchDesktopSession(HWND window)
{
    auto& application = EnsureApplication();
    QObject::connect(&application, &QGuiApplication::commitDataRequest, &application, [window](QSessionManager&) {
        if (IsWindow(window))
            SendMessage(window, WM_QUERYENDSESSION);
    });
}
