#include "util/FontMgr2.h"

#include "libs/files/UserFile.h"
#include "libs/program/Common.h"
#include "platform/backend/display.h"
#include "platform/file/ini.h"
#include "platform/file/path.h"
#include "platform/xml/dom.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

constexpr int DefaultRangeSize = 16;
constexpr std::size_t MaximumPlainFonts = 50;

// Sizes of a range by screen width; the widest that is not above the screen's holds.
constexpr const char* BuiltInSettings = R"(<FontSetting Version="100" TabSize="-1">
<Range ID="0"><Item Width="0" Size="14"/><Item Width="2560" Size="16"/></Range>
<Range ID="2"><Item Width="0" Size="13"/><Item Width="1920" Size="14"/></Range>
<Range ID="8"><Item Width="0" Size="10"/><Item Width="1920" Size="11"/></Range>
<Range ID="14"><Item Width="0" Size="16"/></Range>
</FontSetting>)";

std::map<int, int> ReadRangeSizes(const XmlDocument& document, int screenWidth)
{
    std::map<int, int> sizes;
    for (auto& range : document.GetRoot().GetChildren("Range")) {
        for (auto& item : range.GetChildren("Item")) {
            auto& size = sizes[range.GetAttributeInt("ID")];
            if (size == 0 || item.GetAttributeInt("Width") <= screenWidth)
                size = item.GetAttributeInt("Size", DefaultRangeSize);
        }
    }
    std::erase_if(sizes, [](auto& range) { return !CFontMgr2::IsInRange(range.second); });
    return sizes;
}

int ScreenWidth()
{
    auto monitors = GetDisplay().GetMonitors();
    return monitors.empty() ? 0 : monitors.front().bounds.Width();
}

}

void CFontMgr2::Load(const CString& dataFolder)
{
    m_dataFolder = dataFolder;
    XmlDocument document;
    auto path = dataFolder + "\\FontSetting.xml";
    if (dataFolder.IsEmpty() || !LoadUserFile(document, path, "FontSetting"))
        document.LoadText(BuiltInSettings);
    m_tabSize = document.GetRoot().GetAttributeInt("TabSize", -1);
    if (!IsInRange(m_tabSize))
        m_tabSize = -1;
    auto takesFirst = GetPrivateProfileInt("App", "DisableFontMgrScaling", 0, FindInstalledFile("qo.ini")) == 1;
    auto width = takesFirst ? 0 : ScreenWidth();
    XmlDocument builtIn;
    builtIn.LoadText(BuiltInSettings);
    m_rangeSizes = ReadRangeSizes(document, width);
    m_rangeSizes.merge(ReadRangeSizes(builtIn, width));
}

void CFontMgr2::SetFontSettingSize(int size)
{
    m_tabSize = size;
    if (m_dataFolder.IsEmpty())
        return;
    XmlDocument document;
    auto path = m_dataFolder + "\\FontSetting.xml";
    if (!LoadUserFile(document, path, "FontSetting"))
        document.LoadText(BuiltInSettings);
    document.GetRoot().SetAttribute("TabSize", size);
    document.SaveFile(path, GetXmlEncoding());
}

void CFontMgr2::Release()
{
    m_fonts.clear();
    m_plainFonts.clear();
    m_plainFontOrder.clear();
}

void CFontMgr2::SetFaces(const CString& text, const CString& digit)
{
    if (!text.IsEmpty())
        m_textFace = text;
    if (!digit.IsEmpty())
        m_digitFace = digit;
}

const std::map<CString, CString>& CFontMgr2::GetFaceNames() const
{
    if (m_faces.empty()) {
        for (auto& face : GetPainterBackend().GetFontFaces()) {
            if (face.Find('@') != 0)
                m_faces[face] = face;
        }
    }
    return m_faces;
}

bool CFontMgr2::IsBold(int kind, int size)
{
    constexpr int BoldTextSize = 18, BoldDigitSize = 10;
    return kind == FontText ? size >= BoldTextSize : kind == FontDigit ? size >= BoldDigitSize : true;
}

std::unique_ptr<CFont> CFontMgr2::NewFont(const CString& face, int size, BOOL bold)
{
    return std::make_unique<CFont>(face, size, bold ? FW_BOLD : FW_NORMAL);
}

CFontRef* CFontMgr2::GetFont(int kind, const CString& face, int size)
{
    auto& shownFace = face.IsEmpty() ? (kind == FontText ? m_textFace : m_digitFace) : face;
    if (size <= 0)
        size = GetDefaultFontSize();
    auto& font = m_fonts[{ kind, shownFace, size }];
    if (!font)
        font = std::make_unique<CFontRef>(NewFont(shownFace, size, kind == FontBoldDigit));
    return font.get();
}

bool CFontMgr2::GetFont(const CString& face, int size, BOOL bold, CFont*& font)
{
    std::tuple key { face.IsEmpty() ? m_textFace : face, size > 0 ? size : GetDefaultFontSize(), bold != 0 };
    auto& kept = m_plainFonts[key];
    if (!kept) {
        kept = NewFont(std::get<0>(key), std::get<1>(key), bold);
        m_plainFontOrder.push_back(key);
        if (m_plainFontOrder.size() > MaximumPlainFonts) {
            m_plainFonts.erase(m_plainFontOrder.front()); // a context that still holds it keeps its data alive
            m_plainFontOrder.erase(m_plainFontOrder.begin());
        }
    }
    font = kept.get();
    return true;
}

int CFontMgr2::GetDefaultFontSize() const
{
    constexpr int BuiltInSize = 15;
    auto* parameters = Services().GetSysParam();
    return parameters && parameters->DefaultFont > 0 ? parameters->DefaultFont : BuiltInSize;
}

int CFontMgr2::OffsetSize(int size, int steps) const
{
    auto* found = std::ranges::find(Sizes, size);
    if (found == std::end(Sizes))
        return 0;
    auto index = std::clamp(static_cast<int>(found - Sizes) + steps, 0, static_cast<int>(std::size(Sizes)) - 1);
    return Sizes[index];
}

int CFontMgr2::StepSize(int size, bool up) const
{
    auto next = OffsetSize(size, up ? 1 : -1);
    return next == size ? 0 : next;
}

int CFontMgr2::GetRangeSize(int range) const
{
    auto found = m_rangeSizes.find(range);
    return found == m_rangeSizes.end() ? DefaultRangeSize : found->second;
}

int CFontMgr2::GetTextHeight(int range)
{
    return GetFontOfSize(GetRangeSize(range))->GetHeight();
}

void CFontMgr2::GetScreenExtra(SIZE& extra, int kind) const
{
    constexpr int WideScreen = 1920;
    extra = kind >= 1 && kind <= 3 && ScreenWidth() > WideScreen ? SIZE { 2, 2 } : SIZE {};
}
