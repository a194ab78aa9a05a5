#include "news/board/MsgRecords.h"

#include "platform/file/file.h"
#include "platform/text/mbcs.h"
#include "platform/toolkit/xml/PropExchange.h"
#include "services/ServiceHost.h"

#include <algorithm>

namespace {

CString GetMessageFolder()
{
    return GetProgramFolder() + "\\MsgRec";
}

void Exchange(CXTPPropExchangeXMLNode element, CMsgItem& item)
{
    element.SetCompactMode(TRUE);
    PX_String(&element, "IDType", item.IDType);
    PX_String(&element, "ID", item.ID);
    PX_String(&element, "AppID", item.AppID);
    element.SetCompactMode(FALSE);
    PX_String(&element, "Source", item.Source);
    PX_String(&element, "SeqNo", item.SeqNo);
    PX_String(&element, "Title", item.Title);
    PX_String(&element, "Content", item.Content);
    PX_String(&element, "Link", item.Link);
    PX_DateTime(&element, "Time", item.Time);
}

bool SaveMessage(CMsgItem item, const char* encoding)
{
    if (item.Time.GetStatus() != COleDateTime::valid)
        item.Time = COleDateTime::GetCurrentTime();
    CString file = GetMessageFolder() + "\\MSGREC" + item.Time.Format("%Y%m%d") + ".xml";
    CXTPPropExchangeXMLNode records(FALSE, nullptr, "MsgRec");
    if (PathFileExists(file) && !records.LoadFromFile(file))
        PutFileAside(file, "no message records");
    records.SetEncoding(encoding);
    records.OnBeforeExchange();
    Exchange(records.AppendSection("Msg"), item);
    return records.SaveToFile(file);
}

// "yyyymmdd", perhaps with a time; marks between the digits don't count. A day alone is that of a message that comes
// now.
COleDateTime ReadTime(const CString& text)
{
    std::string digits;
    std::ranges::copy_if(text.Std(), std::back_inserter(digits), [](char byte) { return byte >= '0' && byte <= '9'; });
    auto number = [&](std::size_t start, std::size_t count) {
        return start + count <= digits.size() ? std::atoi(digits.substr(start, count).c_str()) : 0;
    };
    auto now = COleDateTime::GetCurrentTime();
    if (digits.size() < 8)
        return now;
    bool hasTime = digits.size() >= 12;
    COleDateTime time(number(0, 4), number(4, 2), number(6, 2), hasTime ? number(8, 2) : now.GetHour(),
        hasTime ? number(10, 2) : now.GetMinute(), hasTime ? number(12, 2) : now.GetSecond());
    return time.GetStatus() == COleDateTime::valid ? time : now;
}

}

CMsgItem MakeMsgItem(const SystemMessage& message)
{
    constexpr int LongestTitle = 400, LongestContent = 40000; // nobody reads more, and every paint measures it
    return { .Title = MbLeft(message.title, LongestTitle),
        .Content = MbLeft(message.content, LongestContent),
        .Link = message.address,
        .Source = message.source,
        .SeqNo = message.sequence,
        .Time = ReadTime(message.date),
        .ID = message.id,
        .IDType = message.idType,
        .AppID = message.applicationId };
}

void EnsureMessageFolder()
{
    CreateFolder(GetMessageFolder());
}

bool SaveMessageRecords(const std::vector<CMsgItem>& messages, const CString& language)
{
    auto* encoding = language.IsEmpty() || language == "TW" ? "big5" : "gb2312";
    bool isSaved = true;
    for (auto& message : messages)
        isSaved &= SaveMessage(message, encoding);
    return isSaved;
}

std::vector<CMsgItem> LoadMessageRecords()
{
    std::vector<CMsgItem> messages;
    CFileFind files;
    for (BOOL isThere = files.FindFile(GetMessageFolder() + "\\MSGREC*.*"); isThere;) {
        isThere = files.FindNextFile();
        CXTPPropExchangeXMLNode records(TRUE, nullptr, "MsgRec");
        if (files.IsDirectory() || !records.LoadFromFile(files.GetFilePath()) || !records.OnBeforeExchange())
            continue;
        for (auto& element : records.GetSections("Msg")) {
            Exchange(element, messages.emplace_back());
            messages.back().Content.Trim();
        }
    }
    return messages;
}
