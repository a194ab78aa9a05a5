/*
 * Turns a page's call by name into a call of a CHtmlExternal member. A table maps each name to a
 * handler, which Bind makes from the member's signature, and to a rule for calls from a page that
 * is being left. CallPageOperation finds the entry, applies the rule and runs the handler, which
 * converts the texts, calls the member and returns a single answer. The names offered to pages
 * come from the same table, so the two can't drift apart.
 */
#include "libs/web/HtmlBridge.h"

#include <map>
#include <tuple>

namespace {

// One parameter of an operation, made of the page's text in its place.
template <class Type> struct Parameter;

// Each of these structs holds its value for as long as the call lasts. Get hands it over in the
// form the member takes, and an empty Answer leaves the result as it is.
template <> struct Parameter<const CString&> {
    CString text;
    const CString& Get() { return text; }
    void Answer(WebAnswer&) { }
};

template <> struct Parameter<int> {
    CString text;
    // A missing or non-numeric argument becomes 0.
    int Get() { return atoi(text); }
    void Answer(WebAnswer&) { }
};

template <> struct Parameter<char**> {
    std::string text;
    char* start = nullptr;
    // The pointer is taken at the call, when the text has reached its final place in memory. The
    // member may move the pointer, but the bytes stay owned by this struct.
    char** Get() { return &(start = text.data()); }
    void Answer(WebAnswer&) { }
};

template <> struct Parameter<CString&> {
    CString text;
    CString& Get() { return text; }
    void Answer(WebAnswer& answer) { answer = { text }; }
};

template <> struct Parameter<int*> {
    // Takes up the page's text, so that each kind of parameter can be built from one text. The
    // number starts at 0 whatever the page has sent.
    CString unused;
    int number = 0;
    int* Get() { return &number; }
    void Answer(WebAnswer& answer) { answer = { CString(std::to_string(number)), true }; }
};

using Handler = std::function<WebAnswer(CHtmlExternal&, const std::vector<CString>&)>;

// When a page that is being left may still call it.
enum class LastCalls { All, ByUser, None };

struct Operation {
    Handler handler;
    LastCalls lastCalls;
};

// Makes a handler from the signature alone. For a member that takes a const CString& and an int,
// the arguments "a" and "7" become "a" and 7, and a result of 5 goes back as "5".
template <class Result, class... Types> Handler Bind(Result (CHtmlExternal::*member)(Types...))
{
    return [member](CHtmlExternal& external, const std::vector<CString>& arguments) {
        std::size_t next = 0;
        // Each parameter takes the argument at its own position, an out parameter too. Surplus
        // arguments are ignored. A member without parameters leaves this unused.
        [[maybe_unused]] auto take = [&] { return next < arguments.size() ? arguments[next++] : CString(); };
        auto call = [&](Parameter<Types>&... parameters) {
            // The result is stored first and each out parameter then replaces the answer in turn,
            // so the last one wins.
            WebAnswer answer;
            if constexpr (std::is_void_v<Result>)
                (external.*member)(parameters.Get()...);
            else
                answer = { CString(std::to_string((external.*member)(parameters.Get()...))), true };
            (parameters.Answer(answer), ...);
            return answer;
        };
        // The braces matter: they guarantee evaluation from left to right, which gives the first
        // argument to the first parameter. The order of function arguments would be unspecified.
        std::tuple<Parameter<Types>...> parameters { Parameter<Types> { take().GetString() }... };
        return std::apply(call, parameters);
    };
}

const std::map<CString, Operation>& GetOperations()
{
// The member's name is also the name that pages call, so renaming a member breaks the pages that
// use it.
#define OPERATION(name, lastCalls) { #name, Operation(Bind(&CHtmlExternal::name), LastCalls::lastCalls) }
    static const std::map<CString, Operation> operations {
        // Its questions, and what it keeps for the next one.
        OPERATION(GetFrameText, All),
        OPERATION(GetFrameNamedText, All),
        OPERATION(SetFrameTexts, All),
        OPERATION(SetFrameNamedText, All),
        OPERATION(SaveHtmlData, All),
        OPERATION(LoadHtmlData, All),
        OPERATION(GetViewSize, All),
        OPERATION(GetPaneState, All),
        OPERATION(GetHtmlData, All),
        OPERATION(GetAppValue, All),
        OPERATION(GetQueryRange, All),
        OPERATION(GetQueryRangeDetail, All),
        OPERATION(GetSymbolLists, All),
        OPERATION(GetSymbolText, All),
        OPERATION(GetTradeHoldings, All),
        OPERATION(GetPaneValue, All),
        OPERATION(ReadRegistry, All),
        OPERATION(ReadQuoteFields, All),
        OPERATION(ReadTickFields, All),
        OPERATION(ReadSymbolQuoteJSON, All),
        OPERATION(ReadTickJSON, All),
        OPERATION(OnWriteLog, All),
        // What the user does in it.
        OPERATION(FindSymbol, ByUser),
        OPERATION(OpenSymbolPage, ByUser),
        OPERATION(OpenSymbolChart, ByUser),
        OPERATION(AddToSymbolList, ByUser),
        OPERATION(SetSymbolInput, ByUser),
        OPERATION(ShowQuickMenu, ByUser),
        OPERATION(OpenUrlPopup, ByUser),
        OPERATION(OpenUrlItem, ByUser),
        OPERATION(OpenSearchUrl, ByUser),
        OPERATION(OpenDefaultBrowser, ByUser),
        OPERATION(DownloadFile, ByUser),
        OPERATION(ExecCommand, ByUser),
        OPERATION(SetQueryRange, ByUser),
        OPERATION(SetQueryRangeDetail, ByUser),
        OPERATION(OnActionSubmit, ByUser),
        OPERATION(OnActionNavigate, ByUser),
        OPERATION(OnActionAlert, ByUser),
        OPERATION(OnActionNotify, ByUser),
        OPERATION(OnActionReserved, ByUser),
        // What it tells of itself, and asks for to show it.
        OPERATION(SetPageTitle, None),
        OPERATION(SetPageInfo, None),
        OPERATION(SetNeighbourSymbols, None),
        OPERATION(SetSymbolClassPages, None),
        OPERATION(SetFlag, None),
        OPERATION(RelayoutControl, None),
        OPERATION(SetQuoteSymbols, None),
        OPERATION(SetQuoteSymbolsJSON, None),
        OPERATION(AddTickSymbol, None),
        OPERATION(AddTickJSON, None),
        OPERATION(ClearQuoteSymbols, None),
        OPERATION(ClearQuoteSymbols2, None),
        OPERATION(RemoveTickSymbol, None),
        OPERATION(AddHtmlData, None),
        OPERATION(RemoveHtmlData, None),
        OPERATION(ClearHtmlData, None),
        OPERATION(OnPageHook, None),
        OPERATION(DoPaneAction, None),
        OPERATION(SetPaneValue, None),
        OPERATION(OnGetHtmlMenuData, None),
        OPERATION(SetMenuXml, None),
        OPERATION(SetMenuParams, None),
        OPERATION(SetMenuCode, None),
    };
#undef OPERATION
    return operations;
}

}

const std::vector<CString>& GetPageOperations()
{
    // Collected once, at the first call, so the returned reference stays valid.
    static const auto names = [] {
        std::vector<CString> all;
        for (auto& [name, operation] : GetOperations())
            all.push_back(name);
        return all;
    }();
    return names;
}

WebAnswer CallPageOperation(
    CHtmlExternal& external, const WebCaller& caller, const CString& name, const std::vector<CString>& arguments)
{
    auto found = GetOperations().find(name);
    // An unknown name gets the same empty answer as a call that isn't heard.
    if (found == GetOperations().end())
        return {};
    auto& [handler, lastCalls] = found->second;
    // A page that stays may call everything. From one being left, GetAppValue still works,
    // FindSymbol works only while the user is active, and SetPageTitle is dropped.
    bool isHeard
        = !caller.isBeingLeft || lastCalls == LastCalls::All || (lastCalls == LastCalls::ByUser && caller.isUserActive);
    return isHeard ? handler(external, arguments) : WebAnswer();
}
