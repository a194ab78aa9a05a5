/*
 * Loads the logo from the module's own resources and detaches the bitmap, so the caller owns and
 * deletes it.
 */
#include "modules/tsOryx/engine/RIRObj.h"
#include "platform/gdi/objects.h"
#include "platform/res/module.h"

extern "C" const ResourceTable* tsOryxResources();

namespace oryx {

HBITMAP RIRObj::LoadLogoBitmap()
{
    constexpr UINT LogoId = 2500;
    AFX_MANAGE_STATE(tsOryxResources());
    CBitmap logo;
    logo.LoadBitmap(LogoId);
    return logo.Detach();
}

}
