#include "platform/ctl/treectrl.h"

#include "platform/ctl/behaviour.h"
#include "platform/ctl/button.h"
#include "platform/ctl/edit.h"
#include "platform/gdi/imagelist.h"
#include "platform/text/time.h"

#include <cstring>

IMPLEMENT_DYNCREATE(CTreeCtrl, CWnd)

BOOL CTreeCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("SysTreeView32", "", style, rect, parent, id);
}

HTREEITEM CTreeCtrl::InsertItem(const char* text, int image, int selectedImage, HTREEITEM parent, HTREEITEM after)
{
    TVINSERTSTRUCT insert { parent, after, { .mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE, .pszText = const_cast<char*>(text), .iImage = image, .iSelectedImage = selectedImage } };
    return InsertItem(&insert);
}

HTREEITEM CTreeCtrl::HitTest(CPoint point, UINT* flags) const
{
    TVHITTESTINFO info { .pt = point };
    auto item = HitTest(&info);
    if (flags)
        *flags = info.flags;
    return item;
}

BOOL CTreeCtrl::GetItemRect(HTREEITEM item, RECT* rect, BOOL textOnly) const
{
    std::memcpy(static_cast<void*>(rect), &item, sizeof item);
    return static_cast<BOOL>(::SendMessage(m_hWnd, TVM_GETITEMRECT, static_cast<WPARAM>(textOnly), reinterpret_cast<LPARAM>(rect)));
}

CString CTreeCtrl::GetItemText(HTREEITEM item) const
{
    char text[1024];
    TVITEM answer { .mask = TVIF_TEXT, .hItem = item, .pszText = text, .cchTextMax = sizeof text };
    return GetItem(&answer) ? CString(text) : CString();
}

BOOL CTreeCtrl::SetItemText(HTREEITEM item, const char* text)
{
    TVITEM change { .mask = TVIF_TEXT, .hItem = item, .pszText = const_cast<char*>(text) };
    return SetItem(&change);
}

DWORD_PTR CTreeCtrl::GetItemData(HTREEITEM item) const
{
    TVITEM answer { .mask = TVIF_PARAM, .hItem = item };
    GetItem(&answer);
    return static_cast<DWORD_PTR>(answer.lParam);
}

BOOL CTreeCtrl::SetItemData(HTREEITEM item, DWORD_PTR data)
{
    TVITEM change { .mask = TVIF_PARAM, .hItem = item, .lParam = static_cast<LPARAM>(data) };
    return SetItem(&change);
}

BOOL CTreeCtrl::GetItemImage(HTREEITEM item, int& image, int& selectedImage) const
{
    TVITEM answer { .mask = TVIF_IMAGE | TVIF_SELECTEDIMAGE, .hItem = item };
    if (!GetItem(&answer))
        return FALSE;
    image = answer.iImage;
    selectedImage = answer.iSelectedImage;
    return TRUE;
}

BOOL CTreeCtrl::SetItemImage(HTREEITEM item, int image, int selectedImage)
{
    TVITEM change { .mask = TVIF_IMAGE | TVIF_SELECTEDIMAGE, .hItem = item, .iImage = image, .iSelectedImage = selectedImage };
    return SetItem(&change);
}

UINT CTreeCtrl::GetItemState(HTREEITEM item, UINT mask) const
{
    TVITEM answer { .mask = TVIF_STATE, .hItem = item, .stateMask = mask };
    return GetItem(&answer) ? answer.state : 0;
}

BOOL CTreeCtrl::SetItemState(HTREEITEM item, UINT state, UINT mask)
{
    TVITEM change { .mask = TVIF_STATE, .hItem = item, .state = state, .stateMask = mask };
    return SetItem(&change);
}

CEdit* CTreeCtrl::EditLabel(HTREEITEM item)
{
    SendMessage(TVM_EDITLABEL, 0, reinterpret_cast<LPARAM>(item));
    return GetEditControl();
}

CEdit* CTreeCtrl::GetEditControl() const
{
    return static_cast<CEdit*>(CWnd::FromHandle(reinterpret_cast<HWND>(::SendMessage(m_hWnd, TVM_GETEDITCONTROL))));
}

// One entry; the tree's root is one without a text.
struct TreeItemData {
    TreeItemData* parent = nullptr;
    std::vector<std::unique_ptr<TreeItemData>> children;
    CString text;
    int image = 0;
    int selectedImage = 0;
    UINT state = 0;
    LPARAM data = 0;
    bool showsButton = false; // before it has children
    int level = -1;
};

namespace {

constexpr UINT Unchecked = 0x1000;
constexpr UINT Checked = 0x2000;
constexpr int CheckWidth = 17;
constexpr int EditId = 1;
constexpr int TextMargin = 3;

class TreeBehaviour : public StandardControl, public MessageObserver {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    using Item = TreeItemData;
    using Items = std::vector<std::unique_ptr<Item>>;

    LRESULT HandleTreeMessage(UINT message, WPARAM wParam, LPARAM lParam);

