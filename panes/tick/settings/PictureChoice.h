#pragma once

#include "libs/controls/ModeIcon.h"

#include <array>
#include <optional>

// Five pictures in a row, of which one is chosen. They take the places of buttons with ascending ids.
class CPictureChoice {
public:
    struct Source {
        UINT pictures, firstTip;
        int firstButton;
    };

    void Create(CWnd& dialog, Source source); // once
    void Select(int index);
    int GetSelected() const; // -1: none
    std::optional<int> IndexOf(int id) const;

private:
    int m_firstButton = 0;
    CImageList m_pictures;
    std::array<CQOModeIcon, 5> m_icons;
};
