#include "platform/afx.h"
#include "platform/qt/application.h"
#include "platform/sys/sessionend.h"

#include <QFile>
#include <QSessionManager>

#include <X11/ICE/ICElib.h>

namespace {

HWND theWindow = nullptr;

// What starts this program again; Qt's own guess is made from its arguments, which aren't ours.
QStringList GetOwnCommand()
{
    QFile file("/proc/self/cmdline");
    QStringList command;
    if (file.open(QIODevice::ReadOnly)) {
        for (auto& argument : file.readAll().split('\0'))
            command += QString::fromLocal8Bit(argument);
        command.removeAll(QString()); // what the program has wiped out was for that start alone
    }
    return command;
}

void Save(QSessionManager& manager)
{
    if (auto command = GetOwnCommand(); !command.isEmpty())
        manager.setRestartCommand(command);
    if (IsWindow(theWindow))
        SendMessage(theWindow, WM_QUERYENDSESSION);
}

void End()
{
    PostMessage(theWindow, WM_ENDSESSION, TRUE);
}

// Qt hands the session manager's order to end over as a Quit event, which would only close Qt's own windows.
class EndOfSession : public QObject {
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject* target, QEvent* event) override
    {
        bool isOrder = target == parent() && event->type() == QEvent::Quit;
        if (isOrder)
            End();
        return isOrder;
    }
};

}

void WatchDesktopSession(HWND window)
{
    auto& application = EnsureApplication();
    theWindow = window;
    // Managers ask for either or both: for what others see too, and for what only this program knows.
    QObject::connect(&application, &QGuiApplication::commitDataRequest, &application, Save);
    QObject::connect(&application, &QGuiApplication::saveStateRequest, &application, Save);
    application.installEventFilter(new EndOfSession(&application));
    // A manager that breaks off: the library would end the program on the spot.
    IceSetIOErrorHandler([](IceConn) {
        static bool isTold = false;
        if (!std::exchange(isTold, true))
            End();
    });
}
