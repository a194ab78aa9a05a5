/*
 * Plays a user who clicks, types and gives commands at random inside the running program, and
 * reports windows that stay unpainted. Begin makes the one Hand before main, and a timer calls its
 * Move, which runs one queued action, rests, ends the run or takes a new step. A step picks a
 * top-level window and mostly puts closures into m_pending, so that the program can handle its
 * messages between them. These closures hold handles, points and ids but no WindowRecord, since a
 * window may be gone when their turn comes. The journal tells what was done, and a later start
 * reads it back into m_uses.
 */
#include "tools/shake/Hand.h"

#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/forms/OrderForm.h"
#include "libs/program/FqHook.h"
#include "pages/pane/PaneCommands.h"
#include "platform/backend/inject.h"
#include "platform/base/clock.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"
#include "platform/ctl/listbox.h"
#include "platform/ctl/tab.h"
#include "platform/dlg/dialog.h"
#include "platform/dlg/sheet.h"
#include "platform/res/module.h"
#include "platform/res/template.h"
#include "platform/toolkit/bars/CommandBar.h"
#include "platform/toolkit/core/XtDefs.h"
#include "platform/toolkit/notice/PopupControl.h"
#include "platform/toolkit/popup/PopupBar.h"
#include "platform/toolkit/tabs/TabManager.h"
#include "platform/win/loop.h"
#include "platform/win/record.h"
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"
#include "shell/IMainFrame.h"
#include "shell/PaneKinds.h"
#include "tools/shake/Jail.h"
#include "trade/frame/TradeCommands.h"

#include <csignal>
#include <cstdlib>
#include <cxxabi.h>
#include <fcntl.h>
#include <fstream>
#include <numeric>
#include <sanitizer/allocator_interface.h>
#include <sstream>
#include <unistd.h>

namespace {

constexpr int AccountField = 6510, PasswordField = 6511, TradeIDField = 6523, TradePasswordField = 6534;
// The first of them has accounts of every kind, others are met by notices, forced changes or updates.
constexpr int TradeUsers = 21;
// A salesperson, users with fewer or later quotes, and those whom the service refuses, each for another reason.
constexpr const char* QuoteUsers[] = { "sales", "delayed", "basic", "1234567", "test01", "test02", "test03", "test04",
    "test05", "test06", "test10", "test17", "test50", "test98", "test99", "test100" };
constexpr int HealthSteps = 500, PaintSteps = 20;
// About as many as the menus of a frame have.
constexpr UINT MenuAddresses = 250, TradeMenuItems = 80;
constexpr int NarrowestWindow = 120, LowestWindow = 40;
// The times here are in microseconds, as GetSteadyTime is compared with them.
constexpr std::int64_t Second = 1'000'000;
constexpr std::int64_t LongestUnpainted = 5 * Second;

// Ordinary symbols, prices and dates stand beside input that parsers tend to stumble over: more
// digits than 64 bits hold, two decimal points, format specifiers, quotation marks, markup and
// paths.
constexpr std::string_view Texts[] = { "2330", "2317", "0050", "1101", "00700.HK", "TXF", "9999", "1", "0", "-1", "100",
    "99999999999999999999", "0.01", "1e9", "1.5.2", "20260105", "2026/01/31", "13:30", "%s%n%d", "'; --", "\"<b>&amp;",
    "../../x", "C:\\x\\y", "晶圓代工", "臺灣五十", "abc", " ", "=1+1", "a;b,c|d", "MA(5)",
    "a text that is much longer than any field of this program would ever show to anybody who reads it" };

// Arrows, Return, Escape and Tab are listed twice, so that an even pick takes them twice as often
// as the others.
constexpr int Keys[] = { VK_RETURN, VK_ESCAPE, VK_TAB, VK_SPACE, VK_BACK, VK_DELETE, VK_INSERT, VK_HOME, VK_END,
    VK_PRIOR, VK_NEXT, VK_LEFT, VK_RIGHT, VK_UP, VK_DOWN, VK_LEFT, VK_RIGHT, VK_UP, VK_DOWN, VK_RETURN, VK_ESCAPE,
    VK_TAB, VK_ADD, VK_SUBTRACT, VK_MULTIPLY, VK_DIVIDE, VK_DECIMAL, VK_MENU };

constexpr int Modifiers[] = { VK_SHIFT, VK_CONTROL, VK_MENU };

// Goes down into submenus as well. Items without an id are left out themselves, but not what lies
// below them.
void AddCommands(const std::vector<MenuItemTemplate>& items, std::vector<UINT>& commands)
{
    for (auto& item : items) {
        if (item.id)
            commands.push_back(item.id);
        AddCommands(item.items, commands);
    }
}

// What ends the program comes often enough from keys and clicks.
bool EndsProgram(UINT command)
{
    return command == ExitCommand || command == FrameLogout || command == manager_command::Exit
        || command == manager_command::Logout;
}

// Collects the ids from all menus in the module that holds the main menu. The sorting serves two
// ends: unique removes only neighbours, and AddOffers searches the result by bisection.
std::vector<UINT> ListMenuCommands()
{
    std::vector<UINT> commands;
    constexpr UINT MainMenu = 2;
    auto* resources = AfxFindResourceHandle(ResourceKind::Menu, MainMenu);
    for (auto id : resources->ListIds(ResourceKind::Menu))
        AddCommands(FindMenu(*resources, id)->items, commands);
    std::ranges::sort(commands);
    auto [first, last] = std::ranges::unique(commands);
    commands.erase(first, last);
    std::erase_if(commands, EndsProgram);
    return commands;
}

// Made at the first call and kept, so the menu resources are read only once.
const std::vector<UINT>& GetMenuCommands()
{
    static const auto commands = ListMenuCommands();
    return commands;
}

CString NameOf(const WindowRecord& window)
{
    return CWnd::FromHandle(window.handle)->GetRuntimeClass()->m_lpszClassName;
}

// Many dialogs have no runtime class of their own, some share it, and all menus have the same.
CString KindOf(const WindowRecord& window)
{
    // A menu is named after its first control with an id, since the class alone would make all
    // menus one kind. A menu without any such control falls through to the name of its class.
    if (auto* menu = dynamic_cast<CXTPPopupBar*>(window.object)) {
        for (auto* control : *menu->GetControls()) {
            if (control->GetID())
                return FormatText("menu %u", control->GetID());
        }
    }
    auto& object = *CWnd::FromHandle(window.handle);
    // The demangled name is allocated with malloc, so it has to be given back by free and not by
    // delete.
    std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(object).name(), nullptr, nullptr, nullptr), &std::free);
    auto* dialog = dynamic_cast<CDialog*>(&object);
    // A dialog made from a template gets the template's id behind the class name, which tells
    // apart dialogs that share a class. These names end up in the journal and are counted there,
    // so another format would make earlier journals useless for the things named by it.
    return dialog && dialog->GetTemplateId() ? FormatText("%s %u", name.get(), dialog->GetTemplateId()) : name.get();
}

