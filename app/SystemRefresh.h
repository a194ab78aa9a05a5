#pragma once

#include "platform/text/string.h"
#include "util/Refresher.h"

#include <vector>

// What the quote service keeps copies of.
enum RefreshItem : int {
    RefreshNewsCategories = 0x10000,
    RefreshConfiguration = 0x20000,
    RefreshExchanges = 0x80000,
    RefreshSymbols = 0x400000, // as a step: with the exchange's id
    RefreshClassification = 0x800000,
};

CString GetRefreshItemName(int item); // RefreshSymbols with an id: the name of that exchange

// A refresh at the user's database server. Made on the user-interface thread.
class CRefreshJob : public CRefresher::Job {
public:
    CRefreshJob();

    bool Run() final;
    void Abort() final;

protected:
    virtual bool RunSteps() = 0;

private:
    CString m_server;
    CString m_key;
};

// Everything, for the first login of a session; reports each step before it runs.
class CSysUpdateRefresher : public CRefreshJob {
protected:
    bool RunSteps() override;
};

// The items that the user chose.
class CChosenRefresher : public CRefreshJob {
public:
    explicit CChosenRefresher(std::vector<int> items);

    CString BuildResultText() const; // after the end: a line for each item that was done

protected:
    bool RunSteps() override;

private:
    std::vector<int> m_items;
    std::vector<int> m_done;
};
