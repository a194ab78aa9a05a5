#pragma once

#include "libs/program/QOLog.h"

namespace oryx {

extern CQOLog theTradeLog; // runs, with replies where wanted
extern CQOLog theSessionLog; // start, ciphers, transport

}
