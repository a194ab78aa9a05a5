#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/pane/SymbolCommands.h"
#include "pages/XmlConfigMgr.h"
#include "services/HongKongPage.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "web/HtmlViewWnd.h"
#include "web/profile/BaseAttrWnd.h"
#include "web/views/TextViewWnd.h"

#include <cstring>

namespace {

constexpr UINT AttributeViewStripId = 9655;
constexpr int AttributeViewCompanyItem = 15;
constexpr const char* PageMark = ";PG,";

bool HasCompanyText(const CStockKey& key)
{
    CString modes;
    auto* configuration = GetXmlConfigMgr();
    return configuration && configuration->GetTickModeMgr().GetModeList(key.GetSymbolType(), key.GetSubType(), modes)
        && ("," + modes + ",").Find(",27,") >= 0;
}

}

// What the quote service tells of a company, below its last trade. The query is "[...;PG,]symbol[|list]".
class CBaseAttrViewWnd : public CTextViewWnd {
public:
    DECLARE_DYNCREATE(CBaseAttrViewWnd)

    int GetActiveSymbol(CString& symbol) override { return !(symbol = GetSymbol()).IsEmpty(); }
    int AcceptsSymbol(const CString&, bool) override { return 1; }
    int HandleKeyCode(const CString& code) override;

private:
    std::unique_ptr<CStockKey> MakeKey() const override;
    CString ReadBody() override;
    void OnDataNotify(const DataNotify& notify) override;
    void Layout(int width, int height) override;
    void PrintTo(CDC& dc) override;

    CString GetTarget() const; // symbol and list
    CString GetSymbol() const { return GetTarget().SpanExcluding("|"); }
    CString GetSymbolId() const; // with its exchange
    CListID GetList() const;
    void FindNeighbours();
    void SetSymbol(const CString& symbol);
    void ChangeAddress(const CString& symbol);

    int OnCreate(const CREATESTRUCT* create);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    void OnNeighbour(UINT id) { SetSymbol(CString(m_neighbours[id - CmdPreviousSymbol])); }
    void OnUpdateNeighbour(CCmdUI* update)
    {
        update->Enable(!m_neighbours[update->m_nID - CmdPreviousSymbol].IsEmpty());
    }
    void OnSymbolPage(UINT id);
    void OnAddToList();

    CBaseAttrWnd m_strip { m_key, m_font };
    std::array<CString, 2> m_neighbours; // in its list: before and after

    DECLARE_MESSAGE_MAP()
};

IMPLEMENT_DYNCREATE(CBaseAttrViewWnd, CChildViewWnd)

BEGIN_MESSAGE_MAP(CBaseAttrViewWnd, CTextViewWnd)
ON_WM_CREATE()
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_COMMAND_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnNeighbour)
ON_UPDATE_COMMAND_UI_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnUpdateNeighbour)
ON_COMMAND_RANGE(CmdSymbolTrendPage, CmdSymbolChartPage, OnSymbolPage)
ON_COMMAND(CmdAddToList, OnAddToList)
END_MESSAGE_MAP()

int CBaseAttrViewWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CTextViewWnd::OnCreate(create) == -1
        || !m_strip.Create(nullptr, "", WS_CHILD | WS_VISIBLE, {}, this, AttributeViewStripId))
        return -1;
    if (GetSymbol().IsEmpty()) // it was opened from a page without one; web pages show this one then
        ChangeAddress(AppValues().ReplaceUrlMacros("[ZOLT.DEFSYMBOL0]"));
    FindNeighbours();
    return 0;
}

void CBaseAttrViewWnd::Layout(int width, int height)
{
    int top = m_strip.GetHeight();
    m_strip.MoveWindow(0, 0, width, top);
    m_body.MoveWindow(0, top, width, std::max(0, height - top));
}

void CBaseAttrViewWnd::PrintTo(CDC& dc)
{
    CRect client;
    GetClientRect(&client);
    m_strip.PrintTo(dc);
    client.top = m_strip.GetHeight();
    m_body.PrintTo(dc, client);
}

