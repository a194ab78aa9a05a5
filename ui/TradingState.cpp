/*
 * Turns a quote's state and direction codes into a badge or a name by looking them up in constant
 * tables. FindHalt and Find pick the row, and BadgeOf and NameOf make text and colors of it, so
 * badge and name agree on which state counts. A code without a row gives no badge and an empty
 * name.
 */
#include "ui/TradingState.h"

#include "libs/market/Fields.h"
#include "util/ColorSet.h"

namespace {

struct Kind {
    int code;
    UINT nameId;
    UINT badgeId;
    int textColorId;
    int fillColorId;
};

constexpr Kind Halts[] = { { market::StateSuspended, 40114, 64641, 551, 556 },
    { market::StateCloseDelayed, 40115, 64643, 553, 558 }, { market::StateOpenDelayed, 40118, 64642, 552, 557 } };
constexpr Kind Deferrals[]
    = { { market::DeferralFalling, 64644, 64640, 554, 559 }, { market::DeferralRising, 64645, 64640, 555, 560 } };
constexpr Kind HongKongSessions[] = { { market::StateClosingAuction, 40161, 64168, 613, 614 },
    { market::StateCoolingOff, 40162, 64169, 615, 616 }, { market::StateOpeningAuction, 40160, 64170, 617, 618 } };

const Kind* Find(std::span<const Kind> kinds, int code)
{
    auto found = std::ranges::find(kinds, code, &Kind::code);
    return found == kinds.end() ? nullptr : &*found;
}

const Kind* FindHalt(int state, int direction)
{
    // The state goes first: a suspended symbol with a rising deferral counts as suspended. The
    // direction is looked at only when the state is no halt.
    auto* halt = Find(Halts, state);
    return halt ? halt : Find(Deferrals, direction);
}

std::optional<StateBadge> BadgeOf(const Kind* kind, const CColorSet* colors)
{
    // Without a color set there is no badge at all; the names don't need one.
    if (!kind || !colors)
        return {};
    return StateBadge { GetString(kind->badgeId), colors->GetColor(kind->textColorId),
        colors->GetColor(kind->fillColorId) };
}

CString NameOf(const Kind* kind)
{
    return kind ? GetString(kind->nameId) : CString();
}

}

std::optional<StateBadge> GetHaltStateBadge(int state, int direction, const CColorSet* colors)
{
    return BadgeOf(FindHalt(state, direction), colors);
}

std::optional<StateBadge> GetHKSessionTag(int state, const CColorSet* colors)
{
    return BadgeOf(Find(HongKongSessions, state), colors);
}

std::optional<StateBadge> GetStateBadge(int state, int direction, const CColorSet* colors)
{
    // A deferral found by the direction also hides the Hong Kong session, as halts are asked
    // first.
    auto badge = GetHaltStateBadge(state, direction, colors);
    return badge ? badge : GetHKSessionTag(state, colors);
}

CString GetHaltStateText(int state, int direction)
{
    return NameOf(FindHalt(state, direction));
}

CString GetHKSessionName(int state)
{
    return NameOf(Find(HongKongSessions, state));
}
