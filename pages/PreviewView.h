#pragma once

#include "libs/controls/IconButton.h"
#include "libs/program/SingleDBChecker.h"
#include "platform/ctl/combobox.h"
#include "platform/doc/print.h"

#include <optional>

// The print preview of a CqoView, with its tool bar and ten zoom levels. Counts as a modal operation.
class CQOPreviewView : public CPreviewView {
public:
    DECLARE_DYNCREATE(CQOPreviewView)

    void OnPreviewClose() override;

protected:
    CSize GetZoomScale(UINT state) const override;

private:
    int GetZoomLevel() const; // its place in the list
    void ZoomAt(CPoint point, int steps);

    int OnCreate(CREATESTRUCT* create);
    void OnLButtonDown(UINT, CPoint point) { ZoomAt(point, 1); }
    void OnRButtonDown(UINT, CPoint point) { ZoomAt(point, -1); }
    void OnLButtonDblClk(UINT, CPoint point) { ZoomAt(point, 1); }
    void OnRButtonDblClk(UINT, CPoint point) { ZoomAt(point, -1); }
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    void OnZoomChosen();
    void OnZoomIcon() { m_zoomIcon.SetChecked(TRUE); }
    void OnSettings();

    std::optional<CSingleDBChecker> m_modalOperation { std::in_place };
    CComboBox m_zoomList;
    CQOIconButton m_printButton;
    CQOIconButton m_settingsButton;
    CQOIconButton m_zoomIcon;
    CQOIconButton m_closeButton;

    DECLARE_MESSAGE_MAP()
};