const WindowRecord& TopLevelOf(const WindowRecord& window)
{
    return window.parent ? TopLevelOf(*window.parent) : window;
}

// Both ends of the range belong to it. The pointer is good only within the step that listed the
// offers.
struct Offer {
    const WindowRecord* window;
    UINT firstCommand, lastCommand;
};

// What the window answers, as its message map says. A dialog's command may be the button of a relative that it lacks.
void AddOffers(const WindowRecord& window, std::vector<Offer>& offers)
{
    bool isDialog = dynamic_cast<CDialog*>(window.object) || dynamic_cast<CPropertySheet*>(window.object);
    // Only dialogs and sheets are asked for the button. In other windows a command needs no
    // control of its own.
    auto isMissing = [&](UINT id) { return isDialog && !GetDlgItem(window.handle, static_cast<int>(id)); };
    const CCmdTarget& target = *CWnd::FromHandle(window.handle);
    // Walks from the window's own class to its bases, so inherited handlers are offered as well.
    for (auto* map = target.GetMessageMap(); map; map = map->getBase ? map->getBase() : nullptr) {
        for (std::size_t i = 0; i < map->count; ++i) {
            auto& entry = map->entries[i];
            if (entry.message != WM_COMMAND || entry.code != CN_COMMAND || EndsProgram(entry.firstId)
                || isMissing(entry.firstId))
                continue;
            // A range is as many offers as the menus have of it.
            auto from = std::ranges::lower_bound(GetMenuCommands(), entry.firstId);
            auto to = std::ranges::upper_bound(GetMenuCommands(), entry.lastId);
            // If no menu has a command of the range, the whole range is one offer, from which
            // AskForRarest draws. For a range of 100 to 110 and menus with 103 and 107 there are
            // two offers, 103 and 107; without those there is one, 100 to 110.
            if (from == to)
                offers.push_back({ &window, entry.firstId, entry.lastId });
            for (UINT command : std::span(from, to))
                offers.push_back({ &window, command, command });
        }
    }
}

// What a real user could click: shown, not being destroyed, not empty and enabled. The last
// condition also leaves out windows that a modal dialog has disabled.
bool TakesInput(const WindowRecord& window)
{
    return window.IsShown() && !window.isDying && !window.rect.IsRectEmpty() && IsWindowEnabled(window.handle);
}

std::vector<const WindowRecord*> Usable(const std::vector<WindowRecord*>& windows)
{
    std::vector<const WindowRecord*> usable;
    std::ranges::copy_if(windows, std::back_inserter(usable), [](auto* window) { return TakesInput(*window); });
    return usable;
}

bool IsNotice(const WindowRecord* window)
{
    return dynamic_cast<CXTPPopupControl*>(window->object);
}

// The topmost of each, since notices pile up.
std::vector<const WindowRecord*> OneOfEachKind(std::vector<const WindowRecord*> windows)
{
    std::set<CString> kinds;
    // insert tells whether the kind is new, so the first window of each kind stays and the later
    // ones go.
    std::erase_if(windows, [&](auto* window) { return !kinds.insert(KindOf(*window)).second; });
    return windows;
}

// What a user can change in a dialog, also on its pages; the last windows have none of their own.
std::vector<const WindowRecord*> ListFields(const WindowRecord& window)
{
    std::vector<const WindowRecord*> fields;
    for (auto* child : Usable(window.children)) {
        // A child counts as a field only if nothing inside it does. A page that is a tab stop
        // itself therefore doesn't hide its fields or appear beside them.
        auto inside = ListFields(*child);
        if (inside.empty() && (child->style & WS_TABSTOP))
            inside.push_back(child);
        std::ranges::copy(inside, std::back_inserter(fields));
    }
    return fields;
}

std::vector<Offer> ListOffersInside(const WindowRecord& window)
{
    std::vector<Offer> offers;
    for (auto* child : Usable(window.children)) {
        AddOffers(*child, offers);
        std::ranges::copy(ListOffersInside(*child), std::back_inserter(offers));
    }
    return offers;
}

struct Tab {
    CString name;
    CRect place; // on the screen
};

// Of all strips in the window, also of those behind their own tabs.
std::vector<Tab> ListTabs(const WindowRecord& window)
{
    std::vector<Tab> tabs;
    auto* strip = dynamic_cast<CXTPTabManager*>(window.object);
    for (int i = 0; strip && i < strip->GetItemCount(); ++i) {
        auto& item = *strip->GetItem(i);
        // The selected tab would lead nowhere, and one with an empty rectangle has no place to
        // click.
        if (item.GetRect().IsRectEmpty() || item.IsSelected())
            continue;
        auto place = item.GetRect();
        place.OffsetRect(window.ClientOnScreen().TopLeft());
        tabs.push_back({ KindOf(window) + " " + item.GetCaption(), place });
    }
    for (auto* child : Usable(window.children))
        std::ranges::copy(ListTabs(*child), std::back_inserter(tabs));
    return tabs;
}

