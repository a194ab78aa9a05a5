/*
 * Writes alert conditions as one line of text, reads them back, and keeps a list of checked signal
 * ids in step with them. A parsed condition has position -1 until RebuildCheckedAlertIDs has run,
 * as the text holds no positions.
 */
#include "panes/quote/AlertConditions.h"

#include "libs/qoUtil/AttrSet.h"
#include "libs/qoUtil/StrUtil.h"

#include <algorithm>
#include <array>

namespace {

struct BuiltInSignals {
    int market;
    std::array<const char*, 2> ids; // by variant
};

constexpr BuiltInSignals BuiltIn[] = {
    { AlertCondition::Taiwan, { "AL000134.TW", "AL000135.TW" } },
    { AlertCondition::HongKong, { "AL000057.HK", "AL000058.HK" } },
    { AlertCondition::Shanghai, { "AL000064.SH", "AL000065.SH" } },
};

// Cuts the first field off `rest`, so that successive calls read successive numbers. 0 when no
// field is left.
int CutNumber(CString& rest)
{
    CString field;
    int number = 0;
    if (CStrUtil::GetNextField(rest, field, ','))
        attr_text::Read(field, number);
    return number;
}

}

bool FormatAlertConditions(const AlertConditions& conditions, CString& text)
{
    text.Empty();
    for (auto& condition : conditions) {
        if (condition.parameters.empty())
            continue;
        text.AppendFormat("%s%d,%d,%d,%s", text.IsEmpty() ? "" : ";", condition.market, condition.variant,
            condition.isEnabled ? 1 : 0, attr_text::Write(condition.parameters));
    }
    return !text.IsEmpty();
}

bool ParseAlertConditions(const CString& text, AlertConditions& conditions)
{
    for (CString rest = text, record; CStrUtil::GetNextField(rest, record, ';');) {
        auto& condition = conditions.emplace_back();
        condition.market = CutNumber(record);
        condition.variant = CutNumber(record);
        condition.isEnabled = CutNumber(record);
        // Whatever follows the three leading numbers is a parameter: "1,0,1,500,20" gives market
        // 1, variant 0, enabled, and the parameters 500 and 20.
        while (!record.IsEmpty())
            condition.parameters.push_back(CutNumber(record));
    }
    return !text.IsEmpty();
}

void RebuildCheckedAlertIDs(AlertConditions& conditions, std::vector<CString>& checkedIds)
{
    // All built-in ids go first, so that those of disabled conditions vanish and none is entered
    // twice. Other ids keep their order.
    for (auto& signals : BuiltIn) {
        for (auto* id : signals.ids)
            std::erase(checkedIds, id);
    }
    for (auto& signals : BuiltIn) {
        for (auto& condition : conditions) {
            if (condition.market != signals.market || !condition.isEnabled)
                continue;
            auto isKnown = condition.variant == 0 || condition.variant == 1;
            // Taken before the id is appended, so the size is the index it will get: 3 behind
            // three other ids.
            condition.position = isKnown ? static_cast<int>(checkedIds.size()) : -1;
            if (isKnown)
                checkedIds.push_back(signals.ids[static_cast<std::size_t>(condition.variant)]);
        }
    }
}
