/*
 * Passes input method events on while Qt's focus stays on a window of ours. Without a field,
 * committed text is queued for the program and the latest preedit is kept; HandOverTo then names
 * the field that gets it, and later events go straight there. Commit has to come before End, since
 * it needs the field that End forgets.
 */
#include "platform/qt/composition.h"

#include "platform/qt/windowbody.h"
#include "platform/win/ime.h"

#include <QInputMethod>

namespace {

// For the caret and the selection.
void TellFocus(QWidget& field, QEvent::Type type)
{
    // Sent straight to the field, so Qt's own focus widget stays as it is.
    QFocusEvent event(type);
    QCoreApplication::sendEvent(&field, &event);
}

}

CompositionRelay& GetCompositionRelay()
{
    static auto* relay = new CompositionRelay; // windows of static objects may outlive main
    return *relay;
}

void CompositionRelay::UpdateInputMethod()
{
    // Null for a focused widget that is not one of our windows; its attribute is left alone.
    auto* window = dynamic_cast<WindowWidget*>(QApplication::focusWidget());
    bool isWanted = window && (m_field || DoesFocusCompose());
    if (window && window->testAttribute(Qt::WA_InputMethodEnabled) != isWanted)
        window->setAttribute(Qt::WA_InputMethodEnabled, isWanted);
}

bool CompositionRelay::HandOverTo(QWidget* field)
{
    if (field && field == m_field)
        return true;
    // Only a composition still unshown can be handed over, and only within the top-level window
    // that has Qt's focus.
    auto* window = QApplication::focusWidget();
    if (!field || !m_unshown || !window || field->window() != window->window())
        return false;
    m_field = field;
    TellFocus(*field, QEvent::FocusIn);
    // Only when the program has prepared the field, and unless a later event has come by then.
    QMetaObject::invokeMethod(
        field,
        [this] {
            // Moved out first, because OnEvent resets m_unshown and would delete the event it is
            // reading.
            if (auto event = std::move(m_unshown))
                OnEvent(*event);
        },
        Qt::QueuedConnection);
    return true;
}

void CompositionRelay::Commit()
{
    // The event may arrive before commit() returns; IsRepeated sees the flag and remembers its
    // text.
    m_isCommitting = true;
    QGuiApplication::inputMethod()->commit();
    m_isCommitting = false;
    if (auto* window = QApplication::focusWidget(); window && m_field)
        window->clearFocus(); // some input methods commit only then
}

void CompositionRelay::End()
{
    m_unshown.reset();
    if (auto field = std::exchange(m_field, nullptr))
        TellFocus(*field, QEvent::FocusOut);
}

// After Commit took "ab", a bare commit of "ab" gives true once. The exchange empties the memory,
// so the same text typed again passes, and a new preedit clears it too.
bool CompositionRelay::IsRepeated(const QInputMethodEvent& event)
{
    if (m_isCommitting)
        m_committed = event.commitString();
    else if (!event.preeditString().isEmpty())
        m_committed.clear();
    else if (!event.commitString().isEmpty())
        return event.commitString() == std::exchange(m_committed, {});
    return false;
}

void CompositionRelay::OnEvent(QInputMethodEvent& event)
{
    // Read before the reset, so that only the first preedit of a composition queues a start.
    bool wasComposing = std::exchange(m_unshown, nullptr) != nullptr;
    if (m_field) {
        QCoreApplication::sendEvent(m_field, &event);
        QGuiApplication::inputMethod()->update(Qt::ImCursorRectangle);
        return;
    }
    QueueComposedText(FromQt(event.commitString()));
    if (event.preeditString().isEmpty())
        return;
    m_unshown = std::make_unique<QInputMethodEvent>(event.preeditString(), event.attributes());
    if (!wasComposing)
        QueueCompositionStart();
}

QVariant CompositionRelay::Query(const QWidget& window, Qt::InputMethodQuery query) const
{
    if (!m_field || query != Qt::ImCursorRectangle)
        return window.QWidget::inputMethodQuery(query);
    // Qt moves the answer by the place of whichever widget it last saw taking the focus.
    auto inTopLevel = m_field->inputMethodQuery(query).toRect().translated(m_field->mapTo(m_field->window(), QPoint()));
    return QGuiApplication::inputMethod()->inputItemTransform().inverted().mapRect(inTopLevel);
}
