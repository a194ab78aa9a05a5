#pragma once

#include "libs/controls/ComboBoxes.h"
#include "libs/controls/SpinBox.h"
#include "libs/symbols/ListID.h"
#include "pages/settings/ModePropertyPage.h"
#include "platform/ctl/combobox.h"

class CQOIconButton;

// The groups of controls that the settings of many kinds of panes have. Each is given the ids of its controls.

enum class SettingsImage { RestoreDefault, SaveDefault, Search, Up, Down, New, Edit, Delete };
void SetButtonImage(CQOIconButton& button, SettingsImage image, DWORD buttonStyle);

// Size, text face and digit face.
class CFontGroup : public CControlGroup {
public:
    struct Ids {
        int size, textFace, digitFace;
    };
    CFontGroup(CModePropertyPage& page, Ids ids)
        : CControlGroup(page)
        , m_ids(ids)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;

private:
    Ids m_ids;
    CComboBox m_size, m_textFace, m_digitFace;
    int m_shownSize = 0;
};

// The same with the box "show the title", for settings that have a ShowTitle.
template <class Settings> class CFontAndTitleGroup : public CFontGroup {
public:
    CFontAndTitleGroup(CModePropertyPage& page, Ids ids, int titleBox)
        : CFontGroup(page, ids)
        , m_titleBox(titleBox)
    {
    }

    void Show(CModeData& settings) override
    {
        CFontGroup::Show(settings);
        Check(m_titleBox, dynamic_cast<Settings&>(settings).ShowTitle);
    }
    void Write(CModeData& settings) override
    {
        CFontGroup::Write(settings);
        dynamic_cast<Settings&>(settings).ShowTitle = IsChecked(m_titleBox);
    }

private:
    int m_titleBox;
};

// The name of the symbol list, with a button to choose another and one to edit it.
class CSymbolListGroup : public CControlGroup {
public:
    struct Ids {
        int name, choose, edit;
    };
    CSymbolListGroup(CModePropertyPage& page, Ids ids)
        : CControlGroup(page)
        , m_ids(ids)
    {
    }

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

protected:
    virtual void OnListChosen() { } // by the user, maybe the same again

private:
    void ShowList();
    void Choose();
    void EditUserList();
    void EditCloudList();

    Ids m_ids;
    CListID m_list;
};

// The width of a chart's lines, 1 to 5.
class CLineWidthGroup : public CControlGroup {
public:
    CLineWidthGroup(CModePropertyPage& page, int id)
        : CControlGroup(page)
        , m_id(id)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void SetWidth(int width);
    int GetWidth() const { return m_box.GetCurSel() + 1; }

private:
    int m_id;
    CQoLineWidthComboBox m_box;
};

// A whole number within a range.
class CNumberGroup : public CControlGroup {
public:
    CNumberGroup(CModePropertyPage& page, int id, int low, int high);

    void Exchange(CDataExchange* exchange) override;
    void SetValue(int value);
    int GetValue() const { return m_value; } // as last checked

protected:
    CQOSpinBox m_box;

private:
    int m_id, m_low, m_high, m_value;
};

// A check box with its seconds, 3 to 180. They are checked and taken only while it is ticked, so that they never block
// OK when they don't matter.
class CSecondsGroup : public CNumberGroup {
public:
    struct Ids {
        int check, seconds;
    };
    CSecondsGroup(CModePropertyPage& page, Ids ids);

    void Exchange(CDataExchange* exchange) override;
    void OnControl(int id, int notification) override;
    void SetOn(bool isOn);
    bool IsOn() const { return IsChecked(m_checkId); }
    void Allow(bool isAllowed); // what the user can't choose is off

private:
    int m_checkId;
};
