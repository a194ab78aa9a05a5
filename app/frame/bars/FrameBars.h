#pragma once

#include "shell/FrameFeature.h"

class CQOToolBar;
class CXTPMenuBar;
enum FrameBar : UINT;

// The tool bars of a main frame: how they are made, which of them stand around a page, and how they are kept.
class CFrameBars : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    static constexpr const char* LayoutPlace = "BarState";

    bool CreateFirstBars(); // their rows are above those of the other features
    CQOToolBar* CreateFrameBar(FrameBar id, CRuntimeClass* barClass); // in a row of its own
    void SizeBarButtons(CQOToolBar& bar) const;
    std::vector<CQOToolBar*> GetToolBars() const; // those that the user can show and hide one by one
    void SetBarVisible(FrameBar id, bool isVisible);

    void SaveBarLayout(); // as it stands around pages
    void RestoreBarLayout();
    void HideBars(); // all but those of a full screen and of reports
    void ShowStatusBar(bool show);
    bool MayHideBar(FrameBar id); // the bookmarks or the simple menu; tells the user when not
    void ShowHKUpdateButton(bool show);
    void LoadAccelerators();
    // Where the settings of the frame keep this of the user. He begins with what stands in the place of that name.
    CString GetPlaceOfUser(const CString& name) const;

    bool CreateToolBars() override;
    void OnSystemParametersChanged() override { LoadAccelerators(); }

private:
    CSize GetIconSize() const;
    CString GetProfile(const CString& place) const;
    bool LoadBarLayout();
    void ShowDefaultBars();
    void KeepMenu();
    CXTPMenuBar& GetMenuBar() const;

    void OnBarToggle(UINT id);
    void OnUpdateBarToggle(CCmdUI* command);
    void OnMenuStyle(UINT id);
    void OnUpdateMenuStyle(CCmdUI* command);
    void OnSimpleBarToggle();
    void OnUpdateSimpleBarToggle(CCmdUI* command);
    void OnStatusBarToggle();
    void OnUpdateStatusBarToggle(CCmdUI* command);

    bool m_areHidden = false; // until their layout is restored

    DECLARE_MESSAGE_MAP()
};
