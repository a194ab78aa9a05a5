#pragma once

#include "libs/alerts/AlertHit.h"

#include <vector>

// What the strategies have found today, up to now, the oldest first. User-interface thread.
std::vector<AlertHit> ReadTodaysStrategyHits();
