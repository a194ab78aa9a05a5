#pragma once

#include "platform/text/string.h"

#include <optional>
#include <vector>

struct CmdParam {
    CString name; // empty for a plain value
    CString value;

    bool operator==(const CmdParam&) const = default;
};

// Walks the arguments of the program: "/name value" and "-name value", or values alone.
class CCmdParser {
public:
    explicit CCmdParser(std::vector<CString> arguments)
        : m_arguments(std::move(arguments))
    {
    }

    std::optional<CmdParam> GetFirstParam();
    std::optional<CmdParam> GetNextParam();

private:
    std::vector<CString> m_arguments; // without the program itself
    std::size_t m_next = 0;
};