    // The tree
    bool IsRoot(HTREEITEM item) const { return !item || item == TVI_ROOT || item == &m_root; }
    Items& Siblings(Item& item) const { return item.parent->children; }
    std::size_t IndexOf(Item& item) const;
    Item* Sibling(Item& item, int step) const;
    static bool IsInside(const Item* item, const Item& ancestor);
    Item* Insert(const TVINSERTSTRUCT& insert);
    bool SetItem(const TVITEM& change);
    bool GetItem(TVITEM& answer) const;
    bool Delete(Item* item);
    void TellDeleted(Item& item);
    void SortChildren(Item& item);
    Item* GetRelative(UINT relation, Item* item);

    // What can be seen: the rows in order
    const std::vector<Item*>& Rows();
    void AddRows(Item& item);
    int RowOf(const Item* item);
    void ForgetRows() { m_areRowsKnown = false; }
    int GetRowHeight() const;
    int GetPageRows() const { return std::max(1, ClientRect().Height() / GetRowHeight()); }
    CRect GetRowRect(int row) const { return { 0, (row - m_top) * GetRowHeight(), ClientRect().right, (row - m_top + 1) * GetRowHeight() }; }
    struct Places {
        CRect button;
        CRect check;
        CRect image;
        CRect text;
    };
    Places GetPlaces(const Item& item, const CRect& row, CDC& dc) const;
    CRect GetTextRect(Item& item);
    Item* HitTest(CPoint point, UINT& flags);
    void LayOut();
    void Scroll(int top);
    void EnsureVisible(Item* item);

    // Changes that notify
    bool Select(Item* item, UINT action);
    bool Expand(Item* item, UINT action);
    void ToggleCheck(Item& item);
    bool NotifyItems(UINT code, UINT action, const Item* oldItem, const Item* newItem, CPoint point = {});
    static TVITEM Describe(const Item* item);

    // The user
    void OnMouseDown(CPoint point, bool isDouble, bool isRight);
    bool OnKey(int key);
    void OnCharacter(char32_t character);

    // The field over a text
    void BeginEdit(Item* item);
    void EndEdit(bool takes);
    bool OnObserved(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) override;

    void Paint(CDC& dc, const CRect& clip) override;
    void PaintRow(CDC& dc, Item& item, const CRect& row);
    void PaintLines(CDC& dc, Item& item, const CRect& row);
    void OnHotChanged() override { }

    Item m_root;
    std::vector<Item*> m_rows;
    bool m_areRowsKnown = false;
    Item* m_selected = nullptr;
    Item* m_dropTarget = nullptr;
    Item* m_edited = nullptr;
    Item* m_dragged = nullptr;
    CPoint m_pressedAt;
    HWND m_edit = nullptr;
    CImageList* m_images = nullptr;
    CImageList* m_stateImages = nullptr;
    int m_count = 0;
    int m_top = 0;
    int m_left = 0;
    int m_indent = 17;
    int m_rowHeight = 0;
    bool m_isLayingOut = false;
    bool m_isLayoutDue = false;
    COLORREF m_back = CLR_NONE;
    COLORREF m_textColour = CLR_NONE;
    TypeAhead m_typed;
};

const bool isRegistered = RegisterControlClass({ { .style = CS_DBLCLKS, .lpszClassName = "SysTreeView32" }, MakeBehaviour<TreeBehaviour>, MakeControlObject<CTreeCtrl> });

LRESULT TreeBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_DESTROY:
        EndEdit(false);
        for (auto& child : m_root.children)
            TellDeleted(*child);
        break;
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SIZE:
    case WM_SETFONT: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        LayOut();
        Redraw();
        return result;
    }
    case WM_SETREDRAW: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        if (wParam)
            LayOut(), Redraw();
        return result;
    }
    case WM_SETFOCUS:
    case WM_KILLFOCUS: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        NMHDR header;
        NotifyParent(m_window, header, message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS);
        return result;
    }
    case WM_VSCROLL: {
        SCROLLINFO info;
        CWnd::FromHandle(m_window)->GetScrollInfo(SB_VERT, &info);
        int code = LOWORD(wParam), page = GetPageRows();
        Scroll(code == SB_LINEUP ? m_top - 1 : code == SB_LINEDOWN ? m_top + 1 : code == SB_PAGEUP ? m_top - page : code == SB_PAGEDOWN ? m_top + page
                : code == SB_TOP ? 0 : code == SB_BOTTOM ? info.nMax : code == SB_ENDSCROLL ? m_top : info.nTrackPos);
        return 0;
    }
    case WM_HSCROLL: {
        SCROLLINFO info;
        CWnd::FromHandle(m_window)->GetScrollInfo(SB_HORZ, &info);
        int code = LOWORD(wParam), page = static_cast<int>(info.nPage);
        m_left = code == SB_LINELEFT ? m_left - 10 : code == SB_LINERIGHT ? m_left + 10 : code == SB_PAGELEFT ? m_left - page : code == SB_PAGERIGHT ? m_left + page : code == SB_ENDSCROLL ? m_left : info.nTrackPos;
        LayOut();
        Redraw();
        return 0;
    }
    case WM_MOUSEWHEEL:
        Scroll(m_top - static_cast<short>(HIWORD(wParam)) * 3 / WHEEL_DELTA);
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
        OnMouseDown(CPoint(lParam), message == WM_LBUTTONDBLCLK, message == WM_RBUTTONDOWN);
        return 0;
    case WM_MOUSEMOVE:
        if (CPoint point(lParam); m_dragged && std::max(std::abs(point.x - m_pressedAt.x), std::abs(point.y - m_pressedAt.y)) >= 4) {
            auto* dragged = std::exchange(m_dragged, nullptr);
            ::ReleaseCapture();
            if (IsAlive() && !(Style() & TVS_DISABLEDRAGDROP))
                NotifyItems(TVN_BEGINDRAG, 0, nullptr, dragged, m_pressedAt);
            return 0;
        }
        break;
    case WM_LBUTTONUP:
        m_dragged = nullptr;
        if (::GetCapture() == m_window)
            ::ReleaseCapture();
        return 0;
    case WM_RBUTTONUP: {
        NMHDR header;
        if (NotifyParent(m_window, header, NM_RCLICK) || !IsAlive())
            return 0;
        break;
    }
    case WM_KEYDOWN: {
        NMTVKEYDOWN key { .wVKey = static_cast<WORD>(wParam) };
        NotifyParent(m_window, key.hdr, TVN_KEYDOWN);
        if (!IsAlive() || OnKey(static_cast<int>(wParam)))
            return 0;
        break;
    }
    case WM_CHAR:
        OnCharacter(static_cast<char32_t>(wParam));
        return 0;
    }
    if (message >= TVM_INSERTITEM && message <= TVM_SETTEXTCOLOR)
        return HandleTreeMessage(message, wParam, lParam);
    return StandardControl::Handle(message, wParam, lParam);
}

