#pragma once

#include "platform/coll/arrays.h"

#include <array>
#include <optional>

enum HomePageKind { HomeIsDefault, HomeIsLastPage, HomeIsOwnPage };

// The system parameters of the user, in SysParam.xml. Their names are those of the file; many places read them
// directly.
class CSysParam {
public:
    int DefaultFont = 15;
    CString TextFont = "新細明體";
    CString DigitFont = "Verdana";
    int KeyBoardType = 1; // 0 asterisk codes, 1 slash codes
    int GridLineType = 0; // 0 none, 1 both, 2 vertical
    int ShowDataUpdateBkClr = 1; // 0 frame, 1 fill, 3 line under the text
    bool RemRecentSymbol = true;
    bool SaveSettingByAcc = true;
    bool ShowSimQuote = true;
    bool ShowTSEKData = true;
    int TabCtrlFontSize = 14;
    bool FieldAutoSort = true;
    int FieldAutoSortSecs = 10;
    bool FixCursorCommodity = true;
    bool AutoSavePage = true;
    bool SingleBigTab = true;
    bool LastPage = true;
    bool UseLastPage = true;
    bool LastTVMode = true;
    std::array<int, 4> HomePageType { HomeIsLastPage, HomeIsLastPage, HomeIsLastPage, HomeIsLastPage };
    std::array<CString, 4> HomePageUrl; // "title@address"
    CString CustomPage0;
    CString CustomPage1;
    int UserDefExchMode = 0;
    CUIntArray UserDefExch;
    CUIntArray UserDefExchOrder;
    int UnhandledSymbol = 1; // 0 beep, 1 trend page, 2 technical-analysis page
    bool SymbolToolBar = false;
    int NewsFont = 15;
    bool AlertHistDlgShow = true;
    int MiniWarningMsg = 1;
    int DelayMsgMode = 1;
    bool MiniFlag = true;
    CString SymbolColor;
    CString FieldColor;

    // 0 when the file can't be read; what it lacks has its default.
    int Load(const CString& folder);
    int Reload() { return Load(m_folder); }
    // Writes the file and tells all programs of the user; 0 and silence when writing fails.
    int SaveAndNotify();
    void ResetDefaults();
    // Only what the user has changed in his copy: others may have been set since he opened it.
    void TakeEdited(CSysParam opened, CSysParam edited);
    // SaveSettingByAcc as the next start will find it: all that is open has read the files of this one.
    bool IsByAccountNext() const { return m_isByAccountNext.value_or(SaveSettingByAcc); }
    int SetByAccountNext(bool isByAccount, const CString& sharedDataFolder);
    // Non-zero when the color lists don't fit the symbol kinds any more and must be written anew.
    int CheckColorSections();
    const CString& GetFolder() const { return m_folder; }

    void GetDefaultFontFaces(CString& text, CString& digit) const;
    int GetGridLineType() const { return GridLineType; }
    int GetShowDataUpdateBkClr() const { return ShowDataUpdateBkClr; }
    bool GetShowSimQuote() const { return ShowSimQuote; }
    int GetNewsFontSize() const { return NewsFont; }
    void SetNewsFontSize(int size) { NewsFont = size; }
    void GetUserDefExch(CUIntArray& exchanges) const { exchanges = UserDefExch; }
    int GetUserDefExchMode() const { return UserDefExchMode; }
    void SetAlertHistDlgShow(int show);

    // Given by each login, never stored.
    bool HasRealTimeSort() const { return m_hasRealTimeSort; }
    bool IsAutoSortAvailable() const { return m_hasRealTimeSort; }
    void SetRealTimeSort(int isOn) { m_hasRealTimeSort = isOn != 0; }

private:
    template <class Visitor> void ForEachParameter(Visitor&& visit);

    CString m_folder;
    std::optional<bool> m_isByAccountNext;
    bool m_isLoaded = false;
    bool m_hasRealTimeSort = false;
};
