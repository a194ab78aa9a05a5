/*
 * Shows the texts read from the fixed pages of the pane's symbol. Showing the pane, a new symbol,
 * a notification and a reload all end in LoadPages, which reads the pages anew and repaints only
 * when the lines differ. OnDraw reads nothing and works from the stored lines alone.
 */
#include "panes/tick/hk/TickSymbolInfoWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/TickModeData.h"
#include "platform/gdi/guards.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CTickSymbolInfoWnd, CTickNoToolChildWnd)

namespace {

constexpr int TextPage = 1, ShownFields = 2, ColorBytes = 2, SymbolInfoMargin = 3;

// Nothing when one of the pages is of another kind or can't be read.
std::vector<CString> ReadTextPages(CStockKey& key)
{
    std::vector<CString> lines;
    for (int page = 0, count = key.GetFixPageAttrCount(); page < count; ++page) {
        FixPageAttr attributes;
        const char* fields = nullptr;
        // Both fields must arrive whole, at 40 bytes a field 80 bytes, because the loop below
        // reads that far into the buffer.
        if (!key.GetFixPageAttr(page, attributes) || attributes.kind != TextPage
            || key.ReadFixPageField(page, 0, ShownFields, fields) < ShownFields * attributes.fieldWidth)
            return {};
        for (int field = 0; field < ShownFields; ++field) {
            // The last two bytes of a field are no part of its text: one of 40 bytes gives 38.
            CString text(std::string_view(
                fields + field * attributes.fieldWidth, static_cast<std::size_t>(attributes.fieldWidth - ColorBytes)));
            if (!text.Trim().IsEmpty())
                lines.push_back(text);
        }
    }
    return lines;
}

}

void CTickSymbolInfoWnd::OnShowChild(bool isShown)
{
    if (isShown)
        LoadPages();
}

void CTickSymbolInfoWnd::LoadPages()
{
    // Without a symbol the list is empty, so the lines of the former one disappear.
    auto lines = GetStockKey() ? ReadTextPages(*GetStockKey()) : std::vector<CString>();
    if (lines != std::exchange(m_lines, lines))
        Repaint();
}

void CTickSymbolInfoWnd::OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol)
{
    if (isForPaneSymbol && (notify.ChangesAnySet({}) || notify.AsPageChange()))
        LoadPages();
}

void CTickSymbolInfoWnd::OnReload()
{
    LoadPages();
    CTickNoToolChildWnd::OnReload();
}

void CTickSymbolInfoWnd::OnDraw(CDC* dc)
{
    CRect client;
    GetClientRect(&client);
    DrawBackground(dc);
    if (auto* font = GetFontRef(FontText)) {
        CContextObjHandler<CFont> selected(dc, font->GetFont());
        dc->SetBkMode(TRANSPARENT);
        dc->SetTextColor(GetColor(ColorPlain));
        auto place = client;
        place.DeflateRect(SymbolInfoMargin, SymbolInfoMargin);
        for (auto& line : m_lines) {
            // DT_CALCRECT draws nothing and only sets the copy to the size of the wrapped text,
            // while place keeps the whole rest of the pane. A text 32 pixels high that starts at 3
            // puts the next one at 35.
            auto needed = place;
            dc->DrawText(line, needed, DT_WORDBREAK | DT_NOPREFIX | DT_CALCRECT);
            dc->DrawText(line, place, DT_WORDBREAK | DT_NOPREFIX | DT_END_ELLIPSIS);
            place.top += needed.Height();
        }
    }
    DrawOpenFrame(dc, client);
}