LRESULT TreeBehaviour::HandleTreeMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    auto* item = reinterpret_cast<HTREEITEM>(lParam);
    auto action = static_cast<UINT>(wParam);
    switch (message) {
    case TVM_INSERTITEM:
        return reinterpret_cast<LRESULT>(Insert(*reinterpret_cast<const TVINSERTSTRUCT*>(lParam)));
    case TVM_DELETEITEM:
        return Delete(item);
    case TVM_EXPAND:
        return !IsRoot(item) && Expand(item, action);
    case TVM_GETITEMRECT: {
        auto& rect = *reinterpret_cast<RECT*>(lParam);
        HTREEITEM which;
        std::memcpy(&which, &rect, sizeof which);
        int row = RowOf(which);
        if (row < 0)
            return FALSE;
        rect = wParam ? GetTextRect(*which) : GetRowRect(row);
        return TRUE;
    }
    case TVM_GETCOUNT:
        return m_count;
    case TVM_GETINDENT:
        return m_indent;
    case TVM_SETINDENT:
        m_indent = static_cast<int>(wParam);
        Redraw();
        return 0;
    case TVM_GETIMAGELIST:
        return reinterpret_cast<LRESULT>(action == TVSIL_STATE ? m_stateImages : m_images);
    case TVM_SETIMAGELIST: {
        auto& images = action == TVSIL_STATE ? m_stateImages : m_images;
        auto* old = std::exchange(images, reinterpret_cast<CImageList*>(lParam));
        LayOut();
        Redraw();
        return reinterpret_cast<LRESULT>(old);
    }
    case TVM_GETNEXTITEM:
        return reinterpret_cast<LRESULT>(GetRelative(action, item));
    case TVM_SELECTITEM:
        if (action == TVGN_DROPHILITE) {
            m_dropTarget = item;
            Redraw();
            return TRUE;
        }
        return Select(IsRoot(item) ? nullptr : item, TVC_UNKNOWN);
    case TVM_GETITEM:
        return GetItem(*reinterpret_cast<TVITEM*>(lParam));
    case TVM_SETITEM:
        return SetItem(*reinterpret_cast<const TVITEM*>(lParam));
    case TVM_EDITLABEL:
        BeginEdit(item);
        return reinterpret_cast<LRESULT>(m_edit);
    case TVM_GETEDITCONTROL:
        return reinterpret_cast<LRESULT>(m_edit);
    case TVM_ENDEDITLABELNOW:
        EndEdit(!wParam);
        return TRUE;
    case TVM_GETVISIBLECOUNT:
        return GetPageRows();
    case TVM_HITTEST: {
        auto& info = *reinterpret_cast<TVHITTESTINFO*>(lParam);
        return reinterpret_cast<LRESULT>(info.hItem = HitTest(info.pt, info.flags));
    }
    case TVM_SORTCHILDREN:
        SortChildren(IsRoot(item) ? m_root : *item);
        return TRUE;
    case TVM_ENSUREVISIBLE:
        EnsureVisible(item);
        return TRUE;
    case TVM_SETITEMHEIGHT: {
        int old = GetRowHeight();
        m_rowHeight = std::max(0, static_cast<int>(wParam));
        LayOut();
        Redraw();
        return old;
    }
    case TVM_GETITEMHEIGHT:
        return GetRowHeight();
    case TVM_SETBKCOLOR:
        Redraw();
        return static_cast<LRESULT>(std::exchange(m_back, static_cast<COLORREF>(lParam)));
    case TVM_SETTEXTCOLOR:
        Redraw();
        return static_cast<LRESULT>(std::exchange(m_textColour, static_cast<COLORREF>(lParam)));
    default:
        return 0;
    }
}

