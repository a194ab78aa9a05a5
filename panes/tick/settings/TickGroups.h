#pragma once

#include "pages/settings/ChosenListGroup.h"
#include "pages/settings/ControlGroups.h"
#include "pages/settings/SymbolGroup.h"
#include "panes/tick/settings/PictureChoice.h"

// The five pages of a tick pane's settings, the same in its sheet and in the wizard.

class CTickSymbolGroup : public CControlGroup {
public:
    explicit CTickSymbolGroup(CModePropertyPage& page);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    void StoreSymbol(CModeData& settings) const;

    CSymbolGroup m_symbol;
    CSecondsGroup m_rotation;
    CSymbolListGroup m_list;
};

class CTickLayoutGroup : public CControlGroup {
public:
    explicit CTickLayoutGroup(CModePropertyPage& page);

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    void ShowLayout(int layout, int childType);
    int GetChildType() const;
    void EnableTabPlaces();

    CFontGroup m_font;
    CSecondsGroup m_rotation;
    CPictureChoice m_icons;
    CComboBox m_children;
    int m_layout = 0;
};

class CTickChartGroup : public CControlGroup {
public:
    explicit CTickChartGroup(CModePropertyPage& page);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;
    void FitToSymbol(); // another page may have changed it

private:
    // Checked only while its scale is chosen.
    class CPercentBox : public CNumberGroup {
    public:
        using CNumberGroup::CNumberGroup;
        void Exchange(CDataExchange* exchange) override;
    };

    CPercentBox m_percent;
    CLineWidthGroup m_lineWidth;
};

class CTickSubChartGroup : public CControlGroup {
public:
    using CControlGroup::CControlGroup;

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;
};

class CTickTabsGroup : public CChosenListGroup {
public:
    explicit CTickTabsGroup(CModePropertyPage& page);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;

private:
    std::vector<UINT> m_types; // by item
};

// The child types that the settings let the user choose, as they list them.
std::vector<UINT> GetChoosableChildTypes();
