#pragma once

#include "modules/NewsDepot/NewsDepot.h"
#include "modules/qoRSS/MutiTreeCtrl.h"
#include "platform/dlg/dialog.h"
#include "platform/gdi/imagelist.h"

// The user chooses news providers; OK stores the choice.
class CRSSNewsSettingDlg : public CDialog {
public:
    CRSSNewsSettingDlg(std::vector<CNewsCategoryInfo> categories, CWnd* parent);

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange* exchange) override;

private:
    void CreateStateImages();
    void BuildTree(const std::vector<CString>& selection);

    std::vector<CNewsCategoryInfo> m_categories;
    std::vector<std::pair<HTREEITEM, CString>> m_providers;
    CImageList m_boxes;
    CMutiTreeCtrl m_tree;
};

// By name; what the service lists twice comes once.
std::vector<CNewsCategoryInfo> SortCategories(std::vector<CNewsCategoryInfo> categories);
// For a user who hasn't chosen yet: all that some known categories have.
std::vector<CString> DefaultSelection(const std::vector<CNewsCategoryInfo>& categories);
