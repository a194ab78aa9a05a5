#include "libs/cloud/AlertListFile.h"

#include "platform/xml/dom.h"

std::optional<NamedLists> ReadAlertListFile(const std::string& bytes)
{
    XmlDocument document;
    if (!document.LoadBytes(bytes) || document.GetRoot().GetName() != "AlertList")
        return {};
    NamedList alerts { "Alert", {} };
    for (auto& alert : document.GetRoot().GetChildren(alerts.name))
        alerts.entries.push_back(alert.GetXml());
    return NamedLists { std::move(alerts) };
}

std::string WriteAlertListFile(const NamedLists& lists)
{
    std::string text;
    for (auto& list : lists) {
        for (auto& alert : list.entries)
            text += alert.Std();
    }
    XmlDocument document;
    document.LoadText("<AlertList>" + text + "</AlertList>");
    return document.ToBytes("utf-8");
}
