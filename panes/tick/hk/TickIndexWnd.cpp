/*
 * Shows one symbol out of a joined list as a line with name, price, change and percentage, with a
 * button whose menu picks another. The entries are the indexes, then the futures whose names hold
 * the near-month text, then the products related to the pane's symbol. They are bare pointers to
 * keys taken from three lists, so entries and lists are loaded and released together. The
 * selection is a position in the entries and outlives a reload. Structural notices rebuild
 * everything, while a quote notice touches just the selected key.
 */
#include "panes/tick/hk/TickIndexWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/PrintChild.h"
#include "panes/tick/TickModeData.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CTickIndexWnd, CTickNoToolChildWnd)
IMPLEMENT_DYNCREATE(CTickStockIndexWnd, CTickIndexWnd)
IMPLEMENT_DYNCREATE(CTickIndustryWnd, CTickIndexWnd)

namespace {

constexpr UINT ButtonId = 8998, ButtonPicture = 9564, FirstItem = 10861, NearMonthText = 42157;
constexpr CSize IndexButtonSize { 16, 16 };
constexpr int ButtonLeft = 7, TextLeft = 27, IndexMargin = 3, IndexGap = 15;
constexpr int RelatedProducts = 6;
constexpr const char *IndexGroup = "G03010,G13010010", *FuturesGroup = "G03010,G13010015";

// Adds the keys of a list in its order. A null list adds nothing, an empty mark lets every key
// through, and any other mark keeps the keys whose name contains it.
void AppendEntries(std::vector<CStockKey*>& entries, CStockList* list, const CString& mark = {})
{
    for (int index = 0, count = list ? list->GetCount() : 0; index < count; ++index) {
        auto* key = list->GetStockKey(index);
        CString name;
        if (key && !mark.IsEmpty())
            key->GetName(name);
        if (key && (mark.IsEmpty() || name.Find(mark) >= 0))
            entries.push_back(key);
    }
}

}

