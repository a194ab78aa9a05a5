#pragma once

#include "platform/base/types.h"

// Numbers that the main frame's menus, bars and settings share with the resources.

enum FrameCommand : UINT {
    // Handed on to the frame manager
    FirstManagerCommand = 1910,
    NetworkSetup = 1912,
    LoginCommand = 1940,
    LogoutCommand = 1941,
    LastManagerCommand = 1942,

    // Each of these ranges belongs to one command map.
    FirstMenuAddress = 2001,
    LastMenuAddress = 3500,
    FirstSymbolItem = 3501,
    LastSymbolItem = 4000,
    SymbolItemOffset = 500, // an item runs after its menu has closed
    FirstAccount = 23001,
    LastAccount = 24000,
    FirstPopupAddress = 24001,
    LastPopupAddress = 25000,
    FirstFavourite = 50001,
    LastFavourite = 60000,

    FirstCommonPage = 5955,
    LastCommonPage = 5974,
    EditCommonPages = 6000,
    NewPage = 6001,
    OpenPage = 6002,
    PageNumbers = 6006,
    ExportPages = 6015,
    ImportPages = 6016,
    AutoPlay = 6017,
    FrameLogout = 6018,
    ExportLists = 6019,
    ImportLists = 6020,
    QuickPage = 6070,
    CopyPage = 6117,
    RestoreSystemPages = 6122,
    FirstPaneKind = 6151, // the kinds of panes, by number
    PaneContent = 6150,
    GoBack = 6201,
    GoForward = 6202,
    Refresh = 6203,
    ToggleFullScreen = 6207,
    FirstBarToggle = 6211,
    LastBarToggle = 6216,
    ToggleCommonBar = 6222,
    StandardMenu = 6225,
    SimpleMenu = 6226,
    ToggleBareMode = 6251,
    ActivePaneMenu = 6252,
    FloatHelpPane = 6255,
    DockHelpPane = 6256,
    FavouritesButton = 6257,
    FunctionsButton = 6258,
    AnalysisButton = 6259,
    MenuButton = 6260,
    ToggleSimpleBar = 6268,
    OwnPagesButton = 6269,
    ReportsButton = 6270,
    FirstColourStyle = 6401,
    LastColourStyle = 6406,
    EditSymbolLists = 6410,
    EditColumnSets = 6411,
    ChangePassword = 6417,
    AddFavourite = 6430,
    EditFavourites = 6431,
    ShowFavourites = 6432,
    ListPageNumbers = 6437,
    MinimizeFullScreen = 6445,
    LeaveFullScreen = 6446,
    CloseFullScreen = 6447,
    FirstTopMenu = 6450,
    LastTopMenu = 6458,
    FirstTabCommand = 6461,
    LastTabCommand = 6469,
    OwnTrendPage = 6475,
    OwnChartPage = 6476,
    TrendPage = 6477,
    ChartPage = 6478,
    PendingAddress = 6479,
    PendingPage = 6480,
    SubmitSymbol = 6483,
    PendingWebPage1 = 6485,
    PendingWebPage2 = 6486,
    EscapeCommand = 6490,
    NewQuoteFrame = 6491,
    NewTradeFrame = 6492,
    ExportUserSettings = 6497,
    ImportUserSettings = 6498,
    TradeMenus = 6910,
    LastTradeMenu = 6913,
    TradeSettingsMenu = 7007,
    PagesMenu = 7008,
    GeneralMenu = 7009,
    ReportMenu = 7006,
    FirstSystemPage = 7051,
    LastSystemPage = 7076,
    ChartFrequency = 7101,
    ChartArrangement = 7102,
    RelatedWarrants = 8070,
    RelatedFutures = 8071,
    ChooseNews = 26123,
    FirstNumberKey = 9242,
    LastNumberKey = 9252,
    FirstTabKey = 9254,
    LastTabKey = 9262,
    FirstWorkspace = 9450,
    LastWorkspace = 9459,
    TradeMenuButton = 9980,
    FirstTopMenuButton = 5031,
    LastTopMenuButton = 5039,
    ColourButton = 5049,
    FirstRecentFile = 57616,
    LastRecentFile = 57631,
    AboutCommand = 57664,
    ExitCommand = 57665,
    ToggleStatusBar = 59393,
};

constexpr int PageWorkspaces = 4; // from 0
constexpr int ReportWorkspace = 4;
constexpr int TradeWorkspace = 5;

constexpr int OpenQuietly = 2; // flag of OpenUrl: no message when it fails

// What the frame's windows send it.
enum FrameMessage : UINT {
    WM_FRAME_REQUEST = WM_USER + 0xc,
    WM_FRAME_NEWPANE = WM_USER + 0xc8,
    WM_FRAME_OPENINBROWSER = WM_USER + 0x131,
    WM_FRAME_RESTORE = WM_USER + 0x1b1, // wParam: the stage
    WM_FRAME_OPENADDRESS = WM_USER + 0x1f4, // wParam: const char*
};

// The bars of a frame; the number is also that of the title.
enum FrameBar : UINT {
    CommonPagesBar = 6992,
    GeneralBar = 6993,
    AnalysisBar = 6994,
    EditBar = 6995,
    FirstOwnBar = 6997,
    SecondOwnBar = 6998,
    FullScreenBar = 6999,
    CommandBar = 7000,
    ReportBar = 7001,
    SimpleBar = 7010,
    WebMenuBar = 7011,
};
