#include "web/PageJson.h"

#include <json/reader.h>
#include <json/writer.h>

std::optional<Json::Value> ParsePageJson(std::string_view text)
try {
    Json::Value root;
    std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    if (!reader->parse(text.data(), text.data() + text.size(), &root, nullptr))
        return {};
    return root;
} catch (const Json::Exception&) { // nested too deeply
    return {};
}

const Json::Value& MemberOf(const Json::Value& object, const char* name)
{
    return object.isObject() ? object[name] : Json::Value::nullSingleton();
}

CString TextOf(const Json::Value& value)
{
    return value.isString() || value.isNumeric() ? CString(value.asString()) : CString();
}

CString WritePageJson(const Json::Value& value)
{
    Json::StreamWriterBuilder writer;
    writer["indentation"] = "";
    writer["emitUTF8"] = true;
    return CString(Json::writeString(writer, value));
}
