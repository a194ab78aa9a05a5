#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(SidePanel, ItsTreesChooseListAndSymbol)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.SavePicture("/tmp/site_0.png");
}
