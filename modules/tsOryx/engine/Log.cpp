/*
 * Defines the two logs; RIRObj::Init gives both their storage.
 */
#include "modules/tsOryx/engine/Log.h"

namespace oryx {

CQOLog theTradeLog;
CQOLog theSessionLog;

}
