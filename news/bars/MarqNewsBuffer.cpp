/*
 * Queues unseen headlines ahead of waiting ones and repeats the newest when the queue runs dry.
 */
#include "news/bars/MarqNewsBuffer.h"

#include "news/model/NewsArray.h"

void CMarqNewsBuffer::Update(const CNewsArray* news)
{
    // An empty list keeps the old headlines running.
    if (!news || !news->GetCount())
        return;
    m_newest.clear();
    for (int i = 0; i < std::min(news->GetCount(), Capacity); ++i)
        m_newest.push_back(std::make_shared<CNewsItem>(*news->GetItem(i)));
    // Lists begin with the newest, so the place of the last known headline is the number of new
    // ones: found at 2, items 0 and 1 are queued. If it is gone, the whole copy counts as new.
    auto known = m_last ? news->FindItem(m_last->record) : -1;
    auto newCount = known < 0 ? std::ssize(m_newest) : std::min<std::ptrdiff_t>(known, std::ssize(m_newest));
    m_queue.insert(m_queue.begin(), m_newest.begin(), m_newest.begin() + newCount);
    // Cuts from the back, where the oldest wait.
    if (m_queue.size() > Capacity)
        m_queue.resize(Capacity);
    m_last = m_newest.front();
}

NewsItem CMarqNewsBuffer::TakeNext()
{
    if (m_queue.empty())
        m_queue.assign(m_newest.begin(), m_newest.end());
    if (m_queue.empty())
        return {};
    auto next = std::move(m_queue.front());
    m_queue.pop_front();
    return next;
}

void CMarqNewsBuffer::Clear()
{
    *this = {};
}
