#pragma once

#include "platform/qt/keyboard.h"
#include "platform/qt/pointer.h"

// Catches input at the top-level windows, before Qt hit-tests, moves the focus or grabs the mouse.
class InputFilter : public QObject {
public:
    Keyboard keyboard;
    Pointer pointer;

protected:
    bool eventFilter(QObject* target, QEvent* event) override;
};
