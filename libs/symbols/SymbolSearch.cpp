#include "libs/symbols/SymbolSearch.h"
#include "libs/market/SymbolTypes.h"
#include "platform/text/number.h"

#include <algorithm>

namespace {

constexpr int NoMatch = 100, HongKongDigits = 4;

bool IsNumber(const CString& text)
{
    return text.SpanIncluding("0123456789") == text;
}

char Upper(char each)
{
    return each >= 'a' && each <= 'z' ? static_cast<char>(each - 32) : each;
}

// `word` is upper case already.
std::size_t FindNoCase(std::string_view text, std::string_view word)
{
    auto found = std::ranges::search(text, word, [](char a, char b) { return Upper(a) == b; });
    return found.empty() && !word.empty() ? text.npos : static_cast<std::size_t>(found.begin() - text.begin());
}

// The lower, the better.
int Rate(const market::Symbol& symbol, std::string_view word)
{
    auto code = CodeOf(symbol);
    auto inCode = FindNoCase(code, word);
    if (inCode == 0)
        return code.size() == word.size() ? 0 : 1;
    auto inName = FindNoCase(symbol.name, word);
    if (inName == 0)
        return symbol.name.size() == word.size() ? 0 : 2;
    if (inName != std::string_view::npos)
        return 3;
    if (inCode != std::string_view::npos || FindNoCase(symbol.id, word) == 0)
        return 4;
    bool isElsewhere = FindNoCase(symbol.fullName, word) != std::string_view::npos
        || FindNoCase(symbol.englishShort, word) != std::string_view::npos
        || FindNoCase(symbol.englishFull, word) != std::string_view::npos;
    return isElsewhere ? 5 : NoMatch;
}

}

std::vector<market::SymbolNo> FindSymbols(
    const market::Feed& feed, std::string_view text, int exchange, std::span<const int> exchangeOrder, std::size_t most)
{
    auto typed = ToPlainCodes(text);
    text = typed;
    std::vector<std::string> words;
    for (std::size_t at = 0; at < text.size();) {
        auto start = text.find_first_not_of(' ', at);
        if (start == text.npos)
            break;
        at = std::min(text.size(), text.find(' ', start));
        std::string word(text.substr(start, at - start));
        std::ranges::transform(word, word.begin(), Upper);
        words.push_back(std::move(word));
    }

    struct Match {
        int rating;
        std::size_t place; // of its exchange
        market::SymbolNo symbol;
        auto operator<=>(const Match&) const = default;
    };
    std::vector<Match> matches;
    auto symbols = feed.Symbols();
    for (auto& known : feed.Exchanges()) {
        if (exchange >= 0 ? known.id != exchange : !known.isListed)
            continue;
        auto place = static_cast<std::size_t>(std::ranges::find(exchangeOrder, known.id) - exchangeOrder.begin());
        for (auto number : symbols->OfExchange(known.id)) {
            auto& symbol = symbols->At(number);
            if (symbol.type == market::TypeAlertKey)
                continue;
            int worst = 0;
            for (auto& word : words) {
                worst = std::max(worst, Rate(symbol, word));
                if (worst == NoMatch)
                    break;
            }
            if (worst < NoMatch)
                matches.push_back({ worst, place, number });
        }
    }
    most = std::min(most, matches.size());
    std::partial_sort(matches.begin(), matches.begin() + most, matches.end());
    std::vector<market::SymbolNo> found;
    for (std::size_t index = 0; index < most; ++index)
        found.push_back(matches[index].symbol);
    return found;
}

CString FillHongKongCode(const CString& code)
{
    bool isShort = !code.IsEmpty() && code.GetLength() < HongKongDigits && IsNumber(code);
    return isShort ? CString('0', HongKongDigits - code.GetLength()) + code : code;
}

CString ReadHongKongCode(const CString& code)
{
    bool isOfExchange = code.GetLength() == HongKongDigits + 1 && code[0] == '0' && IsNumber(code);
    return isOfExchange ? code.Right(HongKongDigits) : FillHongKongCode(code);
}
