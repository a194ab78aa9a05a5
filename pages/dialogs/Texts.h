#pragma once

#include "platform/base/types.h"

// The strings of the dialogs for pages and their files.
namespace page_text {

enum : UINT {
    Rename = 43617,
    NewFolder = 43619,
    OwnPages = 62100,
    Favourites = 62101,
    OwnLayouts = 62102,
    NameTaken = 62103,
    AskDeleteFile = 62104,
    AskDeleteFolder = 62105,
    NotChanged = 62106,
    NumberColumn = 62107,
    NameColumn = 62108,
    BadNumber = 62109,
    AskMoveNumber = 62110,
    NumbersNotSaved = 62111,
    TooManyPages = 62112,
    SystemPages = 62113,
    PlayList = 62114,
    SecondsColumn = 62115,
    PlayListNotSaved = 62116,
    ChooseSomething = 62117,
    PageColumn = 62118,
    FirstLayout = 62120,
};

}
