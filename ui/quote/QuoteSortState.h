#pragma once

#include "platform/coll/arrays.h"

#include <map>

using FieldTexts = std::map<int, CString>; // by field id

// The longest text that each field of a quote table has shown, for the automatic column widths.
class CQuoteSortState {
public:
    void Reset() { *this = {}; }

    // A longer text came since the flag was cleared.
    int IsChanged() const { return m_textChanged; }
    void SetChanged(int isChanged) { m_textChanged = isChanged; }
    // Non-zero: the next fit has to measure all rows, the texts kept here won't do.
    int GetState() const { return m_fullPassPending; }
    void SetState(int isFullPassPending) { m_fullPassPending = isFullPassPending; }

    bool Lookup(int fieldId, CString& text) const;
    const FieldTexts& GetTexts() const { return m_longestText; }
    void SetText(int fieldId, const CString& text) { m_longestText[fieldId] = text; }
    // Keeps the text, and sets the flag, when it is longer than the field's.
    void OfferText(int fieldId, const CString& text);

private:
    int m_textChanged = 0;
    int m_fullPassPending = 1;
    FieldTexts m_longestText;
};
