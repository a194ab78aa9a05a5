#pragma once

#include "news/model/NewsItem.h"

#include <deque>

class CNewsArray;

// Hands the ticker one headline after the other: what is new first, else the newest ones in turn.
class CMarqNewsBuffer {
public:
    static constexpr int Capacity = 10;

    void Update(const CNewsArray* news); // takes what it has not seen yet
    NewsItem TakeNext(); // null: there has been none
    void Clear();

private:
    std::deque<NewsItem> m_queue; // the newest first, as in the other one
    std::vector<NewsItem> m_newest; // of the last list that had any
    NewsItem m_last; // the newest that was ever queued
};
