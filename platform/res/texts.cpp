/*
 * Resolves a dialog text at each conversion, taking an empty resource as absent.
 */
#include "platform/res/texts.h"

#include "platform/res/module.h"

DialogText::operator std::string_view() const
{
    auto text = FindResourceText(ResourceKind::String, id);
    return text.empty() ? standard : text;
}
