#include "app/frame/bars/FrameBars.h"
#include "app/frame/menus/FrameMenus.h"
#include "libs/files/RegConfig.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/FrameWnd.h"
#include "shell/FrameCommands.h"
#include "shell/FrameMessages.h"
#include "ui/CustomToolBar.h"
#include "ui/ToolBar.h"
#include "ui/ToolBarCustomizeSheet.h"

namespace {

// The two bars that the user puts together himself. Each exists while there is something on it.
class COwnBars : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    bool CreateToolBars() override { return LoadCustomBars(), true; }

private:
    CFrameBars& Bars() const { return *Frame().GetFeatures().Find<CFrameBars>(); }
    void LoadCustomBars();
    void SaveCustomBars();
    bool BuildCustomToolBar(int index);
    void OnCustomizeBars();
    LRESULT OnRestore(WPARAM stage, LPARAM);

    std::array<CustomToolBar, CustomToolBar::Count> m_customBars;

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(COwnBars, 2) // after the other bars

BEGIN_MESSAGE_MAP(COwnBars, CFrameFeature)
ON_MESSAGE(WM_FRAME_RESTORE, OnRestore)
ON_COMMAND(CustomizeBars, OnCustomizeBars)
END_MESSAGE_MAP()

LRESULT COwnBars::OnRestore(WPARAM stage, LPARAM)
{
    if (stage == RestoreBars && Frame().GetWorkspaceKind(Frame().GetCurrentWorkspace()) == WorkQuotes)
        LoadCustomBars();
    return 1;
}

void COwnBars::LoadCustomBars()
{
    for (int index = 0; auto& record : m_customBars) {
        record = CustomToolBar::Load(*Frame().GetRegConfig(), index);
        BuildCustomToolBar(index++);
    }
}

void COwnBars::SaveCustomBars()
{
    CRegBatch batch;
    for (int index = 0; auto& record : m_customBars)
        record.Save(*Frame().GetRegConfig(), index++);
}

bool COwnBars::BuildCustomToolBar(int index)
{
    auto& record = m_customBars.at(index);
    std::erase_if(record.commands, IsWithdrawnCommand);
    auto id = static_cast<FrameBar>(FirstOwnBar + index);
    auto& bars = Frame().GetBars();
    auto* bar = Frame().GetFrameBar(id);
    if (std::ranges::all_of(record.commands, [](UINT command) { return command == CCommandsListBox::Separator; })) {
        if (bar)
            bars.Remove(bar);
        return true;
    }
    if (!bar) {
        auto title = GetString(id).SpanExcluding("("); // without the key of its tab in the sheet
        bar = DYNAMIC_DOWNCAST(CQOToolBar, bars.Add(title, xtpBarTop, RUNTIME_CLASS(CQOToolBar), id));
        if (!bar)
            return false;
        bar->SetCustomizable(FALSE);
        bars.DockCommandBar(bar, xtpBarTop);
    }
    Bars().SizeBarButtons(*bar);
    bar->RemoveControlGroups();
    bar->SetButtonsWithText(record.textOption == CustomToolBar::TextAtRight);
    bar->ShowTextBelowIcons(record.textOption == CustomToolBar::TextBelow);
    bar->SetButtons(record.commands.data(), static_cast<int>(record.commands.size()));
    bar->FinishLayout();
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
    if (WindowGuard alive(FrameWnd()); qoDoModal(&sheet) != IDOK || !alive)
        return;
    for (int index = 0; auto& record : m_customBars) {
        if (auto& chosen = sheet.GetPage(index)->m_bar; chosen != record) {
            record = chosen;
            BuildCustomToolBar(index);
        }
        ++index;
    }
    SaveCustomBars();
    Frame().GetFrameWnd().RecalcLayout();
    Bars().SaveBarLayout();
    Frame().FollowActivePane();
    Frame().RefreshCommandUI();
}
