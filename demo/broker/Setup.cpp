/*
 * Builds the users, accounts and cipher texts that a broker starts with. Users come from XML,
 * either the text built in here or a file, and both ways go through ReadUsers. Keys are made at
 * random with each Setup, or read from and saved to a file of lines by Keys itself. Saving goes
 * through WritePrivateFile, which replaces a file as a whole.
 */
#include "demo/broker/Setup.h"

#include "demo/broker/Cipher.h"
#include "demo/broker/Text.h"

#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <pugixml.hpp>
#include <stdexcept>
#include <unistd.h>

namespace broker {

namespace {

// Made-up people of a firm that doesn't exist. A code with "*" means the first listed instrument that fits.
constexpr const char* DefaultUsers = R"(<Setup>
<User ID="K200000001" Password="demo0001" Name="示範一號" Manages="K200000002,K200000004">
  <Account Market="Stocks" ID="9800-0000017" SellFirst="1">
    <Cash Currency="TWD" Amount="50000000"/>
    <Stake Code="2330" Quantity="12345" Price="551"/>
    <Stake Code="2317" Quantity="30000" Price="101"/>
    <Stake Code="1101" Quantity="8000" Price="44.1"/>
    <Stake Code="2888" Quantity="20000" Price="9.5" OrderType="5"/>
  </Account>
  <Account Market="Stocks" ID="9800-0000025">
    <Cash Currency="TWD" Amount="3000000"/>
    <Stake Code="0050" Quantity="2500" Price="128.5"/>
  </Account>
  <Account Market="Futures" ID="9801-0000033">
    <Cash Currency="TWD" Amount="8000000"/>
    <Stake Code="FITX*" Quantity="2" Price="17620"/>
    <Stake Code="TXO*" Quantity="-3" Price="230"/>
  </Account>
  <Account Market="HongKong" ID="9802-0000041">
    <Cash Currency="TWD" Amount="2000000"/>
    <Cash Currency="HKD" Amount="1500000"/>
    <Cash Currency="USD" Amount="200000"/>
    <Stake Code="0700" Quantity="800" Price="298"/>
    <Stake Code="AAPL" Quantity="12.5" Price="171.2"/>
  </Account>
</User>
<User ID="K200000002" Password="demo0002" Name="示範二號">
  <Account Market="Stocks" ID="9800-0000058">
    <Cash Currency="TWD" Amount="5000000"/>
    <Stake Code="2330" Quantity="2000" Price="560"/>
  </Account>
</User>
<User ID="K200000003" Password="demo0003" Name="示範三號">
  <Account Market="Stocks" ID="9800-0000066" Signature="1">
    <Cash Currency="TWD" Amount="5000000"/>
    <Stake Code="2317" Quantity="5000" Price="99"/>
  </Account>
</User>
<User ID="K200000004" Password="demo0004" Name="示範四號">
  <Account Market="Futures" ID="9801-0000074">
    <Cash Currency="TWD" Amount="4000000"/>
  </Account>
</User>
<User ID="K200000005" Password="demo0005" Name="示範五號"/>
<User ID="K200000006" Password="demo0006" Name="示範六號">
  <Notice Key="PwdAlert" Msg="1"/>
  <Account Market="Stocks" ID="9800-0000106"><Cash Currency="TWD" Amount="1000000"/></Account>
</User>
<User ID="K200000007" Password="demo0007" Name="示範七號">
  <Notice Key="CAStatus" Msg="您尚未申請憑證，部分交易將無法使用。"/>
  <Account Market="Stocks" ID="9800-0000107"><Cash Currency="TWD" Amount="1000000"/></Account>
</User>
<User ID="K200000008" Password="demo0008" Name="示範八號">
  <Notice Key="TwoStage" Msg="您的帳號須完成兩階段認證才能交易，是否現在前往憑證中心？"/>
  <Account Market="Stocks" ID="9800-0000108"><Cash Currency="TWD" Amount="1000000"/></Account>
</User>
<User ID="K200000009" Password="demo0009" Name="示範九號">
  <Notice Key="Birthday" Msg="Y"/>
  <Account Market="Stocks" ID="9800-0000109"><Cash Currency="TWD" Amount="1000000"/></Account>
</User>
<User ID="K200000010" Password="demo0010" Name="示範十號">
  <Notice Key="FirstLogin" Msg="Y"/>
  <Account Market="Stocks" ID="9800-0000110"><Cash Currency="TWD" Amount="1000000"/></Account>
</User>
<User ID="K200000011" Password="demo0011" Name="示範十一號">
  <Notice Key="KYC" Msg="Y"/>
  <Account Market="Stocks" ID="9800-0000111"><Cash Currency="TWD" Amount="1000000"/></Account>
</User>
<User ID="K200000012" Password="demo0012" Name="示範十二號" CertificateDays="10">
  <Account Market="Stocks" ID="9800-0000112" Signature="1"><Cash Currency="TWD" Amount="1000000"/></Account>
</User>
<User ID="K200000013" Password="demo0013" Name="示範十三號" CertificateDays="-1">
  <Account Market="Stocks" ID="9800-0000113" Signature="1"><Cash Currency="TWD" Amount="1000000"/></Account>
</User>
<User ID="K200000014" Password="demo0014" Name="示範十四號">
  <Notice Key="FuturesLogin" Msg="Y"/>
  <Account Market="Stocks" ID="9800-0000114"><Cash Currency="TWD" Amount="1000000"/></Account>
  <Account Market="Futures" ID="9801-0000114"><Cash Currency="TWD" Amount="4000000"/></Account>
</User>
<User ID="K200000015" Password="demo0015" Name="示範十五號" ChangePassword="1">
  <Account Market="Stocks" ID="9800-0000115"><Cash Currency="TWD" Amount="1000000"/></Account>
</User>
<User ID="K200000016" Password="demo0016" Name="示範十六號">
  <Notice Key="Notice" Msg="/zoltweb/notice.html"/>
  <Notice Key="NoticeCookie" Msg="demo-1"/>
  <Account Market="Stocks" ID="9800-0000116"><Cash Currency="TWD" Amount="1000000"/></Account>
</User>
<User ID="K200000017" Password="demo0017" Name="示範十七號" LoginCode="17"/>
<User ID="K200000020" Password="demo0020" Name="示範營業員" SalesChannel="TDF1" SalesFuturesChannel="TDF2" Follows="9800-1234567,9801-0045678"/>
<User ID="K200000021" Password="demo0021" Name="示範客戶">
  <Account Market="Stocks" ID="9800-1234567">
    <Cash Currency="TWD" Amount="20000000"/>
    <Stake Code="2317" Quantity="3000" Price="101"/>
  </Account>
  <Account Market="Futures" ID="9801-0045678">
    <Cash Currency="TWD" Amount="8000000"/>
    <Stake Code="FITX*" Quantity="1" Price="17620"/>
  </Account>
</User>
</Setup>)";

// Any other name, and a missing attribute too, means Stocks.
Market MarketOf(const std::string& name)
{
    if (name == "Futures")
        return Market::Futures;
    return name == "HongKong" ? Market::HongKong : Market::Stocks;
}

// Relies on pugixml's null objects: a missing node has no children and a missing attribute has an
// empty value. Absent parts therefore leave empty fields or defaults and raise no error, and a
// document without a Setup element gives no users.
std::vector<UserSetup> ReadUsers(const pugi::xml_document& document)
{
    std::vector<UserSetup> users;
    for (auto userNode : document.child("Setup").children("User")) {
        UserSetup user;
        user.id = userNode.attribute("ID").value();
        user.password = userNode.attribute("Password").value();
        user.name = userNode.attribute("Name").value();
        // The default must be repeated here, as an absent attribute would otherwise overwrite the
        // field's own "0" with an empty text.
        user.loginCode = userNode.attribute("LoginCode").as_string("0");
        user.mustChangePassword = userNode.attribute("ChangePassword").as_bool();
        // Passing the field's present value as the default keeps the 365 days of UserSetup when
        // the attribute is absent. Negative values are possible, as for a certificate that has
        // already ended.
        user.certificateDays = userNode.attribute("CertificateDays").as_int(user.certificateDays);
        user.managedIds = Split(userNode.attribute("Manages").value(), ',');
        user.salesChannel = userNode.attribute("SalesChannel").value();
        user.salesFuturesChannel = userNode.attribute("SalesFuturesChannel").value();
        user.followedAccounts = Split(userNode.attribute("Follows").value(), ',');
        // Notices are stored by key, so of two with the same key the later one remains.
        for (auto notice : userNode.children("Notice"))
            user.notices[notice.attribute("Key").value()] = notice.attribute("Msg").value();
        for (auto node : userNode.children("Account")) {
            AccountSetup account;
            account.market = MarketOf(node.attribute("Market").value());
            account.id = node.attribute("ID").value();
            // Accounts have no name in the XML; they take that of the user they stand under.
            account.name = user.name;
            account.needsSignature = node.attribute("Signature").as_bool();
            account.maySellFirst = node.attribute("SellFirst").as_bool();
            // One amount is kept per currency: a second Cash element for the same currency
            // replaces the first and isn't added to it.
            for (auto cash : node.children("Cash"))
                account.cash[cash.attribute("Currency").value()] = Decimal::Parse(cash.attribute("Amount").value());
            // The values are given by position, so their order must stay that of the fields in
            // AccountSetup::Stake. Codes with "*" are stored as they are and not resolved here.
            for (auto stake : node.children("Stake"))
                account.stakes.push_back({ stake.attribute("Code").value(),
                    Decimal::Parse(stake.attribute("Quantity").value()),
                    Decimal::Parse(stake.attribute("Price").value()), stake.attribute("OrderType").as_string("0") });
            user.accounts.push_back(account);
        }
        users.push_back(user);
    }
    return users;
}

}

