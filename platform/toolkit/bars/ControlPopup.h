#pragma once

#include "platform/toolkit/bars/ControlButton.h"

class CMenu;

// Opens a pop-up bar, which it owns. As a split button the left part executes and the arrow opens.
class CXTPControlPopup : public CXTPControl {
public:
    DECLARE_DYNCREATE(CXTPControlPopup)

    CXTPControlPopup() = default;
    explicit CXTPControlPopup(XTPControlType type)
        : m_type(type)
    {
    }
    ~CXTPControlPopup() override;

    XTPControlType GetType() const override { return m_type; }

    // Null until somebody needs it.
    CXTPPopupBar* GetCommandBar() const { return m_popup; }
    CXTPPopupBar* GetPopupBar(); // makes one
    void SetCommandBar(CXTPPopupBar* popup); // takes it over; the old one is freed
    // Replaces the content by a copy of the menu.
    void SetMenu(CMenu* menu);

    BOOL IsPoppedUp() const override;
    BOOL ActsOnPress(CPoint point) const override;
    void OnClick(BOOL isKeyboard = FALSE, CPoint point = CPoint()) override;
    void OnMouseHover() override;
    BOOL OnSetSelected(int selected) override;
    // Before the pop-up opens and after it closed. FALSE: it does not open. Overrides fill the pop-up here.
    BOOL OnSetPopup(BOOL open) override;
    void Copy(const CXTPControl* source, BOOL isRecursive) override;

    // Asks OnSetPopup and opens or closes.
    void OpenPopup(BOOL selectFirst);
    void ClosePopup();
    CRect GetSplitRect() const; // the arrow's part

private:
    XTPControlType m_type = xtpControlPopup;
    CXTPPopupBar* m_popup = nullptr;
};
