#pragma once

#include "platform/afx.h"

#include <deque>

// What a page tells while the user works elsewhere. The page goes on meanwhile; its texts show one after the other.
class PageNotices {
public:
    explicit PageNotices(CWnd& page);

    void Add(const CString& text, const CString& title);

private:
    struct Notice {
        CString text, title;
        bool operator==(const Notice&) const = default;
    };
    struct Queue {
        CWnd& page;
        std::deque<Notice> notices; // the first is shown
    };
    static void ShowFirst(const std::shared_ptr<Queue>& queue);

    std::shared_ptr<Queue> m_queue;
};
