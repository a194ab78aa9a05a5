#pragma once

#include "panes/quote/QuoteGridPane.h"
#include "panes/quote/QuoteRowEntry.h"

#include <span>

class CQuoteModeData;

// The pane around a quote table, as the parts of the table see it.
class IQuoteTablePane : public IQuoteGridPane {
public:
    virtual CQuoteModeData* GetQuoteModeData() const = 0; // may be null; never kept
    virtual std::span<const CQuoteRowEntry> GetScreenRows() const = 0;
    virtual bool HasListAndColumns() const = 0;

    virtual void SubscribeVisibleRows() = 0; // others are on the screen now
    virtual void OnColumnWidthsChanged() = 0; // in the settings

protected:
    ~IQuoteTablePane() = default;
};
