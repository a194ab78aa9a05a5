/*
 * Turns an alert file into two lists of strings that can be merged, and merged lists back into a
 * file. An alert's key is its XML without Active and Last, stripped alike in both directions, so a
 * merged string leads back to the whole element it came from. ReadAlertListFile puts the settings
 * first and the met ones last, and ReplaceAlerts relies on that order.
 */
#include "libs/cloud/AlertListFile.h"

#include "platform/xml/dom.h"

#include <algorithm>
#include <map>
#include <set>

namespace {

constexpr const char* AlertName = "Alert";

// A program that has met an alert or seen another price hasn't set it anew.
CString TakeSetting(XmlNode& alert)
{
    // The element itself is changed, so callers read Active or the whole XML beforehand.
    for (auto* name : { "Active", "Last" })
        alert.RemoveAttribute(name);
    return alert.GetXml();
}

// What it waits for, and the date and trade at which it was set.
std::pair<CString, std::pair<int, int>> SplitSetting(const CString& setting)
{
    XmlDocument document;
    document.LoadText(setting);
    auto alert = document.GetRoot();
    std::pair start(alert.GetAttributeInt("Date"), alert.GetAttributeInt("Trades"));
    for (auto* name : { "Date", "Trades" })
        alert.RemoveAttribute(name);
    return { alert.GetXml(), start };
}

std::vector<CString> DropOutdated(std::vector<CString> settings)
{
    std::map<CString, std::pair<int, int>> latest;
    for (auto& setting : settings) {
        auto [condition, start] = SplitSetting(setting);
        auto& last = latest[condition];
        last = std::max(last, start);
    }
    // Dates are compared first, then trades: of one condition set at (5, 3) and (5, 7), the former
    // goes. Equal starts both stay.
    std::erase_if(settings, [&](auto& setting) {
        auto [condition, start] = SplitSetting(setting);
        return start < latest[condition];
    });
    return settings;
}

}

std::optional<NamedLists> ReadAlertListFile(const std::string& bytes)
{
    XmlDocument document;
    if (!document.LoadBytes(bytes) || document.GetRoot().GetName() != "AlertList")
        return {};
    NamedList settings { "Set", {} }, met { "Met", {} };
    for (auto& alert : document.GetRoot().GetChildren(AlertName)) {
        // An alert without Active counts as not met.
        bool isMet = !alert.GetAttributeInt("Active", 1);
        settings.entries.push_back(TakeSetting(alert));
        if (isMet)
            met.entries.push_back(settings.entries.back());
    }
    return NamedLists { std::move(settings), std::move(met) };
}

std::string ReplaceAlerts(const std::string& mine, const NamedLists& lists, const std::string& theirs)
{
    std::map<CString, CString> alerts; // as they stand in the files, first in that of this program
    for (auto* bytes : { &mine, &theirs }) {
        XmlDocument file;
        file.LoadBytes(*bytes);
        for (auto& alert : file.GetRoot().GetChildren(AlertName)) {
            auto whole = alert.GetXml();
            // A key that is there already is kept, so for a setting in both files this program's
            // Last survives.
            alerts.emplace(TakeSetting(alert), whole);
        }
    }
    const std::set met(lists.back().entries.begin(), lists.back().entries.end());
    XmlDocument document;
    auto root = document.CreateRoot("AlertList");
    for (auto& setting : DropOutdated(lists.front().entries)) {
        XmlDocument alert;
        alert.LoadText(alerts[setting]);
        // The copy still has its file's Active, which the merge may have overruled.
        root.AddCopy(alert.GetRoot()).SetAttribute("Active", !met.contains(setting));
    }
    return document.ToBytes("utf-8");
}
