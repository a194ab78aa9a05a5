#pragma once

#include "pages/settings/ListHelpers.h"
#include "platform/afx.h"
#include "shell/PaneKinds.h"
#include "util/FontSize.h"

class CAttrSetHelper;
class IAttrSet;

// What a pane remembers; each kind of pane derives its own. Only CopyFrom copies a whole object.
class CModeData : public CObject {
public:
    DECLARE_DYNCREATE(CModeData)

    CModeData() = default;
    CModeData(const CModeData& other) { *this = other; }
    CModeData& operator=(const CModeData& other);
    const PaneTraits& GetTraits() const { return GetPaneTraits(m_mode); }

    // Brings the values into range: after loading, after the wizard, after taking the defaults.
    virtual void Normalize();
    virtual void CopyFrom(const CModeData& sameClass) { *this = sameClass; }
    void CopyValuesFrom(const CModeData& sameClass); // all but the flags of this base
    // For a new pane that starts from the template: the system's font, and none of the template's lists or symbols.
    virtual void ResetFont();
    bool HasDefaultFont() const;
    // 0 when an attribute is missing or malformed; what was read before it stays. `version` is that of the file.
    virtual int Load(IAttrSet* set, int version) { return 1; }
    virtual int Save(IAttrSet* set, int version) { return 1; }
    // The parameter of a page address: "<symbol>[|<list id>][;<options>]". A locked pane may keep its symbol.
    virtual void ApplyParam(const CString& text, BOOL honourLock);
    // Else the pages open as they were left, since the other tabs go by this one.
    virtual bool CanShow(const CString& parameter) const { return true; }
    virtual void ApplySymbolParam(const CString& text) { }
    virtual void ApplyOptionParam(const CString& text) { }
    // A delivered page opens: what it doesn't prescribe gives way to the user's defaults.
    virtual void ApplyUserOptions();

    virtual CListID* GetListID(BOOL refresh) { return nullptr; }
    virtual void SetListID(const CListID& id) { }
    virtual BOOL HasListID() const { return FALSE; }
    virtual BOOL AcceptsListType(int type) const { return type != ListSpecial; }
    // Whether that list selector of the tool bar may change the list.
    virtual BOOL CanChooseList(UINT selector) const { return HasListID() && !GetLockSymbol(); }

    virtual BOOL GetActiveSymbol(CString& out) { return FALSE; }
    // `force` stores an unknown symbol too; `checkOnly` answers without storing.
    virtual BOOL SetActiveSymbol(const CString& symbol, BOOL force, BOOL checkOnly) { return TRUE; }
    virtual BOOL GetSyncSymbol(CString& out) { return GetActiveSymbol(out); } // the one that other panes follow
    virtual BOOL IsActiveSymbolValid(const CString& symbol) { return FALSE; } // the pane could show it
    BOOL IsActiveSymbolValid();
    virtual void ClearActiveSymbol() { }
    virtual void CheckActiveSymbol() { } // drops a symbol that the stored page did not name
    virtual BOOL GetLockSymbol() const { return FALSE; }
    virtual BOOL GetTitleText(CString& out) { return FALSE; } // id of the column set
    virtual int GetFreqType() const;
    // What a delivered page may prescribe beside the common options: the sub mode of a tick pane, the second symbol of
    // a K chart.
    virtual int* GetOwnUserOption() { return nullptr; }
    // Tables side by side; 0 for kinds without them.
    virtual int GetColumn() const { return 0; }
    virtual void SetColumn(int count) { }

    // By FontKind. Shared; null without a font manager.
    CFontRef* GetFontRef(int kind) const { return GetSteppedFont(0, kind); }
    CFontRef* GetSmallerFontRef(int kind) const { return GetSteppedFont(-1, kind); }
    CFontRef* GetLargerFontRef(int kind) const { return GetSteppedFont(1, kind); }
    CFontSize GetShownFont() const;
    CFontSize GetChosenFont() const; // for a ticker, whose line limits it
    // Charts share their window with their letters: where these would take all of it, smaller ones are shown. The
    // stored size stays. True: the shown one is another now.
    bool FitFontTo(CSize window);
    // A table needs its first columns beside one more, and a few rows.
    bool FitFontToTable(CSize table) { return FitFontTo({ table.cx * 3 / 4, table.cy * 2 }); }
    // The caller's own.
    std::unique_ptr<CFontRef> CreateFont(int kind) const { return CreateSteppedFont(0, kind); }
    std::unique_ptr<CFontRef> CreateLargerFont(int steps) const { return CreateSteppedFont(steps, FontText); }

    // Size 0 and empty faces are the system's.
    int GetFontSize() const { return m_font.GetSize(); }
    void SetFontSize(int size) { m_font.SetSize(size); }
    CString GetTextFontFace() const { return m_font.GetTextFace(); }
    void SetTextFontFace(const CString& face) { m_font.SetTextFace(face); }
    CString GetDigitFontFace() const { return m_font.GetDigitFace(); }
    void SetDigitFontFace(const CString& face) { m_font.SetDigitFace(face); }
    // True when the size changed.
    BOOL IncreaseFontSize() { return m_font.Enlarge(); }
    BOOL DecreaseFontSize() { return m_font.Shrink(); }
    BOOL ResetFontSize() { return m_font.ResetToDefault(); }
    BOOL ChangeFontSize(UINT command); // a FontCommand
    void OnUpdateFontSizeCmd(CCmdUI* update) const { m_font.UpdateSizeCommandUI(update); }

    // Only settings that were set or loaded are saved.
    int IsInit() const { return m_init; }
    int SetInit(int value) { return std::exchange(m_init, value); }
    int LoadInit(IAttrSet* set);
    int SaveInit(IAttrSet* set) const;

    // Replaces the id of a list that is gone; always 1.
    static int RefreshListID(CListID& list);
    void ChangeListKind(int listType);

    CFontSize m_font;
    int m_init = 0;
    int m_systemFont = 0; // the system's faces, whatever is stored
    // 1: the page prescribes its font, list or symbol.
    int UseUserFont = 0;
    int UseUserList = 0;
    int UseUserSymbol = 0;
    int m_mode = ModeUnassigned;
    int SyncTradeBar = 0;

protected:
    // The attributes that most kinds share. Reading throws CAttrSetException.
    void LoadFont(const CAttrSetHelper& attributes);
    void SaveFont(CAttrSetHelper& attributes) const;
    void LoadUserOptions(const CAttrSetHelper& attributes);
    void SaveUserOptions(CAttrSetHelper& attributes) const;
    static CListID LoadListID(const CAttrSetHelper& attributes, const char* key);

private:
    int GetShownSize() const;
    CFontRef* GetSteppedFont(int steps, int kind) const;
    std::unique_ptr<CFontRef> CreateSteppedFont(int steps, int kind) const;

    int m_largestShown = 0; // 0: any; belongs to the window, so no assignment takes it along
};

// Null when this program lacks that kind of pane.
std::unique_ptr<CModeData> CreateModeData(int mode);
