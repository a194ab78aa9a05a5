/*
 * Builds the tool bars of the frames and panes, including groups of controls that a layout names
 * by a single id. CreateGroupControl recognizes such an id and has the matching Add method put the
 * real controls on the bar; FinishLayout then removes what stands under the group's id. m_groups
 * remembers which groups were added, until RemoveControlGroups takes their controls away and
 * allows them to be built again. The derived bars call the base FinishLayout first and then adjust
 * their own buttons.
 */
#include "ui/ToolBar.h"

#include "libs/market/rwtypes.h"
#include "libs/quotes/RwProxy.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlButton.h"
#include "platform/win/menu.h"
#include "shell/DocumentCommands.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "shell/PaneKinds.h"

IMPLEMENT_DYNCREATE(CQOToolBar, CXTPToolBar)
IMPLEMENT_DYNCREATE(CEazyToolBar, CQOToolBar)
IMPLEMENT_DYNCREATE(CFullScreenToolBar, CQOToolBar)
IMPLEMENT_DYNCREATE(CHtmlToolBar, CQOToolBar)
IMPLEMENT_DYNCREATE(CMatchReportToolBar, CQOToolBar)

namespace {

constexpr int SymbolBoxRows = 20, ListRows = 16;

constexpr UINT ColorPopup = 6286;
constexpr UINT ColorMenu = 14;
constexpr UINT ReportPopup = 6290;
constexpr int FirstReportKind = 8;
constexpr int LastReportKind = 14; // has no button
// Buttons follow the report kinds: kind 8 has id 6275, kind 10 has 6277.
constexpr UINT FirstReportButton = 6275;

// clang-format off
constexpr UINT Commands[] = {
    6001, 6002, 6003, 6004, 6005, 6007, 6008, 6009, 6017, 6015, 6016, 6019, 6020, 6101, 6102, 6103, 6104, 6105,
    6106, 6107, 6108, 6109, 6110, 6111, 6112, 6113, 6114, 6115, 6116, 6117, 6118, 6227, 6228, 6229, 6255, 6484,
    6201, 6202, 6203, 6204, 6205, 6206, 6207, 6294, 6264, 6265, 6295, 6293, 6257, 6258, 6269, 6259, 6260, 7150,
    7151, 7162, 7152, 7153, 7154, 7155, 7156, 7157, 7158, 7159, 7160, 7161, 7163, 7164, 7165, 7166, 7167, 7168,
    7169, 7170, 6208, 6209, 6430, 6431, 5031, 5032, 5033, 5034, 5035, 5036, 5037, 5038, 5039, 5040, 5041, 5049,
    SymbolListGroup, SymbolBoxGroup, PaneKindGroup, BookmarkGroup, 25342, 25343,
};
// clang-format on

}

CString GetCommandText(UINT id, CommandTextPart part)
{
    auto text = GetString(id);
    // Each round cuts off one part: with part 1, "A\nB\nC" becomes "B\nC" and gives "B". Without a
    // line break Find returns -1 and Mid(0) keeps the text, so a text with too few parts yields
    // its last one.
    for (int skipped = 0; skipped < part; ++skipped)
        text = text.Mid(text.Find('\n') + 1);
    return text.SpanExcluding("\n");
}

const std::vector<UINT>& GetToolBarCommandList()
{
    // Built at the first call and kept from then on, so the returned reference stays valid. The
    // list begins with 0, ahead of the real ids.
    static const std::vector<UINT> list = [] {
        std::vector<UINT> all { 0 };
        all.insert(all.end(), std::begin(Commands), std::end(Commands));
        return all;
    }();
    return list;
}

// ---- The bar ------------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CQOToolBar, CXTPToolBar)
ON_WM_RBUTTONDOWN()
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotify)
END_MESSAGE_MAP()

int CQOToolBar::GetTextWidth(const char* text) const
{
    CClientDC dc(nullptr);
    // Declared after the device context, so it is destroyed first, while the context still exists.
    CContextObjHandler font(&dc, GetPaintManager()->GetRegularFont());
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
    // Other ids are left to the caller; only their style changes when the bar shows text.
    auto found = std::ranges::find(Groups, request.id, &Group::id);
    if (found == std::end(Groups)) {
        if (m_hasText)
            request.style = xtpButtonIconAndCaption;
        return false;
    }
    // A group that the layout names twice is added once, but both times the answer is true.
    if (std::ranges::find(m_groups, request.id) == m_groups.end()) {
        m_groups.push_back(request.id);
        (this->*found->add)();
    }
    return true;
}

void CQOToolBar::FinishLayout()
{
    // Only the entry under the group's id goes. The controls that the Add methods made have ids of
    // their own and stay.
    for (auto group : m_groups)
        RemoveControl(group);
}

void CQOToolBar::RemoveControlGroups()
{
    // The selector holds references to the two list boxes, so it has to go before they are
    // removed.
    m_listSelector.reset();
    m_groups.clear();
    for (UINT id : std::initializer_list<UINT> { ListCaption, ListCategoryBox, ListMemberBox, ApplyListButton,
             SymbolBox, SwitchSymbolButton, SearchSymbolButton, TrendPageButton, ChartPageButton, UINT(PaneKindBox),
             UINT(BookmarkBox) })
        RemoveControl(id);
}

