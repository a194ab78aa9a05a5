#pragma once

#include "platform/dlg/dialog.h"

#include <functional>

// Offers the pages of the last time, at the start. Modeless; tells the answer once. "Never ask again" keeps it.
class CSetWSDocDlg : public CDialog {
public:
    static constexpr UINT TemplateId = 212;

    explicit CSetWSDocDlg(std::function<void(bool opensPages)> answered)
        : CDialog(TemplateId)
        , m_answered(std::move(answered))
    {
    }

    void OnOK() override { Answer(true); }
    void OnCancel() override { Answer(false); }

private:
    void Answer(bool opensPages);

    std::function<void(bool)> m_answered;
};
