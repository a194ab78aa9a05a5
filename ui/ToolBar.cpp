#include "ui/ToolBar.h"

#include "libs/market/rwtypes.h"
#include "libs/RwProxy/RwProxy.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlButton.h"
#include "shell/Messages.h"

IMPLEMENT_DYNCREATE(CQOControlButton, CXTPControl)
IMPLEMENT_DYNCREATE(CQOToolBar, CXTPToolBar)
IMPLEMENT_DYNCREATE(CFullScreenToolBar, CQOToolBar)

namespace {

constexpr UINT ListCaption = 5002;
constexpr UINT SymbolCaption = 5012;
constexpr UINT PaneKindCaption = 5022;
constexpr UINT FirstPaneKindName = 36002;
constexpr int SymbolBoxRows = 20;
constexpr const char* WidestId = "XXXXXXXXXXX.XX";

constexpr UINT Commands[] = {
    6001, 6002, 6003, 6004, 6005, 6007, 6008, 6009, 6017, 6015, 6016, 6019, 6020, 6101, 6102, 6103, 6104, 6105, 6106, 6107, 6108, 6109, 6110, 6111, 6112,
    6113, 6114, 6115, 6116, 6117, 6118, 6227, 6228, 6229, 6255, 6484, 6201, 6202, 6203, 6204, 6205, 6206, 6207, 6294, 6264, 6265, 6295, 6293, 6257, 6258,
    6269, 6259, 6260, 7150, 7151, 7162, 7152, 7153, 7154, 7155, 7156, 7157, 7158, 7159, 7160, 7161, 7163, 7164, 7165, 7166, 7167, 7168, 7169, 7170, 6208,
    6209, 6430, 6431, 5031, 5032, 5033, 5034, 5035, 5036, 5037, 5038, 5039, 5040, 5041, 5049, SymbolListGroup, SymbolBoxGroup, PaneKindGroup, BookmarkGroup,
    25342, 25343,
};

}

const std::vector<UINT>& GetToolBarCommandList()
{
    static const std::vector<UINT> list = [] {
        std::vector<UINT> all { 0 };
        all.insert(all.end(), std::begin(Commands), std::end(Commands));
        return all;
    }();
    return list;
}

bool IsPaneKindHidden(int kind)
{
    constexpr int HiddenAlways = 17;
    return kind == HiddenAlways || kind < 1 || kind > PaneKindCount;
}

CString GetPaneKindName(int kind) { return GetString(FirstPaneKindName + static_cast<UINT>(kind - 1)); }

void CQOControlButton::OnCalcDynamicSize(DWORD mode)
{
    SetHideFlags(mode & xtpLayoutVertical ? GetHideFlags() | xtpHideVertical : GetHideFlags() & ~xtpHideVertical);
}

void FitDropDownWidth(CXTPControlComboBox* box, int minimum, bool setsControlWidth)
{
    constexpr int Room = 10;
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, box->GetPaintManager()->GetIconFont());
    int width = minimum;
    for (int i = 0; i < box->GetCount(); ++i)
        width = std::max<int>(width, dc.GetTextExtent(box->GetText(i)).cx);
    width += Room;
    box->SetDropDownWidth(width + box->GetThumbWidth());
    if (setsControlWidth)
        box->SetWidth(width + box->GetThumbWidth() + box->GetLabelWidth());
}

// ---- The bar ------------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CQOToolBar, CXTPToolBar)
    ON_WM_RBUTTONDOWN()
    ON_MESSAGE(WM_QUOTE_NOTIFY, OnQuoteNotify)
END_MESSAGE_MAP()

int CQOToolBar::GetTextWidth(const char* text) const
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetPaintManager()->GetIconFont());
    return dc.GetTextExtent(text).cx;
}

bool CQOToolBar::CreateGroupControl(XTPCREATECONTROL& request)
{
    struct Group {
        UINT id;
        void (CQOToolBar::*add)();
    };
    constexpr Group Groups[] = {
        { SymbolListGroup, &CQOToolBar::AddSymbolListGroup },
        { SymbolBoxGroup, &CQOToolBar::AddSymbolBoxGroup },
        { PaneKindGroup, &CQOToolBar::AddPaneKindGroup },
        { BookmarkGroup, &CQOToolBar::AddBookmarkGroup },
    };
    auto found = std::ranges::find(Groups, request.id, &Group::id);
    if (found == std::end(Groups)) {
        if (m_hasText)
            request.style = xtpButtonIconAndCaption;
        return false;
    }
    if (std::ranges::find(m_groups, request.id) == m_groups.end()) {
        m_groups.push_back(request.id);
        (this->*found->add)();
    }
    return true;
}

void CQOToolBar::FinishLayout()
{
    for (auto group : m_groups)
        GetControls()->Remove(GetControls()->FindControl(group));
}

