#include "platform/testing/inject.h"

#include "platform/backend/inject.h"
#include "platform/backend/signs.h"
#include "platform/testing/app.h"
#include "platform/win/hand.h"

namespace {

using Kind = DisplayEvents::MouseKind;

CPoint ToScreen(HWND window, CPoint at)
{
    CWnd::FromHandle(window)->ClientToScreen(&at);
    return at;
}

HWND TopLevelOf(HWND window)
{
    while (auto parent = GetParent(window)) {
        // The parent of a top-level window is its owner.
        if (!(CWnd::FromHandle(window)->GetStyle() & WS_CHILD))
            break;
        window = parent;
    }
    return window;
}

struct TypedKey {
    int virtualKey;
    bool isShifted;
};

TypedKey KeyOf(char character)
{
    if (character >= 'a' && character <= 'z')
        return { character - 'a' + 'A', false };
    if (character >= 'A' && character <= 'Z')
        return { character, true };
    for (auto& sign : KeySigns)
        if (character == sign.plain || character == sign.shifted)
            return { sign.virtualKey, character == sign.shifted };
    return { character, false };
}

}

CPoint TestUser::CenterOf(HWND window)
{
    CRect rect;
    GetClientRect(window, rect);
    return rect.CenterPoint();
}

void TestUser::Look()
{
    if (!isHurried)
        NoteLook();
}

void TestUser::Send(HWND window, CPoint at, int kind, int button, int wheelDelta)
{
    InjectMouse(TopLevelOf(window), static_cast<Kind>(kind), button, wheelDelta, ToScreen(window, at));
}

void TestUser::Move(HWND window, CPoint at)
{
    Send(window, at, static_cast<int>(Kind::Move), 0);
    m_app.Pump();
}

void TestUser::Aim(HWND window, CPoint at)
{
    if (!isHurried)
        Move(window, { at.x + 1, at.y });
    Move(window, at);
    Look();
}

void TestUser::Press(HWND window, CPoint at, int button)
{
    Aim(window, at);
    if (!IsWindow(window))
        return;
    Send(window, at, static_cast<int>(Kind::Press), button);
    m_app.Pump();
}

void TestUser::Release(HWND window, CPoint at, int button)
{
    Send(window, at, static_cast<int>(Kind::Release), button);
    m_app.Pump();
}

void TestUser::Click(HWND window, CPoint at, int button)
{
    Aim(window, at);
    if (!IsWindow(window))
        return;
    // Both at once: the press may open a menu, whose loop takes the release.
    Send(window, at, static_cast<int>(Kind::Press), button);
    Send(window, at, static_cast<int>(Kind::Release), button);
    m_app.Pump();
}

void TestUser::DoubleClick(HWND window, CPoint at)
{
    Aim(window, at);
    for (auto kind : { Kind::Press, Kind::Release, Kind::DoubleClick, Kind::Release })
        Send(window, at, static_cast<int>(kind), VK_LBUTTON);
    m_app.Pump();
}

void TestUser::Drag(HWND window, CPoint from, CPoint to)
{
    Press(window, from);
    for (int step = 1; step <= 4; ++step)
        Move(window, { from.x + (to.x - from.x) * step / 4, from.y + (to.y - from.y) * step / 4 });
    Release(window, to);
}

void TestUser::Wheel(HWND window, CPoint at, int steps)
{
    Send(window, at, static_cast<int>(Kind::Wheel), 0, steps * WHEEL_DELTA);
    m_app.Pump();
}

void TestUser::Key(int virtualKey, std::initializer_list<int> modifiers)
{
    Look();
    bool isControl = false;
    for (auto modifier : modifiers) {
        InjectKey(true, modifier, "");
        isControl |= modifier == VK_CONTROL;
    }
    CString text;
    if (isControl && virtualKey >= 'A' && virtualKey <= 'Z')
        text = CString(static_cast<char>(virtualKey - 'A' + 1));
    else if (virtualKey == VK_RETURN || virtualKey == VK_BACK || virtualKey == VK_TAB || virtualKey == VK_ESCAPE
        || virtualKey == VK_SPACE)
        text = CString(static_cast<char>(virtualKey));
    else if (modifiers.size() == 0
        && ((virtualKey >= 'A' && virtualKey <= 'Z') || (virtualKey >= '0' && virtualKey <= '9')))
        text = CString(static_cast<char>(virtualKey >= 'A' ? virtualKey - 'A' + 'a' : virtualKey));
    InjectKey(true, virtualKey, text);
    InjectKey(false, virtualKey, "");
    for (auto modifier = std::rbegin(modifiers); modifier != std::rend(modifiers); ++modifier)
        InjectKey(false, *modifier, "");
    m_app.Pump();
}

void TestUser::Type(std::string_view text)
{
    for (std::size_t position = 0; position < text.size();) {
        auto start = position;
        auto character = NextCharacter(text, position);
        if (character >= 0x80) {
            Commit(CString(text.substr(start, position - start)));
            continue;
        }
        Look();
        auto key = KeyOf(static_cast<char>(character));
        if (key.isShifted)
            InjectKey(true, VK_SHIFT, "");
        InjectKey(true, key.virtualKey, CString(static_cast<char>(character)));
        InjectKey(false, key.virtualKey, "");
        if (key.isShifted)
            InjectKey(false, VK_SHIFT, "");
        m_app.Pump();
    }
}

void TestUser::Compose(const CString& preedit)
{
    InjectComposition(preedit, "");
    m_app.Pump();
}

void TestUser::Commit(const CString& text)
{
    InjectComposition("", text);
    m_app.Pump();
}
