/*
 * Measures texts in one font and remembers the sizes by text. The width helpers and the value
 * variant all go through CalcTextSizeCached, which calls CalcTextSize on a miss.
 */
#include "libs/controls/FontRef.h"

namespace {

constexpr std::size_t MaximumCachedTexts = 4096;

}

CFontRef::CFontRef(std::unique_ptr<CFont> font)
    : m_font(std::move(font))
{
}

CSize CFontRef::CalcTextSize(CDC* dc, const CString& text)
{
    // Without a font every size is zero.
    if (text.IsEmpty() || !m_font)
        return {};
    CClientDC screen(nullptr);
    auto* measuring = dc ? dc : &screen;
    CContextObjHandler<CFont> font(measuring, m_font.get());
    return measuring->GetTextExtent(text);
}

// The key is the text alone, so a size measured on one context is also returned for another. A
// full cache is emptied as a whole.
CSize CFontRef::CalcTextSizeCached(CDC* dc, const CString& text)
{
    if (auto found = m_sizes.find(text); found != m_sizes.end())
        return found->second;
    if (m_sizes.size() >= MaximumCachedTexts)
        m_sizes.clear();
    return m_sizes[text] = CalcTextSize(dc, text);
}

CSize CFontRef::CalcValueSizeCached(CDC* dc, const CString& text)
{
    std::string probe = text.Std();
    // "12.5" and "98.7" both become "00.0" and share an entry, which keeps changing numbers from
    // flooding the cache.
    std::ranges::replace_if(probe, [](char character) { return character >= '1' && character <= '9'; }, '0');
    return CalcTextSizeCached(dc, probe);
}

int CFontRef::GetHeight()
{
    // Zero means not measured yet.
    if (m_height == 0)
        m_height = CalcTextSize(nullptr, "國").cy;
    return m_height;
}

int CFontRef::WidthOf(const CString& probe)
{
    return CalcTextSizeCached(nullptr, probe).cx;
}
int CFontRef::ufnGetEngWidth()
{
    // Rounds down: 190 pixels give 7.
    return WidthOf("abcdefghijklmnopqrstuvwxyz") / 26;
}
int CFontRef::ufnGetDigitWidth()
{
    return WidthOf("0");
}