CFAPSymbolComboBoxEditCtrl* CQOToolBar::GetSymbolEdit() const
{
    auto* box = GetSymbolBox();
    return box ? box->GetSymbolEdit() : nullptr;
}

void CQOToolBar::AddButton(UINT id)
{
    // Their pictures belong to the group.
    if (auto* images = GetCommandBars() ? GetCommandBars()->GetImageManager() : nullptr;
        images && !images->GetImage(id))
        images->SetIcons(SymbolBoxGroup);
    auto* button = new CQOControlButton;
    auto tip = GetCommandText(id, TipPart);
    button->SetCaption(tip);
    button->SetTooltip(tip);
    if (m_hasText)
        button->SetStyle(xtpButtonIconAndCaption);
    GetControls()->Add(button, id);
}

void CQOToolBar::AddSymbolListGroup()
{
    auto* caption = new CQOControlStatic;
    caption->SetCaption(GetString(ListCaption));
    GetControls()->Add(caption, ListCaption);
    caption->SetBeginGroup(TRUE);
    auto* categories = new CQOControlComboBox;
    auto* members = new CQOControlComboBox;
    GetControls()->Add(categories, ListCategoryBox);
    GetControls()->Add(members, ListMemberBox);
    SetFixedRowList(categories, ListRows);
    SetFixedRowList(members, ListRows);
    AddButton(ApplyListButton);
    // The selector only refers to the boxes, which belong to the bar's controls.
    m_listSelector = std::make_unique<SymbolListSelector>(*categories, *members);
    m_listSelector->FillGroupCombo(ModeTick); // all that it may hold decides its width
    // Widths are counted in full-width characters, with one ideograph as the measure. Nothing is
    // chosen yet, so the second box is still empty and needs this minimum.
    int minimum = 8 * GetTextWidth("國");
    FitDropDownWidth(categories, minimum);
    FitDropDownWidth(members, minimum);
}

void CQOToolBar::AddSymbolBoxGroup()
{
    auto* box = new CFAPSymbolComboBox;
    box->SetCaption(GetString(SymbolCaption));
    box->SetStyle(xtpButtonCaption);
    box->SetDropDownItemCount(SymbolBoxRows);
    GetControls()->Add(box, SymbolBox);
    box->SetDropDownListStyle(TRUE);
    box->SetBeginGroup(TRUE);
    // The open list is wider than the box: it has room for the widest id and ten more full-width
    // characters.
    box->SetDropDownWidth(GetTextWidth(CSymbolComboBoxList::WidestId) + 10 * GetTextWidth("國"));
    box->SetWidth(box->GetThumbWidth() + GetTextWidth(GetString(SymbolCaption)) + 7 * GetTextWidth("國"));
    for (UINT id : { SwitchSymbolButton, SearchSymbolButton, TrendPageButton, ChartPageButton })
        AddButton(id);
}

void CQOToolBar::AddPaneKindGroup()
{
    auto* box = new CQOControlComboBox;
    box->SetCaption(GetString(PaneKindCaption));
    box->SetStyle(xtpButtonCaption);
    box->SetDropDownItemCount(PaneModeCount);
    GetControls()->Add(box, PaneKindBox);
    box->SetBeginGroup(TRUE);
    // Comes after Add, because RefreshPaneKinds looks the box up on the bar.
    RefreshPaneKinds();
}

void CQOToolBar::AddBookmarkGroup()
{
    auto* box = new CQOControlTipComboBox;
    GetControls()->Add(box, BookmarkBox);
    FitDropDownWidth(box, 6 * GetTextWidth("國"));
    // Posted, not sent, so that the owner handles it after the current message, when this method
    // has long returned.
    if (auto* site = GetOwnerSite())
        site->PostMessage(WM_COMMAND, BookmarkBox);
}

bool CQOToolBar::RefreshPaneKinds()
{
    auto* box = GetPaneKindBox();
    if (!box)
        return false;
    box->ResetContent();
    // Kind 0 gets no row. The item data holds the kind because rows and kinds drift apart: if kind
    // 2 isn't offered, kind 3 stands in row 1.
    for (int kind = 1; kind < PaneModeCount; ++kind) {
        if (IsPaneModeOffered(kind))
            box->SetItemData(box->AddString(GetModeName(kind)), static_cast<DWORD_PTR>(kind));
    }
    FitDropDownWidth(box);
    return true;
}

void CQOToolBar::ReloadGroupCombos()
{
    if (m_listSelector)
        m_listSelector->Reload();
}

CXTPControlPopup* CQOToolBar::AddPopup(UINT id, const CString& caption, CMenu* menu, int position)
{
    auto* popup = new CXTPControlPopup;
    popup->SetCaption(caption);
    popup->SetStyle(xtpButtonCaption);
    GetControls()->Add(popup, id, position);
    popup->SetMenu(menu);
    return popup;
}

