/*
 * Adds, replaces and removes figure records. The host offers them as ToolData, the pane keeps them
 * as text, and one index serves for both lists. A change goes into the pane first and Announce
 * follows, so the pane is up to date when others are told. CommitRecord itself checks neither for
 * duplicates nor for room; its callers have to ask before.
 */
#include "charts/tools/ToolRecords.h"

#include "charts/tools/Figure.h"
#include "libs/program/Common.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/ToolPaneBase.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT TooManyText = 35089;

bool HasRecord(const CToolPaneBase& host, int index)
{
    return index >= 0 && index < std::ssize(host.GetTools());
}

void Announce(CToolPaneBase& host, const CString& key)
{
    host.OnToolDataChanged(FindAreaOfKey(host, key), key);
    host.BroadcastToolDataChanged();
}

}

bool FillDefaultColors(const CToolPaneBase& host, ToolData& record)
{
    auto* kind = FigureKind::Find(record.Type);
    auto* colors = GetColorSetOf(&host);
    if (!kind || !colors || kind->Has(FigureKind::HasFixedStyle))
        return false;
    record.LineColor = colors->GetColor(kind->lineColorId);
    record.FillColor = kind->fillColorId ? colors->GetColor(kind->fillColorId) : ToolData::NoColor;
    return true;
}

// Figures on all areas match by date and time of their first point, horizontal lines by pixel row:
// two different values that fall on one row at the present scale count as one line. Other figures
// have no duplicates.
bool IsDuplicate(const CToolPaneBase& host, const ToolData& record)
{
    auto& point = record.Points[0];
    int area = FindAreaOfKey(host, record.Key);
    return std::ranges::any_of(host.GetTools(), [&](const ToolData& other) {
        auto& otherPoint = other.Points[0];
        if (other.Type != record.Type || other.Frequency != record.Frequency)
            return false;
        if (record.AllAreas)
            return otherPoint.Date == point.Date && otherPoint.Time == point.Time;
        return record.Type == ToolHorizontalLine && other.Key == record.Key
            && host.ValueToY(area, otherPoint.Value) == host.ValueToY(area, point.Value);
    });
}

bool HasRoomForRecord(CToolPaneBase& host)
{
    auto* pane = host.GetPaneData();
    if (!pane || pane->GetToolCount() < CPaneData::MostTools)
        return true;
    // Tool mode and capture end before the message opens, or the chart would still hold the mouse.
    host.SetToolMode(false);
    ReleaseCapture();
    qoShowMessage(&host, TooManyText, MB_OK | MB_ICONWARNING, CPaneData::MostTools);
    return false;
}

void CommitRecord(CToolPaneBase& host, ToolData record)
{
    auto* pane = host.GetPaneData();
    if (!pane)
        return;
    // Kinds with a fixed style get false here and keep the colors they came with.
    FillDefaultColors(host, record);
    record.Restoration = host.FindRestoration(record);
    pane->AddTool(FormatToolRecord(record));
    Announce(host, record.Key);
}

void ReplaceRecord(CToolPaneBase& host, int index, ToolData record)
{
    // An equal record is neither saved nor announced.
    if (!HasRecord(host, index) || host.GetTools()[index] == record)
        return;
    record.Restoration = host.FindRestoration(record);
    host.GetPaneData()->GetToolList()[index] = FormatToolRecord(record);
    // The entry was overwritten in place, so the saving is asked for here.
    host.GetPaneData()->SaveToolData();
    Announce(host, record.Key);
}

void RemoveRecord(CToolPaneBase& host, int index)
{
    if (!HasRecord(host, index))
        return;
    // Copied before the removal, as the record is gone afterwards.
    auto key = host.GetTools()[index].Key;
    host.GetPaneData()->RemoveTools({ &index, 1 });
    Announce(host, key);
}
