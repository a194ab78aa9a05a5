#pragma once

#include "libs/controls/FontRef.h"

#include <map>
#include <set>

enum FontKind { FontText = 0, FontDigit = 1, FontBoldDigit = 2 };

// The sizes that users choose from, the fonts of the program's parts, and the font objects that everybody shares.
class CFontMgr2 {
public:
    static constexpr int Sizes[]
        = { 10, 11, 12, 13, 14, 15, 16, 18, 20, 22, 24, 26, 28, 30, 32, 34, 36, 40, 44, 48, 52, 72, 96 };
    // A settings file may name any number.
    static bool IsInRange(int size) { return size >= Sizes[0] && size <= *std::rbegin(Sizes); }

    // Sizes of the ranges for this screen, from the user's file or the built-in one.
    void Load(const CString& dataFolder = {});
    void Release(); // all fonts that were handed out
    void SetFaces(const CString& text, const CString& digit); // ignores empty texts

    const std::map<CString, CString>& GetFaceNames() const;
    CString GetDefaultFace() const { return m_textFace; }
    CString GetTextFace() const { return m_textFace; }
    CString GetDigitFace() const { return m_digitFace; }

    // An empty face: that of the kind; a size at most 0: the default size.
    CFontRef* GetFont(int kind, const CString& face, int size);
    bool GetFontRef(int kind, const CString& face, int size, CFontRef*& font)
    {
        return (font = GetFont(kind, face, size)) != nullptr;
    }
    CFontRef* GetFontOfSize(int size) { return GetFont(FontText, {}, size); }
    bool GetFontRefOfSize(int size, CFontRef*& font) { return (font = GetFontOfSize(size)) != nullptr; }
    bool GetFontRef(int size, CFontRef*& font) { return GetFontRefOfSize(size, font); }

    int GetDefaultFontSize() const;
    int OffsetSize(int size, int steps) const; // clamped; 0 when the size is not in the list
    bool CanStepSize(int size, bool up) const { return StepSize(size, up) != 0; }
    int StepSize(int size, bool up) const;
    int GetRangeSize(int range) const; // 0 inspector, 2 tab strips, 8 command bars, 14 print headers
    int GetRange14Size() const { return GetRangeSize(14); }
    int GetTextHeight(int range);
    void GetScreenExtra(SIZE& extra, int kind) const;
    int GetSmallestListSize() const { return Sizes[0]; }
    int GetThirteenthListSize() const { return Sizes[12]; }

    // Kept here; the oldest goes when there are many.
    bool GetFont(const CString& face, int size, BOOL bold, CFont*& font);
    bool GetFontByKind(int kind, const CString& face, int size, CFont*& font)
    {
        return GetFont(face.IsEmpty() ? FaceOf(kind) : face, size, IsBold(kind, size), font);
    }
    static std::unique_ptr<CFont> NewFont(const CString& face, int size, BOOL bold);
    std::unique_ptr<CFont> NewFontByKind(int kind, const CString& face, int size) const
    {
        return NewFont(face.IsEmpty() ? FaceOf(kind) : face, size, IsBold(kind, size));
    }

    int GetFontSettingSize() const { return m_tabSize; } // -1 = none
    void SetFontSettingSize(int size);

private:
    CString FaceOf(int kind) const { return kind == FontText ? m_textFace : m_digitFace; }
    static bool IsBold(int kind, int size);

    CString m_dataFolder;
    CString m_textFace = "新細明體";
    CString m_digitFace = "Verdana";
    std::map<int, int> m_rangeSizes;
    int m_tabSize = -1;
    std::map<std::tuple<int, CString, int>, std::unique_ptr<CFontRef>> m_fonts;
    std::map<std::tuple<CString, int, bool>, std::unique_ptr<CFont>> m_plainFonts;
    std::vector<std::tuple<CString, int, bool>> m_plainFontOrder;
    mutable std::map<CString, CString> m_faces;
};
