#pragma once

#include "charts/kchart/KChartModeData.h"

// The user's named chart settings. All panes share the file, so whoever changes something loads it first.
class CKChartGraSetMgr {
public:
    static constexpr int MostSets = 100;
    static constexpr int MostChecked = 20; // beyond that a new set doesn't enter the menu by itself

    struct Set {
        CString name;
        bool isChecked = false; // it stands in the menu
        CKChartModeData settings; // only its frequency and areas count
    };

    std::vector<Set> sets; // in the user's order

    void Load(); // the delivered ones when the user has no file
    [[nodiscard]] bool Save() const; // the old file stays when it fails

    bool HasSet(const CString& name) const;
    void AddSet(const CString& name, const CKChartModeData& settings);
    std::vector<int> GetChecked() const;
};
