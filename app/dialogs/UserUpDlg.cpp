#include "app/dialogs/UserUpDlg.h"

#include "app/frame/AppMenu.h"

namespace {

constexpr UINT TemplateId = 378;
constexpr int ProgramsEdit = 6659;
constexpr int HistoryEdit = 6661;
constexpr UINT VersionText = 37105;
constexpr UINT UpdatedText = 37106;

}

CUserUpDlg::CUserUpDlg(CAppMenuMap& programs)
    : CUserForm(TemplateId)
    , m_programs(programs)
{
}

BOOL CUserUpDlg::OnInitDialog()
{
    CUserForm::OnInitDialog();
    SetResize(ProgramsEdit, { 0, 0 }, { 0, 1 });
    SetResize(HistoryEdit, { 0, 0 }, { 1, 1 });
    auto version = GetString(VersionText);
    CString programs, history;
    for (auto& program : m_programs.GetPrograms()) {
        programs.AppendFormat("%s\r\n%s: %s\r\n%s: %s\r\n\r\n", program.name, version, program.version,
            GetString(UpdatedText), program.installDate);
        history.AppendFormat("%s: \r\n", program.name);
        for (auto& earlier : program.history)
            history.AppendFormat("%s: %s ( %s )\r\n", version, earlier.version, earlier.installDate);
        history.AppendFormat("%s: %s ( %s )\r\n\r\n", version, program.version, program.installDate);
    }
    SetDlgItemText(ProgramsEdit, programs);
    SetDlgItemText(HistoryEdit, history);
    return FALSE;
}
