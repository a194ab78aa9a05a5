#pragma once

#include "charts/tools/ToolStyleDialogs.h"
#include "platform/ctl/edit.h"
#include "platform/toolkit/bars/ToolBar.h"

#include <functional>

// Both show each change on the chart while the editor is open, and store nothing before its OK.
void AddComment(CToolPaneBase& host, const ToolData& comment);
void EditComment(CToolPaneBase& host, int index);

// The text and the style of a comment. One without a text is a new one.
class CCommentToolDlg : public CDialog {
public:
    CCommentToolDlg(CWnd* parent, ToolData& comment, std::function<void()> onChanged);

private:
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;
    void OnOK() override;
    void CreateStyleButtons();
    void RefreshEditor();
    LRESULT OnKickIdle(WPARAM, LPARAM);

    void OnStyle(UINT id);
    void OnAlignment(UINT id);
    void OnUpdateStyle(CCmdUI* command);
    void OnUpdateAlignment(CCmdUI* command);
    void OnSizeChosen();
    void OnColorChosen();
    void OnTextChanged();
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);

    ToolData& m_comment;
    std::function<void()> m_onChanged;
    std::unique_ptr<CFont> m_font;
    CEdit m_text;
    CComboBox m_size;
    CXTPToolBar m_styles;
    CXTPToolBar m_alignments;
    CQoColorPicker m_color;

    DECLARE_MESSAGE_MAP()
};
