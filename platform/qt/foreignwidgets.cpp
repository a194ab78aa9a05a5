/*
 * Marks widgets that handle their own input, and tells whether a position or the focus lies in
 * one. The mark holds for a widget's children too, as the search walks up the parents; while the
 * count of marked widgets is zero, that walk is skipped.
 */
#include "platform/qt/foreignwidgets.h"

#include "platform/qt/application.h"

namespace {

constexpr auto ForeignProperty = "keepsEvents";
int theForeignWidgets = 0;

bool IsForeign(const QWidget* widget)
{
    for (; widget; widget = widget->parentWidget())
        if (widget->property(ForeignProperty).toBool())
            return true;
    return false;
}

}

void LeaveEventsTo(QWidget& widget)
{
    widget.setProperty(ForeignProperty, true);
    ++theForeignWidgets;
    // Connected once per call, so the count comes out right even for a widget marked twice.
    QObject::connect(&widget, &QObject::destroyed, [] { --theForeignWidgets; });
}

bool HasForeignWidgets()
{
    return theForeignWidgets > 0;
}

bool IsForeignAt(const QWidget& window, QPoint position)
{
    return HasForeignWidgets() && IsForeign(window.childAt(position));
}

bool HasForeignFocus()
{
    return HasForeignWidgets() && IsForeign(QApplication::focusWidget());
}