void CQOToolBar::RemoveControlGroups()
{
    m_binder.reset();
    m_groups.clear();
    for (UINT id : { ListCaption, UINT(ListCategoryBox), UINT(ListMemberBox), UINT(ApplyListButton), UINT(SymbolBox), UINT(SwitchSymbolButton), UINT(SearchSymbolButton),
             UINT(TrendPageButton), UINT(ChartPageButton), UINT(PaneKindBox), UINT(BookmarkBox) })
        GetControls()->Remove(GetControls()->FindControl(id));
}

void CQOToolBar::AddButton(UINT id)
{
    // Their pictures belong to the group.
    if (auto* images = GetCommandBars() ? GetCommandBars()->GetImageManager() : nullptr; images && !images->GetImage(id))
        images->SetIcons(SymbolBoxGroup);
    auto* button = new CQOControlButton;
    auto texts = GetString(id);
    auto tip = texts.Mid(texts.Find('\n') + 1).SpanExcluding("\n");
    button->SetCaption(tip);
    button->SetTooltip(tip);
    if (m_hasText)
        button->SetStyle(xtpButtonIconAndCaption);
    GetControls()->Add(button, id);
}

void CQOToolBar::AddSymbolListGroup()
{
    auto* caption = new CXTPControlStatic;
    caption->SetCaption(GetString(ListCaption));
    GetControls()->Add(caption, ListCaption);
    caption->SetBeginGroup(TRUE);
    auto* categories = new CXTPControlComboBox;
    auto* members = new CXTPControlComboBox;
    GetControls()->Add(categories, ListCategoryBox);
    GetControls()->Add(members, ListMemberBox);
    AddButton(ApplyListButton);
    m_binder = std::make_unique<CGroupComboBinder>();
    m_binder->Bind(categories, members);
    int minimum = 8 * GetTextWidth("國");
    FitDropDownWidth(categories, minimum);
    FitDropDownWidth(members, minimum);
}

void CQOToolBar::AddSymbolBoxGroup()
{
    auto* box = new CQOSymbolEditComboBox;
    box->SetCaption(GetString(SymbolCaption));
    box->SetStyle(xtpButtonCaption);
    box->SetDropDownItemCount(SymbolBoxRows);
    GetControls()->Add(box, SymbolBox);
    box->SetDropDownListStyle(TRUE);
    box->SetBeginGroup(TRUE);
    box->SetDropDownWidth(GetTextWidth(WidestId) + 10 * GetTextWidth("國"));
    box->SetWidth(box->GetThumbWidth() + GetTextWidth(GetString(SymbolCaption)) + 7 * GetTextWidth("國"));
    for (UINT id : { SwitchSymbolButton, SearchSymbolButton, TrendPageButton, ChartPageButton })
        AddButton(id);
}

void CQOToolBar::AddPaneKindGroup()
{
    auto* box = new CXTPControlComboBox;
    box->SetCaption(GetString(PaneKindCaption));
    box->SetStyle(xtpButtonCaption);
    GetControls()->Add(box, PaneKindBox);
    box->SetBeginGroup(TRUE);
    RefreshPaneKinds();
}

void CQOToolBar::AddBookmarkGroup()
{
    auto* box = new CXTPControlComboBox;
    GetControls()->Add(box, BookmarkBox);
    FitDropDownWidth(box, 6 * GetTextWidth("國"));
    if (auto* site = GetOwnerSite())
        site->PostMessage(WM_COMMAND, BookmarkBox);
}

bool CQOToolBar::RefreshPaneKinds()
{
    auto* box = GetPaneKindBox();
    if (!box)
        return false;
    box->ResetContent();
    for (int kind = 1; kind <= PaneKindCount; ++kind) {
        if (!IsPaneKindHidden(kind))
            box->SetItemData(box->AddString(GetPaneKindName(kind)), static_cast<DWORD_PTR>(kind));
    }
    FitDropDownWidth(box);
    return true;
}

void CQOToolBar::ReloadGroupCombos()
{
    if (m_binder)
        m_binder->Reload();
}

INT_PTR CQOToolBar::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto tool = CXTPToolBar::OnToolHitTest(point, info);
    return tool == XTP_ID_OVERFLOW ? -1 : tool;
}

void CQOToolBar::OnRButtonDown(UINT, CPoint point)
{
    ClientToScreen(&point);
    if (GetCommandBars())
        GetCommandBars()->ShowContextMenu(this, point);
}

LRESULT CQOToolBar::OnQuoteNotify(WPARAM kind, LPARAM payload)
{
    constexpr int MarketGroups = 1, SpecialGroups = 3;
    bool isGroupChange = kind == RWS_GropTypeChange || kind == RWS_GroupChange;
    auto* groupKind = reinterpret_cast<const int16_t*>(payload);
    if (isGroupChange && groupKind && (*groupKind == MarketGroups || *groupKind == SpecialGroups))
        ReloadGroupCombos();
    return 0;
}
