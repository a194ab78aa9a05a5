#pragma once

#include "platform/afx.h"
#include "platform/backend/display.h"
#include "tools/shake/Watch.h"

#include <algorithm>
#include <deque>
#include <functional>
#include <map>
#include <random>
#include <set>

struct WindowRecord;

// A user without a plan: each step clicks, drags, types or chooses somewhere. The seed decides everything that the hand
// itself decides; what it finds under the pointer also depends on the market and on the machine.
class Hand {
public:
    Hand(unsigned seed, int firstStep, int lastStep, const std::string& journal);
    // Called whenever the program has nothing else to do.
    void Move();

private:
    using Kind = DisplayEvents::MouseKind;

    void Step();
    void LeaveUnsaved();
    bool AnswerLogin(const WindowRecord& window);
    bool GoFurther(const WindowRecord& window);
    bool AskForRarest(const WindowRecord& window);
    void SetUpPane(HWND frame);
    void ClickInside(HWND frame, const WindowRecord& pane);
    void GiveCommand(HWND frame, const WindowRecord& inPane, UINT command);
    bool FillField(const WindowRecord& window);
    bool TurnSheet(const WindowRecord& window);
    bool TurnTab(const WindowRecord& window);
    void FillOrder(HWND form);
    void DrawFigure(const WindowRecord& chart);
    void UseMouse(const WindowRecord& window);
    void ClickChild(HWND parent, int id);
    void Drag(HWND topLevel, CPoint from, CPoint to, int button);
    void UseKeyboard();
    void PressKey(int key, std::initializer_list<int> modifiers = {});
    void TypeText(std::string_view text);
    void ChooseCommand(HWND frame);
    void CloseOrRaise(const WindowRecord& window);
    void ResizeWindow(const WindowRecord& window);
    void Send(HWND topLevel, Kind kind, int button, CPoint screen, int wheelDelta = 0);

    void NoteMet(const std::vector<WindowRecord*>& windows);
    CRect PickPlace(const WindowRecord& window);
    CPoint PickPoint(const CRect& place);
    void CheckHealth();
    void CheckPainted(const WindowRecord& window);

    int Below(int limit) { return static_cast<int>(m_random() % static_cast<unsigned>(limit)); }
    bool Chance(int percent) { return Below(100) < percent; }
    template <class Items> auto& Pick(Items& items) { return items[Below(static_cast<int>(std::size(items)))]; }
    // The one of two that was picked less often, so that the hand gets everywhere.
    template <class Items, class Name> auto& PickRare(Items& items, Name getName)
    {
        auto& first = Pick(items);
        auto& second = Pick(items);
        auto& rare = m_uses[getName(second)] < m_uses[getName(first)] ? second : first;
        ++m_uses[getName(rare)];
        return rare;
    }
    // The one that was picked least of all; random among equals.
    template <class Items, class Name> auto& PickRarest(Items& items, Name getName)
    {
        std::ranges::shuffle(items, m_random);
        auto& rarest = *std::ranges::min_element(items, {}, [&](auto& item) { return m_uses[getName(item)]; });
        ++m_uses[getName(rarest)];
        return rarest;
    }
    void Note(const CString& text);
    void RecallUses(const std::string& journal);

    Watch m_watch;
    std::mt19937 m_random;
    int m_step;
    int m_lastStep;
    int m_journal;
    std::deque<std::function<void()>> m_pending; // the rest of the step, one thing at a time
    std::int64_t m_restsUntil = 0;
    int m_emptySteps = 0;
    std::vector<UINT> m_wanted; // commands to give more often
    std::map<CString, int> m_uses; // by what the journal calls them, where it does
    std::set<CString> m_met; // kinds of windows and menus
    std::map<HWND, std::int64_t> m_unpainted; // since when
};
