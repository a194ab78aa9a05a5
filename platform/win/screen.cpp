#include "platform/win/dispatch.h"

namespace {

Display* theReplacement = nullptr;
bool isReplaced = false;

}

void ReplaceDisplay(Display* display)
{
    theReplacement = display;
    isReplaced = true;
}

Display* FindDisplay()
{
    return isReplaced ? theReplacement : &GetDisplay();
}