// Searches depth first and returns the first match or null. Children that take no input are
// skipped together with all that is in them, but the window passed in is not tested for that.
const WindowRecord* FindInside(const WindowRecord& window, std::string_view kind)
{
    if (KindOf(window) == kind)
        return &window;
    for (auto* child : window.children) {
        if (auto* found = TakesInput(*child) ? FindInside(*child, kind) : nullptr)
            return found;
    }
    return nullptr;
}

// A pane is known by a class name that ends in "PaneWnd". The search stops there, so panes inside
// a pane are not listed.
std::vector<const WindowRecord*> ListPanes(const WindowRecord& window)
{
    if (NameOf(window).Right(7) == "PaneWnd")
        return { &window };
    std::vector<const WindowRecord*> panes;
    for (auto* child : Usable(window.children))
        std::ranges::copy(ListPanes(*child), std::back_inserter(panes));
    return panes;
}

// Counts hidden windows too, unlike the searches above.
void CountKinds(const std::vector<WindowRecord*>& windows, std::map<CString, int>& counts)
{
    for (auto* window : windows) {
        ++counts[KindOf(*window)];
        CountKinds(window->children, counts);
    }
}

// Unless a question has come meanwhile.
void PostCommand(HWND window, UINT command)
{
    // A modal question disables the top-level window, and then the command is dropped, as a user
    // couldn't give it either. Posting instead of sending lets this call return before the command
    // is handled.
    if (IsWindow(window) && IsWindowEnabled(TopLevelOf(*FindRecord(window)).handle))
        ::PostMessage(window, WM_COMMAND, command, 0);
}

std::string GetSetting(const char* name)
{
    auto* value = std::getenv(name);
    return value ? value : "";
}

// A variable that is missing or holds no number gives 0.
int GetNumber(const char* name)
{
    return std::atoi(GetSetting(name).c_str());
}

}

// The journal is opened for appending, since earlier starts wrote into the same file, and closes
// by itself in programs that this one starts. SHAKE_COMMANDS is a list of ids with commas between
// them, from which ChooseCommand then picks more often.
Hand::Hand(unsigned seed, int firstStep, int lastStep, const std::string& journal)
    : m_random(seed)
    , m_step(firstStep)
    , m_lastStep(lastStep)
    , m_journal(open(journal.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600))
{
    RecallUses(journal);
    std::istringstream wanted(GetSetting("SHAKE_COMMANDS"));
    for (std::string command; std::getline(wanted, command, ',');)
        m_wanted.push_back(static_cast<UINT>(std::atoi(command.c_str())));
}

// Those of earlier starts, so that each gets further than the last.
void Hand::RecallUses(const std::string& journal)
{
    std::ifstream lines(journal);
    // A line is the step, a blank and the text. Of "17 key 13 with 0" only "key 13 with 0" is
    // counted, so the same action at another step counts as the same.
    for (std::string step, text; lines >> step && std::getline(lines >> std::ws, text);)
        ++m_uses[text];
}

// Writes the whole line at once and without a buffer, so that it is already in the file if the
// very next action brings the program down.
void Hand::Note(const CString& text)
{
    auto line = std::to_string(m_step) + " " + text.Std() + "\n";
    static_cast<void>(!write(m_journal, line.data(), line.size()));
}

// Called by the timer. The queue goes before everything else, so a started sequence is finished
// even if a rest was set meanwhile, and no new step begins within it.
void Hand::Move()
{
    m_watch.Beat();
    // Forgets windows that are gone or were painted, so that their time starts anew when they need
    // painting again.
    std::erase_if(m_unpainted, [](auto& entry) {
        auto* window = FindRecord(entry.first);
        return !window || window->update.IsEmpty();
    });
    if (!m_pending.empty()) {
        // Taken out of the queue before it runs, because an action may queue others itself, as the
        // second one of SetUpPane does.
        auto next = std::move(m_pending.front());
        m_pending.pop_front();
        return next();
    }
    if (GetSteadyTime() < m_restsUntil)
        return;
    if (m_step > m_lastStep)
        return LeaveUnsaved();
    // Comes true once. With a first step of 0 and a last of 3, three steps run as 1, 2 and 3, then
    // "done" is noted as 4. After that m_step lies behind the last, and each later call goes to
    // LeaveUnsaved until the process ends.
    if (m_step++ == m_lastStep) {
        Note("done");
        kill(getpid(), SIGTERM);
        m_restsUntil = GetSteadyTime() + Second;
        return;
    }
    // m_step has already been raised, so these checks and the notes of the coming step bear the
    // same number.
    if (m_step % HealthSteps == 0)
        CheckHealth();
    if (m_step % PaintSteps == 0) {
        for (auto* window : GetTopLevels())
            CheckPainted(*window);
    }
    Step();
}

// Pages that were changed ask before the program ends. Whatever else still waits for a user is cancelled by asking the
// program once more.
void Hand::LeaveUnsaved()
{
    m_restsUntil = GetSteadyTime() + Second;
    // The last modal window is the one opened last, and those below it can't answer before it is
    // closed.
    auto* window = GetModalWindows().empty() ? nullptr : FindRecord(GetModalWindows().back());
    if (!window)
        return;
    Note("leaves " + KindOf(*window));
    // Where there is a No, it is the answer that drops the changes. Any other window is left to
    // the end of the session, which is announced again about once a second.
    if (::GetDlgItem(window->handle, IDNO))
        ::PostMessage(window->handle, WM_COMMAND, IDNO, 0);
    else
        AfxGetMainWnd()->PostMessage(WM_ENDSESSION, TRUE);
}

