#pragma once

#include "libs/alerts/AlertHit.h"

#include <future>
#include <span>
#include <vector>

// A day of alerts begins at five in the morning, when the last session of the night is over. yyyymmdd; 0 without a
// connection.
constexpr int AlertDayStart = 50000; // hhmmss
int GetAlertDay();
int GetAlertDay(const WVSymbolAlertCenterDataItem& hit);

// The numbers of a hit, by their names in the file and the fields of a quote.
struct AlertNumber {
    const char* name;
    double WVSymbolAlertCenterDataItem::* member;
    int field;
};
std::span<const AlertNumber> GetAlertNumbers();

void SetOwnOrigin(WVSymbolAlertCenterDataItem& hit, int direction); // from a condition of the user

// What the user's conditions have found today, and before that what he hasn't seen yet. One file for each day.
class HitHistory {
public:
    void SetFolder(const CString& folder); // of another user
    bool BeginDay(); // true when a new one has begun, or the first
    void Store(); // begins to write what is new
    bool IsStored(); // all of it
    void Finish(); // with all of it
    void Add(AlertHit hit);
    void MarkSeen();
    bool AreAllSeen() const { return m_seenCount == m_hits.size(); }

    const std::vector<AlertHit>& GetHits() const { return m_hits; }
    std::vector<AlertHit> GetTodaysHits() const;

private:
    bool IsWriting(); // a part of it
    CString GetFile(int day) const;
    bool Read(int day); // false: there is no such file
    void DropSeen();

    std::vector<AlertHit> m_hits;
    std::size_t m_seenCount = 0; // the first ones
    CString m_folder;
    int m_day = 0;
    bool m_isStored = true; // or on its way
    std::future<bool> m_writing; // false: it has failed
};