// ---- The tree ---------------------------------------------------------------------------------------------------

std::size_t TreeBehaviour::IndexOf(Item& item) const
{
    auto& siblings = Siblings(item);
    return static_cast<std::size_t>(std::find_if(siblings.begin(), siblings.end(), [&](auto& each) { return each.get() == &item; }) - siblings.begin());
}

TreeBehaviour::Item* TreeBehaviour::Sibling(Item& item, int step) const
{
    auto index = static_cast<std::ptrdiff_t>(IndexOf(item)) + step;
    auto& siblings = Siblings(item);
    return index >= 0 && index < std::ssize(siblings) ? siblings[static_cast<std::size_t>(index)].get() : nullptr;
}

bool TreeBehaviour::IsInside(const Item* item, const Item& ancestor)
{
    while (item && item != &ancestor)
        item = item->parent;
    return item;
}

TreeBehaviour::Item* TreeBehaviour::Insert(const TVINSERTSTRUCT& insert)
{
    auto& parent = IsRoot(insert.hParent) ? m_root : *insert.hParent;
    auto made = std::make_unique<Item>();
    auto* item = made.get();
    item->parent = &parent;
    item->level = parent.level + 1;
    if (Style() & TVS_CHECKBOXES)
        item->state = Unchecked;

    auto& siblings = parent.children;
    auto place = siblings.end();
    if (insert.hInsertAfter == TVI_FIRST)
        place = siblings.begin();
    else if (insert.hInsertAfter == TVI_SORT)
        place = std::upper_bound(siblings.begin(), siblings.end(), insert.item.pszText, [](const char* text, auto& other) { return MbCompareNoCase(text, other->text) < 0; });
    else if (insert.hInsertAfter && insert.hInsertAfter != TVI_LAST && insert.hInsertAfter->parent == &parent)
        place = siblings.begin() + static_cast<std::ptrdiff_t>(IndexOf(*insert.hInsertAfter)) + 1;
    siblings.insert(place, std::move(made));
    ++m_count;
    auto description = insert.item;
    description.hItem = item;
    SetItem(description);
    ForgetRows();
    m_isLayoutDue = true; // once for many of them
    Redraw();
    return item;
}

bool TreeBehaviour::SetItem(const TVITEM& change)
{
    auto* item = change.hItem;
    if (IsRoot(item))
        return false;
    if (change.mask & TVIF_TEXT)
        item->text = change.pszText;
    if (change.mask & TVIF_IMAGE)
        item->image = change.iImage;
    if (change.mask & TVIF_SELECTEDIMAGE)
        item->selectedImage = change.iSelectedImage;
    if (change.mask & TVIF_PARAM)
        item->data = change.lParam;
    if (change.mask & TVIF_CHILDREN)
        item->showsButton = change.cChildren != 0;
    if (change.mask & TVIF_STATE) {
        item->state = (item->state & ~change.stateMask) | (change.state & change.stateMask);
        if (change.stateMask & TVIS_EXPANDED)
            ForgetRows(), LayOut();
    }
    Redraw();
    return true;
}

bool TreeBehaviour::GetItem(TVITEM& answer) const
{
    auto* item = answer.hItem;
    if (IsRoot(item))
        return false;
    if (answer.mask & TVIF_TEXT)
        CopyToBuffer(item->text, answer.pszText, answer.cchTextMax);
    answer.iImage = item->image;
    answer.iSelectedImage = item->selectedImage;
    answer.lParam = item->data;
    answer.cChildren = !item->children.empty() || item->showsButton;
    answer.state = (item->state | (item == m_selected ? TVIS_SELECTED : 0)) & (answer.stateMask ? answer.stateMask : ~0u);
    return true;
}

void TreeBehaviour::TellDeleted(Item& item)
{
    for (auto& child : item.children)
        TellDeleted(*child);
    NotifyItems(TVN_DELETEITEM, 0, &item, nullptr);
}

bool TreeBehaviour::Delete(Item* item)
{
    EndEdit(false);
    auto countItems = [](auto& self, const Item& of) -> int {
        int count = 1;
        for (auto& child : of.children)
            count += self(self, *child);
        return count;
    };
    m_dropTarget = m_dragged = nullptr;
    if (IsRoot(item)) {
        for (auto& child : m_root.children)
            TellDeleted(*child);
        m_selected = nullptr;
        m_root.children.clear();
        m_count = 0;
    } else {
        if (IsInside(m_selected, *item)) {
            auto* next = Sibling(*item, 1);
            next = next ? next : Sibling(*item, -1);
            next = next ? next : item->parent != &m_root ? item->parent : nullptr;
            Select(next, TVC_UNKNOWN);
            if (!IsAlive())
                return true;
        }
        TellDeleted(*item);
        m_count -= countItems(countItems, *item);
        auto& siblings = Siblings(*item);
        siblings.erase(siblings.begin() + static_cast<std::ptrdiff_t>(IndexOf(*item)));
    }
    ForgetRows();
    LayOut();
    Redraw();
    return true;
}

