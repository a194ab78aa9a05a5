#pragma once

#include "panes/bar/LightValues.h"
#include "platform/base/rect.h"

// Where the lights stand below one another.
struct LightLayout {
    struct Row {
        CRect title;
        CRect bar;
    };

    // With their titles beside them, or above them when the pane is narrow.
    LightLayout(const CRect& client, CSize character, int titleWidth, bool showsTitles);

    Row RowOf(int index) const;

private:
    CRect m_client;
    CSize m_character;
    int m_titleWidth;
    bool m_showsTitles;
    bool m_hasTitlesAbove;
};

// One colored part of a bar.
struct LightCell {
    CRect rect;
    int color = 0;
    bool operator==(const LightCell&) const = default;
};
std::vector<LightCell> PlaceLightCells(const LightKind& kind, const LightValues& values, const CRect& bar);

CString GetLightTip(const Light& light, const LightValues& values);
