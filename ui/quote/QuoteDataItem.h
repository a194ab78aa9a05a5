#pragma once

#include "platform/text/string.h"

#include <array>
#include <climits>
#include <cstdint>

// The values of other fields that a cell's colors and marks depend on, by field id.
class QuoteAttributes {
public:
    void Set(int id, int value);
    int Get(int id) const; // INT_MIN when absent
    // Ids that only `other` has are not compared.
    bool AreIn(const QuoteAttributes& other) const;

private:
    struct Entry {
        int id = 0;
        int value = 0;
    };

    std::array<Entry, 6> m_entries; // a cell has at most five; in place, since every tick makes them anew
    int m_count = 0;
};

// One cell of a quote table.
class CQuoteDataItem {
public:
    int GetValue() const { return value; }
    int GetFieldId() const { return fieldId; }
    const CString& GetText() const { return text; }
    void SetText(const CString& newText) { text = newText, source = {}; }

    void SetHighlight(int isOn) { highlight = isOn; }
    int IsChanged() const { return changed; }
    void SetChanged(int isOn) { changed = isOn; }
    std::int64_t GetTextExtent() const { return changeStamp; }

    void SetAttr(int id, int attribute) { attributes.Set(id, attribute); }
    int GetAttr(int id) const { return attributes.Get(id); }
    bool SameAttributes(const CQuoteDataItem& other) const { return attributes.AreIn(other.attributes); }
    bool IsSameCell(const CQuoteDataItem& other) const
    {
        return value == other.value && fieldId == other.fieldId && text == other.text;
    }

    int value = 0; // the number behind the text; INT_MIN none, -1 before the symbol has any data
    CString text;
    int fieldId = 0;
    int highlight = 0;
    int changed = 0;
    int quoteField12 = INT_MIN; // deferred matching
    int statusCode = INT_MIN;
    int quoteField872 = INT_MIN; // state of the odd-lot market
    // Second of the last change plus one, by the local clock (CTime::GetCurrentTime), not the server's; 0 = only built.
    std::int64_t changeStamp = 0;
    QuoteAttributes attributes;

    // What the text was made of. While that stays the same, an update formats nothing.
    struct Source {
        int symbol = -1;
        int field = 0; // 0: the text depends on more than one number
        int value = 0;
        bool operator==(const Source&) const = default;
    } source;
};
