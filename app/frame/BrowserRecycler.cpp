#include "app/frame/BrowserRecycler.h"

#include "util/ProgramLog.h"

void CBrowserRecycler::OnClockTick(int secondOfDay)
{
    constexpr int Minute = 60;
    if (secondOfDay % Minute != 0)
        return;
    if (secondOfDay % (2 * Minute) != 0) {
        WriteProgramLog(
            LogInformation, "Browser_MoveToRecycle: sec = %d, count = %d", secondOfDay, std::ssize(m_pending));
        MoveToRecycle();
    } else {
        WriteProgramLog(LogInformation, "Browser_Delete: sec = %d, count = %d", secondOfDay, std::ssize(m_recycled));
        DeleteRecycled();
    }
}

void CBrowserRecycler::MoveToRecycle()
{
    m_recycled.insert(m_recycled.end(), m_pending.begin(), m_pending.end());
    m_pending.clear();
}

void CBrowserRecycler::DeleteRecycled()
{
    for (auto window : std::exchange(m_recycled, {})) {
        if (window && ::IsWindow(window))
            ::DestroyWindow(window);
    }
}

void CBrowserRecycler::DeleteAll()
{
    MoveToRecycle();
    DeleteRecycled();
}
