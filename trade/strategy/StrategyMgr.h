#pragma once

#include "libs/files/UnsavedChanges.h"
#include "platform/text/time.h"
#include "platform/xml/dom.h"

#include <array>
#include <functional>
#include <memory>
#include <vector>

struct CStrategyUnit {
    CString ProdID;
    int Vol = 0; // contracts that are held; below 0 when sold
    double Price = 0; // that was ordered, then what its fills cost
    CString Order; // by the name that we gave it, until nothing of it waits any more
    int Ordered = 0; // with it; below 0 when sold
    int Filled = 0; // of it, without a sign; Vol has them
    bool Closes = false; // its fills end what the other units of the contract hold
    int Refused = 0; // of it, at once
    bool HasOwnPrice = false; // the user's, which no fill changes
    int LastDay = 0; // of its contract, yyyymmdd; 0: not known
    int PointValue = 0; // money; 0: not known
    double LastPrice = 0; // of its contract, once that has ended; 0: not known

    bool IsSold() const { return (Vol ? Vol : Ordered) < 0; }
};

// A strategy that the user has sent. He edits the legs and alert points in place and then calls OnChanged of the store.
struct CStrategyRecord {
    CString Key; // given by the store
    CString Account; // that it was sent for; empty: anybody's
    CString Tag; // of the orders that have opened it
    int CreateDate = 0; // yyyymmdd
    double Profit = 0, Loss = 0; // the points of its alerts
    double Gained = 0; // money, with the contracts that were closed; not a number: not known
    // Which legs were filled less than others when it was opened and when it was closed, until the user has closed the
    // box that says so.
    std::array<CString, 2> Unread;
    std::vector<CStrategyUnit> Units;

    bool ReadXml(const XmlNode& node);
    void WriteXml(XmlNode node) const;
};

// The user's sent strategies, in memory and in StrategyHistory.xml. Pointers to them hold until they are removed
// or loaded again. UI thread.
class CStrategyMgr {
public:
    static constexpr auto FileName = "StrategyHistory.xml";

    // `saveLater` is asked as UnsavedChanges says.
    explicit CStrategyMgr(std::function<void()> saveLater = {});

    bool Load(const CString& folder); // false: there is no file yet, or it was damaged and has been put aside
    bool Save(const CString& path = {}); // empty: where it was loaded from
    void SaveChanges(); // before they would be lost: lets the user try again when it fails
    void OnChanged() { m_changes.Add(); }

    CString AddStrategy(CStrategyRecord record); // the new key
    CStrategyRecord* FindStrategy(const CString& key);
    CStrategyRecord* GetStrategy(int index);
    int GetCount() const { return static_cast<int>(m_records.size()); }
    bool RemoveStrategy(const CString& key);

private:
    CString m_path;
    std::vector<std::unique_ptr<CStrategyRecord>> m_records;
    UnsavedChanges m_changes;
};

CStrategyMgr* StrategyMgr(); // the program's; null before it is made
CString NewStrategyKey(); // also tags the orders of one strategy
