#include "web/views/FixViewWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "libs/web/HtmlCtrl.h"
#include "pages/Doc.h"
#include "platform/xml/dom.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"
#include "web/WebAddress.h"

#include <cstring>

namespace {

constexpr int FirstPageKind = 201, LastPageKind = 300;
constexpr UINT LoadingText = 61673;

struct FixedPageEntry {
    int page = -1;
    int templateTable = -1;
};

FixedPageEntry ReadEntry(const CStockKey& key)
{
    FixedPageEntry entry;
    std::vector<std::pair<int, CString>> attributes;
    key.ReadExtendAttr(attributes);
    auto found = std::ranges::find_if(
        attributes, [](auto& one) { return one.first >= FirstPageKind && one.first <= LastPageKind; });
    if (found != attributes.end()) {
        CStockKey::ParseExtAttr(found->second, "V1", entry.page);
        CStockKey::ParseExtAttr(found->second, "V2", entry.templateTable);
    }
    return entry;
}

CString ReadTemplate(int table)
{
    if (table < 0)
        return {};
    XmlDocument document;
    document.LoadText(RwGetInfoData(table));
    return document.GetRoot().GetFirstChild().GetText();
}

CString FormatField(std::string_view field)
{
    enum : std::uint16_t { Red = 1, Green = 2 };
    std::uint16_t color = 0;
    auto bytes = field.substr(0, field.size() - sizeof color);
    std::memcpy(&color, field.data() + bytes.size(), sizeof color);
    CString text(bytes.substr(0, bytes.find('\0')));
    text.TrimRight();
    text.Replace("&", "&amp;");
    text.Replace("<", "&lt;");
    text.Replace(" ", "&nbsp;");
    return color == Red || color == Green
        ? CString(color == Red ? "<span class=\"tr\">" : "<span class=\"tg\">") + text + "</span>"
        : text;
}

}

CString FillFixedPage(const CString& html, std::string_view fields, int fieldWidth)
{
    auto page = html.Std();
    auto width = static_cast<std::size_t>(fieldWidth);
    for (int number = 1; fieldWidth > 2 && fields.size() >= width; ++number, fields.remove_prefix(width)) {
        auto start = page.find('>', page.find(CString(FormatText("\"sp%03d\"", number)).Std()));
        if (start != std::string::npos)
            page.replace(start + 1, page.find('<', start) - start - 1, FormatField(fields.substr(0, width)).Std());
    }
    return CString(page);
}

CString FindLinkedSymbol(const CString& link)
{
    const CString call = "OpenSymbolPage(";
    int at = link.Find(call);
    bool isCall = at >= 0 && link.Left(11).CompareNoCase("javascript:") == 0;
    return isCall ? link.Mid(at + call.GetLength()).TrimLeft(" '\"").SpanExcluding("'\",) ") : CString();
}

IMPLEMENT_DYNCREATE(CFixViewWnd, CChildViewWnd)

CString CFixViewWnd::GetSymbol() const
{
    return GetDocument() ? CString(GetDocument()->GetLinkUrl().GetQuery()).Trim() : CString();
}

void CFixViewWnd::OnInitialView()
{
    CString name;
    GetSymbolHub()->LookUpSymbolGetString(market::FieldName, GetSymbol(), name);
    if (auto* document = GetDocument())
        document->SetTitleAndNav(name.IsEmpty() ? document->GetUrl() + "-" + GetSymbol() : name);
}

std::unique_ptr<CStockKey> CFixViewWnd::MakeKey() const
{
    return GetSymbolHub()->CreateFixPageKey(GetSymbol());
}

CString CFixViewWnd::ReadBody()
{
    auto entry = m_key ? ReadEntry(*m_key) : FixedPageEntry();
    auto html = ReadTemplate(entry.templateTable);
    FixPageAttr attributes;
    if (html.IsEmpty() || !m_key->GetFixPageAttr(entry.page, attributes))
        return "<body class=\"t01\"><center>" + GetString(LoadingText) + "</center></body>";
    const char* fields = nullptr;
    auto length = static_cast<std::size_t>(m_key->ReadFixPageField(entry.page, 0, attributes.fieldCount, fields));
    return FillFixedPage(html.Mid(std::max(0, html.Find("<body"))), { fields, length }, attributes.fieldWidth);
}

void CFixViewWnd::OnDataNotify(const DataNotify& notify)
{
    bool isOwnPage = notify.AsPageChange() && m_key->OnRwSDataNotify(notify);
    if (isOwnPage || (notify.GetInfoTable() && notify.GetInfoTable() == ReadEntry(*m_key).templateTable))
        Refresh();
}

IMPLEMENT_DYNCREATE(CFixViewExWnd, CFixViewWnd)

BEGIN_MESSAGE_MAP(CFixViewExWnd, CFixViewWnd)
ON_MESSAGE(WM_HTML_OPENOUTSIDE, OnLink)
END_MESSAGE_MAP()

LRESULT CFixViewExWnd::OnLink(WPARAM parameter, LPARAM)
{
    CString link(reinterpret_cast<const char*>(parameter));
    if (auto symbol = FindLinkedSymbol(link); !symbol.IsEmpty())
        return OpenSymbolPage(symbol), 1;
    auto address = ExpandWebAddress(link);
    auto* frame = GetMainFrameOf(this);
    return frame && MayPageOpen(address) && frame->OpenUrl(address);
}

// The firm has pages for its own kind of symbol alone.
void CFixViewExWnd::OpenSymbolPage(const CString& symbol)
{
    constexpr int FirstItem = 31, SecondItem = 32;
    CStockAttr attributes(symbol);
    if (auto* frame = attributes.GetSymbolType() == market::TypeFirmProduct ? GetMainFrameOf(this) : nullptr)
        frame->OpenUrlItem(attributes.GetSubType() == 1 ? FirstItem : SecondItem, symbol);
}
