/*
 * Loads, builds, edits and saves the bars that the user fills himself. The records in m_customBars
 * are the source and the bars are rebuilt from them: record i belongs to the bar FirstOwnBar + i
 * and to the place "CustomBar" followed by i. The dialog works on copies of the records; on OK the
 * changed ones are taken over, rebuilt and saved.
 */
#include "app/frame/bars/FrameBars.h"
#include "app/frame/menus/FrameMenus.h"
#include "libs/files/RegConfig.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/FrameWnd.h"
#include "shell/FrameCommands.h"
#include "ui/CustomToolBar.h"
#include "ui/ToolBar.h"
#include "ui/ToolBarCustomizeSheet.h"

namespace {

// The two bars that the user puts together himself. Each exists while there is something on it.
class COwnBars : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    void LoadSettings() override;
    bool CreateToolBars() override { return LoadCustomBars(), true; }
    void SaveSettings() override { SaveCustomBars(); }

private:
    CFrameBars& Bars() const { return *Frame().GetFeatures().Find<CFrameBars>(); }
    void LoadCustomBars();
    void SaveCustomBars();
    bool BuildCustomToolBar(int index);
    void OnCustomizeBars();

    std::array<CustomToolBar, CustomToolBar::Count> m_customBars;

    DECLARE_MESSAGE_MAP()
};

CString GetPlaceName(int index)
{
    return CString(FormatText("CustomBar%d", index));
}

}

REGISTER_FEATURE(COwnBars, 2) // after the other bars

BEGIN_MESSAGE_MAP(COwnBars, CFrameFeature)
ON_COMMAND(CustomizeBars, OnCustomizeBars)
END_MESSAGE_MAP()

// Those of the user who has just logged in.
void COwnBars::LoadSettings()
{
    if (Frame().GetFrameBar(GeneralBar)) // else the frame is only being made
        LoadCustomBars();
}

void COwnBars::LoadCustomBars()
{
    auto& settings = *Frame().GetRegConfig();
    for (int index = 0; auto& record : m_customBars) {
        auto name = GetPlaceName(index);
        auto own = CustomToolBar::Load(settings, Bars().GetPlaceOfUser(name));
        // Without a record of his own the user begins with the shared one, and without that with
        // an empty one, which makes no bar.
        record = own ? *own : CustomToolBar::Load(settings, name).value_or(CustomToolBar());
        BuildCustomToolBar(index++);
    }
}

void COwnBars::SaveCustomBars()
{
    CRegBatch batch;
    for (int index = 0; auto& record : m_customBars)
        record.Save(*Frame().GetRegConfig(), Bars().GetPlaceOfUser(GetPlaceName(index++)));
}

bool COwnBars::BuildCustomToolBar(int index)
{
    auto& record = m_customBars.at(index);
    // Removed from the record itself, so the next save drops these commands for good.
    std::erase_if(record.commands, IsWithdrawnCommand);
    auto id = static_cast<FrameBar>(FirstOwnBar + index);
    auto& bars = Frame().GetBars();
    auto* bar = Frame().GetFrameBar(id);
    // Also true for an empty list. A bar with nothing but separators is removed as well.
    if (std::ranges::all_of(record.commands, [](UINT command) { return command == CCommandsListBox::Separator; })) {
        if (bar)
            bars.Remove(bar);
        return true;
    }
    // An existing bar is filled anew and keeps its place; a new one docks at the top.
    if (!bar) {
        auto title = GetString(id).SpanExcluding("("); // without the key of its tab in the sheet
        bar = DYNAMIC_DOWNCAST(CQOToolBar, bars.Add(title, xtpBarTop, RUNTIME_CLASS(CQOToolBar), id));
        if (!bar)
            return false;
        bar->SetCustomizable(FALSE);
        bars.DockCommandBar(bar, xtpBarTop);
    }
    Bars().SizeBarButtons(*bar);
    // A reused bar still has its old controls, which must go before the new ones are set.
    bar->RemoveControlGroups();
    bar->SetButtonsWithText(record.textOption == CustomToolBar::TextAtRight);
    bar->ShowTextBelowIcons(record.textOption == CustomToolBar::TextBelow);
    bar->SetButtons(record.commands.data(), static_cast<int>(record.commands.size()));
    bar->FinishLayout();
    // Has to follow SetButtons, which puts the buttons on the bar.
    Frame().GetFeatures().Find<CFrameMenus>()->AttachTopMenus(bar, FirstTopMenuButton);
    return true;
}

void COwnBars::OnCustomizeBars()
{
    CSingleDBChecker checker;
    if (!checker.Check(FrameWnd()))
        return;
    CToolBarCustomizeSheet sheet(FrameWnd(), GetToolBarCommandList());
    for (int index = 0; auto& record : m_customBars)
        sheet.GetPage(index++)->m_bar = record;
    // The dialog runs its own message loop, in which the frame can be destroyed, and this object
    // with it. So no member may be touched before this test. Cancelling leaves the records as they
    // were.
    if (WindowGuard alive(FrameWnd()); qoDoModal(&sheet) != IDOK || !alive)
        return;
    for (int index = 0; auto& record : m_customBars) {
        // A bar that wasn't changed isn't rebuilt.
        if (auto& chosen = sheet.GetPage(index)->m_bar; chosen != record) {
            record = chosen;
            BuildCustomToolBar(index);
        }
        ++index;
    }
    SaveCustomBars();
    // The layout is computed before it is saved, so that the places of new or removed bars are up
    // to date.
    Frame().GetFrameWnd().RecalcLayout();
    Bars().SaveBarLayout();
    Frame().FollowActivePane();
    Frame().RefreshCommandUI();
}
