#include "trade/strategy/StrategyPane.h"
