#include "platform/qt/leavingqt.h"

#include <QPointer>

#include <utility>
#include <vector>

namespace {

// Some go with their parent.
std::vector<QPointer<QWidget>>& GetGraves()
{
    static auto* graves = new std::vector<QPointer<QWidget>>; // windows of static objects may outlive main
    return *graves;
}

}

void BuryWidget(QWidget* widget)
{
    if (LeavingQt::IsInside())
        BuryWidgetAtRest(widget);
    else
        delete widget;
}

void BuryWidgetAtRest(QWidget* widget)
{
    GetGraves().push_back(widget);
}

void DeleteBuriedWidgets()
{
    for (auto& widget : std::exchange(GetGraves(), {}))
        delete widget;
}
