/*
 * Shows the program's tray icon through Qt. Clicks come in as Qt signals and leave through one
 * callback as Windows mouse messages, or as TrayBalloonClicked for a balloon; picture, texts and
 * visibility go the other way, converted to Qt's types.
 */
#include "platform/backend/tray.h"

#include "platform/base/constants.h"
#include "platform/qt/application.h"

#include <QIcon>
#include <QSystemTrayIcon>

namespace {

class QtTrayIcon : public TrayIconBackend {
public:
    explicit QtTrayIcon(std::function<void(UINT)> report)
    {
        // Each connection holds its own copy of the callback and ends with m_icon, its sender.
        QObject::connect(&m_icon, &QSystemTrayIcon::activated, [report](QSystemTrayIcon::ActivationReason reason) {
            switch (reason) {
            case QSystemTrayIcon::Trigger:
                report(WM_LBUTTONUP);
                break;
            case QSystemTrayIcon::DoubleClick:
                report(WM_LBUTTONDBLCLK);
                break;
            case QSystemTrayIcon::Context:
                report(WM_RBUTTONUP);
                break;
            case QSystemTrayIcon::MiddleClick:
                report(WM_MBUTTONUP);
                break;
            default:
                break;
            }
        });
        QObject::connect(&m_icon, &QSystemTrayIcon::messageClicked, [report] { report(TrayBalloonClicked); });
    }

    // The copy gives the image pixels of its own, independent of the surface's memory.
    void SetIcon(const Surface& icon) override { m_icon.setIcon(QIcon(QPixmap::fromImage(ViewSurface(icon).copy()))); }
    void SetToolTip(const CString& text) override { m_icon.setToolTip(ToQt(text)); }
    void SetVisible(bool visible) override { m_icon.setVisible(visible); }
    void ShowBalloon(const CString& title, const CString& text, int kind, int milliseconds) override
    {
        // The kind is cast unchecked, so it must follow Qt's numbering: 0 none, 1 information, 2
        // warning, 3 critical.
        m_icon.showMessage(ToQt(title), ToQt(text), static_cast<QSystemTrayIcon::MessageIcon>(kind), milliseconds);
    }
    CRect GetRect() const override { return FromQt(m_icon.geometry()); }

private:
    QSystemTrayIcon m_icon;
};

}

std::unique_ptr<TrayIconBackend> CreateTrayIconBackend(std::function<void(UINT)> report)
{
    // Asked only at creation; without a tray the caller gets null.
    if (!QSystemTrayIcon::isSystemTrayAvailable())
        return nullptr;
    return std::make_unique<QtTrayIcon>(std::move(report));
}
