/*
 * Parses with JsonCpp and turns both ways of failing, a false result and an exception, into an
 * empty optional.
 */
#include "libs/text/QoJSON.h"

std::optional<Json::Value> ParseJson(std::string_view text)
try {
    Json::Value root;
    std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    if (!reader->parse(text.data(), text.data() + text.size(), &root, nullptr))
        return {};
    return root;
} catch (const Json::Exception&) { // nested too deeply
    return {};
}