// Takes one action. The attempts stand in the order of how special they are: each returns true if
// it found something to do, which ends the step, and the general use of mouse and keyboard gets
// what is left.
void Hand::Step()
{
    NoteMet(GetTopLevels());
    auto windows = OneOfEachKind(Usable(GetTopLevels()));
    // Also true if there is no window at all.
    if (std::ranges::all_of(windows, IsNotice)) {
        // Put away into the tray, which this display doesn't have, or hidden until a hot key.
        constexpr int Patience = 20;
        // Looks again after a tenth of a second. Only each twentieth empty look does something,
        // which is about every two seconds.
        m_restsUntil = GetSteadyTime() + Second / 10;
        if (++m_emptySteps % Patience == 0) {
            Note("tray");
            AfxGetMainWnd()->PostMessage(WM_XTP_TRAYICON, 0, WM_LBUTTONUP);
            AfxGetMainWnd()->PostMessage(WM_FQHOOK_KEY, static_cast<WPARAM>(VK_F1 + Below(12)));
        }
        return;
    }
    m_emptySteps = 0;
    // The active one or one of a kind that was used less.
    auto active = std::ranges::find(windows, GetActiveWindow(), &WindowRecord::handle);
    // The active window in six of ten cases, else one chosen by its kind, so that a window in the
    // background gets its turn too.
    auto& window = *(
        active != windows.end() && Chance(60) ? *active : PickRare(windows, [](auto* each) { return KindOf(*each); }));
    auto name = NameOf(window);
    bool isFrame = name == "CMainFrame";
    if (AnswerLogin(window) || (Chance(8) && TurnTab(window)) || (Chance(isFrame ? 8 : 40) && GoFurther(window)))
        return;
    if (isFrame && Chance(12))
        return SetUpPane(window.handle);
    if (Chance(isFrame ? 25 : 10) && AskForRarest(window))
        return;
    if (isFrame && Chance(25)) {
        // The click is queued before the command, so the frame has another active pane by the time
        // ChooseCommand asks which commands are answered.
        if (auto panes = ListPanes(window); !panes.empty() && Chance(50))
            ClickInside(window.handle, *PickRarest(panes, [](auto* pane) { return KindOf(*pane); }));
        m_pending.push_back([this, frame = window.handle] { ChooseCommand(frame); });
        return;
    }
    // For the main frame the 100 parts are 3 rest, 1 resize, 4 close or raise, 27 keyboard and 65
    // mouse. For other windows they are 3, 1, 14, 17 and 65.
    if (int what = Below(100); what < 3) {
        m_restsUntil = GetSteadyTime() + Below(1000) * Second / 1000;
        Note("rest");
    } else if (what < 4)
        ResizeWindow(window);
    else if (what < (isFrame ? 8 : 18)) // or dialogs would take most of the time
        CloseOrRaise(window);
    else if (what < 35)
        UseKeyboard();
    else
        UseMouse(window);
}

// Fills in the account and signs in, unless the window is no login. One time in five it declines a
// login too, so that this window also meets random keys and clicks.
bool Hand::AnswerLogin(const WindowRecord& window)
{
    auto name = NameOf(window);
    bool isTrade = name == "CLoginTrade2Dlg";
    if ((!isTrade && name != "CLoginDlg") || Chance(20))
        return false;
    auto& dialog = *CWnd::FromHandle(window.handle);
    bool isUsual = Chance(isTrade ? 60 : 15); // whom the service refuses may try again
    CString account = isUsual ? "demo" : Pick(QuoteUsers), password = "demo";
    if (isTrade) {
        int user = isUsual ? 1 : 1 + Below(TradeUsers);
        account = FormatText("K2000000%02d", user);
        password = FormatText("demo%04d", user);
    }
    // Sets the texts directly instead of typing them, so no queued key can end up in another
    // window. The posted IDOK is handled only after this call has returned.
    dialog.SetDlgItemText(isTrade ? TradeIDField : AccountField, account);
    dialog.SetDlgItemText(isTrade ? TradePasswordField : PasswordField, password);
    Note("sign in by " + name + " as " + account);
    dialog.PostMessage(WM_COMMAND, IDOK);
    m_restsUntil = GetSteadyTime() + Second;
    return true;
}

// What random input hardly ever brings to its end.
bool Hand::GoFurther(const WindowRecord& window)
{
    // A table dialog is agreed to at once, before any attempt to fill or turn it.
    if (dynamic_cast<CTableDialog*>(window.object)) {
        Note("agree to " + KindOf(window));
        ClickChild(window.handle, IDOK);
        return true;
    }
    // TurnSheet returns false for anything but a property sheet, so other windows go on to the
    // order form and the chart.
    if ((Chance(60) && FillField(window)) || TurnSheet(window))
        return true;
    if (auto* form = FindInside(window, "COrderForm"); form && Chance(50)) {
        FillOrder(form->handle);
        return true;
    }
    auto* chart = FindInside(window, "CTAChartWnd");
    if (chart)
        DrawFigure(*chart);
    return chart;
}

// The field of a dialog that was used least of all gets a value that may well be accepted.
bool Hand::FillField(const WindowRecord& window)
{
    auto& object = *CWnd::FromHandle(window.handle);
    // Fields alone are not enough: the window has to be a dialog or a sheet, so the edits in a
    // frame's bars and panes are left alone here.
    auto fields = ListFields(window);
    if (fields.empty() || (!dynamic_cast<CDialog*>(&object) && !dynamic_cast<CPropertySheet*>(&object)))
        return false;
    // Counted by the kind of the parent and the id of the field, so the same field in a dialog
    // opened again is the same entry.
    auto getName = [](auto* field) { return FormatText("fill %s %d", KindOf(*field->parent), field->id); };
    auto& field = *PickRarest(fields, getName);
    Note(getName(&field));
    ClickChild(field.parent->handle, field.id);
    auto* control = CWnd::FromHandle(field.handle);
    if (dynamic_cast<CEdit*>(control)) {
        // Selects the old content, so that what is typed replaces it. The click above was queued
        // first and has given the field the focus by then.
        m_pending.push_back([this] { PressKey('A', { VK_CONTROL }); });
        TypeText(Chance(50) ? FormatText("%d", Below(Chance(50) ? 10 : 1000)) : Pick(Texts));
    } else if (dynamic_cast<CComboBox*>(control) || dynamic_cast<CListBox*>(control)) {
        // Runs once more than the number drawn, so at least one row down, which changes a list
        // even when 0 was drawn.
        for (int rows = Below(5); rows >= 0; --rows)
            m_pending.push_back([this] { PressKey(VK_DOWN); });
        // Return takes the row of a combo box, while in a list box the blank selects or checks it.
        int last = dynamic_cast<CComboBox*>(control) ? VK_RETURN : VK_SPACE;
        m_pending.push_back([=, this] { PressKey(last); });
    }
    return true;
}

