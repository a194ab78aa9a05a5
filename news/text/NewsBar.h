#pragma once

#include "libs/controls/IconButton.h"
#include "libs/program/CloseKey.h"
#include "news/model/NewsItem.h"
#include "news/text/NewsTextView.h"
#include "util/ColorSet.h"
#include "util/FontSize.h"

#include <array>

class IFeatureFrame;

// The floating window of a main frame in which one news text is read, kept, printed and mailed. Closing only hides it.
class CQoNewsBar : public CWnd {
public:
    explicit CQoNewsBar(IFeatureFrame& frame);

    bool CreateBar(); // hidden
    void ShowNews(const CNewsItem& item, const CString& symbol);
    void ShowSymbolNews(const RwStockNews& news);
    bool IsSaving() const { return m_isSaving; }

    const CNewsTextView& GetText() const { return m_text; }

private:
    enum Button : UINT { Save = 9590, Print, Mail, LargerFont, SmallerFont, DefaultFont, Close };
    static constexpr std::size_t ButtonCount = 7;

    BOOL PreTranslateMessage(MSG* message) override
    {
        return CWnd::PreTranslateMessage(message) || CloseByEscape(*this, *message);
    }
    void Show(NewsArticle news);
    void Place();
    void ApplyLook();

    void OnSize(UINT type, int width, int height);
    void OnClose() { ShowWindow(SW_HIDE); }
    void OnDestroy();
    void OnSave();
    void OnPrint();
    void OnMail();
    void OnFont(UINT id);
    LRESULT OnDataNotify(WPARAM kind, LPARAM payload);

    IFeatureFrame& m_frame;
    CColorSet m_colors; // the same for all styles of the frame, like paper
    CFontSize m_font;
    CNewsTextView m_text;
    std::array<CQOIconButton, ButtonCount> m_buttons;
    bool m_isSaving = false;

    // What is shown, to fetch it anew when its text has come.
    std::optional<CNewsItem> m_item;
    CString m_symbol;
    std::optional<RwStockNews> m_stockNews;

    DECLARE_MESSAGE_MAP()
};