BEGIN_MESSAGE_MAP(CTickIndexWnd, CTickNoToolChildWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_LBUTTONDOWN()
ON_COMMAND(ButtonId, OnListButton)
END_MESSAGE_MAP()

CTickIndexWnd::CTickIndexWnd(int selection)
    : m_selection(selection)
{
}

int CTickIndexWnd::OnCreate(const CREATESTRUCT* create)
{
    // Returning -1 makes the creation of the window fail, so it never exists without its button.
    if (CTickNoToolChildWnd::OnCreate(create) == -1
        || !m_button.Create("", WS_CHILD | WS_VISIBLE | BS_CENTER | BS_OWNERDRAW, CRect(), this, ButtonId))
        return -1;
    m_button.InitBitmap(ButtonPicture, IndexButtonSize, 0);
    return 0;
}

void CTickIndexWnd::OnSize(UINT, int, int height)
{
    // Centers the button vertically: a height of 24 puts its top at 4. A height of 10 would give
    // -3, which is raised to 0.
    m_button.MoveWindow(
        ButtonLeft, std::max<int>(0, (height - IndexButtonSize.cy) / 2), IndexButtonSize.cx, IndexButtonSize.cy);
}

// ---- Its symbols --------------------------------------------------------------------------------------------------

CTickIndexWnd::List CTickIndexWnd::LoadGroup(const char* group)
{
    CListID id;
    id.SetData(ListGroup, group);
    return GetSymbolHub() ? GetSymbolHub()->CreateStockList(&id) : nullptr;
}

CTickIndexWnd::List CTickIndexWnd::LoadRelated() const
{
    // The result depends on the pane's symbol, so it has to be loaded again when that changes.
    return GetSymbolHub() ? GetSymbolHub()->GetRelatedSymbols(GetStockKey(), RelatedProducts) : nullptr;
}

void CTickIndexWnd::ReleaseLists()
{
    // The entries go together with the lists, as they point to keys that came from them.
    m_entries.clear();
    m_indexes.reset();
    m_futures.reset();
    m_related.reset();
}

void CTickIndexWnd::LoadLists()
{
    ReleaseLists();
    m_indexes = LoadGroup(IndexGroup);
    m_futures = LoadGroup(FuturesGroup);
    m_related = LoadRelated();
    for (auto* list : { m_indexes.get(), m_futures.get(), m_related.get() }) {
        if (!list)
            continue;
        list->BuildIndex();
        list->SubscribeQuotes(nullptr, 1);
        list->RequestQuotes(nullptr, 0);
    }
    AppendEntries(m_entries, m_indexes.get());
    AppendEntries(m_entries, m_futures.get(), GetString(NearMonthText));
    // Positions below this count don't depend on the symbol. With five indexes and two futures it
    // is 7, and the related products start at position 7.
    m_fixedCount = static_cast<int>(m_entries.size());
    AppendEntries(m_entries, m_related.get());
    Repaint();
}

void CTickIndexWnd::OnShowChild(bool isShown)
{
    // Hiding drops the lists but not the selection, so the same position is used at the next
    // showing.
    isShown ? LoadLists() : ReleaseLists();
}

// What was related to the symbol before isn't to this one.
void CTickIndexWnd::OnSymbolChange()
{
    // This must be worked out before LoadLists, which replaces both the count and the entries.
    // With a count of 7, selection 8 goes back to the default of the industry line, while
    // selection 3 stays.
    bool wasRelated = m_selection >= m_fixedCount && !m_entries.empty();
    LoadLists();
    if (wasRelated)
        m_selection = CTickIndustryWnd::FirstSelection;
}

CStockKey* CTickIndexWnd::GetSelected() const
{
    if (m_entries.empty())
        return nullptr;
    // The cast turns a negative selection into a huge number, so one check covers both ends.
    // Selection 9 among four entries shows the first, but m_selection keeps its 9 and counts again
    // if the entries grow.
    auto index = static_cast<std::size_t>(m_selection);
    return m_entries[index < m_entries.size() ? index : 0];
}

void CTickIndexWnd::Select(int index)
{
    m_selection = index;
    Repaint();
}

void CTickIndexWnd::OnReload()
{
    constexpr int Quote = 1;
    for (auto* key : m_entries) {
        key->ClearBuffer(Quote);
        key->UpdateQuote();
    }
    CTickNoToolChildWnd::OnReload();
}

void CTickIndexWnd::OnRwDataNotify(const DataNotify& notify, bool)
{
    bool isStructural = notify.AsExchSymbolChange() || notify.AsGroupChange() || notify.GetGroupKind();
    for (auto* list : { m_indexes.get(), m_futures.get(), m_related.get() }) {
        CArray<int> changed;
        if (!list || !list->FilterNotify(notify, &changed))
            continue;
        // The return is needed, because LoadLists releases the very lists this loop is going
        // through.
        if (isStructural)
            return LoadLists();
        for (int position = 0; position < changed.GetSize(); ++position) {
            auto* key = list->GetStockKey(changed[position]);
            // Other keys in the list may have changed too, but nothing of them is on screen.
            if (!key || key != GetSelected())
                continue;
            key->UpdateQuote();
            Repaint();
        }
    }
}

void CTickIndexWnd::OnListButton()
{
    if (m_entries.empty())
        return;
    CMenu menu;
    menu.CreatePopupMenu();
    // Items are numbered in the order of m_entries, so that the command leads back to a position:
    // 10863 less 10861 is 2.
    for (UINT item = FirstItem; auto* key : m_entries) {
        CString name;
        key->GetName(name);
        menu.AppendMenu(MF_STRING | (key == GetSelected() ? MF_CHECKED : 0), item++, name);
    }
    CRect place;
    m_button.GetWindowRect(place);
    // The menu runs its own message loop, in which this window may be destroyed. The guard tells,
    // so that Select isn't called on a dead object. A menu closed without a choice returns 0,
    // which fails the second test.
    WindowGuard alive(this);
    auto chosen = CXTPCommandBars::TrackPopupMenu(&menu, TPM_RETURNCMD | TPM_RIGHTBUTTON, place.left, place.top, this);
    if (alive && chosen >= FirstItem)
        Select(static_cast<int>(chosen - FirstItem));
}

// ---- Painting -----------------------------------------------------------------------------------------------------

void CTickIndexWnd::OnDraw(CDC* dc)
{
    DrawBackground(dc);
    if (auto* key = GetSelected())
        DrawEntry(*dc, *key);
}

// What doesn't fit ends in an ellipsis; the change in percent shows whole or not at all.
void CTickIndexWnd::DrawEntry(CDC& dc, CStockKey& key)
{
    CRect place;
    GetClientRect(&place);
    place.left += TextLeft;
    place.right -= IndexMargin;
    // The saved state brings back the font, text color and background mode, so none of the fonts
    // selected below stays in the device context.
    auto state = dc.SaveDC();
    dc.SetBkMode(TRANSPARENT);
    for (int field : { market::FieldName, market::FieldPrice, market::FieldChange, market::FieldChangeRatio }) {
        CString text;
        // INT_MIN stands for a missing value, and a missing price gets no age mark. An empty text
        // becomes "--", and for the ratio "(--)".
        if (key.GetFieldString(field, text) != INT_MIN && field == market::FieldPrice)
            text += GetPriceAgeMark(key);
        bool isName = field == market::FieldName, isRatio = field == market::FieldChangeRatio;
        if (text.IsEmpty())
            text = "--";
        if (isRatio)
            text = "(" + text + ")";
        auto* font = GetFontRef(isName ? FontText : FontDigit);
        int width = font ? font->CalcTextSize(&dc, text).cx : 0;
        // Leaving the loop drops the later fields too. In a client 200 wide the text runs from 27
        // to 197. Widths of 60, 50 and 30 with gaps of 15 move the left edge to 102, 167 and 212,
        // so the ratio is left out.
        if (!font || place.left >= place.right || (isRatio && place.left + width > place.right))
            break;
        dc.SelectObject(font->GetFont());
        dc.SetTextColor(
            isName ? GetColor(ColorPlain) : GetFieldValueColor(GetColorSet(), &key, field, key.GetField(field)));
        dc.DrawText(text, place, DT_LEFT | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
        place.left += width + IndexGap;
    }
    dc.RestoreDC(state);
}

void CTickIndexWnd::Print(CDC* dc, int scale)
{
    OnDraw(dc);
    // OnDraw paints just the text; the button is a window of its own and is printed separately.
    PrintChild(*dc, m_button, scale, [&] { m_button.Printing(dc); });
}
