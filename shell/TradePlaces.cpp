#include "shell/TradePlaces.h"

#include "libs/orders/DealMgr.h"
#include "services/accounts/TradeSvcAccount.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"

namespace {

constexpr auto WasLeft = "left";

CString NameIn(const IMainFrame* frame, const CString& name)
{
    return FormatText("frame %d/%s", frame ? frame->FrameNumber() : 0, name);
}

// Only the login knows who has none. While nobody has one, no window could turn to him.
CString FindClientWithoutAccounts(const AccountChoice& bar)
{
    auto* users = GetActiveSvcAccount();
    auto client = users && DealMgr()->GetLogins().GetAccounts().empty() ? users->UID() : CString();
    for (int i = 0; users && i < users->GetUserCount(); ++i) {
        if (auto& uid = users->GetUserAt(i)->GetUID(); bar.IsFor(uid))
            client = uid;
    }
    return users && users->IsLoggedIn(client) ? client : CString();
}

}

TradePlace GetOrderBarPlace(const IMainFrame* frame)
{
    return { NameIn(frame, "order bar") };
}

CString FindClientOf(const IMainFrame* frame)
{
    AccountChoice bar("", GetOrderBarPlace(frame), {});
    auto client = bar.FindClient();
    return client.IsEmpty() ? FindClientWithoutAccounts(bar) : client;
}

IMainFrame* FindFrameOf(const CString& client)
{
    auto* manager = GetFrameMgr();
    auto* front = manager ? manager->GetActiveMainFrame() : nullptr;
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
    return { NameIn(frame, name), {}, GetOrderBarPlace(frame).name };
}

void LeavePlace(const TradePlace& place, std::int64_t activation)
{
    DealMgr()->GetLogins().GetPlaces().Set(place.name, WasLeft, std::to_string(activation), place.GetLife());
}

std::size_t FindPlaceLeftLast(const std::vector<TradePlace>& places)
{
    auto& memory = DealMgr()->GetLogins().GetPlaces();
    auto last
        = std::ranges::max_element(places, {}, [&](auto& place) { return atoll(memory.Get(place.name, WasLeft)); });
    return static_cast<std::size_t>(last - places.begin());
}