int CQOToolBar::ProcessSpecialKey(XTPSpecialKey key)
{
    // Comes before the other tests, since an input method needs the arrows and Escape for its own
    // choices while it is composing.
    auto* box = GetSymbolBox();
    if (box && box->IsFocused() && box->GetEditCtrl()->IsComposing())
        return xtpKeyForWindow;
    // What its boxes leave of these keys is for no pane. Escape still ends a choice by keyboard.
    auto isEscapeTaken = key == xtpKeyEscape && GetBarID() != CommandBar && !IsTrackingMode();
    if (key == xtpKeyUp || key == xtpKeyDown || isEscapeTaken)
        return xtpKeyTaken;
    return CXTPToolBar::ProcessSpecialKey(key);
}

INT_PTR CQOToolBar::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto tool = CXTPToolBar::OnToolHitTest(point, info);
    // The overflow button counts as no tool, which is what -1 means to the tool tip code.
    return tool == XTP_ID_OVERFLOW ? -1 : tool;
}

void CQOToolBar::OnRButtonDown(UINT, CPoint point)
{
    // The mouse message gives client coordinates, but the menu is placed on the screen.
    ClientToScreen(&point);
    if (GetCommandBars() && HasBarsMenu())
        GetCommandBars()->ShowContextMenu(this, point);
}

LRESULT CQOToolBar::OnQuoteNotify(WPARAM kind, LPARAM payload)
{
    constexpr int MarketGroups = 1, SpecialGroups = 3;
    auto groupKind = DataNotify::FromMessage(kind, payload).GetGroupKind();
    // Other kinds of groups don't appear in the boxes' reload. The call is cheap for the user too:
    // Reload leaves the boxes alone when nothing differs.
    if (groupKind == MarketGroups || groupKind == SpecialGroups)
        ReloadGroupCombos();
    return 0;
}

// ---- Bars with something of their own -----------------------------------------------------------------------------

void CEazyToolBar::FinishLayout()
{
    CQOToolBar::FinishLayout();
    // These buttons are shown whatever state the layout left them in; those that the bar lacks are
    // passed over.
    for (UINT id : std::initializer_list<UINT> { NewPage, OpenPage, document_command::SavePage, MenuButton }) {
        if (auto* control = GetControls()->FindControl(id))
            control->SetVisible(TRUE);
    }
    if (auto* control = GetControls()->FindControl(QuickPage))
        control->SetStyle(xtpButtonIconAndCaption);
}

void CFullScreenToolBar::FinishLayout()
{
    CQOToolBar::FinishLayout();
    for (UINT id : { CFullScreenButton::Minimize, CFullScreenButton::Restore, CFullScreenButton::Close }) {
        // Removing first replaces the control that the layout made, and a second call leaves no
        // duplicates. The new buttons are added in the order minimize, restore, close.
        RemoveControl(id);
        GetControls()->Add(new CFullScreenButton, id)->SetTooltip(GetCommandText(id, TipPart));
    }
}

void CMatchReportToolBar::FinishLayout()
{
    CQOToolBar::FinishLayout();
    // The symbol box group brings three of these buttons along, which this bar does without. The
    // color popup is rebuilt below, the report popup in SetReportKinds.
    for (UINT id : { UINT(SearchSymbolButton), UINT(TrendPageButton), UINT(ChartPageButton), ColorPopup, ReportPopup })
        RemoveControl(id);
    CMenu colors;
    // A menu resource is loaded as a menu bar, so the popup itself is its first submenu. If
    // loading fails, the bar has no color popup.
    if (colors.LoadMenu(ColorMenu))
        AddPopup(ColorPopup, GetCommandText(ColorPopup, CaptionPart), colors.GetSubMenu(0))->SetBeginGroup(TRUE);
}

bool CMatchReportToolBar::SetReportKinds(std::span<const int> kinds)
{
    auto commandOf = [](int kind) { return FirstReportButton + static_cast<UINT>(kind - FirstReportKind); };
    // Clears what an earlier call added, so that the kinds can be set again at any time.
    RemoveControl(ReportPopup);
    for (int kind = FirstReportKind; kind <= LastReportKind; ++kind)
        RemoveControl(commandOf(kind));
    CMenu menu;
    menu.CreatePopupMenu();
    for (int position = 0; int kind : kinds) {
        if (kind < FirstReportKind || kind > LastReportKind)
            return false;
        auto id = commandOf(kind);
        // A skipped kind doesn't advance position, so the buttons stay side by side. With kinds 8,
        // 14 and 10, the buttons 6275 and 6277 get positions 0 and 1, provided that both have
        // texts.
        if (kind == LastReportKind || GetString(id).IsEmpty())
            continue;
        auto* button = GetControls()->Add(new CXTPControlButton, id, position++);
        button->SetCaption(GetCommandText(id, CaptionPart));
        button->SetTooltip(GetCommandText(id, DescriptionPart));
        button->SetStyle(xtpButtonCaption);
        menu.AppendMenu(MF_STRING, id, GetCommandText(id, TipPart));
    }
    // Inserted at 0 after the loop, so the popup stands before the buttons and moves them one
    // place on.
    AddPopup(ReportPopup, GetCommandText(ReportPopup, CaptionPart), &menu, 0);
    return true;
}
