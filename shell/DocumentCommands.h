#pragma once

#include "platform/base/types.h"

// The commands that the document of a workspace answers.
namespace document_command {

enum : UINT {
    SavePage = 6003,
    SavePageAs = 6004,
    SaveLayout = 6005,
    GoBack = 6201,
    GoForward = 6202,
    FirstBack = 6301,
    LastBack = 6350,
    FirstForward = 6351,
    LastForward = 6399,
    GoToHome = 6484,
};

}
