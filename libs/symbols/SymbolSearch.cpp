/*
 * Finds symbols by what people type, be it a code, a name or both, and turns typed text into
 * symbol ids. Search cleans the text, rates the symbols of the wanted exchanges against it and
 * sorts the matches. FindSymbols passes on their numbers, while ReadSymbol accepts a result only
 * when a single symbol fits as a whole. EnteredSymbols::Read splits a pasted text and asks the
 * symbol table for a part before it falls back on ReadSymbol.
 */
#include "libs/symbols/SymbolSearch.h"

#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/DataService.h"
#include "libs/symbols/SymbolTable.h"
#include "libs/text/Search.h"
#include "platform/text/number.h"

#include <algorithm>

namespace {

// Best first. Match sorts by these numbers and Rate takes the largest over several words, so a new
// value must stand where it ranks, with NoMatch last.
enum Rating : int { Whole, CodeBegins, NameBegins, NameHolds, CodeHolds, OtherNameHolds, NoMatch };

// The default comparison takes the fields in this order, so moving one changes the order of the
// results.
struct Match {
    int rating;
    std::size_t place; // of its exchange
    market::SymbolNo symbol;
    auto operator<=>(const Match&) const = default;
};

// What is searched, as the symbols of one exchange are compared with it.
struct Query {
    CString text;
    std::vector<CString> words;
    std::string suffix = {};
    CString code = {}; // what the whole text would be there
};

// People leave out the letter at the end of a fund's code: 00679 is 00679B.
bool IsCode(const CString& code, const CString& typed)
{
    // For 00679 the length is 5, and 00679B has a sixth character that is a letter, so it fits;
    // 006791 doesn't. The length is compared first, which keeps code[length] inside the code.
    int length = typed.GetLength();
    bool lacksLetter = typed.Find("00") == 0 && code.GetLength() == length + 1 && code[length] >= 'A';
    return code == typed || (lacksLetter && code.Find(typed) == 0);
}

int RateWord(const market::Symbol& symbol, const CString& id, const CString& name, const CString& word)
{
    if (id.Find(word) == 0)
        return CodeBegins;
    if (auto at = name.Find(word); at >= 0)
        return at == 0 ? NameBegins : NameHolds;
    // Without the suffix, or a word like TW would be found in the code of each symbol of that
    // exchange.
    if (id.Left(id.ReverseFind('.')).Find(word) >= 0)
        return CodeHolds;
    bool isElsewhere = std::ranges::any_of(std::array { &symbol.fullName, &symbol.englishShort, &symbol.englishFull },
        [&](auto* other) { return ToSearched(*other).Find(word) >= 0; });
    return isElsewhere ? OtherNameHolds : NoMatch;
}

int Rate(const market::Symbol& symbol, const Query& query)
{
    auto id = ToSearched(symbol.id), name = ToSearched(symbol.name);
    auto code = query.code;
    // When the text ends with the symbol's name, what stands before it must be the code: "2330
    // 台積電" leaves 2330. The name alone leaves nothing, and an empty code counts as Whole; so an
    // empty text fits any symbol.
    if (query.text.Std().ends_with(name.Std()))
        code = ToCodeOf(query.suffix, query.text.Left(query.text.GetLength() - name.GetLength()).TrimRight());
    if (code.IsEmpty() || IsCode(id.Left(id.ReverseFind('.')), code))
        return Whole;
    // The worst word decides: for 2330 台積電, "23 台" gives CodeBegins and NameBegins, hence
    // NameBegins. One word that fits nowhere rules the symbol out.
    int worst = CodeBegins;
    for (auto word = query.words.begin(); word != query.words.end() && worst != NoMatch; ++word)
        worst = std::max(worst, RateWord(symbol, id, name, *word));
    return worst;
}

std::vector<Match> Search(
    const market::Feed& feed, std::string_view text, std::span<const int> exchanges, std::size_t most)
{
    Query query { ToSearched(ToPlainCodes(text)), {} };
    for (int start = 0; start >= 0;) {
        if (auto word = query.text.Tokenize(" ", start); !word.IsEmpty())
            query.words.push_back(word);
    }
    std::vector<Match> matches;
    auto symbols = feed.Symbols();
    for (std::size_t place = 0; place < exchanges.size(); ++place) {
        auto exchange = std::ranges::find(feed.Exchanges(), exchanges[place], &market::Exchange::id);
        if (exchange == feed.Exchanges().end())
            continue;
        // The code depends on the suffix, so both are set anew before symbols of this exchange are
        // rated.
        query.suffix = exchange->code;
        query.code = ToCodeOf(query.suffix, query.text);
        for (auto number : symbols->OfExchange(exchange->id)) {
            auto& symbol = symbols->At(number);
            int rating = symbol.type == market::TypeAlertKey ? NoMatch : Rate(symbol, query);
            if (rating != NoMatch)
                matches.push_back({ rating, place, number });
        }
    }
    // Only the front part gets sorted, so the rest must be cut off afterwards. The limit must not
    // exceed the number of matches, or the middle iterator would lie past the end.
    most = std::min(most, matches.size());
    std::partial_sort(matches.begin(), matches.begin() + static_cast<std::ptrdiff_t>(most), matches.end());
    matches.resize(most);
    return matches;
}

}

