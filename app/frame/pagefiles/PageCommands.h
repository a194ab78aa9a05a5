/*
 * Declares the feature behind the page commands: the message map reaches its private handlers,
 * while other features call the public save methods.
 */
#pragma once

#include "shell/FeatureRoles.h"
#include "shell/FrameFeature.h"

// Makes, opens and saves pages.
class CPageCommands : public CFrameFeature, public IPagesFeature {
public:
    using CFrameFeature::CFrameFeature;

    // False without an active document, or when the user declines or saving fails.
    bool SaveActivePageFor(UINT questionId, UINT buttons); // something that links to it
    bool ShowPageSaveDialog(CString& path, bool& isSystemPage) override;
    bool ShowLayoutSaveDialog(CString& path) override;

private:
    bool IsPageCommandAllowed(UINT id) const;
    void OnNewPage();
    void OnOpenPage();
    void OnCopyPage();
    void OnRestoreSystemPages();
    void OnUpdatePageCommand(CCmdUI* command);
    LRESULT OnNewPane(WPARAM mode, LPARAM);

    DECLARE_MESSAGE_MAP()
};
