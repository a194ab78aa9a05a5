/*
 * Base of the chart windows on which the drawing tools work. Mouse and keys go to the frame's
 * current tool if the pane is active and of a fitting kind, and the tool's answer decides about
 * capture and default handling. The figures are stored as text in the pane's record; GetTools
 * keeps a parsed copy that follows the text and the restored prices. Drawing and erasing pick
 * figures by frequency and area key, and a change is broadcast so that other charts of the same
 * symbol reload.
 */
#include "pages/pane/ToolPaneBase.h"

#include "pages/Doc.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/PaneWnd.h"
#include "pages/pane/ToolKey.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/FontSize.h"

#include <algorithm>
#include <bit>
#include <cmath>

IMPLEMENT_DYNCREATE(CToolPaneBase, CWnd)

BEGIN_MESSAGE_MAP(CToolPaneBase, CWnd)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_LBUTTONUP()
ON_WM_MOUSEMOVE()
ON_WM_RBUTTONDOWN()
ON_WM_RBUTTONUP()
ON_WM_RBUTTONDBLCLK()
ON_WM_KEYDOWN()
ON_WM_KEYUP()
ON_WM_CHAR()
ON_WM_SETCURSOR()
ON_WM_CANCELMODE()
ON_WM_CONTEXTMENU()
ON_WM_DESTROY()
ON_MESSAGE(WM_PANE_TOOLOWNERCHANGED, OnToolOwnerChanged)
ON_MESSAGE(WM_PANE_TOOLSCHANGED, OnSyncToolData)
END_MESSAGE_MAP()

namespace {

constexpr UINT ChartKindBits = 0xFF;
constexpr UINT CapabilityBits = 0x3400;
constexpr int DefaultToolFontSize = 10;
constexpr char MainAreaKey[] = "2";

std::string_view CutAtThirdComma(std::string_view key)
{
    // "7,12,26,9" and "7,12,26,5" both become "7,12,26" and so name the same area. A key with
    // fewer commas is kept whole.
    for (size_t place = 0, commas = 0; place < key.size(); ++place) {
        if (key[place] == ',' && ++commas == 3)
            return key.substr(0, place);
    }
    return key;
}

// Indicators of a chosen symbol or item once had a number in its place. What was drawn then shows on each of them.
bool IsOlderKeyOf(std::string_view older, std::string_view key)
{
    // Splits off the first two parts: "7,3" as older key and "7,ABC" as newer one match, since the
    // ids agree and a number faces a name. An empty second part passes as a number, but is refused
    // on the older side and so never matches.
    auto cut = [](std::string_view text) {
        auto comma = text.find(',');
        auto second = comma == text.npos ? "" : text.substr(comma + 1);
        return std::pair(text.substr(0, comma), second.substr(0, second.find(',')));
    };
    auto [olderId, number] = cut(older);
    auto [id, name] = cut(key);
    auto isNumber = [](std::string_view text) { return text.find_first_not_of("-0123456789") == text.npos; };
    return olderId == id && !number.empty() && isNumber(number) && !isNumber(name);
}

bool IsFilled(const ToolData& record)
{
    return record.Type == ToolRectangle || record.Type == ToolEllipse;
}

bool LacksStyle(const ToolData& record)
{
    // Arrows and comments have no use for a line color, so its absence doesn't count for them.
    return record.LineColor == ToolData::NoColor && record.Type != ToolUpArrow && record.Type != ToolDownArrow
        && record.Type != ToolComment;
}

}

bool IsSameAreaKey(const CString& one, const CString& other)
{
    auto lower = [](unsigned char letter) { return std::tolower(letter); };
    // The older form is tried in both directions, because either argument may be the older key.
    // The comparison of the cut keys ignores case.
    return std::ranges::equal(CutAtThirdComma(one.Std()), CutAtThirdComma(other.Std()), {}, lower, lower)
        || IsOlderKeyOf(one.Std(), other.Std()) || IsOlderKeyOf(other.Std(), one.Std());
}

