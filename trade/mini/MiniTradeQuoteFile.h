#pragma once

#include "platform/xml/dom.h"

#include <functional>

// What the quotes of the mini trade windows keep from one start to the next. Its writer knows more elements than these:
// they stay as they are.
class MiniTradeQuoteFile {
public:
    MiniTradeQuoteFile(); // an absent, damaged or old file makes way for the defaults

    int GetFontSize() const;
    void SetFontSize(int size);
    bool IsSynchronized() const; // the quote of one symbol and the order forms follow each other
    void SetSynchronized(bool isOn);

    static CString GetPath();

private:
    bool Load();
    void Save() const;
    void Change(const std::function<void(XmlDocument& document)>& change); // another window may have changed the rest
    static XmlNode TickQuoteOf(const XmlDocument& document) { return document.SelectNode("/Mode/TickQuote"); }

    XmlDocument m_document;
};
