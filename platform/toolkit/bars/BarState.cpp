/*
 * Turns the arrangement of the tool bars into text and back, and keeps that text in the profile of
 * the application. Saving writes a line for each bar; loading checks the heading, reads each line
 * as integers, finds the bar by its id and sets its fields directly. The bars and their controls
 * must therefore exist before a layout is applied, as a line with an unknown id is skipped.
 */
#include "platform/doc/app.h"
#include "platform/toolkit/bars/BarLayout.h"
#include "platform/toolkit/bars/CommandBars.h"

#include <charconv>

// The saved layout is text, a bar a line: id, visible, side, row, order, floating rectangle, then the controls that the
// user hid. Ids of menu entries change from run to run, so menus are never part of it.

namespace {

constexpr std::string_view Heading = "bars 1";
constexpr const char* StateEntry = "Layout";
// Numbers from index 9 on are ids of hidden controls.
constexpr std::size_t NumbersOfBar = 9;
constexpr int FurthestRow = 100;

// "7 1 0 2 0" gives five numbers. A malformed line gives an empty list, which the caller drops for
// being too short.
std::vector<int> ReadNumbers(std::string_view line)
{
    std::vector<int> numbers;
    while (!line.empty()) {
        int number = 0;
        auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), number);
        if (error != std::errc())
            return {};
        numbers.push_back(number);
        line.remove_prefix(static_cast<std::size_t>(end - line.data()));
        if (!line.empty() && line.front() != ' ')
            return {};
        line.remove_prefix(std::min<std::size_t>(1, line.size()));
    }
    return numbers;
}

}

void CXTPCommandBars::SaveState(const char* profile) const
{
    if (auto* app = AfxGetApp())
        app->WriteProfileString(profile, StateEntry, GetState());
}

BOOL CXTPCommandBars::LoadState(const char* profile)
{
    auto* app = AfxGetApp();
    return app && ApplyState(app->GetProfileString(profile, StateEntry));
}

CString CXTPCommandBars::GetState() const
{
    CString state(Heading);
    for (auto* bar : m_toolBars) {
        auto& floating = bar->m_floatingRect;
        state.AppendFormat("\n%u %d %d %d %d %d %d %d %d", bar->GetBarID(), bar->IsVisible(), bar->GetPosition(),
            bar->m_row, bar->m_order, floating.left, floating.top, floating.right, floating.bottom);
        if (DYNAMIC_DOWNCAST(CXTPMenuBar, bar))
            continue;
        for (auto* control : *bar->GetControls()) {
            if (control->GetHideFlags() & xtpHideByUser && !control->IsTemporary())
                state.AppendFormat(" %u", control->GetID());
        }
    }
    return state;
}

BOOL CXTPCommandBars::ApplyState(const CString& state)
{
    std::string_view rest = state;
    // The extra 1 takes the line break along; the minimum covers a last line without one.
    auto takeLine = [&rest] {
        auto line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(rest.size(), line.size() + 1));
        return line;
    };
    if (takeLine() != Heading)
        return FALSE;
    bool isAnyKnown = false;
    while (!rest.empty()) {
        auto numbers = ReadNumbers(takeLine());
        auto* bar = numbers.size() >= NumbersOfBar ? GetToolBar(static_cast<UINT>(numbers[0])) : nullptr;
        // The position is checked before it is cast to the enumeration. Rows may be negative, down
        // to -100.
        bool isSound
            = bar && numbers[2] >= xtpBarTop && numbers[2] <= xtpBarFloating && std::abs(numbers[3]) <= FurthestRow;
        if (!isSound)
            continue;
        isAnyKnown = true;
        bar->m_position = static_cast<XTPBarPosition>(numbers[2]);
        bar->m_row = numbers[3];
        bar->m_order = numbers[4];
        bar->m_floatingRect.SetRect(numbers[5], numbers[6], numbers[7], numbers[8]);
        bar->m_isVisible = numbers[1] != 0;
        for (auto* control : *bar->GetControls()) {
            // The flag is also cleared, so a control hidden now but not listed shows again. Other
            // reasons for hiding stay.
            bool isHidden = std::find(numbers.begin() + NumbersOfBar, numbers.end(), static_cast<int>(control->GetID()))
                != numbers.end();
            control->SetHideFlags(
                isHidden ? control->GetHideFlags() | xtpHideByUser : control->GetHideFlags() & ~xtpHideByUser);
        }
        // A floating bar is moved onto the screen that there is now.
        Settle(bar);
    }
    // One layout serves all bars. FALSE means that no line fitted.
    if (isAnyKnown)
        RecalcFrameLayout();
    return isAnyKnown;
}
