#pragma once

#include "demo/broker/Books.h"

#include <map>
#include <string>
#include <vector>

namespace broker {

void WritePrivateFile(
    const std::string& path, const std::string& text); // readable by its owner only; throws std::runtime_error

// Texts from which both sides derive their ciphers. Not built in: made anew or read from a file.
struct Keys {
    std::vector<std::string> phrases; // 32 pass-phrases of 19 to 106 characters
    std::string fieldKey; // 36 characters, in GUID form
    std::string checkText; // 14 characters

    static Keys Random();
    // Lines "phrase=...", "field=..." and "check=..."; throws std::runtime_error.
    static Keys Load(const std::string& path);
    void Save(const std::string& path) const;
};

struct AccountSetup {
    struct Stake {
        std::string code;
        Decimal quantity; // shares; contracts, short ones negative
        Decimal price;
        std::string orderType = "0";
    };
    // Two of the stakes, a bought and a sold one, that are listed as one position.
    struct Pair {
        std::string productType;
        std::string bought;
        std::string sold;
        Decimal quantity;
    };
    Market market = Market::Stocks;
    std::string id;
    std::string name;
    bool needsSignature = false;
    bool maySellFirst = false;
    std::map<std::string, Decimal> cash; // by currency
    std::vector<Stake> stakes;
    std::vector<Pair> pairs;
};

struct UserSetup {
    std::string id;
    std::string password;
    std::string name;
    std::string loginCode = "0"; // "17": the program must be updated first
    bool mustChangePassword = false;
    int certificateDays = 365; // until his certificate ends
    std::vector<std::string> managedIds; // further users whose accounts come with the login
    std::map<std::string, std::string> notices; // told at each login
    // A salesperson hears there of the securities and the futures of the next
    std::string salesChannel;
    std::string salesFuturesChannel;
    std::vector<std::string> followedAccounts;
    std::vector<AccountSetup> accounts;
};

struct Setup {
    std::vector<UserSetup> users;
    Keys keys;
    std::string webKey = "demonstration"; // the terminal's setting "WebKey"

    static Setup Default(); // the users that the README names, and random keys
    static Setup Load(const std::string& path); // XML; throws std::runtime_error
};

}
