#pragma once

#include "platform/text/string.h"

#include <vector>

// What a reader sees of a simple page: paragraphs, lists and table rows as lines. Scripts and styles are left out.
CString TextOfHtml(std::string_view html);
// The same, followed by the addresses that stand behind other words.
CString TextWithAddresses(std::string_view html);
bool HasTags(std::string_view text); // "<30%" is none
// The text of the first element with that tag; empty when there is none.
CString TextOfTag(std::string_view html, std::string_view tag);

struct HtmlLink {
    CString text;
    CString address;
};
std::vector<HtmlLink> LinksOfHtml(std::string_view html);

// The bytes of a page in the encoding that it names, Big5 without one when they are no UTF-8.
CString DecodeHtml(std::string_view bytes, std::string_view contentType = {});
