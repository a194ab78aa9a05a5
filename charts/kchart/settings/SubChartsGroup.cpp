/*
 * Edits which sub charts a frequency shows and what each one draws. In every slot the category
 * fills the list of indicators, and the chosen indicator decides the parameter rows. ShowRecord
 * starts this chain from the record and OnControl from the user's choice; both end in
 * OnIndicatorChanged. Parameters are checked and stored only for slots that are ticked, while the
 * news has a check box alone.
 */
#include "charts/kchart/settings/SubChartsGroup.h"

namespace {

constexpr int SubChartFrequencyList = 1285, FirstShownBox = 1198, FirstCategoryList = 1280, FirstIndicatorList = 1275;

}

// The stride differs by control: slot 1 has its first edit at 1125, but its symbol at 1142.
CSubChartsGroup::Slot::Slot(CWnd& page, int index)
    : rows(page,
          { .label = 1151 + 4 * index,
              .check = 1204 + 4 * index,
              .edit = 1121 + 4 * index,
              .arrows = 1245 + 4 * index,
              .symbolLabel = 1171 + index,
              .symbol = 1141 + index,
              .pick = 1116 + index,
              .pickKey = 0,
              .jForm = 1178 + 2 * index,
              .chartStyle = 1188 + 2 * index })
{
}

CSubChartsGroup::CSubChartsGroup(CModePropertyPage& page)
    : CFrequencyGroup(page, SubChartFrequencyList)
{
    for (int slot = 0; slot < IndicatorSlotCount; ++slot)
        m_slots.emplace_back(page, slot);
}

void CSubChartsGroup::Bind(CDataExchange* exchange)
{
    for (int index = 0; auto& slot : m_slots) {
        DDX_Control(exchange, FirstCategoryList + index, slot.categories);
        DDX_Control(exchange, FirstIndicatorList + index++, slot.indicators);
        slot.rows.Bind(exchange);
        for (CString title; int group : TAIndexGroups) {
            GetTAIndexGroupTitle(group, title);
            slot.categories.AddString(title);
        }
    }
}

void CSubChartsGroup::ShowRecord(KChartAreas& record)
{
    for (int slot = 0; slot <= NewsSlot; ++slot)
        Check(FirstShownBox + slot, record.subs[slot].SubChart);
    for (int slot = 0; slot < IndicatorSlotCount; ++slot) {
        auto* spec = FindIndicatorSpec(record.subs[slot].GetIndicator());
        // An unknown indicator, or one that is an overlay, is replaced by RSI.
        int id = spec && !spec->IsOverlay() ? spec->id : IndicatorRSI;
        auto place = FindTAIndexPlace(id);
        // The category must be selected before FillIndicatorList, which uses the selection as an
        // index into TAIndexGroups.
        m_slots[slot].categories.SetCurSel(GetTAIndexGroupIndex(place ? place->group : GetIndicatorGroup(id)));
        FillIndicatorList(slot);
        // A page's address may name a series that no list offers.
        if (auto& list = m_slots[slot].indicators; !list.Select(id)) {
            list.Add(GetString(spec->name), id);
            list.Select(id);
        }
        OnIndicatorChanged(slot);
    }
}

void CSubChartsGroup::FillIndicatorList(int slot)
{
    auto& list = m_slots[slot].indicators;
    list.ResetContent();
    for (auto& entry : GetTAIndexEntries(TAIndexGroups[m_slots[slot].categories.GetCurSel()]))
        list.Add(entry.name, entry.id);
    list.SetCurSel(0);
}

void CSubChartsGroup::OnIndicatorChanged(int slot)
{
    int id = m_slots[slot].indicators.GetValue();
    auto& sub = m_records[m_shown].subs[slot];
    // The record's own indicator comes with the record's parameters, another one with those the
    // settings give for this frequency, slot and indicator.
    m_slots[slot].rows.Show(id,
        sub.GetIndicator() == id ? sub.GetParams()
                                 : AsKChart(*m_page.GetSettings()).GetTAIndexParam(m_shown, slot, id));
}

void CSubChartsGroup::CheckControls(CDataExchange* exchange)
{
    for (int slot = 0; slot < IndicatorSlotCount; ++slot) {
        if (IsChecked(FirstShownBox + slot))
            m_slots[slot].rows.Check(exchange);
    }
}

void CSubChartsGroup::ReadControls(KChartAreas& record)
{
    for (int slot = 0; slot <= NewsSlot; ++slot)
        record.subs[slot].SubChart = IsChecked(FirstShownBox + slot);
    for (int slot = 0; slot < IndicatorSlotCount; ++slot) {
        record.subs[slot].SetIndicator(m_slots[slot].indicators.GetValue());
        record.subs[slot].SetParams(m_slots[slot].rows.Read());
    }
}

void CSubChartsGroup::WriteRecord(KChartAreas& record, KChartAreas& stored)
{
    bool hasSameAreas
        = std::ranges::equal(record.subs, stored.subs, {}, &CKChartSubSetting::SubChart, &CKChartSubSetting::SubChart);
    // The comparison must precede the loop below, which makes the flags equal. The heights must be
    // reset before the YRatio copies, which carry them over to stored.
    if (!hasSameAreas) {
        record.ResetHeights();
        stored.ResetLayoutChanged();
    }
    stored.main.YRatio = record.main.YRatio;
    for (int slot = 0; slot <= NewsSlot; ++slot) {
        auto &from = record.subs[slot], &to = stored.subs[slot];
        to.SubChart = from.SubChart;
        to.YRatio = from.YRatio;
        // A slot that is off keeps its stored indicator, and the news has none.
        if (from.SubChart && slot != NewsSlot) {
            to.ID = from.ID;
            to.SetParams(from.GetParams());
        }
    }
}

// The target keeps its own main chart setting; the heights start afresh instead of following the
// source.
void CSubChartsGroup::CopyRecord(const KChartAreas& from, KChartAreas& to)
{
    to.subs = from.subs;
    to.ResetHeights();
}

void CSubChartsGroup::OnControl(int id, int notification)
{
    for (int slot = 0; slot < IndicatorSlotCount; ++slot) {
        if (notification == CBN_SELCHANGE && id == FirstCategoryList + slot)
            FillIndicatorList(slot);
        // Filling the list selects its first entry from code, which sends no CBN_SELCHANGE. A new
        // category must therefore update the rows here as well.
        if (notification == CBN_SELCHANGE && (id == FirstCategoryList + slot || id == FirstIndicatorList + slot))
            return OnIndicatorChanged(slot);
        m_slots[slot].rows.OnControl(id, notification);
    }
    CFrequencyGroup::OnControl(id, notification);
}

// Alt+X belongs to no row here.
bool CSubChartsGroup::TakesKey(const MSG& message)
{
    // Alt combinations arrive as WM_SYSKEYDOWN and so do not reach the rows. The search stops at
    // the first slot that takes the key.
    return message.message == WM_KEYDOWN
        && std::ranges::any_of(m_slots, [&](Slot& slot) { return slot.rows.TakesKey(message); });
}
