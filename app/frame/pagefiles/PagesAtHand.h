#pragma once

#include "app/frame/menus/CmdMgr.h"
#include "app/frame/pagefiles/CommonPages.h"
#include "app/frame/pagefiles/RecentFileMgr.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameFeature.h"

class CFrameMenus;
class CQOToolBar;

// The pages that the user reaches without looking for them: the recent ones, his favourites, those of a button and of a
// bar, and those with a number.
class CPagesAtHand : public CFrameFeature, public IRecentPagesFeature {
public:
    explicit CPagesAtHand(IFeatureFrame& frame);

    void FillFavourites(CMenu& menu);
    void FillCommonPages(CMenu& menu);
    bool OpenPageNumber(int number); // false: nothing has it, or not here
    void ForgetRecentFile(const CString& address) { m_recentFiles.RemoveByPath(address); }

    void AddRecentFile(CqoDoc* document) override;
    void LoadSettings() override;
    void SaveSettings() override { m_recentFiles.Save(*Frame().GetRegConfig()); }
    bool CreateToolBars() override { return FillCommonPagesBar(), true; }
    void OnMenusRebuilt() override { FillCommonPagesBar(); }
    void OnPopupOpening(CXTPPopupBar& popup, UINT controlId) override;
    bool DescribeCommand(UINT id, CString& text) const override;

private:
    CFrameMenus& Menus() const;
    void OpenAddress(const CString& address);
    void FillCommonPagesBar();
    void AppendFavourites(CMenu& menu, const CString& folder);
    void LoadCommonPages();
    void SaveCommonPages(); // tells the user when it can't

    void OnSystemPage(UINT id);
    void OnUpdateSystemPage(CCmdUI* command);
    void OnMapPage(UINT id);
    void OnRecentFile(UINT id);
    void OnCommonPage(UINT id);
    void OnEditCommonPages();
    void OnFavourite(UINT id);
    void OnAddFavourite();
    void OnEditFavourites();
    void OnPageNumbers();
    void OnListPageNumbers();

    CCmdMgr m_favourites;
    std::vector<CString> m_systemPages; // of the bar's buttons; empty: not in this program
    CCommonPages m_commonPages;
    CRecentFileMgr m_recentFiles;

    DECLARE_MESSAGE_MAP()
};
