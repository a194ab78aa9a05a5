#pragma once

class CKChartModeData;
class CWnd;

// The dialogs of the keyboard commands. Each is given a copy of the pane's settings, and answers true when the user has
// confirmed it.
struct CKChartDialogs {
    static bool ChooseFrequency(CWnd* parent, CKChartModeData& settings);
    static bool ChooseMainChartType(CWnd* parent, CKChartModeData& settings);
    static bool EditOverlays(CWnd* parent, CKChartModeData& settings);
    static bool ChooseIndicator(CWnd* parent, CKChartModeData& settings, int slot);
    static bool ChooseNewIndicator(CWnd* parent, CKChartModeData& settings, int slot);
    static bool EditParameters(CWnd* parent, CKChartModeData& settings, int slot);
};
