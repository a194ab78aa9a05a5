#pragma once

#include "platform/afx.h"
#include "platform/dlg/sheet.h"

class CModeData;
class CModePropertyPage;

// The sheet that a page stands in.
class IModeDataHost {
public:
    virtual CModeData* GetModeData(int mode) = 0; // what the pages edit; null for a kind that it doesn't have

protected:
    ~IModeDataHost() = default;
};

// Controls of a page that belong together. A group is a member of its page and needs no call from it, so that a
// settings sheet and the wizard can arrange the same groups on different pages.
class CControlGroup {
public:
    explicit CControlGroup(CModePropertyPage& page);
    CControlGroup(const CControlGroup&) = delete;
    CControlGroup& operator=(const CControlGroup&) = delete;
    virtual ~CControlGroup() = default;

    virtual void Exchange(CDataExchange* exchange) { } // binds its controls and checks their ranges
    virtual bool CheckChoices() { return true; } // at the end: false if a choice is missing, and the user was told
    virtual void Show(CModeData& settings) { }
    virtual void Write(CModeData& settings) { }
    virtual void OnControl(int id, int notification) { } // of any control of the page
    virtual bool TakesKey(const MSG& message) { return false; } // before the sheet sees it

protected:
    bool IsChecked(int id) const;
    void Check(int id, bool isChecked);
    void Enable(int id, bool isEnabled);
    bool Refuse(UINT textId); // tells the user, with the page in front; false

    CModePropertyPage& m_page;
};

// A page of a settings sheet or of the wizard. One that was never shown is neither checked nor written.
class CModePropertyPage : public CPropertyPage {
public:
    DECLARE_DYNAMIC(CModePropertyPage)

    CModePropertyPage(UINT dialog, int mode);

    BOOL IsInitialized() const { return GetSafeHwnd() != nullptr; }
    CModeData* GetSettings() const; // the sheet's; null outside of one

    // In the order in which they run. A page that is made of groups needs none of its own.
    virtual void ReadModeData(CModeData& settings) { } // into values of its own; there may be no controls yet
    virtual void LoadControls();
    virtual BOOL ValidateAndStore(); // FALSE: the user was told what is wrong
    virtual void StoreValues() { } // once the controls have passed
    virtual void WriteModeData(CModeData& settings);

    void Reload(); // after the sheet's settings were replaced
    BOOL Store(); // checks and writes; nothing to do, and TRUE, for a page that was never shown

    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnApply() override { return Store(); }

protected:
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    friend class CControlGroup;

    void OnPaint();

    int m_mode;
    std::vector<CControlGroup*> m_groups;

    DECLARE_MESSAGE_MAP()
};

// Stores the sheet's pages in their order, up to the first that refuses; that one comes to the front.
bool StoreShownPages(CPropertySheet& sheet);