// To the next step of a wizard, or to some page; now and then to the end.
bool Hand::TurnSheet(const WindowRecord& window)
{
    auto* sheet = dynamic_cast<CPropertySheet*>(CWnd::FromHandle(window.handle));
    if (!sheet)
        return false;
    Note("turn " + KindOf(window));
    if (sheet->IsWizard()) {
        // A wizard hides Next where it has no further page, and there Finish is the button to
        // press.
        auto* next = sheet->GetDlgItem(ID_WIZNEXT);
        ClickChild(window.handle, next && next->IsWindowVisible() ? ID_WIZNEXT : ID_WIZFINISH);
        return true;
    }
    if (Chance(20)) {
        ClickChild(window.handle, IDOK);
        return true;
    }
    std::vector<int> pages(sheet->GetPageCount());
    std::iota(pages.begin(), pages.end(), 0);
    // Each page has its own count, so pages that were seldom turned to come first.
    int page = PickRarest(pages, [&](int each) { return FormatText("turn %s to %d", KindOf(window), each); });
    auto& tabs = *sheet->GetTabControl();
    CRect place;
    tabs.GetItemRect(page, &place);
    // Tab rectangles are relative to the tab control, but the mouse is injected at places on the
    // screen.
    tabs.ClientToScreen(&place);
    m_pending.push_back([=, this, top = window.handle] {
        Send(top, Kind::Press, VK_LBUTTON, place.CenterPoint());
        Send(top, Kind::Release, VK_LBUTTON, place.CenterPoint());
    });
    return true;
}

// To the page behind a tab that was seen least of all.
bool Hand::TurnTab(const WindowRecord& window)
{
    auto tabs = ListTabs(window);
    if (tabs.empty())
        return false;
    // The name has the kind of the strip in front of the caption, so equal captions in different
    // strips are counted apart.
    auto getName = [](auto& tab) { return "turn to " + tab.name; };
    auto& tab = PickRarest(tabs, getName);
    Note(getName(tab));
    m_pending.push_back([=, this, top = window.handle, at = tab.place.CenterPoint()] {
        Send(top, Kind::Press, VK_LBUTTON, at);
        Send(top, Kind::Release, VK_LBUTTON, at);
    });
    return true;
}

// The settings or the wizard of a pane, or the wizard for a new one. Pages of the system can't be changed, and others
// may have taken the place of the one that the program started with.
void Hand::SetUpPane(HWND frame)
{
    // Two queued actions instead of one: the page is opened first, and only the next call lists
    // the panes, which are then those of this page if it has opened by then. The frame may have
    // been closed in between, so both ask for it again.
    m_pending.push_back([=] {
        if (auto* owner = IsWindow(frame) ? dynamic_cast<IMainFrame*>(CWnd::FromHandle(frame)) : nullptr)
            owner->OpenUrl(GetSetting("SHAKE_PAGE").c_str());
    });
    m_pending.push_back([=, this] {
        struct Opening {
            const WindowRecord* pane;
            UINT command;
            CString name;
        };
        std::vector<Opening> openings;
        for (auto* pane : IsWindow(frame) ? ListPanes(*FindRecord(frame)) : std::vector<const WindowRecord*>()) {
            for (UINT command : { CmdPaneSettings, CmdContentWizard })
                openings.push_back({ pane, command, FormatText("set up %s by %u", KindOf(*pane), command) });
            // The name doesn't contain the pane here, so making a new pane counts as the same
            // action from wherever it is asked.
            for (UINT command = CmdNewPane + 1; command <= CmdLastNewPane; ++command)
                openings.push_back({ pane, command, FormatText("set up a new pane by %u", command) });
        }
        if (openings.empty())
            return;
        auto& opening = PickRarest(openings, [](auto& each) { return each.name; });
        Note(opening.name);
        GiveCommand(frame, *opening.pane, opening.command);
    });
}

// Picks the point now but clicks later, so the pane is needed only during this call.
void Hand::ClickInside(HWND frame, const WindowRecord& pane)
{
    auto point = PickPoint(pane.ClientOnScreen());
    m_pending.push_back([=, this] {
        Send(frame, Kind::Press, VK_LBUTTON, point);
        Send(frame, Kind::Release, VK_LBUTTON, point);
    });
}

// The frame asks the active pane.
void Hand::GiveCommand(HWND frame, const WindowRecord& inPane, UINT command)
{
    ClickInside(frame, inPane);
    m_pending.push_back([=] { PostCommand(frame, command); });
}

// The command that was given least of all that the windows in this one answer: by its button, else as a menu gives it.
bool Hand::AskForRarest(const WindowRecord& window)
{
    bool isFrame = NameOf(window) == "CMainFrame";
    auto offers = ListOffersInside(window);
    // The frame's own commands are left to ChooseCommand. A dialog has no such other way, so its
    // own are added here.
    if (!isFrame)
        AddOffers(window, offers);
    if (offers.empty())
        return false;
    auto getName = [](auto& each) { return FormatText("ask %s from %u", KindOf(*each.window), each.firstCommand); };
    auto& offer = PickRarest(offers, getName);
    // Any command of the range, both ends included: for 100 to 110 this adds one of 0 to 10.
    auto command
        = offer.firstCommand + static_cast<UINT>(Below(static_cast<int>(offer.lastCommand - offer.firstCommand) + 1));
    Note(getName(offer));
    // A note of its own, as the one above names only the first command of the range, which is what
    // is counted.
    Note(FormatText("for %u", command));
    auto target = offer.window->handle;
    if (GetDlgItem(target, static_cast<int>(command))) {
        ClickChild(target, static_cast<int>(command));
        return true;
    }
    // Within the frame a click makes the pane active first, and the frame then passes the command
    // on to it. In other windows the command goes straight to the window that offered it.
    if (isFrame)
        GiveCommand(window.handle, *offer.window, command);
    else
        m_pending.push_back([=] { PostCommand(target, command); });
    return true;
}

