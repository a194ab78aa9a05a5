#pragma once

#include "libs/broker/GxProxy2.h"

// A result code of an action: it may have been done. Ask before it is sent again.
constexpr int GXP_UNCLEAR = 8111;

// What the broker does once for one account, such as a subscription or a withdrawal, by the plug-in's command. Set the
// account, Sign (it does nothing where no certificate is asked for), Call. It is sent at most once.
int GxPRequest_Action(
    ITSObject* service, ITSRequest** request, oryx::Market market, int command, const ITSParam& parameters);
