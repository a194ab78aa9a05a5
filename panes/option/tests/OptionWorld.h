#pragma once

#include "libs/qoSymbol/SymbolTable.h"
#include "libs/QOSProxy/QOSProxy.h"
#include "pages/pane/tests/PageWorld.h"

// A page for a user who may see options.
class OptionWorld : public PageWorld {
public:
    OptionWorld()
    {
        Receiver login;
        QOSLogin(login, "demo", "demo", "", "", "", "", "");
        EXPECT_TRUE(app.PumpUntil([&] { return !login.received.empty(); }, 20000));
        hub->GetSymbolTableMgr()->InitAuthorizedExch();
    }
};
