/*
 * Turns the text stored with a split page into a setting and back, and works out from the setting
 * which cell shows what. Parse and Format go through the same ForEachValue, so what is written
 * under a key is read back under it. Parse also corrects the count and the index, on which the
 * cell arithmetic and the paging rely.
 */
#include "panes/tick/split/SplitPageSetting.h"

#include "libs/files/AttrSet.h"

#include <algorithm>

namespace {

using Setting = CSplitPageSetting;

void ForEachValue(auto visit)
{
    visit("SymbolCount", &Setting::SymbolCount);
    visit("SubChart1", &Setting::SubChart1);
    visit("SubChart2", &Setting::SubChart2);
    visit("FontSize", &Setting::FontSize);
    visit("TextFontFace", &Setting::TextFontFace);
    visit("DigitFontFace", &Setting::DigitFontFace);
    visit("WatchListID", &Setting::WatchListID);
    visit("BaseSymbolIndex", &Setting::BaseSymbolIndex);
    visit("Extra", &Setting::Extra);
}

}

CSplitPageSetting CSplitPageSetting::Parse(const CString& splitData)
{
    Setting setting;
    XmlDocument document;
    if (splitData.IsEmpty() || !document.LoadText(splitData.Std()))
        return setting;
    auto data = document.GetRoot();
    ForEachValue([&](const char* key, auto member) {
        if (data.HasAttribute(key))
            attr_text::Read(data.GetAttribute(key), setting.*member);
    });
    // Must follow the reading, since Extra decides here: the nine-grid page gets 9 whatever was
    // stored, and elsewhere a count of 5 becomes 3.
    if (setting.IsNineGrid())
        setting.SymbolCount = 9;
    else if (!std::ranges::count(Counts, setting.SymbolCount))
        setting.SymbolCount = Setting().SymbolCount;
    setting.BaseSymbolIndex = std::max(setting.BaseSymbolIndex, 0);
    return setting;
}

CString CSplitPageSetting::Format() const
{
    XmlDocument document;
    auto set = CXmlAttrSet::Create(document.CreateRoot("data"), TRUE);
    CAttrSetHelper attributes(set.get());
    ForEachValue([&](const char* key, auto member) { attributes.SetAttr(key, this->*member); });
    return set->GetXml();
}

const char* CSplitPageSetting::GetLayoutFile() const
{
    // Two symbols in two rows need four cells, just as four symbols in one row do.
    return GetCellCount() == 4 ? "4.qos" : GetCellCount() == 6 ? "6_1.qos" : "9.qos";
}

int CSplitPageSetting::GetPageSize() const
{
    return IsNineGrid() ? SymbolCount - 2 : SymbolCount;
}

std::optional<int> CSplitPageSetting::GetPlaceOfCell(int cell) const
{
    // With three symbols, cells 1 and 4 both give place 1.
    if (!IsNineGrid())
        return cell % SymbolCount;
    // Around the middle, clockwise from the upper left corner.
    constexpr int Places[] = { 0, 1, 2, -1, -1, 3, 6, 5, 4 };
    return cell == OverviewCell || cell == OrderCell ? std::nullopt : std::optional(Places[cell]);
}

std::optional<int> CSplitPageSetting::GetPartnerCell(int cell) const
{
    if (!HasTwoRows())
        return {};
    return IsFirstRow(cell) ? cell + SymbolCount : cell - SymbolCount;
}

int CSplitPageSetting::GetContent(int cell) const
{
    if (IsNineGrid())
        return cell == OverviewCell ? ChildIntegrated : ChildChart;
    return IsFirstRow(cell) ? SubChart1 : SubChart2;
}

void CSplitPageSetting::MovePage(bool isForward, int listCount)
{
    int step = GetPageSize();
    if (listCount <= 0)
        return;
    BaseSymbolIndex += isForward ? step : -step;
    // With ten symbols, three at a time, forward from 9 reaches 12 and wraps to 0; back from 0
    // gives -3 and lands on 9 / 3 * 3 = 9, the start of the last page.
    if (BaseSymbolIndex >= listCount)
        BaseSymbolIndex = 0;
    else if (BaseSymbolIndex < 0)
        BaseSymbolIndex = (listCount - 1) / step * step;
}

int GetNextContent(int type, bool isForward)
{
    auto& contents = CSplitPageSetting::Contents;
    auto count = std::ssize(contents), place = std::ranges::find(contents, type) - contents;
    // Adding count - 1 steps back without a negative remainder: from place 0 it gives 8, the last.
    return place == count ? type : contents[(place + (isForward ? 1 : count - 1)) % count];
}
