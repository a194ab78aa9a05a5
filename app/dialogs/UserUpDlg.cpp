#include "app/dialogs/UserUpDlg.h"

#include "app/frame/AppMenu.h"
#include "libs/text/Texts.h"

namespace {

constexpr UINT UpdateTemplateId = 378;
constexpr int Programs = 6659;
constexpr int HistoryEdit = 6661;

}

CUserUpDlg::CUserUpDlg(CAppMenuMap& programs)
    : CUserForm(UpdateTemplateId)
    , m_programs(programs)
{
}

BOOL CUserUpDlg::OnInitDialog()
{
    CUserForm::OnInitDialog();
    m_list.SubclassDlgItem(Programs, this);
    SetResize(Programs, { 0, 0 }, { 0, 1 });
    SetResize(HistoryEdit, { 0, 0 }, { 1, 1 });
    auto version = GetString(texts::Version);
    CString history;
    for (auto& program : m_programs.GetPrograms()) {
        m_list.AddProgram(program);
        history.AppendFormat("%s: \r\n", program.name);
        for (auto& earlier : program.history)
            history.AppendFormat("%s: %s ( %s )\r\n", version, earlier.version, earlier.installDate);
        history.AppendFormat("%s: %s ( %s )\r\n\r\n", version, program.version, program.installDate);
    }
    SetDlgItemText(HistoryEdit, history);
    return FALSE;
}