void TreeBehaviour::SortChildren(Item& item)
{
    std::stable_sort(item.children.begin(), item.children.end(), [](auto& a, auto& b) { return MbCompareNoCase(a->text, b->text) < 0; });
    ForgetRows();
    Redraw();
}

TreeBehaviour::Item* TreeBehaviour::GetRelative(UINT relation, Item* item)
{
    auto firstChild = [](const Item& of) { return of.children.empty() ? nullptr : of.children.front().get(); };
    auto rowAt = [this](int row) { return row >= 0 && row < std::ssize(Rows()) ? Rows()[static_cast<std::size_t>(row)] : nullptr; };
    switch (relation) {
    case TVGN_ROOT:
        return firstChild(m_root);
    case TVGN_CARET:
        return m_selected;
    case TVGN_DROPHILITE:
        return m_dropTarget;
    case TVGN_FIRSTVISIBLE:
        return rowAt(m_top);
    case TVGN_CHILD:
        return firstChild(IsRoot(item) ? m_root : *item);
    }
    if (IsRoot(item))
        return nullptr;
    switch (relation) {
    case TVGN_NEXT:
        return Sibling(*item, 1);
    case TVGN_PREVIOUS:
        return Sibling(*item, -1);
    case TVGN_PARENT:
        return item->parent == &m_root ? nullptr : item->parent;
    case TVGN_NEXTVISIBLE:
        return rowAt(RowOf(item) + 1);
    case TVGN_PREVIOUSVISIBLE:
        return rowAt(RowOf(item) - 1);
    default:
        return nullptr;
    }
}

// ---- Rows and places --------------------------------------------------------------------------------------------

void TreeBehaviour::AddRows(Item& item)
{
    for (auto& child : item.children) {
        m_rows.push_back(child.get());
        if (child->state & TVIS_EXPANDED)
            AddRows(*child);
    }
}

const std::vector<TreeBehaviour::Item*>& TreeBehaviour::Rows()
{
    if (!m_areRowsKnown) {
        m_rows.clear();
        AddRows(m_root);
        m_areRowsKnown = true;
    }
    return m_rows;
}

int TreeBehaviour::RowOf(const Item* item)
{
    auto& rows = Rows();
    auto found = std::find(rows.begin(), rows.end(), item);
    return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

int TreeBehaviour::GetRowHeight() const
{
    if (m_rowHeight)
        return m_rowHeight;
    return std::max<int>(LineHeight() + 4, m_images ? m_images->GetImageSize().cy + 2 : 0);
}

TreeBehaviour::Places TreeBehaviour::GetPlaces(const Item& item, const CRect& row, CDC& dc) const
{
    Places places;
    int left = 2 - m_left + item.level * m_indent;
    auto take = [&](int width) {
        CRect taken(left, row.top, left + width, row.bottom);
        left += width;
        return taken;
    };
    if (Style() & TVS_LINESATROOT)
        places.button = take(m_indent);
    else if (item.level > 0)
        places.button = { left - m_indent, row.top, left, row.bottom };
    if (Style() & TVS_CHECKBOXES)
        places.check = take(CheckWidth);
    else if (m_stateImages && item.state & TVIS_STATEIMAGEMASK)
        places.check = take(m_stateImages->GetImageSize().cx + 2);
    if (m_images)
        places.image = take(m_images->GetImageSize().cx + 2);
    places.text = take(dc.GetTextExtent(item.text).cx + 2 * TextMargin);
    return places;
}

CRect TreeBehaviour::GetTextRect(Item& item)
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, Font());
    return GetPlaces(item, GetRowRect(RowOf(&item)), dc).text;
}

TreeBehaviour::Item* TreeBehaviour::HitTest(CPoint point, UINT& flags)
{
    flags = TVHT_NOWHERE;
    int row = m_top + point.y / GetRowHeight();
    if (!ClientRect().PtInRect(point) || row >= std::ssize(Rows()))
        return nullptr;
    auto* item = Rows()[static_cast<std::size_t>(row)];
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, Font());
    auto places = GetPlaces(*item, GetRowRect(row), dc);
    if (places.text.PtInRect(point))
        flags = TVHT_ONITEMLABEL;
    else if (places.image.PtInRect(point))
        flags = TVHT_ONITEMICON;
    else if (places.check.PtInRect(point))
        flags = TVHT_ONITEMSTATEICON;
    else if (places.button.PtInRect(point) && Style() & TVS_HASBUTTONS && (!item->children.empty() || item->showsButton))
        flags = TVHT_ONITEMBUTTON;
    else
        flags = point.x >= places.text.right ? TVHT_ONITEMRIGHT : TVHT_ONITEMINDENT;
    return item;
}

