#pragma once

#include <QWidget>

// Around everything that a Qt handler tells the program: what dies meanwhile goes when Qt is done with it.
class LeavingQt {
public:
    LeavingQt() { ++s_depth; }
    ~LeavingQt() { --s_depth; }
    LeavingQt(const LeavingQt&) = delete;
    LeavingQt& operator=(const LeavingQt&) = delete;
    static bool IsInside() { return s_depth > 0; }

private:
    static inline int s_depth = 0;
};

void BuryWidget(QWidget* widget);
void BuryWidgetAtRest(QWidget* widget); // once no handler and no loop of Qt runs
void DeleteBuriedWidgets();