// Writes to a neighbouring file first and then renames it over the old one. Whoever opens the path
// meanwhile finds either the old text or the complete new one, not a half-written file.
void WritePrivateFile(const std::string& path, const std::string& text)
{
    std::string temporary = path + ".new";
    // The temporary file lies beside the target because rename can't cross file systems. O_TRUNC
    // empties one left over from an interrupted attempt, and O_CLOEXEC keeps the descriptor out of
    // programs started by this one.
    int file = open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    // A write that takes fewer bytes than asked counts as a failure; it isn't continued.
    bool isWritten = file >= 0 && write(file, text.data(), text.size()) == ssize_t(text.size());
    // close stands first in the condition, so that the descriptor is released even after a failed
    // write. Its own result counts too, since some errors are only reported there.
    if (file >= 0)
        isWritten = close(file) == 0 && isWritten;
    // If writing failed, rename isn't reached and the old file stays as it was.
    if (!isWritten || std::rename(temporary.c_str(), path.c_str()))
        throw std::runtime_error(path + ": " + std::strerror(errno));
}

// The counts and lengths made here are the ones that Load insists on, so a change to either needs
// the same change in the other.
Keys Keys::Random()
{
    Keys keys;
    // Each phrase has one word and 3 to 7 more. With words of six characters that makes 27
    // characters for i = 0 (four words, three spaces) and 55 for i = 4 (eight words, seven
    // spaces), within the range noted at Keys.
    for (int i = 0; i < 32; ++i) {
        std::string phrase = RandomText(6);
        for (int word = 0; word < 3 + i % 5; ++word)
            phrase += " " + RandomText(6);
        keys.phrases.push_back(phrase);
    }
    auto digits = [](std::size_t count) {
        std::string text = RandomBytes(count);
        // The low four bits of a byte pick the digit: 0xB7 gives 7. As 256 is a multiple of 16,
        // each digit is equally likely, and the mask keeps the index in range even where char is
        // signed.
        for (char& c : text)
            c = "0123456789ABCDEF"[c & 15];
        return text;
    };
    // 32 digits and four dashes make the 36 characters.
    keys.fieldKey = digits(8) + "-" + digits(4) + "-" + digits(4) + "-" + digits(4) + "-" + digits(12);
    keys.checkText = RandomText(14);
    return keys;
}