bool IsReachedFromArea(const CString& key, const CString& figureKey)
{
    // A comma marks the key of a sub chart. A figure of "7,12" thus reaches the area "2", but one
    // of "2" doesn't reach "7,12".
    bool isOfSubChart = figureKey.Find(',') >= 0;
    return key.CompareNoCase(figureKey) == 0 || (key == MainAreaKey && isOfSubChart);
}

bool DoesToolFitPane(UINT toolMask, UINT paneKind)
{
    UINT needed = toolMask & CapabilityBits;
    // A capability is demanded only if the mask names exactly one. With mask 0x0403, pane 0x0401
    // fits, pane 0x0001 lacks 0x0400, and pane 0x0404 fails below because its kind 0x04 isn't in
    // the mask.
    if (paneKind == PaneKindNone || (std::has_single_bit(needed) && !(paneKind & needed)))
        return false;
    return !(paneKind & ChartKindBits & ~toolMask);
}

CPaneWnd* CToolPaneBase::GetHostWnd() const
{
    // One that has no record of its own is part of the pane around it, if there is one.
    CPaneWnd* nearest = nullptr;
    // Without a window there is no parent to ask, so the search ends with null.
    for (auto* window = GetSafeHwnd() ? GetParent() : nullptr; window; window = window->GetParent()) {
        auto* pane = dynamic_cast<CPaneWnd*>(window);
        if (pane && pane->GetPaneData())
            return pane;
        if (!nearest)
            nearest = pane;
    }
    return nearest;
}

CPaneData* CToolPaneBase::GetPaneData() const
{
    auto* pane = GetHostWnd();
    return pane ? pane->GetPaneData() : nullptr;
}

CToolMgr* CToolPaneBase::GetToolMgr() const
{
    if (auto* pane = GetHostWnd())
        return pane->GetToolMgr();
    auto* frame = GetSafeHwnd() ? GetMainFrameOf(this) : nullptr;
    return frame ? frame->GetToolMgr() : nullptr;
}

bool CToolPaneBase::CanUseTool(int tool) const
{
    auto* tools = GetToolMgr();
    auto* pane = GetHostWnd();
    // A pane outside a page counts as active there, but its view has to be the active one in any
    // case.
    bool isActive = pane && (!pane->GetPageView() || pane->GetActivePaneOfPage() == pane) && pane->IsInActiveView();
    if (!tools || !isActive)
        return false;
    // The mask is empty for a type without a tool, which then can't be used.
    auto mask = tools->GetToolMask(tool == CurrentTool ? tools->GetCurrentToolId() : tool);
    return mask && DoesToolFitPane(*mask, GetToolPaneKind());
}

CFontSize CToolPaneBase::GetToolFontSize() const
{
    CFontSize font;
    font.SetSize(DefaultToolFontSize);
    return font;
}

// ---- The current tool ---------------------------------------------------------------------------------------------

int CToolPaneBase::GetCurrentToolId() const
{
    auto* tools = GetToolMgr();
    return tools ? tools->GetCurrentToolId() : ToolPointer;
}

int CToolPaneBase::GetToolArea() const
{
    auto* tools = GetToolMgr();
    if (!tools)
        return -1;
    // The tool's own area has priority; otherwise the first area that exists is taken, and -1
    // means that there is none.
    if (int area = tools->GetCurrentArea(); area >= 0)
        return area;
    for (int area = 0; area < GetAreaCount(); ++area) {
        if (GetAreaInfo(area))
            return area;
    }
    return -1;
}

void CToolPaneBase::ActivateToolOn()
{
    if (auto* tools = GetToolMgr())
        tools->AttachHost(*this);
}

void CToolPaneBase::AttachTool(bool isOn)
{
    auto* tools = GetToolMgr();
    // One common bit is enough here, which is less strict than DoesToolFitPane.
    if (tools && (tools->GetToolMask(tools->GetCurrentToolId()).value_or(0) & GetToolPaneKind()))
        tools->SetToolHost(this, isOn);
}