void TreeBehaviour::LayOut()
{
    if (m_isLayingOut)
        return;
    m_isLayingOut = true;
    m_isLayoutDue = false;
    int count = static_cast<int>(Rows().size());
    m_top = std::clamp(m_top, 0, std::max(0, count - GetPageRows()));
    SCROLLINFO down { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS, .nMin = 0, .nMax = std::max(0, count - 1), .nPage = static_cast<UINT>(GetPageRows()), .nPos = m_top };
    SetScroll(SB_VERT, down);

    // The widest row counts; of a long list, the widest near the window.
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, Font());
    int widest = 0;
    for (int row = std::max(0, m_top - 50); row < std::min(count, m_top + 200); ++row)
        widest = std::max<int>(widest, GetPlaces(*m_rows[static_cast<std::size_t>(row)], {}, dc).text.right + m_left);
    int width = ClientRect().Width();
    m_left = std::clamp(m_left, 0, std::max(0, widest - width));
    SCROLLINFO across { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS, .nMin = 0, .nMax = std::max(0, widest - 1), .nPage = static_cast<UINT>(std::max(width, 1)), .nPos = m_left };
    SetScroll(SB_HORZ, across);
    m_isLayingOut = false;
}

void TreeBehaviour::Scroll(int top)
{
    EndEdit(true);
    top = std::clamp(top, 0, std::max(0, static_cast<int>(Rows().size()) - GetPageRows()));
    if (std::exchange(m_top, top) == top)
        return;
    LayOut();
    Redraw();
}

void TreeBehaviour::EnsureVisible(Item* item)
{
    if (IsRoot(item))
        return;
    for (auto* parent = item->parent; parent != &m_root; parent = parent->parent) {
        if (!(parent->state & TVIS_EXPANDED))
            Expand(parent, TVE_EXPAND);
    }
    int row = RowOf(item);
    if (row >= 0 && row < m_top)
        Scroll(row);
    else if (row >= m_top + GetPageRows())
        Scroll(row - GetPageRows() + 1);
}

// ---- Changes that notify ----------------------------------------------------------------------------------------

TVITEM TreeBehaviour::Describe(const Item* item)
{
    if (!item)
        return {};
    return { .mask = TVIF_HANDLE | TVIF_STATE | TVIF_PARAM, .hItem = const_cast<Item*>(item), .state = item->state, .iImage = item->image, .iSelectedImage = item->selectedImage, .lParam = item->data };
}

bool TreeBehaviour::NotifyItems(UINT code, UINT action, const Item* oldItem, const Item* newItem, CPoint point)
{
    NMTREEVIEW notification { .action = action, .itemOld = Describe(oldItem), .itemNew = Describe(newItem), .ptDrag = point };
    return NotifyParent(m_window, notification.hdr, code) != 0;
}

bool TreeBehaviour::Select(Item* item, UINT action)
{
    if (item == m_selected)
        return true;
    if (NotifyItems(TVN_SELCHANGING, action, m_selected, item) || !IsAlive())
        return false;
    auto* old = std::exchange(m_selected, item);
    EnsureVisible(item);
    Redraw();
    NotifyItems(TVN_SELCHANGED, action, old, item);
    return true;
}

bool TreeBehaviour::Expand(Item* item, UINT action)
{
    bool isExpanded = item->state & TVIS_EXPANDED;
    bool expands = action == TVE_TOGGLE ? !isExpanded : action == TVE_EXPAND;
    if (expands == isExpanded || (item->children.empty() && !item->showsButton))
        return false;
    UINT told = expands ? TVE_EXPAND : TVE_COLLAPSE;
    // The handler may add the children now.
    if (NotifyItems(TVN_ITEMEXPANDING, told, nullptr, item) || !IsAlive())
        return false;
    if (expands && item->children.empty())
        return false;
    item->state = expands ? item->state | TVIS_EXPANDED | TVIS_EXPANDEDONCE : item->state & ~TVIS_EXPANDED;
    ForgetRows();
    if (!expands && m_selected != item && IsInside(m_selected, *item))
        Select(item, TVC_UNKNOWN);
    if (!IsAlive())
        return true;
    LayOut();
    Redraw();
    NotifyItems(TVN_ITEMEXPANDED, told, nullptr, item);
    return true;
}

void TreeBehaviour::ToggleCheck(Item& item)
{
    item.state = (item.state & ~TVIS_STATEIMAGEMASK) | ((item.state & TVIS_STATEIMAGEMASK) == Checked ? Unchecked : Checked);
    Redraw();
}

// ---- Mouse and keys ---------------------------------------------------------------------------------------------

