#pragma once

#include <QWidget>

// Widgets that handle their own input: web pages. Nearly always there is none, which costs an event nothing.

void LeaveEventsTo(QWidget& widget);
bool HasForeignWidgets();
bool IsForeignAt(const QWidget& window, QPoint position);
bool HasForeignFocus();
