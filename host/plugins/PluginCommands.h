#pragma once

#include "host/plugins/WVColorSetImp.h"
#include "shell/FrameFeature.h"

// Opens the add-ons of the firm: "command://sz_MAP_Plugin?SAGELOT" the smart orders, "?QUICKTRADE" one more quick-trade
// window.
class CPluginCommands : public CFrameFeature {
public:
    explicit CPluginCommands(IFeatureFrame& frame)
        : CFrameFeature(frame)
        , m_colors(&frame)
    {
    }

    bool RunPluginCommand(CString query); // false: it is empty. Unknown ones do nothing.
    CWVColorSetImp& Colors() { return m_colors; }

    bool TakesAddress(const CString& address) const override;
    bool OpenAddress(const CString& address, int flags) override;
    void OnColorStyleChosen() override { m_colors.OnStyleChosen(); }

private:
    void ShowPluginInstallNotice();
    void OnQuickTrade();
    void OnSmartOrders() { RunPluginCommand("SAGELOT"); }

    CWVColorSetImp m_colors;

    DECLARE_MESSAGE_MAP()
};
