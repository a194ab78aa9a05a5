/*
 * Takes in a row's attributes over those of the row before and compares the names on the way, so
 * that places found once serve the following rows as long as they are alike.
 */
#include "modules/tsOryx/requests/ReplyRow.h"

#include <algorithm>
#include <cstring>

namespace oryx {

bool ReplyRow::Read(XmlElement element)
{
    bool isAlike = true;
    std::size_t count = 0;
    for (auto attribute = element.first_attribute(); !attribute.empty(); attribute = attribute.next_attribute()) {
        if (count == m_attributes.size())
            m_attributes.emplace_back();
        auto& kept = m_attributes[count++];
        // An equal name keeps its earlier pointer, so the document it came from must still be
        // there.
        if (auto* name = attribute.name(); std::strcmp(kept.name, name) != 0) {
            kept.name = name;
            isAlike = false;
        }
        kept.value = attribute.value();
    }
    // Fewer attributes are a change too, even where the names agree.
    if (isAlike && count == m_attributes.size())
        return true;
    m_attributes.resize(count);
    m_knownNames.clear();
    return false;
}

std::size_t ReplyRow::FindPlace(const char* name) const
{
    auto found = std::ranges::find_if(m_attributes, [name](auto& each) { return std::strcmp(each.name, name) == 0; });
    return found == m_attributes.end() ? Missing : static_cast<std::size_t>(found - m_attributes.begin());
}

std::string_view ReplyRow::operator[](const char* name) const
{
    // A name that is missing is remembered too, so it isn't searched for again.
    auto known = std::ranges::find(m_knownNames, name, &KnownName::name);
    return At(known != m_knownNames.end() ? known->place : m_knownNames.emplace_back(name, FindPlace(name)).place);
}

}
