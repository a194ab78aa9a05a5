#pragma once

#include "platform/ctl/combobox.h"
#include "util/FontMgr2.h"

class CCmdUI;

// The font of a pane or window: size (0 = not set) and faces.
class CFontSize {
public:
    CFontRef* GetFontRef(int kind = 0) const;
    CFontRef* GetFontRef(int steps, int kind) const; // a size that many places away
    CFontRef* GetFont() const { return GetFontRef(); }

    // True when the size changed.
    bool Enlarge() { return Step(true); }
    bool Shrink() { return Step(false); }
    bool CanEnlarge() const;
    bool CanShrink() const;
    bool ResetToDefault();
    void UpdateSizeCommandUI(CCmdUI* update) const; // 6105 larger, 6106 smaller, 6107 default

    int GetSize() const { return m_size; }
    void SetSize(int size) { m_size = size; }
    const CString& GetTextFace() const { return m_textFace; }
    void SetTextFace(const CString& face) { m_textFace = face; }
    const CString& GetDigitFace() const { return m_digitFace; }
    void SetDigitFace(const CString& face) { m_digitFace = face; }

    bool operator==(const CFontSize&) const = default;

private:
    int ShownSize() const;
    bool Step(bool up);

    int m_size = 0;
    CString m_textFace;
    CString m_digitFace;
};

using CFontSizeCombo = CComboBox;
void FillFontSizeCombo(CFontSizeCombo& box);
void SelectFontSizeInCombo(CFontSizeCombo& box, int size); // else the first item
int GetSelectedFontSize(const CFontSizeCombo& box); // the default size when nothing is selected
