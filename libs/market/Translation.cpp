/*
 * Runs a translator function over the display texts of market values in place. The overloads pass
 * single fields, nested groups and page fields down to the string overload, which decides whether
 * the translator is called at all. Shared tables are copied first and the copy is translated.
 */
#include "libs/market/Translation.h"

#include <algorithm>

namespace market {

void Translate(Translator translator, std::string& text)
{
    // The cast matters where char is signed: bytes from 0x80 up would be negative there and never
    // pass the comparison.
    auto isForeign = [](char character) { return static_cast<unsigned char>(character) >= 0x80; };
    if (translator && std::ranges::any_of(text, isForeign))
        text = translator(text);
}

void Translate(Translator translator, Symbol& symbol)
{
    Translate(translator, symbol.name);
    Translate(translator, symbol.fullName);
}

void Translate(Translator translator, Exchange& exchange)
{
    Translate(translator, exchange.name);
}

void Translate(Translator translator, Group& group)
{
    Translate(translator, group.name);
    for (auto& inner : group.groups)
        Translate(translator, inner);
}

void Translate(Translator translator, NewsProvider& provider)
{
    Translate(translator, provider.name);
}

void Translate(Translator translator, NewsCategory& category)
{
    Translate(translator, category.name);
}

void Translate(Translator translator, Headline& headline)
{
    Translate(translator, headline.title);
}

void Translate(Translator translator, FixedPage& page)
{
    for (auto& [text, color] : page.fields)
        Translate(translator, text);
}

std::shared_ptr<const Table> Translated(Translator translator, std::shared_ptr<const Table> table)
{
    if (!translator || !table)
        return table;
    // Other holders may share the table, so the texts change in a copy.
    auto copy = std::make_shared<Table>(*table);
    for (auto& row : copy->rows)
        for (auto& text : row)
            Translate(translator, text);
    return copy;
}

}
