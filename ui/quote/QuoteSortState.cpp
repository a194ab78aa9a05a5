/*
 * Finds and replaces the text kept for a field, comparing lengths by MbLen.
 */
#include "ui/quote/QuoteSortState.h"

#include "platform/text/mbcs.h"

bool CQuoteSortState::Lookup(int fieldId, CString& text) const
{
    auto found = m_longestText.find(fieldId);
    if (found == m_longestText.end())
        return false;
    text = found->second;
    return true;
}

void CQuoteSortState::OfferText(int fieldId, const CString& text)
{
    auto found = m_longestText.find(fieldId);
    // A field without a text counts as 0, so an empty text is never kept; among equally long ones
    // the first stays.
    if (MbLen(text) <= (found == m_longestText.end() ? 0 : MbLen(found->second)))
        return;
    SetText(fieldId, text);
    m_textChanged = 1;
}