void TreeBehaviour::OnMouseDown(CPoint point, bool isDouble, bool isRight)
{
    bool hadFocus = HasFocus();
    EndEdit(true);
    ::SetFocus(m_window);
    if (!IsAlive())
        return;
    UINT flags = 0;
    auto* item = HitTest(point, flags);
    NMHDR header;
    if (isRight) {
        m_dropTarget = nullptr;
        return;
    }
    if (item && flags & TVHT_ONITEMBUTTON) {
        Expand(item, TVE_TOGGLE);
        return;
    }
    if (item && flags & TVHT_ONITEMSTATEICON && Style() & TVS_CHECKBOXES) {
        NotifyParent(m_window, header, NM_CLICK);
        if (IsAlive())
            ToggleCheck(*item);
        return;
    }
    bool isOnItem = flags & TVHT_ONITEM || (item && Style() & TVS_FULLROWSELECT);
    if (isDouble) {
        if (!NotifyParent(m_window, header, NM_DBLCLK) && IsAlive() && isOnItem)
            Expand(item, TVE_TOGGLE);
        return;
    }
    if (isOnItem) {
        if (item == m_selected && hadFocus && Style() & TVS_EDITLABELS && flags & TVHT_ONITEMLABEL) {
            BeginEdit(item);
            return;
        }
        Select(item, TVC_BYMOUSE);
        if (!IsAlive())
            return;
        m_dragged = item == m_selected ? item : nullptr;
        m_pressedAt = point;
        CWnd::FromHandle(m_window)->SetCapture();
    }
    NotifyParent(m_window, header, NM_CLICK);
}

bool TreeBehaviour::OnKey(int key)
{
    auto& rows = Rows();
    int row = RowOf(m_selected), last = static_cast<int>(rows.size()) - 1;
    auto goTo = [&](int target) {
        if (last >= 0)
            Select(rows[static_cast<std::size_t>(std::clamp(target, 0, last))], TVC_BYKEYBOARD);
        return true;
    };
    switch (key) {
    case VK_UP:
        return goTo(row - 1);
    case VK_DOWN:
        return goTo(row + 1);
    case VK_PRIOR:
        return goTo(row - GetPageRows());
    case VK_NEXT:
        return goTo(row + GetPageRows());
    case VK_HOME:
        return goTo(0);
    case VK_END:
        return goTo(last);
    }
    if (!m_selected)
        return false;
    switch (key) {
    case VK_LEFT:
        if (m_selected->state & TVIS_EXPANDED)
            Expand(m_selected, TVE_COLLAPSE);
        else if (m_selected->parent != &m_root)
            Select(m_selected->parent, TVC_BYKEYBOARD);
        return true;
    case VK_RIGHT:
        if (!(m_selected->state & TVIS_EXPANDED))
            Expand(m_selected, TVE_EXPAND);
        else if (!m_selected->children.empty())
            Select(m_selected->children.front().get(), TVC_BYKEYBOARD);
        return true;
    case VK_ADD:
        Expand(m_selected, TVE_EXPAND);
        return true;
    case VK_SUBTRACT:
        Expand(m_selected, TVE_COLLAPSE);
        return true;
    case VK_SPACE:
        if (Style() & TVS_CHECKBOXES)
            ToggleCheck(*m_selected);
        return true;
    case VK_F2:
        if (Style() & TVS_EDITLABELS)
            BeginEdit(m_selected);
        return true;
    case VK_RETURN: {
        NMHDR header;
        NotifyParent(m_window, header, NM_RETURN);
        return true;
    }
    default:
        return false;
    }
}

void TreeBehaviour::OnCharacter(char32_t character)
{
    if (character <= ' ' || GetKeyState(VK_CONTROL) < 0)
        return;
    auto& prefix = m_typed.Add(character, GetTickCount());
    auto& rows = Rows();
    int count = static_cast<int>(rows.size()), start = RowOf(m_selected) + (m_typed.IsRepeated() ? 1 : 0);
    for (int step = 0; step < count; ++step) {
        auto* item = rows[static_cast<std::size_t>((std::max(start, 0) + step) % count)];
        if (HasPrefixNoCase(item->text, prefix)) {
            Select(item, TVC_BYKEYBOARD);
            return;
        }
    }
}

// ---- Changing a text in place -----------------------------------------------------------------------------------

void TreeBehaviour::BeginEdit(Item* item)
{
    if (IsRoot(item) || m_edit)
        return;
    auto text = item->text;
    NMTVDISPINFO begin { .item = Describe(item) };
    begin.item.pszText = text.GetBuffer();
    if (NotifyParent(m_window, begin.hdr, TVN_BEGINLABELEDIT) || !IsAlive())
        return;
    EnsureVisible(item);
    CRect rect = GetTextRect(*item);
    rect.right = std::min<int>(std::max<int>(rect.right + 20, rect.left + 60), ClientRect().right);
    auto* edit = CreateTemplateControl(0, "EDIT", item->text, WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL, rect, CWnd::FromHandle(m_window), EditId);
    if (!edit)
        return;
    m_edited = item;
    m_edit = edit->GetSafeHwnd();
    edit->SetFont(Font());
    AddMessageObserver(m_edit, this);
    ::SendMessage(m_edit, EM_SETSEL, 0, -1);
    ::SetFocus(m_edit);
}