// It may well be accepted.
void Hand::FillOrder(HWND form)
{
    static constexpr std::string_view Symbols[] = { "2330", "2317", "1101", "0050" };
    auto symbol = Pick(Symbols);
    Note("order " + CString(symbol));
    // The form is emptied first, so nothing from an earlier order stays in. The order of the queue
    // matters: the symbol is confirmed by Return before a side is chosen and the order is sent.
    ClickChild(form, COrderForm::ClearId);
    ClickChild(form, COrderForm::SymbolId);
    TypeText(symbol);
    m_pending.push_back([this] { PressKey(VK_RETURN); });
    ClickChild(form, static_cast<int>(COrderForm::FirstTermId) + OrderTicket::Side);
    ClickChild(form, COrderForm::SendId);
}

void Hand::DrawFigure(const WindowRecord& chart)
{
    auto topLevel = TopLevelOf(chart).handle;
    // The range begins with the pointer itself, so now and then this is a plain drag over the
    // chart.
    auto tool = CmdSelectTool + static_cast<UINT>(Below(CmdLastTool - CmdSelectTool + 1));
    auto from = PickPoint(chart.ClientOnScreen());
    auto to = PickPoint(chart.ClientOnScreen());
    Note(FormatText("draw %u from %d,%d to %d,%d", tool, from.x, from.y, to.x, to.y));
    GiveCommand(topLevel, chart, tool);
    Drag(topLevel, from, to, VK_LBUTTON);
    // Without this the click below would begin another figure instead of meeting the one just
    // drawn at its first point.
    m_pending.push_back([=] { PostCommand(topLevel, CmdSelectTool); }); // the pointer
    bool opensMenu = Chance(50); // or its settings
    int button = opensMenu ? VK_RBUTTON : VK_LBUTTON;
    m_pending.push_back([=, this] {
        Send(topLevel, Kind::Press, button, from);
        Send(topLevel, Kind::Release, button, from);
        if (opensMenu)
            return;
        // A double click arrives as press, release, double click, release, and the first two have
        // already been sent above.
        Send(topLevel, Kind::DoubleClick, button, from);
        Send(topLevel, Kind::Release, button, from);
    });
}

// Notes each kind of window once in a run, at its first appearance. What lies in a hidden window
// is not looked at, since nobody has met it either.
void Hand::NoteMet(const std::vector<WindowRecord*>& windows)
{
    for (auto* window : windows) {
        if (window->isDying || !(window->style & WS_VISIBLE))
            continue;
        if (auto kind = KindOf(*window); m_met.insert(kind).second)
            Note("meets " + kind);
        NoteMet(window->children);
    }
}

// ---- The mouse ----------------------------------------------------------------------------------------------------

CRect Hand::PickPlace(const WindowRecord& window)
{
    // A bar draws its controls itself, and they are no windows, so they have to be asked for
    // separately. Their rectangles are relative to the bar and are moved to the screen below.
    if (auto* bar = dynamic_cast<CXTPCommandBar*>(window.object); bar && Chance(90)) {
        std::vector<CXTPControl*> controls;
        std::ranges::copy_if(*bar->GetControls(), std::back_inserter(controls),
            [](auto* control) { return control->IsVisible() && !control->GetRect().IsRectEmpty(); });
        if (!controls.empty()) {
            auto place
                = PickRare(controls, [](auto* control) { return FormatText("%u", control->GetID()); })->GetRect();
            place.OffsetRect(window.ClientOnScreen().TopLeft());
            return place;
        }
    }
    // Goes down one level in 92 of 100 cases, so the place mostly belongs to an innermost window,
    // but sometimes to a container's own border or background.
    if (auto children = Usable(window.children); !children.empty() && Chance(92))
        return PickPlace(
            *PickRare(children, [](auto* child) { return NameOf(*child) + FormatText(" %d", child->id); }));
    CRect place;
    GetWindowRect(window.handle, &place);
    return place;
}

CPoint Hand::PickPoint(const CRect& place)
{
    // A quarter of the points are the exact middle, where even a small control is hit. Some others
    // are put on an edge, the right and lower one less by 1, since a rectangle doesn't contain
    // them.
    if (Chance(25))
        return place.CenterPoint();
    // An empty place has a width or height of 0. The maximum gives Below at least 1 to draw from.
    CPoint point(place.left + Below(std::max(1, place.Width())), place.top + Below(std::max(1, place.Height())));
    if (Chance(10))
        point.x = Chance(50) ? place.left : place.right - 1;
    if (Chance(10))
        point.y = Chance(50) ? place.top : place.bottom - 1;
    return point;
}

void Hand::Send(HWND topLevel, Kind kind, int button, CPoint screen, int wheelDelta)
{
    // The window may have been closed since the action was queued.
    if (IsWindow(topLevel))
        InjectMouse(topLevel, kind, button, wheelDelta, screen);
}

void Hand::UseMouse(const WindowRecord& window)
{
    auto point = PickPoint(PickPlace(window));
    // Another window may cover the point, so the target is what really lies there and not the
    // window that was picked.
    auto* target = FindRecord(WindowFromPoint(point));
    if (!target)
        return Note("nothing there");
    auto topLevel = TopLevelOf(*target).handle;
    auto where = NameOf(*target) + FormatText(" %d at %d,%d", target->id, point.x, point.y);
    SetCursorPos(point.x, point.y);
    Send(topLevel, Kind::Move, 0, point);
    // 75 of 100 are left. Of the other 25 nine in ten are right, which leaves 2.5 for the middle
    // button.
    int button = Chance(75) ? VK_LBUTTON : Chance(90) ? VK_RBUTTON : VK_MBUTTON;
    // 5 parts only hover, 8 turn the wheel, 10 drag, 10 double-click and 67 click once.
    int what = Below(100);
    if (what < 5)
        return Note("hover " + where);
    if (what < 13) {
        Note("wheel " + where);
        // From three notches one way to three the other, including none.
        return Send(topLevel, Kind::Wheel, 0, point, (Below(7) - 3) * WHEEL_DELTA);
    }
    if (what < 23) {
        auto to = PickPoint(Chance(50) ? PickPlace(window) : PickPlace(*target));
        Note("drag " + where + FormatText(" to %d,%d", to.x, to.y));
        return Drag(topLevel, point, to, button);
    }
    Note((button == VK_LBUTTON ? "click " : "right-click ") + where);
    bool isDouble = what < 33;
    m_pending.push_back([=, this] {
        Send(topLevel, Kind::Press, button, point);
        Send(topLevel, Kind::Release, button, point);
        if (isDouble) {
            Send(topLevel, Kind::DoubleClick, button, point);
            Send(topLevel, Kind::Release, button, point);
        }
    });
}

