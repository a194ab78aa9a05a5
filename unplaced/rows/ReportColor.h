#pragma once

#include "platform/base/types.h"

// The two palettes of the account queries. The rows of a grid share one.
class CReportColor {
public:
    enum Theme { Dark = 0, Light = 1 }; // any other is light
    enum Id { Plain = 1, LimitUp = 3, LimitDown = 4 };

    explicit CReportColor(int theme = Light)
        : m_theme(theme)
    {
    }

    int GetTheme() const { return m_theme; }
    void SetTheme(int theme) { m_theme = theme; }
    COLORREF GetColor(int id) const; // plain text for an unknown one

private:
    int m_theme;
};
