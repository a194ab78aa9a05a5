/*
 * Paints a bar for each shown light and renews it as quotes come in. LoadData fills the pool with
 * the keys of the shown lights, and Draw reads the values from there, places the rows and notes in
 * m_shown where each bar stands. Notices and tool tips go by that record, so they deal with the
 * lights as last painted, not as now set. The menu switches lights by their place in the settings.
 */
#include "panes/bar/BarPaneWnd.h"

#include "libs/controls/FontRef.h"
#include "panes/bar/BarModeData.h"
#include "panes/bar/settings/ModePS_Bar.h"
#include "platform/ctl/tooltip.h"
#include "platform/gdi/guards.h"
#include "platform/win/menu.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT PaneMenu = 8301, LightsMenuText = 40157;
constexpr int LightsMenuPosition = 1;
constexpr UINT CmdToggleLight = 8212, CmdLastToggleLight = 8272; // + place among the chosen lights
constexpr int ColorBarBorder = 301, ColorBarBack = 302;
constexpr UINT OneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;

}

IMPLEMENT_DYNCREATE(CBarPaneWnd, CDrawnPaneWnd)

BEGIN_MESSAGE_MAP(CBarPaneWnd, CDrawnPaneWnd)
ON_COMMAND_RANGE(CmdToggleLight, CmdLastToggleLight, OnToggleLight)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, OnToolTipText)
END_MESSAGE_MAP()

// ---- Settings and menu

CBarModeData* CBarPaneWnd::GetSettings() const
{
    return static_cast<CBarModeData*>(GetModeData(ModeBar));
}

std::unique_ptr<CModePropertySheet> CBarPaneWnd::CreateSettingsSheet()
{
    return std::make_unique<CModePS_Bar>(this);
}

int CBarPaneWnd::GetShowTitle() const
{
    return GetSettings()->ShowTitle;
}

void CBarPaneWnd::SetShowTitle(int isShown)
{
    GetSettings()->ShowTitle = isShown;
}

UINT CBarPaneWnd::GetMenuId() const
{
    return PaneMenu;
}

void CBarPaneWnd::ExtendMenu(CMenu& menu)
{
    auto& settings = *GetSettings();
    CMenu lights;
    lights.CreatePopupMenu();
    // The id counts on past a code that is not found, so that its distance from CmdToggleLight
    // stays the place in BarID: 8214 is place 2. The range holds 61 commands, and lights after
    // these get no item.
    for (UINT id = CmdToggleLight; auto code : settings.BarID) {
        if (auto* light = FindLight(code); light && id <= CmdLastToggleLight)
            lights.AppendMenu(
                MF_STRING | (std::ranges::count(settings.Select, code) ? MF_CHECKED : 0), id, light->name);
        ++id;
    }
    // Detach leaves the popup to the menu, which destroys it with itself; otherwise the local
    // CMenu would destroy it on return.
    menu.InsertMenu(LightsMenuPosition, MF_BYPOSITION | MF_POPUP, reinterpret_cast<UINT_PTR>(lights.Detach()),
        GetString(LightsMenuText));
}

void CBarPaneWnd::OnToggleLight(UINT id)
{
    auto* settings = GetSettings();
    // The message map lets no id below CmdToggleLight through, so the difference does not wrap
    // around. The list may be shorter than the range, hence the check of its size.
    auto place = id - CmdToggleLight;
    if (!settings || place >= settings->BarID.size())
        return;
    settings->ToggleLight(settings->BarID[place]);
    ChangeSettings();
}

// ---- Data

void CBarPaneWnd::LoadData()
{
    // Emptying the pool first also drops the keys of lights that are no longer shown.
    ReleaseData();
    for (auto code : GetSettings()->GetShownLights()) {
        auto* light = FindLight(code);
        if (!light)
            continue;
        m_pool.AddPoolStockKey(light->symbol);
        // A light without a key is passed over here, and ReadValues gives empty values for it.
        if (auto* key = m_pool.GetPoolStockKey(light->symbol))
            key->UpdateTick(light->kind->set);
    }
}

void CBarPaneWnd::ReloadData()
{
    constexpr int Quote = 1;
    // Works on the keys while the pool still has them, since LoadData empties it and adds them
    // again.
    m_pool.ForEach([](CStockKey& key) {
        key.ClearBuffer(Quote);
        key.UpdateData(Quote);
    });
    LoadData();
}

int CBarPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized())
        return 0;
    CDrawnPaneWnd::OnRwDataNotify(notify);
    // The order of the tests matters: the pool gets to see the notice just when the pane is shown
    // and a quote has come.
    if (!m_isShown || !notify.IsQuote() || !m_pool.DoRwSDataNotify(notify))
        return 0;
    for (auto& [light, bar] : m_shown) {
        // Repaints the bars that the notice concerns and leaves the rest of the pane alone. The
        // key can be missing, as m_shown dates from the last painting and the pool may have
        // changed since.
        if (auto* key = m_pool.GetPoolStockKey(light->symbol); key && key->Concerns(notify, { light->kind->set }))
            Repaint(&bar);
    }
    return 1;
}

LightValues CBarPaneWnd::ReadValues(const Light& light) const
{
    auto* key = m_pool.GetPoolStockKey(light.symbol);
    if (!key)
        return {};
    auto set = light.kind->set;
    // The function keeps a bare pointer to the key, so it must not be used after the pool has let
    // go of it.
    return ReadLightValues(*light.kind,
        { key->GetTickCurrentIndex(set), [=](int index, int field) { return key->GetTickField(set, index, field); } });
}