void Hand::ClickChild(HWND parent, int id)
{
    m_pending.push_back([=, this] {
        // Looks for the child only when its turn comes, as an earlier action in the queue may have
        // shown, disabled or closed it. If it can't take input then, the click is dropped and the
        // queue goes on.
        auto* child = IsWindow(parent) ? FindRecord(GetDlgItem(parent, id)) : nullptr;
        if (!child || !TakesInput(*child))
            return;
        auto topLevel = TopLevelOf(*child).handle;
        auto point = PickPoint(child->ClientOnScreen());
        SetCursorPos(point.x, point.y);
        Send(topLevel, Kind::Move, 0, point);
        Send(topLevel, Kind::Press, VK_LBUTTON, point);
        Send(topLevel, Kind::Release, VK_LBUTTON, point);
    });
}

void Hand::Drag(HWND topLevel, CPoint from, CPoint to, int button)
{
    // Each movement is an entry of its own, so the program can follow the pointer in between. From
    // x 10 to 30 it passes 15, 20, 25 and 30, so it has arrived before the button is released.
    constexpr int Moves = 4;
    m_pending.push_back([=, this] { Send(topLevel, Kind::Press, button, from); });
    for (int i = 1; i <= Moves; ++i) {
        CPoint at(from.x + (to.x - from.x) * i / Moves, from.y + (to.y - from.y) * i / Moves);
        m_pending.push_back([=, this] {
            SetCursorPos(at.x, at.y);
            Send(topLevel, Kind::Move, 0, at);
        });
    }
    m_pending.push_back([=, this] { Send(topLevel, Kind::Release, button, to); });
}

// As the window manager's buttons and the task bar do.
void Hand::CloseOrRaise(const WindowRecord& window)
{
    // WS_CAPTION consists of two bits, one of which a mere border has too, so both must be set.
    bool hasButtons = (window.style & WS_CAPTION) == WS_CAPTION;
    // The main frame is rarely closed, in 3 of 100 cases, as this may end the run early.
    bool closes = hasButtons && Chance(NameOf(window) == "CMainFrame" ? 3 : 60);
    Note((closes ? "close " : "raise ") + NameOf(window));
    if (closes)
        DisplayEvents::CloseRequested(window.handle);
    else
        CWnd::FromHandle(window.handle)->SetForegroundWindow();
}

void Hand::ResizeWindow(const WindowRecord& window)
{
    auto area = GetDisplay().GetMonitors().front().workArea;
    // Two random points can be any corners. NormalizeRect swaps the sides where needed, and the
    // minimums then keep the window from shrinking to nothing.
    CRect place(PickPoint(area), PickPoint(area));
    place.NormalizeRect();
    place.right = std::max(place.right, place.left + NarrowestWindow);
    place.bottom = std::max(place.bottom, place.top + LowestWindow);
    if (NameOf(window) == "CMainFrame" && Chance(75))
        place = area; // where there is more to reach
    Note("resize " + NameOf(window) + FormatText(" to %dx%d", place.Width(), place.Height()));
    // A window without a sizing frame couldn't be resized by a user, so it is only moved.
    if (!(window.style & WS_THICKFRAME))
        place = CRect(place.TopLeft(), window.rect.Size());
    CWnd::FromHandle(window.handle)
        ->SetWindowPos(nullptr, place.left, place.top, place.Width(), place.Height(), SWP_NOZORDER);
}

// ---- The keyboard and commands ------------------------------------------------------------------------------------

void Hand::PressKey(int key, std::initializer_list<int> modifiers)
{
    for (auto modifier : modifiers)
        InjectKey(true, modifier, "");
    // Only a key up to VK_SPACE that is pressed alone brings its own character along: Return is 13
    // and Tab 9, in both numberings. Arrows or Ctrl+A bring no text.
    InjectKey(true, key, modifiers.size() == 0 && key <= VK_SPACE ? CString(static_cast<char>(key)) : CString());
    InjectKey(false, key, "");
    for (auto modifier : modifiers)
        InjectKey(false, modifier, "");
}

void Hand::TypeText(std::string_view text)
{
    // NextCharacter moves `position` behind the character, so a character of several bytes stays
    // in one piece.
    for (std::size_t position = 0; position < text.size();) {
        auto start = position;
        auto character = NextCharacter(text, position);
        CString typed(text.substr(start, position - start));
        m_pending.push_back([=] {
            // Characters beyond ASCII have no key and arrive as finished text from an input
            // method. For others the key code is the capital letter: "a" is sent as key 65 with
            // the text "a".
            if (character >= 0x80)
                return InjectComposition("", typed);
            int key = std::toupper(static_cast<int>(character));
            InjectKey(true, key, typed);
            InjectKey(false, key, "");
        });
    }
}

void Hand::UseKeyboard()
{
    int what = Below(100);
    if (what < 25) {
        auto text = Pick(Texts);
        Note("type " + CString(text));
        TypeText(text);
        if (Chance(50))
            m_pending.push_back([this] { PressKey(VK_RETURN); });
        return;
    }
    // Of 100 parts 25 were text, 50 are from Keys, 10 are function keys and 15 letters or digits.
    // The latter come always with Ctrl or Alt, as shortcuts, the others with a modifier in one of
    // five cases.
    int key = what < 75 ? Pick(Keys) : what < 85 ? VK_F1 + Below(12) : Chance(70) ? 'A' + Below(26) : '0' + Below(10);
    int modifier = what >= 85 ? (Chance(70) ? VK_CONTROL : VK_MENU) : Chance(80) ? 0 : Pick(Modifiers);
    Note(FormatText("key %d with %d", key, modifier));
    // VK_MENU is in both lists. Held as its own modifier it would go down twice, so it is pressed
    // alone.
    if (modifier && modifier != key)
        PressKey(key, { modifier });
    else
        PressKey(key);
}

