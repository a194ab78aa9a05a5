#include "shell/TradePlaces.h"

#include "shell/IMainFrame.h"

namespace {

CString NameIn(const IMainFrame* frame, const CString& name)
{
    return FormatText("frame %d/%s", frame ? frame->FrameNumber() : 0, name);
}

}

TradePlace GetOrderBarPlace(const IMainFrame* frame)
{
    return { NameIn(frame, "order bar"), {} };
}

TradePlace GetFolderBarPlace(const IMainFrame* frame)
{
    return GetPlaceBeside(frame, "order folder");
}

TradePlace GetPlaceIn(const IMainFrame* frame, const CString& name)
{
    return { NameIn(frame, name), GetOrderBarPlace(frame).name };
}

TradePlace GetPlaceBeside(const IMainFrame* frame, const CString& name)
{
    return { name, GetOrderBarPlace(frame).name };
}
