#pragma once

// Bars, menus and their controls, tabs and the status bar. Panes, reports and dialogs are included by name.

#include "platform/toolkit/barcontrols/ControlComboBox.h"
#include "platform/toolkit/barcontrols/ControlEdit.h"
#include "platform/toolkit/barcontrols/Gallery.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlButton.h"
#include "platform/toolkit/bars/ControlCustom.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "platform/toolkit/bars/FrameWnd.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/Themes.h"
#include "platform/toolkit/status/StatusBar.h"
#include "platform/toolkit/tabs/TabControl.h"
