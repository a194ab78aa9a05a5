/*
 * Ties trade windows to main frames by names such as "frame 2/order bar", and finds the client
 * that a frame works for and the window that was left last. LeavePlace writes under the name that
 * FindPlaceLeftLast reads, so a window must give both the same place. FindFrameOf compares clients
 * through FindClientOf.
 */
#include "shell/TradePlaces.h"

#include "libs/orders/DealMgr.h"
#include "services/accounts/TradeSvcAccount.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"

namespace {

constexpr auto WasLeft = "left";

CString NameIn(const IMainFrame* frame, const CString& name)
{
    // No frame counts as number 0, which keeps its places apart from those of frame 1.
    return FormatText("frame %d/%s", frame ? frame->FrameNumber() : 0, name);
}

// While nobody has an account no window can turn to whoever is signed in. Those of one who has left wait for him.
CString FindClientWithoutAccounts()
{
    auto& logins = DealMgr()->GetLogins();
    auto* users = GetActiveSvcAccount();
    if (!users || !logins.GetAccounts().empty())
        return {};
    auto* last = users->FindAccount(logins.GetPlaces().GetUser());
    // A last user who is signed out keeps the answer empty even while another is signed in. One
    // whom the accounts don't know holds nothing up.
    bool isAwaited = last && !last->IsLoggedIn();
    return !isAwaited && users->IsLoggedIn(users->UID()) ? users->UID() : CString();
}

}

TradePlace GetOrderBarPlace(const IMainFrame* frame)
{
    return { NameIn(frame, "order bar") };
}

CString FindClientOf(const IMainFrame* frame)
{
    auto client = AccountChoice("", GetOrderBarPlace(frame), {}).FindClient();
    return client.IsEmpty() ? FindClientWithoutAccounts() : client;
}

IMainFrame* FindFrameOf(const CString& client)
{
    auto* manager = GetFrameMgr();
    auto* front = manager ? manager->GetActiveMainFrame() : nullptr;
    // The front frame is asked first, so it wins where several work for the client.
    if (!front || client.IsEmpty() || FindClientOf(front) == client)
        return front;
    for (int i = 0; i < manager->GetMainFrameCount(); ++i) {
        if (auto* frame = manager->GetMainFrame(i); FindClientOf(frame) == client)
            return frame;
    }
    return front;
}

TradePlace GetPlaceIn(const IMainFrame* frame, const CString& name)
{
    return { NameIn(frame, name), GetOrderBarPlace(frame).name };
}

TradePlace GetWindowPlace(const IMainFrame* frame, const CString& name)
{
    // The order bar is the third member here but the second in GetPlaceIn; that is the whole
    // difference between the two.
    return { NameIn(frame, name), {}, GetOrderBarPlace(frame).name };
}

void LeavePlace(const TradePlace& place, std::int64_t activation)
{
    DealMgr()->GetLogins().GetPlaces().Set(place.name, WasLeft, std::to_string(activation), place.GetLife());
}

std::size_t FindPlaceLeftLast(const std::vector<TradePlace>& places)
{
    auto& memory = DealMgr()->GetLogins().GetPlaces();
    // Compared as numbers, for as text "9" would be greater than "10". Of equals max_element takes
    // the first. No places at all give 0, which is then no valid index.
    auto last
        = std::ranges::max_element(places, {}, [&](auto& place) { return atoll(memory.Get(place.name, WasLeft)); });
    return static_cast<std::size_t>(last - places.begin());
}
