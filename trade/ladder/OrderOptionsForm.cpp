/*
 * Carries the order options between a CQTModeData4 and the controls of a dialog that somebody else
 * owns. Show fills the controls, which must exist by then, and Read takes them back into the
 * settings. A quantity that can't be accepted comes back from Read as a Refusal, which the caller
 * can hand to Refuse to show the message and move the focus.
 */
#include "trade/ladder/OrderOptionsForm.h"

#include "libs/files/AttrSet.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"
#include "libs/program/QoLogMgr.h"
#include "libs/text/Texts.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"
#include "util/Services.h"

namespace {

constexpr UINT TooLargeText = 63109;
constexpr int QuantityDigits = 3;

}

bool OrderOptionsForm::IsChecked(int control) const
{
    return m_dialog.IsDlgButtonChecked(control) != 0;
}

int OrderOptionsForm::GetChoice(int combo) const
{
    // The lists start at 1 and the selection at 0, so the third entry gives 3. Without a selection
    // CB_ERR, which is -1, gives 0.
    return static_cast<int>(m_dialog.SendDlgItemMessage(combo, CB_GETCURSEL)) + 1;
}

void OrderOptionsForm::Show(const CQTModeData4& settings)
{
    auto& quantities = settings.GetVol();
    for (int i = 0; i < CQTModeData4::PresetCount; ++i) {
        m_dialog.SendDlgItemMessage(FirstQuantity + i, EM_LIMITTEXT, QuantityDigits);
        // SetVol drops zeros, so there may be fewer quantities than boxes; the boxes left over
        // show 0.
        m_dialog.SetDlgItemInt(FirstQuantity + i, i < std::ssize(quantities) ? quantities[i] : 0);
    }
    m_dialog.CheckDlgButton(CancelsByRightClick, settings.cancelsByRightClick);
    m_dialog.CheckDlgButton(SkipsConfirmation, settings.skipsConfirmation);
    m_dialog.CheckDlgButton(SingleClick, !settings.ordersByDoubleClick);
    m_dialog.CheckDlgButton(DoubleClick, settings.ordersByDoubleClick != 0);
    ShowSpread(settings);
}

void OrderOptionsForm::ShowSpread(const CQTModeData4& settings)
{
    auto fill = [&](int combo, int most, int chosen) {
        m_dialog.SendDlgItemMessage(combo, CB_RESETCONTENT);
        for (int i = 1; i <= most; ++i)
            m_dialog.SendDlgItemMessage(combo, CB_ADDSTRING, 0,
                reinterpret_cast<LPARAM>(static_cast<const char*>(CString(FormatText("%d", i)))));
        // A stored number outside the list selects its nearest end: 0 selects the first entry.
        m_dialog.SendDlgItemMessage(combo, CB_SETCURSEL, static_cast<WPARAM>(std::clamp(chosen, 1, most) - 1));
    };
    fill(SpreadTicks, CQTModeData4::MostSpreadTicks, settings.spreadTicks);
    fill(SpreadCount, CQTModeData4::MostSpreadOrders, settings.spreadCount);
    m_dialog.CheckDlgButton(LaysOrders, settings.GetSpreadOrder());
    // While the keyboard is on the box can't be changed, and Read leaves laysOrders as it was for
    // the same reason.
    m_dialog.GetDlgItem(LaysOrders)->EnableWindow(!settings.isKeyboardOn);
    EnableSpread();
}

void OrderOptionsForm::EnableSpread()
{
    // The two lists follow the box as it stands in the dialog and not the settings, so this has to
    // run after the box is set.
    for (int combo : { SpreadTicks, SpreadCount })
        m_dialog.GetDlgItem(combo)->EnableWindow(IsChecked(LaysOrders));
}

std::optional<OrderOptionsForm::Refusal> OrderOptionsForm::Read(CQTModeData4& settings, bool needsAll) const
{
    // The quantities are gathered here first. A refusal in the middle of the loop then leaves the
    // settings as they were, and the options below are written only after the last box has passed.
    std::vector<int> quantities;
    for (int control = FirstQuantity; control < FirstQuantity + CQTModeData4::PresetCount; ++control) {
        CString text;
        m_dialog.GetDlgItemText(control, text);
        int quantity = 0;
        bool isNumber = attr_text::Read(text.Trim(), quantity);
        if (needsAll && !isNumber)
            return Refusal { control, trade_text::NoQuantity };
        if (needsAll && quantity == 0)
            return Refusal { control, texts::WrongQuantity };
        // This holds without needsAll too. The boxes take three characters, so a minus sign still
        // fits; a negative number gets the same text as one that is too large.
        if (quantity < 0 || quantity > CQTModeData4::MostQuantity)
            return Refusal { control, TooLargeText };
        quantities.push_back(quantity);
    }
    settings.SetVol(std::move(quantities));
    settings.cancelsByRightClick = IsChecked(CancelsByRightClick);
    settings.skipsConfirmation = IsChecked(SkipsConfirmation);
    settings.ordersByDoubleClick = IsChecked(DoubleClick);
    if (!settings.isKeyboardOn) // which only suspends it
        settings.laysOrders = IsChecked(LaysOrders);
    settings.spreadTicks = GetChoice(SpreadTicks);
    settings.spreadCount = GetChoice(SpreadCount);
    return {};
}

void OrderOptionsForm::Refuse(const Refusal& refusal)
{
    qoShowMessage(&m_dialog, refusal.textId, MB_OK);
    if (auto* control = m_dialog.GetDlgItem(refusal.control)) // a logout may have closed it
        control->SetFocus();
}

void OrderOptionsForm::LogConfirmation() const
{
    if (auto* log = Services().GetLogMgr())
        log->WriteLog("OrderOptionsForm", "LogConfirmation",
            IsChecked(SkipsConfirmation) ? "User Check the ConfirmCheck Setting"
                                         : "User UnCheck the ConfirmCheck Setting");
}
