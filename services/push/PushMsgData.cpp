/*
 * Turns the texts of the data service into records. ReadPushMsg chooses by the name of the root
 * element; ReadStrategy, for XML, and ReadAlertTriggerRecord, for JSON, fill the same kind of
 * alert item and share NoValue, ReadTime and SourceName. Nothing is kept between calls. A text
 * that can't be parsed gives an empty variant, an item as it was created, or nullopt, depending on
 * the function.
 */
#include "services/push/PushMsgData.h"

#include "libs/text/QoJSON.h"
#include "libs/text/Texts.h"
#include "platform/xml/dom.h"
#include "services/ServiceHost.h"

#include <climits>

namespace {

constexpr double NoValue = -2147483648.0;
constexpr UINT StrategyCentreText = 64119;
constexpr UINT WarrantStrategyText = 63007;

CString SourceName(int ws)
{
    return GetString(ws == 0 ? StrategyCentreText : WarrantStrategyText);
}

// "20240105-093000"; without "-" both stay.
void ReadTime(const CString& text, int& date, int& time)
{
    auto separator = text.Find('-');
    if (separator < 0)
        return;
    date = std::atoi(text.Left(separator).Trim());
    // atoi drops the leading zero, so "093000" becomes 93000.
    time = std::atoi(text.Mid(separator + 1).Trim());
}

StrategyStoreData ReadStrategy(const XmlNode& root)
{
    StrategyStoreData data;
    data.type = root.GetAttributeInt("Type");
    // Other types come back without a hit, so whoever uses data.hit must test it for null.
    if (data.type != 1)
        return data;
    auto text = [&root](const char* key) { return root.GetFirstChild(key).GetAttribute("val"); };
    auto number = [&text](const char* key) {
        auto value = text(key);
        // Empty text becomes NoValue, while strtod would make it a 0 that looks like a real price.
        return value.IsEmpty() ? NoValue : std::strtod(value, nullptr);
    };
    data.hit = std::make_shared<WVSymbolAlertCenterDataItem>();
    auto& hit = *data.hit;
    ReadTime(text("TriggerTime"), hit.triggerDate, hit.triggerTime);
    ReadTime(text("Time"), hit.date, hit.time);
    hit.symbol = text("Symbol");
    hit.alertName = text("SensorName");
    hit.periodText = text("SensorID");
    hit.price = number("Price");
    hit.vol = number("Vol");
    hit.periodChange = number("Ratio");
    hit.periodRatio = number("RatioChange");
    hit.preClose = number("PreClose");
    hit.bid = number("Bid");
    hit.ask = number("Ask");
    hit.totalVol = number("TotalVol");
    hit.periodVol = number("CurrentK_Volume");
    hit.upLimit = number("Uplimit");
    hit.downLimit = number("Downlimit");
    hit.bsType = text("BSType");
    // The side comes as display text here and is compared with the program's own texts; what
    // matches neither gets 0.
    hit.direction = hit.bsType == GetString(texts::Bull) ? AlertBull
        : hit.bsType == GetString(texts::Bear)           ? AlertBear
                                                         : 0;
    hit.message = text("Msg");
    hit.groupIndex = std::atoi(text("GIndex"));
    // An empty WS gives 0 here, and so the name that SourceName has for 0.
    hit.ws = std::atoi(text("WS"));
    hit.source = SourceName(hit.ws);
    return data;
}

CString TextOf(const Json::Value& object, const char* name)
{
    auto& value = object[name];
    return value.isString() ? CString(value.asString()) : CString();
}

double NumberOf(const Json::Value& object, const char* name)
{
    auto& value = object[name];
    // Only a JSON number counts: 12.5 in quotes gives NoValue.
    return value.isNumeric() ? value.asDouble() : NoValue;
}

int WholeNumberOf(const Json::Value& object, const char* name)
{
    auto value = NumberOf(object, name);
    // The range is checked first because converting a double that doesn't fit an int is undefined.
    // 12.9 gives 12; 3000000000 and a missing number both give INT_MIN.
    return value > NoValue && value < -NoValue ? static_cast<int>(value) : INT_MIN;
}

}

