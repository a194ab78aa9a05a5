#pragma once

#include "platform/base/rect.h"
#include "platform/base/types.h"

#include <functional>
#include <string>
#include <vector>

// Something that the user can see.
struct Seen {
    enum Kind { Window, Command, Text }; // a command stands on a bar or in a menu; a text was drawn

    Kind kind = Window;
    int parent = -1; // its window's place in the sight
    int id = 0; // of a control or a command
    CRect rect; // on the screen
    unsigned color = 0; // of a text
    bool isEnabled = true; // with all its parents
    bool isChecked = false;
    bool isCovered = false; // a click on its middle would go to another window
    bool hasFocus = false;
    bool isActive = false; // the top-level window that gets the keys
    std::string className;
    std::string text; // without the mark of its key
};

// All that is on the screen; a window comes before what it holds.
using Sight = std::vector<Seen>;

// A line for each thing, then an empty one.
std::string WriteSight(const Sight& sight);
Sight ReadSight(const std::string& lines);
std::string Describe(const Sight& sight); // for people

// What the desktop's tray would tell the program; it follows its mark on the probe's socket.
struct TrayMessage {
    static constexpr char Mark = '!';

    UINT message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
};

// A time to which the program's market moves on, after its mark.
struct MarketMove {
    static constexpr char Mark = '>';

    int64_t moment = 0; // in milliseconds, as market::Moment
};

// The line to the quote service is cut, or stands again.
struct QuoteLine {
    static constexpr char Mark = '-';

    bool isCut = false;
};

// What the quote service reports of its line, a ConnCode.
struct QuoteStatus {
    static constexpr char Mark = '=';

    int code = 0;
};

// What a test looks for.
class Match {
public:
    using Test = std::function<bool(const Sight&, const Seen&)>;

    Match(std::string name, Test test);

    Match In(const Match& window) const; // at any depth
    Match Reading(const std::string& part) const;
    Match Where(const std::string& name, std::function<bool(const Seen&)> test) const;
    Match Enabled() const { return Where("enabled", &Seen::isEnabled); }
    Match Checked() const { return Where("checked", &Seen::isChecked); }
    Match Focused() const { return Where("focused", &Seen::hasFocus); }

    std::vector<Seen> FindAll(const Sight& sight) const;
    const std::string& GetName() const { return m_name; }

private:
    std::string m_name;
    Test m_test;
};

Match Window(const std::string& partOfTitle); // top-level
Match Class(const std::string& name); // a window by its runtime class
Match Control(int id);
Match Command(int id);
Match Command(const std::string& startOfCaption);
Match Text(const std::string& whole); // drawn, or held by a control; blanks around it don't count
Match TextWith(const std::string& part);
