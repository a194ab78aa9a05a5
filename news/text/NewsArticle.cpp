/*
 * Turns a news item or a stock's news record into an article, and gives the article out as markup
 * or as a page of plain text. Both Of functions take the text and its state from GetNewsContent
 * and the stocks from NameStocks. MakePage builds on GetBody, so an article without text yields a
 * page with the message that fits its state.
 */
#include "news/text/NewsArticle.h"

#include "libs/market/Fields.h"
#include "libs/text/Texts.h"
#include "libs/web/HtmlText.h"
#include "services/StockMgr.h"

constexpr UINT NoTextId = 43697, TextFailedId = 43699;

NewsArticle NewsArticle::Of(const CNewsItem& item, const CString& symbol)
{
    auto content = GetNewsContent(item, symbol);
    return { item.GetTitle(), content.text, NameStocks(item.symbols), content.state };
}

NewsArticle NewsArticle::Of(const RwStockNews& news)
{
    auto content = GetNewsContent(news);
    return { CString(news.title).Trim(), content.text, NameStocks({ news.symbol }), content.state };
}

std::vector<NewsArticle::Stock> NameStocks(const std::vector<CString>& ids)
{
    std::vector<NewsArticle::Stock> stocks;
    for (auto& id : ids) {
        CString name;
        // Ids without a name are left out, so the result can be shorter than the input, and it is
        // empty without a hub.
        if (GetSymbolHub() && GetSymbolHub()->LookUpSymbolGetString(market::FieldName, id, name) && !name.IsEmpty())
            stocks.push_back({ id, name.Trim() + "(" + GetSymbolHub()->NormalizeSymbol(id) + ")" });
    }
    return stocks;
}

CString EscapeHtml(CString text)
{
    // The ampersand has to go first, or the entities made below would be escaped again, "&lt;"
    // turning into "&amp;lt;".
    text.Replace("&", "&amp;");
    text.Replace("<", "&lt;");
    text.Replace(">", "&gt;");
    text.Replace("\"", "&quot;");
    return text;
}

CString NewsArticle::GetBody() const
{
    auto body = CString(content).Trim();
    if (body.IsEmpty() || body == "<P>&nbsp;</P>")
        return GetString(state == NewsText::Requested ? texts::Loading
                : state == NewsText::Failed           ? TextFailedId
                                                      : NoTextId);
    if (!HasTags(body)) // some feeds send plain lines
        body.Replace("\n", "<br>");
    return body;
}

CString NewsArticle::MakePage() const
{
    // Escaping comes before the line breaks are marked, or the br tags would show up as text.
    auto text = EscapeHtml(TextWithAddresses(GetBody()));
    text.Replace("\n", "<br>\n");
    auto heading = EscapeHtml(title);
    CString related;
    for (auto& stock : stocks)
        related += (related.IsEmpty() ? GetString(texts::RelatedSymbols) : CString(" ")) + EscapeHtml(stock.title);
    return "<!DOCTYPE html>\n<html><head><meta charset=\"utf-8\"><title>" + heading + "</title></head>\n<body><h3>"
        + heading + "</h3>\n" + (related.IsEmpty() ? related : "<p>" + related + "</p>\n") + "<p>" + text
        + "</p></body></html>\n";
}
