#pragma once

#include "platform/text/string.h"

#include <optional>
#include <set>

// The pages of text that the Hong Kong service has.
class TelePages {
public:
    static constexpr const char* StartPage = "9999.HK";

    void Load();
    bool Has(const CString& id) const { return id == StartPage || m_ids.contains(id); }

private:
    std::set<CString> m_ids;
};

// What the user typed as the id of a page: "1" and "1.hk" are "0001.HK".
std::optional<CString> ParseTelePage(const CString& text);
