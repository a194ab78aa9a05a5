/*
 * The common part of what panes remember: the font, the flags for what a page prescribes, and the
 * reading and writing of their attributes. A font passes through stages: m_font is stored,
 * GetChosenFont drops its faces when the system's are wanted, and GetShownFont also applies the
 * limit that FitFontTo derived from the window. The limit never changes the stored size. Derived
 * classes call the protected load and save helpers from their own Load and Save.
 */
#include "pages/settings/ModeData.h"

#include "libs/files/AttrSet.h"
#include "libs/text/StrUtil.h"
#include "services/StockMgr.h"
#include "util/FontCommands.h"
#include "util/Services.h"
#include "util/SysParam.h"

IMPLEMENT_DYNCREATE(CModeData, CObject)

namespace {

constexpr int DayFrequency = 8;

CFontSize SystemFont()
{
    // Stands in while there is no parameter service, so that a font can be had at any time.
    static const CSysParam builtIn;
    auto* parameters = Services().GetSysParam() ? Services().GetSysParam() : &builtIn;
    CString textFace, digitFace;
    parameters->GetDefaultFontFaces(textFace, digitFace);
    CFontSize font;
    font.SetSize(parameters->DefaultFont);
    font.SetTextFace(textFace);
    font.SetDigitFace(digitFace);
    return font;
}

int GetSizeInPixels(int size)
{
    auto* fonts = Services().GetFontMgr();
    return size > 0 || !fonts ? size : fonts->GetDefaultFontSize();
}

// Loading and saving both go through this table, so a flag added here is read and written under
// one name. It must be added to the assignment operator as well.
constexpr std::pair<const char*, int CModeData::*> UserOptions[] = {
    { "UseUserFont", &CModeData::UseUserFont },
    { "UseUserList", &CModeData::UseUserList },
    { "UseUserSymbol", &CModeData::UseUserSymbol },
};

}

// Members are listed by hand, and the copy constructor relies on this too: a new field that is
// missing here is silently lost in each copy.
CModeData& CModeData::operator=(const CModeData& other)
{
    m_font = other.m_font;
    m_init = other.m_init;
    m_systemFont = other.m_systemFont;
    UseUserFont = other.UseUserFont;
    UseUserList = other.UseUserList;
    UseUserSymbol = other.UseUserSymbol;
    m_mode = other.m_mode;
    SyncTradeBar = other.SyncTradeBar;
    return *this;
}

void CModeData::CopyValuesFrom(const CModeData& sameClass)
{
    CModeData flags(*this);
    // The last assignment writes the font along with the flags, so the new font has to be in the
    // saved copy first.
    flags.m_font = sameClass.m_font;
    // CopyFrom is virtual and brings the derived class's values. The assignment after it is that
    // of this base, so it puts back the flags and leaves those values alone.
    CopyFrom(sameClass);
    *this = flags;
}

void CModeData::Normalize()
{
    auto system = SystemFont();
    auto size = GetFontSize() == 0 ? system.GetSize() : GetFontSize();
    // Relies on Sizes being in ascending order. A size between the limits stays, even if it isn't
    // one of those listed.
    SetFontSize(std::clamp(size, *std::begin(CFontMgr2::Sizes), *std::rbegin(CFontMgr2::Sizes)));
    if (GetTextFontFace().IsEmpty())
        SetTextFontFace(system.GetTextFace());
    if (GetDigitFontFace().IsEmpty())
        SetDigitFontFace(system.GetDigitFace());
}

void CModeData::ResetFont()
{
    m_font = SystemFont();
}

bool CModeData::HasDefaultFont() const
{
    auto font = SystemFont();
    if (GetFontSize() == 0) // as it was loaded: the default's
        font.SetSize(0);
    return m_font == font;
}

void CModeData::ApplyParam(const CString& text, BOOL)
{
    ApplySymbolParam(CStrUtil::GetSubstringBefore(text, ";"));
    ApplyOptionParam(CStrUtil::GetSubstringAfter(text, ";"));
}

void CModeData::ApplyUserOptions()
{
    // A default CFontSize stands for the system's font.
    if (!UseUserFont)
        m_font = {};
    if (!UseUserSymbol)
        ClearActiveSymbol();
    // ListUser with an empty id is also the key by which GetListDisplayName finds the default
    // list's name.
    if (!UseUserList)
        SetListID(CListID(ListUser, {}));
}

BOOL CModeData::IsActiveSymbolValid()
{
    CString symbol;
    GetActiveSymbol(symbol);
    return IsActiveSymbolValid(symbol);
}

int CModeData::GetFreqType() const
{
    return DayFrequency;
}

BOOL CModeData::ChangeFontSize(UINT command)
{
    switch (command) {
    case CmdFontLarger:
        return IncreaseFontSize();
    case CmdFontSmaller:
        // With 24 stored and 15 shown, a step down from 24 could still be above the limit and
        // change nothing on the screen.
        SetFontSize(GetShownSize()); // so that the step is seen
        return DecreaseFontSize();
    default:
        return ResetFontSize();
    }
}

bool CModeData::FitFontTo(CSize window)
{
    constexpr int LeastLines = 10, LeastLetters = 14, AlwaysShown = 15;
    // A window 420 wide and 200 high allows min(200 / 10, 420 / 14) = 20. One of 140 by 100 would
    // allow 10, but the limit never falls below 15.
    int largest = std::max<int>(std::min(window.cy / LeastLines, window.cx / LeastLetters), AlwaysShown);
    int before = GetShownSize();
    // Takes the largest listed size that isn't above the limit. Sizes must be ascending and start
    // at 15 or less, else there would be no element before the one found.
    m_largestShown = *std::prev(std::ranges::upper_bound(CFontMgr2::Sizes, largest));
    return GetShownSize() != before;
}