PushMsgData ReadPushMsg(const CString& text)
{
    XmlDocument document;
    if (!document.LoadText(text))
        return {};
    auto root = document.GetRoot();
    auto value = [&root](const char* key) { return root.GetFirstChild(key).GetAttribute("val"); };
    if (root.GetName() == "UserMsg")
        return CloudUserDataItem { value("AppID"), value("UserID"), value("FileType"), value("LastUpdate") };
    if (root.GetName() == "XSMsg")
        return ReadStrategy(root);
    if (root.GetName() == "XSMarketMsg")
        return XSMarketData { root.GetAttributeInt("Type") };
    return {};
}

std::shared_ptr<WVSymbolAlertCenterDataItem> ReadAlertTriggerRecord(const std::string& json)
{
    auto record = std::make_shared<WVSymbolAlertCenterDataItem>();
    auto root = ParseJson(json).value_or(Json::Value());
    // Members can be looked up by name in an object only; for anything else, such as an array, the
    // caller gets the item unfilled, never null.
    if (!root.isObject())
        return record;
    auto& hit = *record;
    hit.symbol = TextOf(root, "Symbol");
    hit.periodText = TextOf(root, "SensorID");
    ReadTime(TextOf(root, "Time"), hit.date, hit.time);
    hit.price = NumberOf(root, "Price");
    hit.totalVol = NumberOf(root, "TotalVol");
    hit.vol = NumberOf(root, "Vol");
    hit.periodChange = NumberOf(root, "Ratio");
    hit.periodRatio = NumberOf(root, "RatioChange");
    hit.preClose = NumberOf(root, "PreClose");
    hit.bid = NumberOf(root, "Bid");
    hit.ask = NumberOf(root, "Ask");
    hit.periodVol = NumberOf(root, "CurrentK_Volume");
    hit.upLimit = NumberOf(root, "Uplimit");
    hit.downLimit = NumberOf(root, "Downlimit");
    hit.message = TextOf(root, "Msg");
    if (auto side = WholeNumberOf(root, "BSType"); side == AlertBull || side == AlertBear) {
        hit.direction = side;
        hit.bsType = GetString(side == AlertBull ? texts::Bull : texts::Bear);
    }
    // Without this test a missing WS would arrive as INT_MIN and be named like any other number
    // that isn't 0.
    if (root["WS"].isNumeric())
        hit.source = SourceName(WholeNumberOf(root, "WS"));
    // This time has milliseconds at its end: 093000123 is read as 93000123 and divided down to
    // 93000. Without a "-" ReadTime changes nothing, and the division would hit the initial value
    // instead.
    if (auto time = TextOf(root, "TriggerTime_ms"); time.Find('-') >= 0) {
        ReadTime(time, hit.triggerDate, hit.triggerTime);
        hit.triggerTime /= 1000;
    }
    hit.groupIndex = WholeNumberOf(root, "GIndex");
    hit.ws = WholeNumberOf(root, "WS");
    return record;
}

std::optional<SystemMessage> ReadSystemMessage(const CString& text)
{
    XmlDocument document;
    if (!document.LoadText(text))
        return {};
    auto root = document.GetRoot();
    auto element = root.GetName() == "Msg" ? root : root.GetFirstChild("Msg");
    if (!element)
        return {};
    SystemMessage message { element.GetAttribute("ID"), element.GetAttribute("AppID"), element.GetAttribute("Title"),
        element.GetAttribute("Source"), element.GetAttribute("Date"), element.GetAttribute("Url"), element.GetText(),
        element.GetAttribute("IDType"), element.GetAttribute("SeqNo") };
    // Line ends are first all made "\n"; replacing "\n" straight away would turn "\r\n" into
    // "\r\r\n".
    message.content.Replace("\r\n", "\n");
    message.content.Replace("\n", "\r\n");
    return message;
}
