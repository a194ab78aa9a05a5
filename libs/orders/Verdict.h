#pragma once

#include "platform/text/string.h"

#include <optional>

// What a check says of what is to leave for the broker. Only what is valid leaves; the reason is for the reader alone.
class Verdict {
public:
    static Verdict Valid() { return {}; }
    Verdict(const CString& reason) // why it stays here
        : m_reason(reason)
    {
    }

    bool IsValid() const { return !m_reason; }
    CString GetReason() const { return m_reason.value_or(CString()); }

private:
    Verdict() = default;

    std::optional<CString> m_reason;
};