void CToolPaneBase::CancelToolOperation()
{
    if (auto* tools = GetToolMgr()) {
        // The manager ends its work first, while this window still has the capture.
        tools->EndToolOn(this);
        EndToolMode();
    }
}

void CToolPaneBase::EndToolMode()
{
    // The flag falls before the capture, as releasing it sends a message at once. A capture held
    // by another window is left alone.
    m_isToolMode = false;
    if (GetCapture() == this)
        ReleaseCapture();
}

void CToolPaneBase::ForwardToolValue(const LogicPoint* point)
{
    if (auto* tools = GetToolMgr())
        tools->SetInspectValue(*this, point);
}

void CToolPaneBase::NotifyTool(bool wasRecomputed)
{
    if (auto* tools = GetToolMgr())
        tools->EndOperation(*this, wasRecomputed);
}

void CToolPaneBase::AnchorToolToNewest()
{
    auto shown = GetShownBars();
    auto newest = shown.IsEmpty() ? std::nullopt : GetBar(shown.last);
    // Tracking follows whether there is a newest bar, whichever tool is selected; the rest is for
    // the inspector alone.
    SetToolTracking(newest.has_value());
    if (!newest || GetCurrentToolId() != ToolInspector)
        return;
    // The point sits on the line of the tool's area, or on the closing price if that line has no
    // value at the last bar.
    newest->Value = GetLineValue(std::max(GetToolArea(), 0), shown.last).value_or(newest->Close);
    ForwardToolValue(&*newest);
    NotifyTool(true);
}

// ---- Mouse and keys -----------------------------------------------------------------------------------------------

bool CToolPaneBase::Obey(ToolResult result)
{
    // A repeated Capture during an operation changes nothing. Any answer but Ignored counts as
    // taken, Release included.
    if (result == ToolResult::Capture && !m_isToolMode) {
        SetCapture();
        m_isToolMode = true;
    } else if (result == ToolResult::Release) {
        EndToolMode();
    }
    return result != ToolResult::Ignored;
}

bool CToolPaneBase::OnToolMouse(UINT message, UINT flags, CPoint point)
{
    auto* tools = GetToolMgr();
    if (!tools)
        return false;
    // A running operation still gets its messages when the pane is no longer active, or it could
    // never end.
    if (m_isToolMode || CanUseTool())
        return Obey(tools->OnMouse(*this, message, flags, point));
    ::SetCursor(LoadCursor(IDC_ARROW));
    return false;
}

bool CToolPaneBase::RouteMouse(UINT message, UINT flags, CPoint point)
{
    bool isTaken = OnToolMouse(message, flags, point);
    // Default passes on the message that MFC is handling at the moment, so this may be called only
    // from within a mouse handler.
    if (!isTaken)
        Default();
    return isTaken;
}

void CToolPaneBase::OnLButtonDown(UINT flags, CPoint point)
{
    // The tool must know its host before it sees the press.
    ActivateToolOn();
    RouteMouse(WM_LBUTTONDOWN, flags, point);
}

void CToolPaneBase::OnLButtonDblClk(UINT flags, CPoint point)
{
    ActivateToolOn();
    RouteMouse(WM_LBUTTONDBLCLK, flags, point);
}

void CToolPaneBase::OnLButtonUp(UINT flags, CPoint point)
{
    RouteMouse(WM_LBUTTONUP, flags, point);
}

bool CToolPaneBase::DispatchMouseMove(UINT flags, CPoint point)
{
    return RouteMouse(WM_MOUSEMOVE, flags, point);
}

void CToolPaneBase::OnRButtonDown(UINT flags, CPoint point)
{
    RouteMouse(WM_RBUTTONDOWN, flags, point);
}

void CToolPaneBase::OnRButtonUp(UINT flags, CPoint point)
{
    RouteMouse(WM_RBUTTONUP, flags, point);
}

