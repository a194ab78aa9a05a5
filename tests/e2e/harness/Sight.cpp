/*
 * Carries a picture of the screen as text between two processes, and finds things in it.
 * WriteSight and ReadSight are the two ends of one line format and must name the fields in the
 * same order. A Match pairs a test with a name for messages; In, Where and Reading wrap it into a
 * narrower one, and FindAll runs the result over a sight. Parents are places in the sight, so a
 * test gets the whole sight along with the thing it judges.
 */
#include "tests/e2e/harness/Sight.h"

#include <algorithm>
#include <iomanip>
#include <sstream>

namespace {

bool IsText(const Seen& seen)
{
    // A window with a parent is a control, so its content counts as text; the title of a top-level
    // window and the caption of a command don't.
    return seen.kind == Seen::Text || (seen.kind == Seen::Window && seen.parent >= 0);
}

std::string Quote(const std::string& text)
{
    return '"' + text + '"';
}

}

std::string WriteSight(const Sight& sight)
{
    std::ostringstream out;
    for (auto& seen : sight) {
        auto text = seen.text;
        // An empty line ends the sight, so a line break within a text could end the answer too
        // early.
        std::ranges::replace(text, '\n', ' ');
        out << seen.kind << ' ' << seen.parent << ' ' << seen.id << ' ' << seen.rect.left << ' ' << seen.rect.top << ' '
            << seen.rect.right << ' ' << seen.rect.bottom << ' ' << seen.color << ' ' << seen.isEnabled << ' '
            << seen.isChecked << ' ' << seen.isCovered << ' ' << seen.hasFocus << ' ' << seen.isActive << ' '
            << std::quoted(seen.className) << ' ' << std::quoted(text) << '\n';
    }
    // An empty sight is a single line break, one with things in it ends with two.
    return out.str() + "\n";
}

Sight ReadSight(const std::string& lines)
{
    std::istringstream in(lines);
    Sight sight;
    Seen seen;
    int kind = 0;
    // Reading stops at the empty line, or at a line that doesn't fit, and keeps the things before
    // it. One object serves all lines because each line sets all its fields.
    while (in >> kind >> seen.parent >> seen.id >> seen.rect.left >> seen.rect.top >> seen.rect.right
        >> seen.rect.bottom >> seen.color >> seen.isEnabled >> seen.isChecked >> seen.isCovered >> seen.hasFocus
        >> seen.isActive >> std::quoted(seen.className) >> std::quoted(seen.text)) {
        seen.kind = static_cast<Seen::Kind>(kind);
        sight.push_back(seen);
    }
    return sight;
}

std::string Describe(const Sight& sight)
{
    std::ostringstream out;
    for (auto& seen : sight) {
        // Two blanks for each ancestor: a text in a control of a top-level window is indented by
        // four.
        for (int parent = seen.parent; parent >= 0; parent = sight[parent].parent)
            out << "  ";
        if (seen.kind != Seen::Text)
            out << (seen.kind == Seen::Command ? "command" : seen.className) << ' ' << seen.id << ' ';
        out << Quote(seen.text) << " at " << seen.rect.left << ',' << seen.rect.top << ' ' << seen.rect.Width() << 'x'
            << seen.rect.Height() << (seen.isEnabled ? "" : " disabled") << (seen.isChecked ? " checked" : "")
            << (seen.isCovered ? " covered" : "") << (seen.hasFocus ? " focused" : "")
            << (seen.isActive ? " active" : "") << '\n';
    }
    return out.str();
}

Match::Match(std::string name, Test test)
    : m_name(std::move(name))
    , m_test(std::move(test))
{
}

Match Match::In(const Match& window) const
{
    // The lambda holds copies of both tests, so the matches it was made from may be temporaries.
    auto test = [inner = m_test, outer = window.m_test](const Sight& sight, const Seen& seen) {
        if (!inner(sight, seen))
            return false;
        // The search begins at the parent: a thing isn't in itself, even when it passes the outer
        // test.
        for (int parent = seen.parent; parent >= 0; parent = sight[parent].parent) {
            if (outer(sight, sight[parent]))
                return true;
        }
        return false;
    };
    return { m_name + " in " + window.m_name, test };
}

Match Match::Where(const std::string& name, std::function<bool(const Seen&)> test) const
{
    return { m_name + ", " + name,
        [first = m_test, test](auto& sight, auto& seen) { return first(sight, seen) && test(seen); } };
}

Match Match::Reading(const std::string& part) const
{
    // An empty part is found in any text, so Window("") accepts all titles.
    return Where("with " + Quote(part), [part](auto& seen) { return seen.text.find(part) != std::string::npos; });
}

std::vector<Seen> Match::FindAll(const Sight& sight) const
{
    std::vector<Seen> found;
    // The copies keep the order of the sight, and their parents are still places in that sight,
    // not in the result.
    std::ranges::copy_if(sight, std::back_inserter(found), [&](auto& seen) { return m_test(sight, seen); });
    return found;
}

Match Window(const std::string& partOfTitle)
{
    return Match("a window", [](auto&, auto& seen) { return seen.parent < 0; }).Reading(partOfTitle);
}

Match Class(const std::string& name)
{
    return { "a " + name, [name](auto&, auto& seen) { return seen.className == name; } };
}

Match Control(int id)
{
    return { "control " + std::to_string(id),
        [id](auto&, auto& seen) { return seen.kind == Seen::Window && seen.id == id; } };
}

Match Command(int id)
{
    return { "command " + std::to_string(id),
        [id](auto&, auto& seen) { return seen.kind == Seen::Command && seen.id == id; } };
}

Match Command(const std::string& startOfCaption)
{
    return { "command " + Quote(startOfCaption), [startOfCaption](auto&, auto& seen) {
                return seen.kind == Seen::Command && seen.text.starts_with(startOfCaption);
            } };
}

Match Text(const std::string& whole)
{
    return { "text " + Quote(whole), [whole](auto&, auto& seen) { return IsText(seen) && seen.text == whole; } };
}

Match TextWith(const std::string& part)
{
    return Match("a text", [](auto&, auto& seen) { return IsText(seen); }).Reading(part);
}
