#pragma once

#include "platform/text/string.h"

#include <optional>
#include <vector>

// What a light compares. The first two are shares of the sum, from the left.
struct LightKind {
    enum Comparison {
        WithQuarterHourAgo, // as it is now, and as it was
        WithDay, // the last quarter of an hour, and the whole day
    };
    enum Rule { TwoFields, AverageSizes, IssueStates, IssueValues, TickVolumes };

    int set = 0;
    int left = 0;
    int right = 0;
    UINT leftLabel = 0;
    UINT rightLabel = 0;
    Comparison comparison = WithQuarterHourAgo;
    Rule rule = TwoFields;

    bool HasFiveParts() const { return rule == IssueStates || rule == IssueValues; }
};

// One of the lights that a user can choose. Pages store its code.
struct Light {
    int code = 0;
    int market = 0; // also its category
    const char* symbol = "";
    const LightKind* kind = nullptr;
    CString name;
};

constexpr int LightMarketCount = 6;
CString GetLightMarketName(int market);
const std::vector<Light>& GetLights(); // by market, in the order of their codes
const Light* FindLight(int code); // null for a code that means nothing
