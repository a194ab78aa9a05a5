/*
 * Provides the two factories through which the program gets its quotes and its users, here a
 * SmallFeed and a directory with one fixed account.
 */
#include "libs/connect/Connect.h"
#include "tests/feed/SmallFeed.h"

namespace {

// One user, who sees stocks of Taiwan in real time.
class SmallDirectory : public market::Directory {
public:
    market::LoginAnswer Login(std::string_view user, std::string_view password) override
    {
        // Both have to match exactly; any other pair gets the same refusal.
        if (user != "small" || password != "feed")
            return { market::LoginWrongPassword };
        market::Account account { .id = "small", .fullId = "small", .name = "小戶" };
        account.exchanges = { { .id = "1", .realTime = "1" } };
        // The account brings its own list, naming the three symbols that SmallFeed makes.
        account.userItems[{ ConfigurationText, "SymbolList" }]
            = "<SymbolList Default=\"0\"><List Name=\"三檔\" Value=\"9001.TW,9002.TW,9003.TW\"/></SymbolList>";
        return { market::LoginAccepted, {}, std::move(account) };
    }

private:
    static constexpr int ConfigurationText = 24;
};

}

std::shared_ptr<market::Feed> ConnectFeed()
{
    return std::make_shared<SmallFeed>();
}

std::shared_ptr<market::Directory> ConnectDirectory()
{
    return std::make_shared<SmallDirectory>();
}