void CToolPaneBase::OnRButtonDblClk(UINT flags, CPoint point)
{
    RouteMouse(WM_RBUTTONDBLCLK, flags, point);
}

bool CToolPaneBase::DispatchToolKey(UINT message, UINT key, UINT repeats, UINT flags)
{
    auto* tools = GetToolMgr();
    if (!tools || !tools->IsToolActiveOn(*this))
        return false;
    tools->AttachHost(*this);
    // During an operation even an ignored key is held back. Obey runs before the second look at
    // the flag, so an operation started by this very key counts too.
    if ((m_isToolMode || CanUseTool()) && (Obey(tools->OnKey(*this, message, key, repeats, flags)) || m_isToolMode))
        return true;
    // With a drawing tool selected, these keys don't go on to the default handling, even if the
    // tool had no use for them.
    return tools->GetCurrentToolId() != ToolPointer && (key == VK_BACK || key == VK_RETURN || key == VK_SPACE);
}

void CToolPaneBase::OnKeyDown(UINT key, UINT repeats, UINT flags)
{
    if (!DispatchToolKey(WM_KEYDOWN, key, repeats, flags))
        Default();
}

void CToolPaneBase::OnKeyUp(UINT key, UINT repeats, UINT flags)
{
    if (!DispatchToolKey(WM_KEYUP, key, repeats, flags))
        Default();
}

void CToolPaneBase::OnChar(UINT character, UINT repeats, UINT flags)
{
    // While another tool than the pointer is selected, no character gets through, so typing
    // doesn't trigger anything else.
    if (!DispatchToolKey(WM_CHAR, character, repeats, flags) && GetCurrentToolId() == ToolPointer)
        Default();
}

BOOL CToolPaneBase::OnSetCursor(CWnd*, UINT hitTest, UINT message)
{
    // CanUseTool fails without a manager, so the second call can rely on one.
    return CanUseTool() && GetToolMgr()->OnSetCursor(*this, hitTest, message);
}

void CToolPaneBase::OnCancelMode()
{
    // The tool is told even if no operation is running; the capture, if any, is then given back.
    if (auto* tools = GetToolMgr())
        tools->CancelTool(this);
    EndToolMode();
}

void CToolPaneBase::OnContextMenu(CWnd*, CPoint)
{
    // A right click in the middle of a figure belongs to the tool and opens no menu.
    if (!m_isToolMode)
        Default();
}

// The manager keeps a plain pointer to its host.
void CToolPaneBase::OnDestroy()
{
    // Done before the base class, while the parents through which the manager is found are still
    // there.
    if (auto* tools = GetToolMgr(); tools && tools->IsToolActiveOn(*this))
        CancelToolOperation();
    CWnd::OnDestroy();
}

LRESULT CToolPaneBase::OnToolOwnerChanged(WPARAM, LPARAM pane)
{
    auto* owner = reinterpret_cast<CPaneWnd*>(pane);
    // Only the chart that the new owner shows reacts. A tool that it can't use gives way to the
    // pointer.
    if (owner && owner->GetToolTarget() == this && GetCurrentToolId() != ToolPointer && !CanUseTool())
        GetToolMgr()->SelectToolType(ToolPointer);
    return 1;
}

// ---- Figures ------------------------------------------------------------------------------------------------------

const std::vector<ToolData>& CToolPaneBase::GetTools() const
{
    // Static, because `texts` is a reference and must outlive the choice between the two.
    static const std::vector<CString> none;
    auto* record = GetPaneData();
    auto& texts = record ? record->GetToolList() : none;
    // Parsing is repeated only when the stored texts differ. The reference returned stays the
    // same, but a later call may change what is behind it.
    if (texts != m_toolTexts) {
        m_toolTexts = texts;
        m_tools.resize(texts.size());
        std::ranges::transform(texts, m_tools.begin(), ParseToolRecord);
    }
    // Runs on each call, since the prices can be restored anew without any change of the texts.
    for (auto& record : m_tools)
        FollowDividends(record);
    return m_tools;
}