int CModeData::GetShownSize() const
{
    // Compares real sizes, so a stored 0 counts as the default: under a limit of 20 a default of
    // 24 is shown as 20. If it fits, the 0 itself is returned.
    return m_largestShown > 0 && GetSizeInPixels(GetFontSize()) > m_largestShown ? m_largestShown : GetFontSize();
}

CFontSize CModeData::GetChosenFont() const
{
    CFontSize font;
    // With m_systemFont set the faces stay empty, which means the system's; the size is still the
    // pane's own.
    if (!m_systemFont)
        font = m_font;
    font.SetSize(GetFontSize());
    return font;
}

CFontSize CModeData::GetShownFont() const
{
    auto font = GetChosenFont();
    font.SetSize(GetShownSize());
    return font;
}

CFontRef* CModeData::GetSteppedFont(int steps, int kind) const
{
    // Asked for each painted cell: no copy of the faces in the usual case.
    bool isUsual = !m_systemFont && GetShownSize() == GetFontSize();
    return isUsual ? m_font.GetFontRef(steps, kind) : GetShownFont().GetFontRef(steps, kind);
}

std::unique_ptr<CFontRef> CModeData::CreateSteppedFont(int steps, int kind) const
{
    auto* fonts = Services().GetFontMgr();
    if (!fonts)
        return nullptr;
    auto font = GetShownFont();
    auto size = GetSizeInPixels(font.GetSize());
    // When OffsetSize answers 0, the unstepped size is used.
    if (auto stepped = fonts->OffsetSize(size, steps))
        size = stepped;
    // The face is a reference into the local font, which therefore has to live until the new font
    // is made. Any kind but FontText takes the digit face.
    auto& face = kind == FontText ? font.GetTextFace() : font.GetDigitFace();
    return std::make_unique<CFontRef>(fonts->NewFontByKind(kind, face, size));
}

int CModeData::LoadInit(IAttrSet* set)
try {
    // A page without the attribute counts as initialised, so its font will be saved again; only a
    // failed read gives 0.
    CAttrSetHelper(set).GetOptionalAttr("Init", m_init, 1);
    return 1;
} catch (const CAttrSetException&) {
    return 0;
}

int CModeData::SaveInit(IAttrSet* set) const
{
    CAttrSetHelper(set).SetAttr("Init", m_init);
    return 1;
}

int CModeData::RefreshListID(CListID& list)
{
    if (auto* hub = GetSymbolHub())
        hub->ResolveListID(hub->GetSymbolListMgr(), &list);
    return 1;
}

void CModeData::ChangeListKind(int listType)
{
    auto* list = GetListID(FALSE);
    if (!list)
        return;
    // The id is copied because SetListIDFromKey overwrites the list that holds it.
    SetListIDFromKey(list, listType, CString(list->GetID()));
    RefreshListID(*list);
}

void CModeData::LoadFont(const CAttrSetHelper& attributes)
{
    auto system = SystemFont();
    int size = 0;
    CString textFace, digitFace;
    // All three are read into locals before anything is set, so an exception leaves the former
    // font whole. A missing size stays 0, while missing faces become the system's present ones;
    // HasDefaultFont allows for this mixture.
    attributes.GetOptionalAttr("FontSize", size, 0);
    attributes.GetOptionalAttr("TextFontFace", textFace, system.GetTextFace());
    attributes.GetOptionalAttr("DigitFontFace", digitFace, system.GetDigitFace());
    SetFontSize(size);
    SetTextFontFace(textFace);
    SetDigitFontFace(digitFace);
}

void CModeData::SaveFont(CAttrSetHelper& attributes) const
{
    if (!IsInit() || HasDefaultFont()) // which may be another when the page is opened again
        return;
    if (GetFontSize() != 0)
        attributes.SetAttr("FontSize", GetFontSize());
    if (!GetTextFontFace().IsEmpty())
        attributes.SetAttr("TextFontFace", GetTextFontFace());
    if (!GetDigitFontFace().IsEmpty())
        attributes.SetAttr("DigitFontFace", GetDigitFontFace());
}

void CModeData::LoadUserOptions(const CAttrSetHelper& attributes)
{
    for (auto [key, option] : UserOptions)
        attributes.GetOptionalAttr(key, this->*option, 0);
}

void CModeData::SaveUserOptions(CAttrSetHelper& attributes) const
{
    for (auto [key, option] : UserOptions) {
        // Zero is left out, since loading takes a missing flag as 0.
        if (this->*option)
            attributes.SetAttr(key, this->*option);
    }
}

CListID CModeData::LoadListID(const CAttrSetHelper& attributes, const char* key)
{
    CString text;
    attributes.GetOptionalAttr(key, text, "");
    CListID list;
    list.FromString(text);
    return list;
}

std::unique_ptr<CModeData> CreateModeData(int mode)
{
    auto* settingsClass = GetModeDataClass(mode);
    // CreateObject needs a class declared with DYNCREATE, and the cast holds only if
    // GetModeDataClass gives classes derived from CModeData.
    return std::unique_ptr<CModeData>(settingsClass ? static_cast<CModeData*>(settingsClass->CreateObject()) : nullptr);
}
