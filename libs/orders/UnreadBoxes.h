#pragma once

#include "libs/orders/DealMgr.h"

// Boxes that tell clients what became of their own while they did something else. Others don't see them.
class UnreadBoxes {
public:
    // The results are of one client, who is told of them later if he doesn't read the box. One without a text isn't.
    void Show(CWnd* owner, const CString& text, UINT style, std::vector<UnreadResult> results,
        std::function<void()> onRead = {});
    void ShowOnlyTo(const std::vector<AccInfo>& accounts, const CString& service);
    bool IsAnyShown() const;
    std::vector<UnreadResult> ListUnread() const;
    void PutAway();

private:
    struct Box {
        HWND window;
        std::vector<UnreadResult> results;
        std::shared_ptr<bool> isRead;
    };

    std::vector<Box> m_boxes;
};
