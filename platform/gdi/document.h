#pragma once

#include "platform/gdi/dc.h"

class DocumentBackend;

// An HTML text with its own styles, laid out for reading. It runs nothing and fetches nothing.
class CHtmlDocument {
public:
    explicit CHtmlDocument(const CString& html);
    ~CHtmlDocument();

    int SetWidth(int width); // gives the height that it then has
    void Draw(CDC& dc, const CRect& place, int top); // from that line of the document on
    CString GetLinkAt(CPoint point) const; // of the document; empty: none

private:
    std::unique_ptr<DocumentBackend> m_backend;
};
