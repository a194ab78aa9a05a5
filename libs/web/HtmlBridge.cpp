#include "libs/web/HtmlBridge.h"

#include <map>
#include <tuple>

namespace {

// One parameter of an operation, made of the page's text in its place.
template <class Type> struct Parameter;

template <> struct Parameter<const CString&> {
    CString text;
    const CString& Get() { return text; }
    void Answer(WebAnswer&) { }
};

template <> struct Parameter<int> {
    CString text;
    int Get() { return atoi(text); }
    void Answer(WebAnswer&) { }
};

template <> struct Parameter<char**> {
    std::string text;
    char* start = nullptr;
    char** Get() { return &(start = text.data()); }
    void Answer(WebAnswer&) { }
};

template <> struct Parameter<CString&> {
    CString text;
    CString& Get() { return text; }
    void Answer(WebAnswer& answer) { answer = { text }; }
};

template <> struct Parameter<int*> {
    CString unused;
    int number = 0;
    int* Get() { return &number; }
    void Answer(WebAnswer& answer) { answer = { CString(std::to_string(number)), true }; }
};

using Operation = std::function<WebAnswer(CHtmlExternal&, const std::vector<CString>&)>;

template <class Result, class... Types> Operation Bind(Result (CHtmlExternal::*member)(Types...))
{
    return [member](CHtmlExternal& external, const std::vector<CString>& arguments) {
        std::size_t next = 0;
        [[maybe_unused]] auto take = [&] { return next < arguments.size() ? arguments[next++] : CString(); };
        auto call = [&](Parameter<Types>&... parameters) {
            WebAnswer answer;
            if constexpr (std::is_void_v<Result>)
                (external.*member)(parameters.Get()...);
            else
                answer = { CString(std::to_string((external.*member)(parameters.Get()...))), true };
            (parameters.Answer(answer), ...);
            return answer;
        };
        std::tuple<Parameter<Types>...> parameters { Parameter<Types> { take().GetString() }... };
        return std::apply(call, parameters);
    };
}

const std::map<CString, Operation>& GetOperations()
{
#define OPERATION(name) { #name, Bind(&CHtmlExternal::name) }
    static const std::map<CString, Operation> operations { OPERATION(SetPageTitle), OPERATION(SetPageInfo),
        OPERATION(FindSymbol), OPERATION(OpenSymbolPage), OPERATION(OpenSymbolChart), OPERATION(AddToSymbolList),
        OPERATION(SetSymbolInput), OPERATION(SetFrameTexts), OPERATION(GetFrameText), OPERATION(SetNeighbourSymbols),
        OPERATION(GetViewSize), OPERATION(GetPaneState), OPERATION(ShowQuickMenu), OPERATION(SetFrameNamedText),
        OPERATION(GetFrameNamedText), OPERATION(OnWriteLog), OPERATION(GetHtmlData), OPERATION(AddHtmlData),
        OPERATION(RemoveHtmlData), OPERATION(ClearHtmlData), OPERATION(GetAppValue), OPERATION(SetFlag),
        OPERATION(OpenUrlPopup), OPERATION(OpenUrlItem), OPERATION(SetQueryRange), OPERATION(GetQueryRange),
        OPERATION(ReadRegistry), OPERATION(DownloadFile), OPERATION(RelayoutControl), OPERATION(SetQuoteSymbols),
        OPERATION(AddTickSymbol), OPERATION(ClearQuoteSymbols), OPERATION(RemoveTickSymbol), OPERATION(ReadQuoteFields),
        OPERATION(ReadTickFields), OPERATION(OpenSearchUrl), OPERATION(SetQueryRangeDetail),
        OPERATION(GetQueryRangeDetail), OPERATION(GetSymbolLists), OPERATION(GetTradeHoldings), OPERATION(OnPageHook),
        OPERATION(DoPaneAction), OPERATION(SetPaneValue), OPERATION(GetPaneValue), OPERATION(OnGetHtmlMenuData),
        OPERATION(SetMenuXml), OPERATION(SetMenuParams), OPERATION(SetMenuCode), OPERATION(GetSymbolText),
        OPERATION(SetSymbolClassPages), OPERATION(SetQuoteSymbolsJSON), OPERATION(AddTickJSON),
        OPERATION(ClearQuoteSymbols2), OPERATION(ReadSymbolQuoteJSON), OPERATION(ReadTickJSON), OPERATION(ExecCommand),
        OPERATION(SaveHtmlData), OPERATION(LoadHtmlData), OPERATION(OnActionSubmit), OPERATION(OnActionNavigate),
        OPERATION(OnActionAlert), OPERATION(OnActionNotify), OPERATION(OnActionReserved),
        OPERATION(OpenDefaultBrowser) };
#undef OPERATION
    return operations;
}

}

const std::vector<CString>& GetPageOperations()
{
    static const auto names = [] {
        std::vector<CString> all;
        for (auto& [name, operation] : GetOperations())
            all.push_back(name);
        return all;
    }();
    return names;
}

WebAnswer CallPageOperation(CHtmlExternal& external, const CString& name, const std::vector<CString>& arguments)
{
    auto found = GetOperations().find(name);
    return found == GetOperations().end() ? WebAnswer() : found->second(external, arguments);
}