int CToolPaneBase::FindRestoration(const ToolData& record) const
{
    constexpr double Million = 1e6;
    int oldest = 0;
    for (auto& point : record.Points) {
        // Points without a date don't count. The earliest one decides, and 0 remains if none is
        // dated.
        if (point.Date > 0 && (oldest == 0 || point.Date < oldest))
            oldest = point.Date;
    }
    auto info = GetAreaInfo(0);
    // Only figures in the price area, at the frequency shown there, have a factor: 0.95 becomes
    // 950000, anything else gives -1.
    bool isOnPrices = info && info->Frequency == record.Frequency && ParseToolKey(record.Key) == 0;
    auto restoration = isOnPrices ? GetRestoration(oldest) : std::nullopt;
    return restoration ? static_cast<int>(std::lround(*restoration * Million)) : -1;
}

// Each new one lowers all restored prices before it, and what was drawn on them goes along.
void CToolPaneBase::FollowDividends(ToolData& record) const
{
    int restoration = record.Restoration > 0 ? FindRestoration(record) : -1;
    if (restoration <= 0 || restoration == record.Restoration)
        return;
    // From 1000000 to 950000, a point at 20 moves to 19. Storing the new factor afterwards keeps
    // the next call from scaling again.
    for (auto& point : record.Points)
        point.Value *= 1.0 * restoration / record.Restoration;
    record.Restoration = restoration;
}

void CToolPaneBase::FillDefaultStyles(CToolMgr& tools)
{
    bool hasChanged = false;
    for (size_t index = 0; auto& stored : GetTools()) {
        size_t place = index++;
        if (!LacksStyle(stored))
            continue;
        if (auto styled = stored; tools.FillDefaultStyle(*this, styled) && styled != stored) {
            // Only the text is replaced here. The parsed figures being looped over stay untouched
            // until the next GetTools.
            GetPaneData()->GetToolList()[place] = FormatToolRecord(styled);
            hasChanged = true;
        }
    }
    if (hasChanged)
        GetPaneData()->SaveToolData();
}

bool CToolPaneBase::IsDrawnIn(const ToolData& record, const CString& key, Pass pass) const
{
    // A figure of all areas appears in the shared pass alone. The others belong to the filled pass
    // if they are rectangles or ellipses, and to the one for lines if not, so none is drawn twice
    // in an area.
    if (pass == Pass::Shared)
        return record.AllAreas && IsReachedFromArea(NormalizeToolKey(key), record.Key);
    return !record.AllAreas && IsFilled(record) == (pass == Pass::Filled) && IsSameAreaKey(record.Key, key);
}

void CToolPaneBase::DrawTools(CDC& dc, int area, Pass pass)
{
    auto& figures = GetTools();
    auto* tools = figures.empty() ? nullptr : GetToolMgr();
    auto info = tools ? GetAreaInfo(area) : std::nullopt;
    if (!info)
        return;
    if (std::ranges::any_of(figures, LacksStyle)) {
        FillDefaultStyles(*tools);
        // `figures` refers to the same vector, so it shows the new styles after this call.
        GetTools(); // reads them anew
    }
    auto key = GetToolKey(area);
    for (auto& stored : figures) {
        if (stored.Frequency != info->Frequency || !IsDrawnIn(stored, key, pass))
            continue;
        auto record = stored;
        // The tool gets a copy that carries the key of the area being drawn, since a shared figure
        // may come from another one. The stored figure keeps its own key.
        record.Key = key;
        tools->DrawRecord(*this, dc, record, info->Rect);
    }
    if (pass != Pass::Shared)
        tools->DrawSelection(*this, dc, info->Rect);
}