// ---- Painting

// So that all lights are in sight, with their titles beside them.
void CBarPaneWnd::FitFont(CBarModeData& settings, CSize window)
{
    // At least 1, as it divides below. Four lights in a window 300 high give 300 * 20 / 12 = 500.
    auto lights = std::max(static_cast<int>(settings.GetShownLights().size()), 1);
    settings.FitFontTo({ window.cx * 3 / 4, window.cy * 20 / (3 * lights) });
}

void CBarPaneWnd::Draw(CDC* dc)
{
    auto* colors = GetColorSetOf(this);
    auto* settings = GetSettings();
    if (!colors)
        return;
    CRect client;
    GetClientRect(client);
    dc->FillSolidRect(client, colors->GetColor(ColorPaneBack));
    // Has to come before the font is fetched, so that the measuring and the text below use the
    // fitted size.
    if (settings)
        FitFont(*settings, client.Size());
    auto* font = settings ? settings->GetFontRef(FontText) : nullptr;
    if (!font || !IsInitialized())
        return;

    CContextObjHandler<CFont> usesFont(dc, font->GetFont());
    auto mode = dc->SetBkMode(TRANSPARENT);
    std::vector<const Light*> lights;
    int titleWidth = 0;
    // The widest title must be known before a row can be placed, because bars beside titles share
    // one left edge.
    for (auto code : settings->GetShownLights()) {
        if (auto* light = FindLight(code)) {
            lights.push_back(light);
            titleWidth = std::max<int>(titleWidth, font->CalcTextSizeCached(dc, light->name).cx);
        }
    }
    // A Chinese character sets the height of the rows and the room for the labels.
    auto character = font->CalcTextSizeCached(dc, "國");
    LightLayout layout(client, character, titleWidth, settings->ShowTitle);
    m_shown.clear();
    for (auto* light : lights) {
        auto row = layout.RowOf(static_cast<int>(m_shown.size()));
        // Lights outside the area to be painted are noted too, since tool tips and later notices
        // need their bars. The size before this gives the row its index.
        m_shown.push_back({ light, row.bar });
        if (CRect whole; whole.UnionRect(row.title, row.bar), dc->RectVisible(&whole))
            DrawLight(*dc, *colors, *light, row, character);
    }
    dc->SetBkMode(mode);
}

void CBarPaneWnd::DrawLight(
    CDC& dc, const CColorSet& colors, const Light& light, const LightLayout::Row& row, CSize character)
{
    auto& bar = row.bar;
    auto write = [&](const CString& text, CRect rect, int color, UINT align) {
        CColorText usesColor(&dc, colors.GetColor(color));
        dc.DrawText(text, &rect, align | OneLine);
    };
    // A title that ends above the bar is centered over it; one beside the bar starts at the left.
    if (!row.title.IsRectEmpty())
        write(light.name, row.title, GetNameColor(light.symbol), row.title.bottom <= bar.top ? DT_CENTER : DT_LEFT);
    if (bar.Width() <= character.cx)
        return;
    auto values = ReadValues(light);
    auto inside = bar;
    inside.DeflateRect(1, 1);
    // Fills the whole bar, and what is painted next stays one pixel inside, which leaves the
    // border. The line between the two views keeps this color as well when there are values.
    dc.FillSolidRect(bar, colors.GetColor(ColorBarBorder));
    if (values.main == LightParts {})
        dc.FillSolidRect(inside, colors.GetColor(ColorBarBack));
    for (auto& cell : PlaceLightCells(*light.kind, values, bar))
        dc.FillSolidRect(cell.rect, colors.GetColor(cell.color));
    // This stays within the character.cx + 4 that LightLayout leaves free at the edge of the pane.
    write(GetString(light.kind->leftLabel), { bar.left - character.cx - 4, bar.top, bar.left - 1, bar.bottom },
        ColorValue, DT_CENTER);
    write(GetString(light.kind->rightLabel), { bar.right + 1, bar.top, bar.right + character.cx + 4, bar.bottom },
        ColorValue, DT_CENTER);
}

// ---- Tool tips

INT_PTR CBarPaneWnd::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto found = std::ranges::find_if(m_shown, [&](auto& shown) { return shown.bar.PtInRect(point); });
    if (found == m_shown.end())
        return -1;
    // The place in m_shown serves as the tool's id, and OnToolTipText gets it back as idFrom.
    auto tool = found - m_shown.begin();
    if (info)
        *info = { .hwnd = GetSafeHwnd(),
            .uId = static_cast<UINT_PTR>(tool),
            .rect = found->bar,
            .lpszText = LPSTR_TEXTCALLBACK };
    return tool;
}

BOOL CBarPaneWnd::OnToolTipText(UINT, NMHDR* header, LRESULT*)
{
    constexpr int TipWidth = 1000;
    // A painting since the hit test may have left fewer lights.
    if (header->idFrom >= m_shown.size())
        return FALSE;
    // A tool tip without a greatest width ignores line breaks.
    GetThreadToolTip()->SetMaxTipWidth(TipWidth);
    auto& light = *m_shown[header->idFrom].light;
    // The tool tip gets a pointer to the text, so the text is kept in a member that outlives this
    // call.
    m_tipText = GetLightTip(light, ReadValues(light));
    reinterpret_cast<TOOLTIPTEXT*>(header)->lpszText = m_tipText;
    return TRUE;
}
