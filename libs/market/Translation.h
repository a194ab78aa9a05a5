#pragma once

#include "libs/market/Types.h"

#include <memory>
#include <optional>
#include <string_view>

namespace market {

// For readers of another script than the feed's own; null: none.
using Translator = std::string (*)(std::string_view text);

// The texts of a value, in place. Codes and ids are in ASCII and stay.
void Translate(Translator, std::string&);
void Translate(Translator, Symbol&);
void Translate(Translator, Exchange&);
void Translate(Translator, Group&);
void Translate(Translator, NewsProvider&);
void Translate(Translator, NewsCategory&);
void Translate(Translator, Headline&);
void Translate(Translator, FixedPage&);

template <class Value> Value Translated(Translator translator, Value value)
{
    Translate(translator, value);
    return value;
}
template <class Value> std::vector<Value> Translated(Translator translator, std::vector<Value> values)
{
    if (translator)
        for (auto& value : values)
            Translate(translator, value);
    return values;
}
template <class Value> std::optional<Value> Translated(Translator translator, std::optional<Value> value)
{
    if (value)
        Translate(translator, *value);
    return value;
}
std::shared_ptr<const Table> Translated(Translator, std::shared_ptr<const Table>);

}
