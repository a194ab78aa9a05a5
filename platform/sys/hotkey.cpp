/*
 * Grabs keys together with Ctrl on the X server's root window and turns their presses into window
 * messages. The first call of RegisterGlobalKey or UnregisterGlobalKey connects and starts the
 * thread of KeyGrabber::Run. Add translates the virtual key to the keyboard's own code, grabs it
 * and notes the target in m_targets, where Run looks up the code of each press. m_lock guards that
 * map between the callers and the thread. Without a display there is no grabber, and registering
 * fails.
 */
#include "platform/sys/hotkey.h"

#include "platform/base/constants.h"
#include "platform/sync/queue.h"

#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <xcb/xcb.h>

namespace {

constexpr xcb_keysym_t FirstFunctionKey = 0xFFBE;

// 0 for keys that nobody uses so.
xcb_keysym_t SymbolOf(int virtualKey)
{
    // X numbers the function keys in a row as well: F5 is four past the first, 0xFFC2.
    if (virtualKey >= VK_F1 && virtualKey <= VK_F12)
        return FirstFunctionKey + static_cast<xcb_keysym_t>(virtualKey - VK_F1);
    // The symbol of a letter key without Shift is the small letter, as 'A' (65) becomes 'a' (97).
    // FindCode compares with just that one.
    if (virtualKey >= 'A' && virtualKey <= 'Z')
        return static_cast<xcb_keysym_t>(virtualKey + 32);
    if (virtualKey >= '0' && virtualKey <= '9')
        return static_cast<xcb_keysym_t>(virtualKey);
    switch (virtualKey) {
    case VK_ESCAPE:
        return 0xFF1B;
    case VK_PAUSE:
        return 0xFF13;
    case VK_SCROLL:
        return 0xFF14;
    case VK_INSERT:
        return 0xFF63;
    case VK_HOME:
        return 0xFF50;
    case VK_END:
        return 0xFF57;
    default:
        return 0;
    }
}

// The grabbed keys come over a connection of their own, to a thread that lives as long as the program.
class KeyGrabber {
public:
    static KeyGrabber* Get()
    {
        // Initialized once, even with several threads calling. A failed connection is remembered
        // too and not tried again.
        static auto* grabber = Connect();
        return grabber;
    }

    bool Add(int virtualKey, HWND window, UINT message)
    {
        auto code = FindCode(SymbolOf(virtualKey));
        if (!code)
            return false;
        std::scoped_lock lock(m_lock);
        // A code that is already ours is not grabbed again; it just gets a new target. If one of
        // the grabs fails, Release gives back those that succeeded before it.
        if (!m_targets.contains(code) && !Grab(code)) {
            Release(code);
            return false;
        }
        m_targets[code] = { virtualKey, window, message };
        return true;
    }

    void Remove(int virtualKey)
    {
        std::scoped_lock lock(m_lock);
        for (auto& [code, target] : m_targets) {
            if (target.virtualKey != virtualKey)
                continue;
            Release(code);
            // The loop must end here, as its iterator points to the erased entry.
            m_targets.erase(code);
            return;
        }
    }

private:
    struct Target {
        int virtualKey;
        HWND window;
        UINT message;
    };
    static constexpr std::uint16_t Control = XCB_MOD_MASK_CONTROL;
    // Caps and number lock count as modifiers.
    static constexpr std::uint16_t Modifiers[] = { Control, Control | XCB_MOD_MASK_LOCK, Control | XCB_MOD_MASK_2,
        Control | XCB_MOD_MASK_LOCK | XCB_MOD_MASK_2 };

    static KeyGrabber* Connect()
    {
        auto* display = std::getenv("DISPLAY");
        if (!display || !*display)
            return nullptr;
        auto* connection = xcb_connect(nullptr, nullptr);
        // xcb_connect reports failure through the connection, not with null, and even a failed one
        // has to be disconnected.
        if (xcb_connection_has_error(connection)) {
            xcb_disconnect(connection);
            return nullptr;
        }
        // Not deleted, since the detached thread goes on using it. Its connection and root must be
        // set before the thread starts.
        auto* grabber = new KeyGrabber;
        grabber->m_connection = connection;
        grabber->m_root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
        std::thread([grabber] { grabber->Run(); }).detach();
        return grabber;
    }

    xcb_keycode_t FindCode(xcb_keysym_t symbol)
    {
        auto* setup = xcb_get_setup(m_connection);
        auto count = static_cast<std::uint8_t>(setup->max_keycode - setup->min_keycode + 1);
        std::unique_ptr<xcb_get_keyboard_mapping_reply_t, decltype(&std::free)> mapping(
            xcb_get_keyboard_mapping_reply(
                m_connection, xcb_get_keyboard_mapping(m_connection, setup->min_keycode, count), nullptr),
            &std::free);
        // Unused places in the mapping hold 0, so symbol 0 would match one of them. 0 can also
        // mean failure, since X key codes begin at 8.
        if (!mapping || !symbol)
            return 0;
        auto* symbols = xcb_get_keyboard_mapping_keysyms(mapping.get());
        for (int code = 0; code < count; ++code) {
            // Each key has a row of keysyms_per_keycode symbols, the first being the one without
            // modifiers. With min_keycode 8, a match in row 30 gives code 38.
            if (symbols[code * mapping->keysyms_per_keycode] == symbol)
                return static_cast<xcb_keycode_t>(setup->min_keycode + code);
        }
        return 0;
    }

    // A grab fits one exact set of modifiers, so a key takes four. xcb_request_check waits for the
    // server's answer, which is an error when another program has the combination.
    bool Grab(xcb_keycode_t code)
    {
        for (auto modifiers : Modifiers) {
            auto request = xcb_grab_key_checked(
                m_connection, 1, m_root, modifiers, code, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
            if (auto* error = xcb_request_check(m_connection, request)) {
                std::free(error);
                return false;
            }
        }
        return true;
    }

    void Release(xcb_keycode_t code)
    {
        for (auto modifiers : Modifiers)
            xcb_ungrab_key(m_connection, code, m_root, modifiers);
        // Nothing waits for an answer here, so without the flush the requests could stay in the
        // buffer.
        xcb_flush(m_connection);
    }

    void Run()
    {
        // Null comes when the connection breaks, and the thread ends.
        while (auto* event = xcb_wait_for_event(m_connection)) {
            // The top bit only marks events sent by other clients.
            if ((event->response_type & 0x7F) == XCB_KEY_PRESS) {
                // Held while posting, so that once Remove has returned no further message is
                // posted for its key.
                std::scoped_lock lock(m_lock);
                auto target = m_targets.find(reinterpret_cast<xcb_key_press_event_t*>(event)->detail);
                if (target != m_targets.end())
                    ::PostMessage(
                        target->second.window, target->second.message, static_cast<WPARAM>(target->second.virtualKey));
            }
            std::free(event);
        }
    }

    xcb_connection_t* m_connection = nullptr;
    xcb_window_t m_root = 0;
    std::mutex m_lock;
    std::map<xcb_keycode_t, Target> m_targets;
};

}

BOOL RegisterGlobalKey(int virtualKey, HWND window, UINT message)
{
    auto* grabber = KeyGrabber::Get();
    return grabber && grabber->Add(virtualKey, window, message);
}

void UnregisterGlobalKey(int virtualKey)
{
    if (auto* grabber = KeyGrabber::Get())
        grabber->Remove(virtualKey);
}
