/*
 * Shows boxes with results to the client they concern and keeps track of what he hasn't read. Show
 * shares a flag with the box's callback, ShowOnlyTo reveals or hides boxes by the accounts logged
 * in, and ListUnread must be called before PutAway, which forgets them all.
 */
#include "libs/orders/UnreadBoxes.h"

#include "libs/program/Unasked.h"

void UnreadBoxes::Show(
    CWnd* owner, const CString& text, UINT style, std::vector<UnreadResult> results, std::function<void()> onRead)
{
    std::erase_if(m_boxes, [](auto& box) { return *box.isRead; });
    auto isRead = std::make_shared<bool>(false);
    auto window = ShowUnasked(owner, text, style, [=](int button) {
        *isRead = button != 0;
        if (*isRead && onRead)
            onRead();
    });
    // Needs at least one result; the first one's service stands for the whole box.
    auto service = results.front().service;
    m_boxes.push_back({ window, std::move(results), isRead });
    ShowOnlyTo(DealMgr()->GetLogins(service).GetAccounts(), service); // its own may have left meanwhile
}

void UnreadBoxes::ShowOnlyTo(const std::vector<AccInfo>& accounts, const CString& service)
{
    for (auto& box : m_boxes) {
        // Without accounts nothing changes: boxes stay as they were, shown or hidden.
        if (accounts.empty() || !IsWindow(box.window) || box.results.front().service != service)
            continue;
        bool isHis = std::ranges::any_of(box.results, [&](auto& result) {
            bool isAnybodys = result.account.IsEmpty();
            return isAnybodys || HasAccount(accounts, result.account, result.accountKind);
        });
        RevealUnasked(box.window, isHis);
    }
}

bool UnreadBoxes::IsAnyShown() const
{
    return std::ranges::any_of(m_boxes, [](auto& box) { return IsWindow(box.window) && IsWindowVisible(box.window); });
}

std::vector<UnreadResult> UnreadBoxes::ListUnread() const
{
    std::vector<UnreadResult> unread;
    for (auto& box : m_boxes)
        std::ranges::copy_if(box.results, std::back_inserter(unread),
            [&](auto& result) { return !*box.isRead && !result.text.IsEmpty(); });
    return unread;
}

void UnreadBoxes::PutAway()
{
    // The list is emptied first, so whatever DestroyWindow sets off finds no boxes here.
    for (auto& box : std::exchange(m_boxes, {})) {
        if (!*box.isRead)
            DestroyWindow(box.window);
    }
}