void Hand::ChooseCommand(HWND frame)
{
    if (!IsWindow(frame))
        return;
    // Menus that are made while the program runs, and what opens a kind of pane or many settings.
    struct Range {
        UINT first, last;
    };
    static constexpr Range Ranges[] = { { FirstMenuAddress, FirstMenuAddress + MenuAddresses },
        { FirstPopupAddress, FirstPopupAddress + MenuAddresses },
        { trade_command::FirstMenuItem, trade_command::FirstMenuItem + TradeMenuItems },
        { CmdSwitchMode, CmdLastSwitchMode }, { CmdNewPane, CmdLastNewPane }, { CmdContentWizard, CmdContentWizard },
        { CmdPaneSettings, CmdPaneSettings }, { CmdReferenceSettings, CmdSignalSettings },
        { CmdSelectTool, CmdLastTool }, { FirstWorkspace, FirstWorkspace + TradeWorkspace },
        { FirstSystemPage, LastSystemPage }, { manager_command::FirstConnect, manager_command::FirstConnect },
        { manager_command::Login, manager_command::Login } };
    std::vector<UINT> commands; // that the frame or its active pane answers
    // With a HandlerInfo OnCmdMsg only tells whether somebody handles the command and doesn't run
    // it, as in MFC.
    std::ranges::copy_if(GetMenuCommands(), std::back_inserter(commands), [&](UINT id) {
        HandlerInfo handler;
        return CWnd::FromHandle(frame)->OnCmdMsg(id, CN_COMMAND, nullptr, &handler);
    });
    // These are added without being asked for, so the list is not empty when PickRarest chooses
    // from it.
    for (UINT id = trade_command::MenuQuickTrade; id <= trade_command::MenuSmartOrders; ++id)
        commands.push_back(id);
    UINT command = 0;
    if (!m_wanted.empty() && Chance(50))
        command = Pick(m_wanted);
    else if (Chance(40)) {
        auto& range = Pick(Ranges);
        // The last command of the range belongs to it, hence the 1.
        command = range.first + static_cast<UINT>(Below(static_cast<int>(range.last - range.first + 1)));
    } else
        command = PickRarest(commands, [](UINT id) { return FormatText("command %u", id); });
    Note(FormatText("command %u", command));
    PostCommand(frame, command);
}

// ---- What it looks after ------------------------------------------------------------------------------------------

void Hand::CheckHealth()
{
    std::map<CString, int> counts;
    CountKinds(GetTopLevels(), counts);
    int windows = 0;
    for (auto& [kind, count] : counts)
        windows += count;
    // The most frequent kind is printed because a leak of windows shows up as one count that grows
    // from report to report. The shift by 20 turns bytes into megabytes.
    auto& [mostFrequent, count] = *std::ranges::max_element(counts, {}, [](auto& each) { return each.second; });
    std::fprintf(stderr, "HEALTH: step %d, %zu MB, %d windows, %d of them %s\n", m_step,
        __sanitizer_get_current_allocated_bytes() >> 20, windows, count, mostFrequent.GetString());
}

void Hand::CheckPainted(const WindowRecord& window)
{
    if (!window.IsShown() || window.isDying)
        return;
    if (!window.update.IsEmpty() && window.isRedrawOn) {
        // try_emplace keeps the time of the first sighting, so the span grows over the checks
        // until Move drops the entry because the window was painted.
        auto& since = m_unpainted.try_emplace(window.handle, GetSteadyTime()).first->second;
        if (GetSteadyTime() - since > LongestUnpainted) {
            auto area = window.update.Bounds();
            std::fprintf(stderr, "UNPAINTED: %s %d, %d,%d to %d,%d at step %d\n", NameOf(window).GetString(), window.id,
                area.left, area.top, area.right, area.bottom, m_step);
            // Starts the time again, so a window that stays unpainted is reported every five
            // seconds or so and not at each check.
            since = GetSteadyTime();
        }
    }
    for (auto* child : window.children)
        CheckPainted(*child);
}

// ---- The way in ---------------------------------------------------------------------------------------------------

namespace {

// Its constructor is constexpr, so it is null before any code runs, and no later initialization
// wipes out what Begin has stored.
std::unique_ptr<Hand> theHand;

// Before anything of the program runs.
[[gnu::constructor]] void Begin()
{
    auto folder = GetSetting("SHAKE_FOLDER");
    if (folder.empty())
        return; // a program that this one started
    // First of all: the sanitizers start the reader of their stacks with what the environment was made of.
    unsetenv("SHAKE_FOLDER");
    unsetenv("LD_PRELOAD");
    // Comes before the Hand is made, so the journal is opened under the same limits as everything
    // after it.
    if (!StayInside({ folder, "/dev/shm" }, GetSetting("SHAKE_PROGRAMS"), GetNumber("SHAKE_PORT"))) {
        std::fputs("This kernel can't keep the program in its folder.\n", stderr);
        _Exit(EXIT_FAILURE);
    }
    setenv("PATH", folder.c_str(), 1); // neither browser nor viewer
    setenv("TMPDIR", folder.c_str(), 1);
    theHand = std::make_unique<Hand>(static_cast<unsigned>(GetNumber("SHAKE_SEED")), GetNumber("SHAKE_FIRST"),
        GetNumber("SHAKE_LAST"), folder + "/journal");
    // The timer belongs to no window and is served by the message loop. Move therefore runs
    // between the program's own messages, also in the loop of a modal dialog, and begins only when
    // the program starts to fetch messages.
    SetTimer(nullptr, 0, 1, [](HWND, UINT, UINT_PTR, DWORD) { theHand->Move(); });
}

}
