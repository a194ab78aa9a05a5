#pragma once

#include "modules/tsOryx/engine/Xml.h"

#include <vector>

namespace oryx {

// The attributes of the row that is being read. Rows list theirs alike, so a name is looked for in the first row only.
class ReplyRow {
public:
    static constexpr std::size_t Missing = static_cast<std::size_t>(-1);

    // False: its attributes stand otherwise than those of the row before, and places that were found no longer hold.
    bool Read(XmlElement element);

    std::size_t FindPlace(const char* name) const;
    std::string_view At(std::size_t place) const { return place == Missing ? "" : m_attributes[place].value; }
    // Empty when it's missing. The name is remembered by its address: it must be a constant.
    std::string_view operator[](const char* name) const;

private:
    struct Attribute {
        const char* name = "";
        std::string_view value;
    };
    struct KnownName {
        const char* name;
        std::size_t place;
    };

    std::vector<Attribute> m_attributes;
    mutable std::vector<KnownName> m_knownNames;
};

inline std::string_view AttributeText(const ReplyRow& row, const char* name)
{
    return row[name];
}

}
