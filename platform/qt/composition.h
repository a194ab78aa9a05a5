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
    // Before Qt's focus moves. What was begun becomes text.
    void Commit();
    void End();

    // IBus commits once more what Commit took from it.
    bool IsRepeated(const QInputMethodEvent& event);
    void OnEvent(QInputMethodEvent& event);
    QVariant Query(const QWidget& window, Qt::InputMethodQuery query) const;

private:
    std::unique_ptr<QInputMethodEvent> m_unshown; // the latest, while no field has taken over
    QPointer<QWidget> m_field;
    bool m_isCommitting = false;
    QString m_committed; // by Commit
};

CompositionRelay& GetCompositionRelay();
