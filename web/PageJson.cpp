#include "web/PageJson.h"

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
