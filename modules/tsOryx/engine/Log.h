#pragma once

#include "libs/QOLog/QOLog.h"

namespace oryx {

extern CQOLog theTradeLog; // runs, with replies where wanted
extern CQOLog theSessionLog; // start, ciphers, transport

}