std::vector<CRect> CToolPaneBase::GetAxisLabelsOfTools(int area) const
{
    std::vector<CRect> labels;
    auto& figures = GetTools();
    auto* tools = figures.empty() ? nullptr : GetToolMgr();
    auto info = tools ? GetAreaInfo(area) : std::nullopt;
    if (!info)
        return labels;
    auto key = GetToolKey(area);
    for (auto record : figures) {
        // Filled figures are left out: they get no label on the axis.
        bool isDrawn = IsDrawnIn(record, key, Pass::Lines) || IsDrawnIn(record, key, Pass::Shared);
        if (record.Frequency != info->Frequency || !isDrawn)
            continue;
        record.Key = key;
        if (auto label = tools->GetAxisLabelRect(*this, record); !label.IsRectEmpty())
            labels.push_back(label);
    }
    return labels;
}

void CToolPaneBase::DrawToolTracking(CDC& dc)
{
    if (auto* tools = GetToolMgr())
        tools->DrawTracking(*this, dc);
}

int CToolPaneBase::EraseTools(int area, CPoint point, Erase what)
{
    auto* tools = GetToolMgr();
    auto* pane = GetPaneData();
    auto key = NormalizeToolKey(GetToolKey(area));
    // Without a key the area can't be told from others, so nothing is erased.
    if (!tools || !pane || key.IsEmpty())
        return 0;
    auto goes = [&](const ToolData& record) {
        bool isInArea = IsSameAreaKey(record.Key, key);
        // A figure of a type that this program doesn't know is invisible here; it stays for the program that does.
        if (what == Erase::All || !tools->GetToolMask(record.Type))
            return what == Erase::All;
        if (isInArea && what == Erase::WholeArea)
            return true;
        // A figure that runs through all areas can be hit in any of them, whichever it was drawn
        // in.
        return (isInArea || record.AllAreas) && tools->HitTestRecord(*this, point, record);
    };
    std::vector<int> places;
    // Works on a copy, so that nothing the tools do in OnRecordRemoved can disturb the loop.
    // Places count all figures, kept ones too: if the first and third of three go, the list is 0
    // and 2.
    for (int place = 0; auto& record : std::vector(GetTools())) {
        if (goes(record)) {
            tools->OnRecordRemoved(*this, record);
            places.push_back(place);
            // Such a figure is visible beyond the area at hand, so the whole window has to be
            // repainted.
            if (record.AllAreas)
                Invalidate(FALSE);
        }
        ++place;
    }
    if (places.empty())
        return 0;
    // The places match the stored texts because each text yields exactly one parsed figure.
    int count = pane->RemoveTools(places);
    if (what != Erase::WholeArea)
        OnToolDataChanged(area, key);
    BroadcastToolDataChanged();
    return count;
}

void CToolPaneBase::BroadcastToolDataChanged()
{
    auto* frame = GetMainFrameOf(this);
    auto* pane = GetPaneData();
    if (!frame || !pane)
        return;
    if (auto* host = GetHostWnd())
        host->MarkDocModified(ContentChange);
    auto symbol = pane->GetToolSymbol();
    // The symbol's text is only borrowed by the receivers during the call. This window goes along
    // as the sender, so that it doesn't reload its own change.
    frame->GetWnd()->SendMessageToDescendants(
        WM_PANE_TOOLSCHANGED, reinterpret_cast<WPARAM>(symbol.GetString()), reinterpret_cast<LPARAM>(this));
}

LRESULT CToolPaneBase::OnSyncToolData(WPARAM symbol, LPARAM sender)
{
    // A message without a symbol, or one from this very window, is passed over.
    auto* pane = IgnoresToolSync() || !symbol || sender == reinterpret_cast<LPARAM>(this) ? nullptr : GetPaneData();
    if (pane && pane->GetToolSymbol().CompareNoCase(reinterpret_cast<const char*>(symbol)) == 0) {
        // Loads with a copy of the symbol, so the argument doesn't depend on the record that is
        // being reloaded.
        pane->LoadToolData(CString(pane->GetToolSymbol()));
        Invalidate(FALSE);
    }
    return 0;
}
