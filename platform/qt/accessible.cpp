#include "platform/qt/accessible.h"

#include "platform/ctl/button.h"
#include "platform/qt/windowbody.h"
#include "platform/sync/queue.h"
#include "platform/win/wnd.h"

#include <QAccessibleWidget>

namespace {

constexpr struct {
    const char* className;
    QAccessible::Role role;
} Roles[] = {
    { "Button", QAccessible::PushButton },
    { "Static", QAccessible::StaticText },
    { "ComboBox", QAccessible::ComboBox },
    { "ListBox", QAccessible::List },
    { "ScrollBar", QAccessible::ScrollBar },
    { "SysTabControl32", QAccessible::PageTabList },
    { "SysListView32", QAccessible::Table },
    { "SysTreeView32", QAccessible::Tree },
    { "SysHeader32", QAccessible::ColumnHeader },
    { "msctls_progress32", QAccessible::ProgressBar },
    { "msctls_updown32", QAccessible::SpinBox },
    { "msctls_trackbar32", QAccessible::Slider },
    { "tooltips_class32", QAccessible::ToolTip },
    { "#32770", QAccessible::Dialog },
};

QAccessible::Role ButtonRole(DWORD style)
{
    switch (style & BS_TYPEMASK) {
    case BS_CHECKBOX:
    case BS_AUTOCHECKBOX:
        return QAccessible::CheckBox;
    case BS_RADIOBUTTON:
    case BS_AUTORADIOBUTTON:
        return QAccessible::RadioButton;
    case BS_GROUPBOX:
        return QAccessible::Grouping;
    default:
        return QAccessible::PushButton;
    }
}

// What assistive tools are told of our windows; Qt's text fields speak for themselves.
class WindowAccessible : public QAccessibleWidget {
public:
    explicit WindowAccessible(WindowWidget* widget)
        : QAccessibleWidget(widget)
        , m_widget(widget)
        , m_handle(widget->GetBody().handle)
    {
    }

    QAccessible::Role role() const override
    {
        char name[64] = {};
        if (!IsWindow(m_handle) || !GetClassName(m_handle, name, sizeof name))
            return QAccessible::Pane;
        for (auto& each : Roles)
            if (CString(name).CompareNoCase(each.className) == 0)
                return each.role == QAccessible::PushButton ? ButtonRole(CWnd::FromHandle(m_handle)->GetStyle())
                                                            : each.role;
        return GetParent(m_handle) ? QAccessible::Pane : QAccessible::Window;
    }

    QString text(QAccessible::Text kind) const override
    {
        // The text of a field is its value, which Qt's own part tells unless it is a password.
        if (kind != QAccessible::Name || !IsWindow(m_handle) || m_widget->GetBody().focusTarget)
            return {};
        CString text;
        CWnd::FromHandle(m_handle)->GetWindowText(text);
        // "&" marks the key of the next character, "&&" is one.
        auto name = ToQt(text);
        for (qsizetype at = 0; (at = name.indexOf('&', at)) >= 0; ++at)
            name.remove(at, 1);
        return name;
    }

    QAccessible::State state() const override
    {
        auto state = QAccessibleWidget::state();
        state.disabled = !IsWindowEnabled(m_handle);
        state.focused = GetFocus() == m_handle;
        if (auto kind = role(); kind == QAccessible::CheckBox || kind == QAccessible::RadioButton) {
            state.checkable = true;
            state.checked = SendMessage(m_handle, BM_GETCHECK) == BST_CHECKED;
        }
        return state;
    }

private:
    WindowWidget* m_widget; // this goes when the widget does
    HWND m_handle;
};

}

void InstallAccessibility()
{
    QAccessible::installFactory([](const QString&, QObject* object) -> QAccessibleInterface* {
        // Objects of the web engine are built without type information.
        auto* widget = object && object->isWidgetType() ? dynamic_cast<WindowWidget*>(object) : nullptr;
        // A window of another thread can't be asked here, so Qt speaks for it.
        bool isOurs = widget && GetWindowThreadId(widget->GetBody().handle) == GetCurrentThreadId();
        return isOurs ? new WindowAccessible(widget) : nullptr;
    });
}
