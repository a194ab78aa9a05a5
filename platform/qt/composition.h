#pragma once

#include "platform/qt/application.h"

#include <QInputMethodEvent>
#include <QPointer>
#include <QWidget>

#include <memory>

// A composition that begins in a window which is no field. Qt's focus stays on that window, because an input method
// ends the composition at each change of it; the field that took our focus gets the events from here.
class CompositionRelay {
public:
    // Whenever the focus or the open menus may have changed.
    void UpdateInputMethod();
    // True: the field goes on with the running composition, and Qt's focus must not move.
    bool HandOverTo(QWidget* field);
    bool IsRelaying() const { return m_field; }
    // Before Qt's focus moves.
    void End();

    // IBus commits once more what was taken from it before it had finished.
    bool IsRepeated(const QInputMethodEvent& event);
    void OnEvent(QInputMethodEvent& event);
    QVariant Query(const QWidget& window, Qt::InputMethodQuery query) const;

private:
    std::unique_ptr<QInputMethodEvent> m_unshown; // the latest, while no field has taken over
    QPointer<QWidget> m_field;
    QString m_preedit; // of the last event
    QString m_taken; // the text of a composition as it stood, until the next one begins
};

CompositionRelay& GetCompositionRelay();
