#include "platform/dlg/dialog.h"
#include "platform/res/module.h"
#include "platform/res/template.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/owner.h"

#include <gtest/gtest.h>

// With GALLERY naming a folder, it leaves a picture of each there.
TEST(Dialogs, AllOpenWithAllTheirControls)
{
    TestApp app;
    Owner owner;
    AfxSetResourceHandle(LoadLibrary("qoVersion"));
    auto& library = *GetModuleResources(AfxGetResourceHandle());
    for (auto id : library.ListIds(ResourceKind::Dialog)) {
        auto source = FindDialog(library, id);
        CDialog dialog;
        ASSERT_TRUE(dialog.Create(id, &owner)) << id;
        for (auto& control : source->controls)
            EXPECT_TRUE(control.id < 0 || dialog.GetDlgItem(control.id)) << id << ": " << control.id;
        if (auto* folder = getenv("GALLERY")) {
            dialog.ShowWindow(SW_SHOW);
            SavePicture(dialog, FormatText("%s/%05u.png", folder, id).c_str());
        }
        dialog.DestroyWindow();
    }
}