void TreeBehaviour::EndEdit(bool takes)
{
    if (!m_edit)
        return;
    auto* edited = std::exchange(m_edited, nullptr);
    auto window = std::exchange(m_edit, nullptr);
    CString text;
    CWnd::FromHandle(window)->GetWindowText(text);
    RemoveMessageObserver(window, this);
    bool hadFocus = ::GetFocus() == window;
    ::DestroyWindow(window);
    if (!IsAlive())
        return;
    if (hadFocus)
        ::SetFocus(m_window);
    NMTVDISPINFO end { .item = Describe(edited) };
    end.item.mask |= TVIF_TEXT;
    end.item.pszText = takes ? text.GetBuffer() : nullptr;
    if (NotifyParent(m_window, end.hdr, TVN_ENDLABELEDIT) && takes && IsAlive()) {
        edited->text = text;
        Redraw();
    }
}

bool TreeBehaviour::OnObserved(HWND, UINT message, WPARAM wParam, LPARAM, LRESULT& result)
{
    switch (message) {
    case WM_GETDLGCODE:
        result = DLGC_WANTALLKEYS;
        return true;
    case WM_KEYDOWN:
        if (wParam != VK_RETURN && wParam != VK_ESCAPE)
            return false;
        EndEdit(wParam == VK_RETURN);
        return true;
    case WM_KILLFOCUS:
        EndEdit(true);
        return true;
    default:
        return false;
    }
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

void TreeBehaviour::Paint(CDC& dc, const CRect& clip)
{
    if (m_isLayoutDue)
        LayOut();
    COLORREF back = m_back != CLR_NONE ? m_back : IsEnabled() ? theme::Field : theme::DisabledField;
    dc.FillSolidRect(clip, back);
    int height = GetRowHeight();
    int last = std::min(static_cast<int>(Rows().size()) - 1, m_top + std::max(0, clip.bottom - 1) / height);
    for (int row = m_top + clip.top / height; row <= last; ++row)
        PaintRow(dc, *m_rows[static_cast<std::size_t>(row)], GetRowRect(row));
}

void TreeBehaviour::PaintLines(CDC& dc, Item& item, const CRect& row)
{
    constexpr COLORREF Line = RGB(176, 192, 214);
    auto centre = [&](int level) { return 2 - m_left + level * m_indent + m_indent / 2 - (Style() & TVS_LINESATROOT ? 0 : m_indent); };
    auto dots = [&](int x, int from, int to) {
        for (int y = from + ((from ^ row.top) & 1); y < to; y += 2)
            dc.SetPixel(x, y, Line);
    };
    int middle = row.CenterPoint().y, own = centre(item.level);
    if (item.level > 0 || Style() & TVS_LINESATROOT) {
        bool isFirst = item.level == 0 && IndexOf(item) == 0;
        dots(own, isFirst ? middle : row.top, Sibling(item, 1) ? row.bottom : middle + 1);
        for (int x = own; x < own + m_indent / 2; x += 2)
            dc.SetPixel(x, middle, Line);
    }
    for (auto* parent = item.parent; parent != &m_root; parent = parent->parent) {
        if (Sibling(*parent, 1) && (parent->level > 0 || Style() & TVS_LINESATROOT))
            dots(centre(parent->level), row.top, row.bottom);
    }
}

void TreeBehaviour::PaintRow(CDC& dc, Item& item, const CRect& row)
{
    auto places = GetPlaces(item, row, dc);
    if (Style() & TVS_HASLINES)
        PaintLines(dc, item, row);
    if (Style() & TVS_HASBUTTONS && !places.button.IsRectEmpty() && (!item.children.empty() || item.showsButton))
        theme::DrawExpandBox(dc, places.button, item.state & TVIS_EXPANDED);
    int state = static_cast<int>((item.state & TVIS_STATEIMAGEMASK) >> 12);
    if (Style() & TVS_CHECKBOXES)
        theme::DrawCheckMark(dc, places.check, { .isDisabled = !IsEnabled(), .check = state == 2 ? BST_CHECKED : BST_UNCHECKED });
    else if (m_stateImages && state)
        m_stateImages->Draw(&dc, state, { places.check.left, row.top + (row.Height() - m_stateImages->GetImageSize().cy) / 2 }, ILD_TRANSPARENT);
    bool isSelected = &item == m_selected;
    if (m_images)
        m_images->Draw(&dc, isSelected ? item.selectedImage : item.image, { places.image.left, row.top + (row.Height() - m_images->GetImageSize().cy) / 2 }, ILD_TRANSPARENT);

    COLORREF colour = !IsEnabled() ? theme::DisabledText : m_textColour != CLR_NONE ? m_textColour : theme::Text;
    bool isMarked = &item == m_dropTarget || (isSelected && (HasFocus() || Style() & TVS_SHOWSELALWAYS));
    if (isMarked) {
        bool isActive = HasFocus() || &item == m_dropTarget;
        CRect mark = places.text;
        if (Style() & TVS_FULLROWSELECT)
            mark.right = row.right;
        mark.DeflateRect(0, 1);
        dc.FillSolidRect(mark, isActive ? theme::Selection : theme::InactiveSelection);
        colour = isActive ? theme::SelectionText : colour;
    }
    dc.SetTextColor(colour);
    dc.SetBkMode(TRANSPARENT);
    CRect text = places.text;
    text.left += TextMargin;
    dc.DrawText(item.text, &text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_NOCLIP);
}

}