std::vector<market::SymbolNo> FindSymbols(
    const market::Feed& feed, std::string_view text, std::span<const int> exchanges, std::size_t most)
{
    std::vector<market::SymbolNo> found;
    for (auto& match : Search(feed, text, exchanges, most))
        found.push_back(match.symbol);
    return found;
}

CString ReadSymbol(const CSymbolTableMgr& table, const CString& text)
{
    if (CString id; table.LookUpSymbolGetString(market::FieldId, text, id))
        return id;
    auto& feed = DataService::Get().Market();
    // Two results are enough to tell one from several. Whole sorts first, so with a count of 1 it
    // is found[0].
    auto found = Search(feed, text, table.GetSearchOrder(), 2);
    return std::ranges::count(found, Whole, &Match::rating) == 1 ? CString(feed.Symbols()->At(found[0].symbol).id)
                                                                 : CString();
}

EnteredSymbols EnteredSymbols::Read(const CSymbolTableMgr& table, const CString& typed)
{
    auto text = ToPlainCodes(typed);
    std::vector<CString> parts, ids;
    for (int start = 0; start >= 0;) {
        if (auto part = text.Tokenize(" ,;\t\r\n", start); !part.IsEmpty())
            parts.push_back(part);
    }
    // A code with its name, or a name of several words.
    if (auto id = parts.size() > 1 ? ReadSymbol(table, text) : CString(); !id.IsEmpty())
        return { { id }, {} };
    // What may have stood beside the codes, as quantities do, is none of another market.
    auto mayBeOther = [](const CString& part) {
        // 1000 is a plain number of fewer than 6 digits and is not searched further; 00700 starts
        // with a zero and AAPL is a word, so 4 characters are enough.
        constexpr int ShortestWord = 4, ShortestNumber = 6;
        return part.GetLength() < (part[0] != '0' && IsPlainNumber(part) ? ShortestNumber : ShortestWord);
    };
    CString names, unknown;
    for (auto& part : parts) {
        CString id, name;
        if (!table.LookUpSymbolGetString(market::FieldId, part, id)) {
            if (names.Find(part) >= 0)
                continue; // the rest of a code's name
            id = mayBeOther(part) ? CString() : ReadSymbol(table, part);
        }
        if (id.IsEmpty())
            unknown += unknown.IsEmpty() ? part : " " + part;
        else if (std::ranges::find(ids, id) == ids.end()) {
            ids.push_back(id);
            // Kept so that a name following its code is not reported as unknown. Parts never hold
            // a line break, so none can match across two names.
            if (table.LookUpSymbolGetString(market::FieldName, id, name))
                names += name + "\n";
        }
    }
    // Unknown parts are reported only beside a known code; if nothing was recognised, both members
    // are empty.
    return { ids, ids.empty() ? CString() : unknown };
}

CString ToCodeOf(std::string_view suffix, const CString& typed)
{
    constexpr int HongKongDigits = 4;
    auto dot = typed.ReverseFind('.');
    auto code = dot > 0 && typed.Mid(dot + 1).CompareNoCase(suffix) == 0 ? typed.Left(dot) : typed;
    // 5 lacks three digits and becomes 0005. 12345 gives -1 but has no zero in front, and 000700
    // gives -2, so both stay as they are.
    int missing = HongKongDigits - code.GetLength();
    if (suffix != "HK" || code.IsEmpty() || code.SpanIncluding("0123456789") != code)
        return code;
    return missing == -1 && code[0] == '0' ? code.Mid(1) : CString('0', std::max(0, missing)) + code;
}
