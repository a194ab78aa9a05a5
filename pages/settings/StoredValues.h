#pragma once

#include "libs/files/AttrSet.h"

// For settings whose values are members of one struct, named as they are stored: what visits their keys and members.
namespace stored_values {

// A missing attribute leaves the default.
template <class Values> auto ReadOptional(const CAttrSetHelper& attributes, Values& values)
{
    return [&attributes, &values, defaults = Values()](
               const char* key, auto member) { attributes.GetOptionalAttr(key, values.*member, defaults.*member); };
}

template <class Values> auto Write(CAttrSetHelper& attributes, const Values& values)
{
    return [&attributes, &values](const char* key, auto member) { attributes.SetAttr(key, values.*member); };
}

// Only those that differ from their defaults.
template <class Values> auto WriteChanged(CAttrSetHelper& attributes, const Values& values)
{
    return [&attributes, &values, defaults = Values()](const char* key, auto member) {
        if (values.*member != defaults.*member)
            attributes.SetAttr(key, values.*member);
    };
}

// A value out of its range gives way to its default.
template <class Values> auto KeepWithin(Values& values)
{
    return [&values, defaults = Values()](int Values::* member, int low, int high) {
        if (values.*member < low || values.*member > high)
            values.*member = defaults.*member;
    };
}

}
