/*
 * Serves batches that mix markets, and smaller pages for quotas, day trades, symbol lists and user
 * files. ForEachBlock parses the XML of a batch, picks the MarketRows of each block and hands
 * every row to NewOrders or CancelOrders, which then use that market's own reader and writer.
 * Symbol lists and user files are kept in the Core under the session's user.
 */
#include "demo/broker/Pages.h"

#include <algorithm>
#include <pugixml.hpp>

namespace broker {

namespace {

// Both "S" and "EMG" use the stock rows. Null means an unknown market, and the caller has to test
// for it.
const MarketRows* RowsOf(const std::string& market)
{
    if (market == "S" || market == "EMG")
        return &StockRows;
    return market == "F" ? &FuturesRows : market == "HK" ? &HongKongRows : nullptr;
}

// Calls `each` for every order of the blocks in p0, its row in the form of a batch: the account, then the values.
void ForEachBlock(PageRequest& request, XmlWriter& xml,
    const std::function<void(Account&, const MarketRows&, const std::vector<std::string>&)>& each)
{
    pugi::xml_document document;
    if (!document.load_string(request.P(0).c_str()) || !document.child("Result").child("Data"))
        throw PageError { "E030", "委託內容格式錯誤" };
    // Counts on across the blocks, so two blocks of two rows are numbered 1 to 4.
    int number = 0;
    for (auto block : document.child("Result").children("Data")) {
        std::string market = block.attribute("mk").value();
        const MarketRows* rows = RowsOf(market);
        // A PageError here leaves the loop, so later blocks are not read.
        if (!rows)
            throw PageError { "E102", "不支援的市場" };
        xml.Open("Data", { { "id", block.attribute("id").value() }, { "mk", market } });
        for (auto node : block.children("Row")) {
            std::vector<std::string> row { node.attribute("aid").value() };
            // Reads p0, p1 and so on until one is missing. A gap ends the row: with p0, p1 and p3,
            // only the first two are taken, so empty values must be sent as empty attributes.
            for (int i = 0; auto value = node.attribute(("p" + std::to_string(i)).c_str()); ++i)
                row.push_back(value.value());
            AnswerRow(request, ++number, xml, [&] {
                // The account is looked up per row, since the rows of one block may name different
                // ones. The signature belongs to the block and is checked for each account before
                // the order is handled, so a failed check places nothing.
                Account& account = request.AccountOf(row[0]);
                CheckSignature(request.core, account, block.child_value("CA1"), block.child_value("CA2"),
                    block.child_value("CA3"));
                each(account, *rows, row);
            });
        }
        xml.Close();
    }
}

void NewOrders(PageRequest& request, XmlWriter& xml)
{
    ForEachBlock(request, xml, [&](Account& account, const MarketRows& rows, const std::vector<std::string>& row) {
        PlaceOrder(request, rows.readNew(account, row), RowPlace::BatchAnswer, rows.write, xml);
    });
}

void CancelOrders(PageRequest& request, XmlWriter& xml)
{
    ForEachBlock(request, xml, [&](Account& account, const MarketRows& rows, const std::vector<std::string>& row) {
        ChangeOrder(request, account, rows.readChange(row), RowPlace::BatchAnswer, rows.write, xml);
    });
}

// Pages called by name, whose content goes to the window as it is.

void QueryQuota(PageRequest& request, XmlWriter& xml)
{
    constexpr auto RestrictedStock = "1218";
    auto instrument = request.Books().Prices().Find(Market::Stocks, request.P(0));
    xml.Open("Data");
    if (instrument) {
        // The two flags are opposites: for the restricted symbol the stop and limit fields say "Y"
        // while DayTrade and MarkShortSell say "N". An unknown symbol gives an empty Data element.
        const char* isRestricted = instrument->code == RestrictedStock ? "Y" : "N";
        const char* isFree = instrument->code == RestrictedStock ? "N" : "Y";
        xml.Open("Row");
        for (auto [name, value] : std::initializer_list<std::pair<const char*, const char*>> {
                 { "StockID", instrument->code.c_str() }, { "Qty1", "2000" }, { "Qty2", "500" }, { "Marge1", "40" },
                 { "Marge2", "90" }, { "Stop1", isRestricted }, { "Stop2", isRestricted }, { "MarkShortSell", isFree },
                 { "DayTrade", isFree }, { "Credit", "N" }, // "Y": there is no credit trading in it
                 { "Disposal", isRestricted }, { "SingleLimit", isRestricted }, { "MultiLimit", isRestricted } })
            xml.TextElement(name, value);
        xml.Close();
    }
    xml.Close();
}

void QueryDayTrade(PageRequest& request, XmlWriter& xml)
{
    // Day-traded shares are the smaller of bought and sold, taken per account before adding up:
    // 3000 bought and 2000 sold give 2000. One account that only bought and another that only sold
    // give 0 together.
    Decimal shares;
    for (Account* account : request.accounts)
        if (auto* stake = account->FindStake(request.P(0), StakeKind::Cash))
            shares += std::min(stake->whole.bought, stake->whole.sold);
    xml.Open("Data");
    xml.Open("Row");
    xml.TextElement("Qty", shares.ToText());
    xml.Close();
    xml.Close();
}

// "U" stores a new list; other values of P(0) read the stored one back. The text is kept as it was
// sent, once it has been parsed and found to contain Result and Data.
void KeepSymbolLists(PageRequest& request, XmlWriter& xml)
{
    const std::string& user = request.session->user;
    if (request.P(0) == "U") {
        pugi::xml_document document;
        if (!document.load_string(request.P(1).c_str()) || !document.child("Result").child("Data"))
            throw PageError { "E030", "自選股內容格式錯誤" };
        request.core.symbolLists[user] = request.P(1);
        xml.Element("Data");
        return;
    }
    pugi::xml_document document;
    // Without a stored list the document stays empty. pugixml then gives null nodes, whose loops
    // run zero times, so the reply is an empty Data element.
    auto kept = request.core.symbolLists.find(user);
    if (kept != request.core.symbolLists.end())
        document.load_string(kept->second.c_str());
    xml.Open("Data");
    for (auto group : document.child("Result").child("Data").children("Group")) {
        xml.Open("Group",
            { { "grp", group.attribute("grp").value() }, { "gname", group.attribute("gname").value() },
                { "src", group.attribute("src").value() } });
        // A group may hold elements, which become full rows, and plain text, which is split at
        // commas. An element has no value of its own in pugixml, so the split adds nothing for it.
        // "A,,B" gives two rows, as empty parts are dropped.
        for (auto entry : group.children()) {
            if (entry.type() == pugi::node_element)
                xml.Element("Row",
                    { { "sno", entry.attribute("sno").value() }, { "area", entry.attribute("area").value() },
                        { "mkt", entry.attribute("mkt").value() }, { "type", entry.attribute("type").value() } });
            for (auto& id : Split(entry.value(), ',')) { // headings, and symbols that the terminal has no row for
                if (!id.empty())
                    xml.Element("Row", { { "sno", id } });
            }
        }
        xml.Close();
    }
    xml.Close();
}

// "Q", name; or "U", name, the version that it replaces, content in Base64.
void KeepUserFile(PageRequest& request, XmlWriter& xml)
{
    // The [] creates an entry the first time a user asks for a name, so reading a new file works
    // too.
    auto& file = request.core.userFiles[{ request.session->user, request.P(1) }];
    // An update must name the version it is based on. If two windows both hold version 3, the
    // first update makes it 4; the second still says "3", stores nothing and is told of the
    // conflict and version 4.
    bool isConflict = request.P(0) == "U" && request.P(2) != std::to_string(file.version);
    if (request.P(0) == "U" && !isConflict)
        file = { file.version + 1, request.P(3) };
    xml.Open("Data");
    if (isConflict)
        xml.Element("File", { { "Version", file.version }, { "Conflict", 1 } });
    else
        xml.Element("File", { { "Version", file.version }, { "Content", request.P(0) == "U" ? "" : file.content } });
    xml.Close();
}

void NoContent(PageRequest&, XmlWriter& xml)
{
    xml.Element("Data");
}

void GiveAddress(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    xml.TextElement("Url", request.core.address + "/about");
    xml.Close();
}

// The two order pages have no Signed flag here; their signatures are checked row by row in
// ForEachBlock.
constexpr Page Pages[] = {
    { "eXMultiOrder", ManyAccounts | OrderPage, NewOrders },
    { "eXMultiCancelOrder", ManyAccounts | OrderPage, CancelOrders },
    { "eQuota2", ManyAccounts, QueryQuota },
    { "eDayTrade", ManyAccounts, QueryDayTrade },
    { "eSymbolList", UserOnly, KeepSymbolLists },
    { "eUserFile", UserOnly, KeepUserFile },
    { "ePwdChangAlert", UserOnly, NoContent },
    { "eChangPwdTrust", UserOnly, GiveAddress },
    { "eCACenterTrust", UserOnly, GiveAddress },
};

}

std::span<const Page> MixedPages()
{
    return Pages;
}

}