CString CBaseAttrViewWnd::GetTarget() const
{
    auto query = GetDocument() ? GetDocument()->GetLinkUrl().GetQuery() : CString();
    int mark = query.Find(PageMark);
    return mark < 0 ? query : query.Mid(mark + static_cast<int>(std::strlen(PageMark)));
}

CString CBaseAttrViewWnd::GetSymbolId() const
{
    auto id = GetSymbol();
    if (m_key)
        m_key->GetID(id);
    return id;
}

CListID CBaseAttrViewWnd::GetList() const
{
    CListID list;
    list.FromString(GetTarget().Mid(GetSymbol().GetLength() + 1));
    return list;
}

std::unique_ptr<CStockKey> CBaseAttrViewWnd::MakeKey() const
{
    auto key = GetSymbolHub()->CreateStockKey(GetSymbol(), 1);
    if (key)
        key->UpdateQuote();
    return key;
}

CString CBaseAttrViewWnd::ReadBody()
{
    CString text;
    if (m_key && !HasCompanyText(*m_key))
        return "<body><P class=\"t10\">" + GetString(texts::NoProfilePage) + "</P></body>";
    if (m_key && m_key->UpdateDBData(AttributeViewCompanyItem))
        m_key->GetDBBlockData(AttributeViewCompanyItem, text);
    return text.Find("<body") < 0 ? "<body>" + text + "</body>" : text;
}

void CBaseAttrViewWnd::OnDataNotify(const DataNotify& notify)
{
    if (!m_key->OnRwSDataNotify(notify))
        return;
    if (notify.IsQuote()) {
        m_key->UpdateQuote();
        m_strip.Invalidate(FALSE);
    }
    if (notify.AsSunrise() || notify.AsItemChange())
        Refresh();
}

// From a symbol outside its list, both ways lead to the list's first.
void CBaseAttrViewWnd::FindNeighbours()
{
    m_neighbours = {};
    auto id = GetList();
    auto list = id.GetID().IsEmpty() ? nullptr : GetSymbolHub()->CreateStockList(&id);
    if (!list)
        return;
    int index = -1;
    list->FindSymbol(GetSymbolId(), index);
    list->GetSymbolCodeText(index - 1, m_neighbours[0]);
    list->GetSymbolCodeText(index + 1, m_neighbours[1]);
}

void CBaseAttrViewWnd::SetSymbol(const CString& symbol)
{
    if (!GetDocument() || symbol.IsEmpty())
        return;
    ChangeAddress(symbol);
    GetDocument()->UpdateNavRecord();
    FindNeighbours();
}

void CBaseAttrViewWnd::ChangeAddress(const CString& symbol)
{
    auto* document = GetDocument();
    if (!document)
        return;
    auto link = document->GetLinkUrl();
    auto query = link.GetQuery(), target = GetTarget();
    auto rest = symbol.Find('|') < 0 ? target.Mid(GetSymbol().GetLength()) : CString();
    link.Set(LinkModule, CString(link.GetPath()), query.Left(query.GetLength() - target.GetLength()) + symbol + rest);
    document->SetWebLink(link);
    Subscribe();
}

LRESULT CBaseAttrViewWnd::OnSetSymbol(WPARAM symbol, LPARAM)
{
    if (symbol)
        SetSymbol(reinterpret_cast<const char*>(symbol));
    return 0;
}

void CBaseAttrViewWnd::OnSymbolPage(UINT id)
{
    if (auto* frame = GetMainFrameOf(this); frame && !GetSymbol().IsEmpty())
        frame->OpenSymbolChartPage(GetSymbol(), id == CmdSymbolTrendPage);
}

void CBaseAttrViewWnd::OnAddToList()
{
    if (m_key)
        AddToUserLists(*this, GetSymbolId(), GetList().GetID());
}

int CBaseAttrViewWnd::HandleKeyCode(const CString& code)
{
    auto* frame = GetMainFrameOf(this);
    if (code != "*999" || !frame)
        return 0;
    if (m_key && HasHongKongPage(*m_key))
        frame->OpenUrl(CString(FormatText("module://%d?%s", HongKongPageModule, GetTarget())));
    else
        ShowMessageBoxById(this, texts::NoHongKongPage);
    return 1;
}
