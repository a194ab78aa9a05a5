#include "util/FontSize.h"

#include "util/FontCommands.h"
#include "util/Services.h"

namespace {

constexpr UINT SizeTextId = 44194; // "%d點"

CFontMgr2* Fonts()
{
    return Services().GetFontMgr();
}

}

int CFontSize::ShownSize() const
{
    return m_size > 0 || !Fonts() ? m_size : Fonts()->GetDefaultFontSize();
}

CFontRef* CFontSize::GetFontRef(int kind) const
{
    return Fonts() ? Fonts()->GetFont(kind, kind == FontText ? m_textFace : m_digitFace, m_size) : nullptr;
}

CFontRef* CFontSize::GetFontRef(int steps, int kind) const
{
    if (!Fonts())
        return nullptr;
    auto size = steps == 0 ? m_size : Fonts()->OffsetSize(ShownSize(), steps);
    return Fonts()->GetFont(kind, kind == FontText ? m_textFace : m_digitFace, size);
}

bool CFontSize::CanEnlarge() const
{
    return Fonts() && Fonts()->CanStepSize(ShownSize(), true);
}
bool CFontSize::CanShrink() const
{
    return Fonts() && Fonts()->CanStepSize(ShownSize(), false);
}

bool CFontSize::Step(bool up)
{
    auto next = Fonts() ? Fonts()->StepSize(ShownSize(), up) : 0;
    if (next == 0)
        return false;
    m_size = next;
    return true;
}

bool CFontSize::ResetToDefault()
{
    auto size = Fonts() ? Fonts()->GetDefaultFontSize() : 0;
    return std::exchange(m_size, size) != size;
}

void CFontSize::UpdateSizeCommandUI(CCmdUI* update) const
{
    if (update->m_nID == CmdFontLarger)
        update->Enable(CanEnlarge());
    else if (update->m_nID == CmdFontSmaller)
        update->Enable(CanShrink());
    else if (update->m_nID == CmdFontDefault)
        update->Enable(TRUE);
}

void FillFontSizeCombo(CFontSizeCombo& box)
{
    box.ResetContent();
    for (auto size : CFontMgr2::Sizes) {
        CString text;
        text.Format(SizeTextId, size);
        box.SetItemData(box.AddString(text), static_cast<DWORD_PTR>(size));
    }
}

void SelectFontSizeInCombo(CFontSizeCombo& box, int size)
{
    auto* found = std::ranges::find(CFontMgr2::Sizes, size);
    box.SetCurSel(found == std::end(CFontMgr2::Sizes) ? 0 : static_cast<int>(found - CFontMgr2::Sizes));
}

int GetSelectedFontSize(const CFontSizeCombo& box)
{
    auto selected = box.GetCurSel();
    if (selected >= 0)
        return static_cast<int>(box.GetItemData(selected));
    return Fonts() ? Fonts()->GetDefaultFontSize() : 0;
}
