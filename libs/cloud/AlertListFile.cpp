#include "libs/cloud/AlertListFile.h"

#include "platform/xml/dom.h"

#include <map>

namespace {

constexpr const char* AlertName = "Alert";
// How far a program has watched a condition. Each has its own, and it is no change that the user made.
constexpr const char* Progress[] = { "Date", "Trades", "Last" };

CString TakeCondition(XmlNode& alert)
{
    for (auto* name : Progress)
        alert.RemoveAttribute(name);
    return alert.GetXml();
}

using WatchedAlerts = std::multimap<CString, CString>; // conditions, and the same with their progress

void AddWatched(WatchedAlerts& alerts, const std::string& bytes)
{
    XmlDocument document;
    if (!document.LoadBytes(bytes))
        return;
    for (auto& alert : document.GetRoot().GetChildren(AlertName)) {
        auto watched = alert.GetXml();
        alerts.emplace(TakeCondition(alert), watched);
    }
}

}

std::optional<NamedLists> ReadAlertListFile(const std::string& bytes)
{
    XmlDocument document;
    if (!document.LoadBytes(bytes) || document.GetRoot().GetName() != "AlertList")
        return {};
    NamedList alerts { AlertName, {} };
    for (auto& alert : document.GetRoot().GetChildren(AlertName))
        alerts.entries.push_back(TakeCondition(alert));
    return NamedLists { std::move(alerts) };
}

std::string ReplaceAlerts(const std::string& mine, const NamedLists& lists, const std::string& theirs)
{
    WatchedAlerts known;
    AddWatched(known, mine);
    AddWatched(known, theirs);
    std::string text;
    for (auto& list : lists) {
        for (auto& condition : list.entries) {
            auto watched = known.lower_bound(condition); // the first of this program, if it has it
            bool isKnown = watched != known.end() && watched->first == condition;
            text += (isKnown ? watched->second : condition).Std();
            if (isKnown)
                known.erase(watched); // the user may have set it twice
        }
    }
    XmlDocument document;
    document.LoadText("<AlertList>" + text + "</AlertList>");
    return document.ToBytes("utf-8");
}
