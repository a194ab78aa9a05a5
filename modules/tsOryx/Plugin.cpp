/*
 * Exports one C function that hands out the address of the service object.
 */
#include "modules/tsOryx/engine/RIRObj.h"

extern "C" [[gnu::visibility("default")]] int GetTSObject(ITSObj** object)
{
    if (!object)
        return 0;
    *object = &oryx::GetServiceObject();
    return 1;
}
