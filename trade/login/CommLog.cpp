#include "trade/login/CommLog.h"

#include "libs/program/Common.h"
#include "platform/file/path.h"
#include "platform/toolkit/xml/PropExchange.h"

namespace {

constexpr const char* RootName = "CommLog";
constexpr const char* ItemName = "Log";

CString GetFolder()
{
    return GetProgramFolder() + "\\CommLog";
}

CString GetTodaysFile(DWORD kind)
{
    return FormatText("%s\\%s%s.xml", GetFolder(), kind == QuoteLog ? "CommRT" : "CommActRpt",
        CTime::GetCurrentTime().Format("%Y%m%d"));
}

void Exchange(CXTPPropExchangeXMLNode section, CommLogItem& item)
{
    section.SetCompactMode();
    PX_DWord(&section, "CommLogType", item.kind, static_cast<DWORD>(-1));
    PX_DateTime(&section, "Time", item.time);
    PX_String(&section, "Desc", item.text);
}

}

std::vector<CommLogItem> ReadCommLog(CommLogKind kind)
{
    CXTPPropExchangeXMLNode root(TRUE, nullptr, RootName);
    std::vector<CommLogItem> items;
    if (!root.LoadFromFile(GetTodaysFile(kind)))
        return items;
    for (auto& section : root.GetSections(ItemName))
        Exchange(section, items.emplace_back());
    return items;
}

void AppendCommLog(CommLogItem item)
{
    auto file = GetTodaysFile(item.kind);
    CXTPPropExchangeXMLNode root(FALSE, nullptr, RootName);
    root.LoadFromFile(file);
    root.SetEncoding(GetXmlEncoding());
    Exchange(root.AppendSection(ItemName), item);
    CreateFolder(GetFolder());
    root.SaveToFile(file);
}
