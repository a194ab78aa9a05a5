#include "services/LoginItems.h"

#include "libs/login/QOSProxy.h"

namespace {

constexpr int LongestText = 65535; // a catalogue

// `read` fills a buffer of the given size and ends the text behind it.
template <class Read> CString ReadText(Read read)
{
    auto text = std::make_unique_for_overwrite<char[]>(LongestText + 1);
    return read(text.get(), LongestText) ? CString(text.get()) : CString();
}

}

CString GetUserItem(UserItem item, const char* key)
{
    return ReadText([&](char* text, int size) { return QOSGetUserInfo(static_cast<int>(item), text, size, key); });
}

CString GetLoginItem(LoginItem item)
{
    return ReadText([&](char* text, int size) { return QOSGetLoginInfo(static_cast<int>(item), text, size); });
}

CString GetExtraValue(const char* name)
{
    return ReadText([&](char* text, int size) { return QOSGetUserExtraValue("", name, text, size); });
}

std::vector<QosAuth> GetEntitlements(EntitlementKind kind)
{
    return QOSGetLoginInfoAuth(static_cast<int>(kind));
}

std::optional<CTime> ReadEntitlementTime(const CString& text)
{
    constexpr int DateLength = 8, TimeLength = 4;
    if (text.GetLength() < DateLength)
        return {};
    int date = std::atoi(text.Left(DateLength));
    int time = text.GetLength() == DateLength + TimeLength ? std::atoi(text.Right(TimeLength)) : 0;
    int year = date / 10000, month = date / 100 % 100, day = date % 100;
    if (COleDateTime(year, month, day, time / 100, time % 100, 0).GetStatus() != COleDateTime::valid)
        return {};
    return CTime(year, month, day, time / 100, time % 100, 0);
}
