/*
 * Shows a page's notices one box at a time: Add queues a text and shows it when it is alone, and
 * the answer to each box brings up the next.
 */
#include "libs/web/PageNotices.h"

#include "libs/program/Unasked.h"

PageNotices::PageNotices(CWnd& page)
    : m_queue(std::make_shared<Queue>(page))
{
}

void PageNotices::Add(const CString& text, const CString& title)
{
    constexpr std::size_t MostNotices = 10; // of a page that never stops
    auto& notices = m_queue->notices;
    Notice added { text, title };
    // The shown notice stays in the queue until it is read, so it counts towards the ten and its
    // own repeat is dropped.
    if (notices.size() >= MostNotices || std::ranges::count(notices, added) > 0)
        return;
    notices.push_back(added);
    if (notices.size() == 1)
        ShowFirst(m_queue);
}

void PageNotices::ShowFirst(const std::shared_ptr<Queue>& queue)
{
    auto onRead = [page = std::weak_ptr(queue)](int button) {
        // The box holds the queue weakly: once PageNotices is gone, an answer does nothing.
        auto queue = page.lock();
        if (!queue)
            return;
        if (!button) // no frame is left to show the others
            return queue->notices.clear();
        queue->notices.pop_front();
        if (!queue->notices.empty())
            ShowFirst(queue);
    };
    auto& [text, title] = queue->notices.front();
    ShowUnasked(&queue->page, text, MB_OK, onRead, title);
}
