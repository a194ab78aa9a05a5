/*
 * Turns companion messages into text and back: the action, a marker for the direction, then JSON
 * whose "params" object holds the texts and the user's key. Writing and reading use different
 * markers, so a program doesn't take its own message for one of the other's.
 */
#include "host/companion/CompanionMessage.h"

#include "libs/text/QoJSON.h"

namespace {

constexpr const char* ToCompanion = ";KVPARAM";
constexpr const char* FromCompanion = ";WVUSPARAM";
constexpr const char* TextsName = "params";
constexpr const char* KeyName = "token";

// Gives an empty object for JSON that can't be read or has another shape, so the caller can go
// through the names without checking. The root is tested first because a lookup by name needs an
// object.
Json::Value ParseTexts(const CString& json)
{
    auto root = ParseJson(json).value_or(Json::Value());
    return root.isObject() && root[TextsName].isObject() ? root[TextsName] : Json::objectValue;
}

}

CString CompanionMessage::Get(const char* name) const
{
    auto found = texts.find(name);
    return found == texts.end() ? CString() : found->second;
}

CString CompanionMessage::Describe() const
{
    CString text = action;
    for (auto& [name, value] : texts)
        text += " " + name + "=" + value;
    return text;
}

CString FormatMessage(const CompanionMessage& message, const CString& key)
{
    Json::Value root;
    root[TextsName][KeyName] = key.Std();
    for (auto& [name, value] : message.texts)
        root[TextsName][name.Std()] = value.Std();
    return message.action + ToCompanion + CString(Json::StyledWriter().write(root));
}

std::optional<CompanionMessage> ReadMessage(const CString& text, const CString& key)
{
    int at = text.Find(FromCompanion);
    // Without a key nothing is accepted: a message that lacks the token would otherwise match an
    // empty key.
    if (at < 0 || key.IsEmpty())
        return {};
    auto texts = ParseTexts(text.Mid(at + CString(FromCompanion).GetLength()));
    CompanionMessage message { text.Left(at), {} };
    for (auto& name : texts.getMemberNames()) {
        if (texts[name].isString())
            message.texts[CString(name)] = CString(texts[name].asString());
    }
    if (message.Get(KeyName) != key)
        return {};
    // Callers get the texts without the key, which also keeps it out of Describe.
    message.texts.erase(KeyName);
    return message;
}

CString FormatLaunchText(const std::vector<std::pair<const char*, CString>>& members)
{
    // Put together by hand because Json::Value sorts its members by name and StyledWriter breaks
    // lines. Two members give {"a":"1","b":"2"}.
    std::string text;
    for (auto& [name, value] : members)
        text += (text.empty() ? "{" : ",") + Json::valueToQuotedString(name) + ":"
            + Json::valueToQuotedString(value.GetString());
    return CString(text + "}");
}
