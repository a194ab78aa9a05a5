#pragma once

#include "platform/backend/surface.h"
#include "platform/text/string.h"

#include <functional>

// An HTML text with its own styles, laid out for reading. It runs nothing and fetches nothing. Implemented in qt/.
class DocumentBackend {
public:
    virtual ~DocumentBackend() = default;
    virtual int SetWidth(int width) = 0; // gives the height that it then has
    virtual void Paint(Surface& target, int top) = 0; // from that line on
    virtual CString GetLinkAt(CPoint point) const = 0;
    // Each line of text that is at least partly between the two heights.
    virtual void ListLines(
        int top, int bottom, const std::function<void(const CRect& place, const CString& text)>& onLine) const
        = 0;
};
std::unique_ptr<DocumentBackend> CreateDocumentBackend(const CString& html);