// A file that can't be opened yields no lines and so ends in the same exception as an incomplete
// one.
Keys Keys::Load(const std::string& path)
{
    std::ifstream file(path);
    Keys keys;
    for (std::string line; std::getline(file, line);) {
        // Only the first equals sign separates, so a value may contain more of them. Lines without
        // one are skipped, as are unknown names further down.
        auto equals = line.find('=');
        if (equals == line.npos)
            continue;
        std::string name = line.substr(0, equals);
        std::string value = line.substr(equals + 1);
        // Phrases gather in the order of their lines, while a repeated "field" or "check" replaces
        // the earlier value.
        if (name == "phrase")
            keys.phrases.push_back(value);
        else if (name == "field")
            keys.fieldKey = value;
        else if (name == "check")
            keys.checkText = value;
    }
    // Only the number of phrases and the two lengths are checked, not the length of a phrase or
    // the characters used.
    if (keys.phrases.size() != 32 || keys.fieldKey.size() != 36 || keys.checkText.size() != 14)
        throw std::runtime_error(path + ": not a complete set of keys");
    return keys;
}

// Phrases are written in their order, and Load reads them back in the same one, so each keeps its
// index.
void Keys::Save(const std::string& path) const
{
    std::string text;
    for (auto& phrase : phrases)
        text += "phrase=" + phrase + "\n";
    text += "field=" + fieldKey + "\ncheck=" + checkText + "\n";
    WritePrivateFile(path, text);
}

Setup Setup::Default()
{
    pugi::xml_document document;
    document.load_string(DefaultUsers);
    // Each call makes other keys. Whoever shares ciphers with the broker needs the keys of this
    // very Setup, not those of a second call.
    return { ReadUsers(document), Keys::Random() };
}

// The file describes users only; the keys are random here as well, and saved ones have to be read
// with Keys::Load.
Setup Setup::Load(const std::string& path)
{
    pugi::xml_document document;
    // This catches files that can't be read or parsed. Well-formed XML with other elements passes
    // and gives a Setup without users.
    if (auto result = document.load_file(path.c_str()); !result)
        throw std::runtime_error(path + ": " + result.description());
    return { ReadUsers(document), Keys::Random() };
}

}
