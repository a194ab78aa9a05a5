#pragma once

// What every window needs, precompiled. All else is included by name.

#include "platform/base/constants.h"
#include "platform/base/exception.h"
#include "platform/base/object.h"
#include "platform/base/rect.h"
#include "platform/coll/arrays.h"
#include "platform/coll/lists.h"
#include "platform/coll/maps.h"
#include "platform/gdi/guards.h"
#include "platform/text/mbcs.h"
#include "platform/text/string.h"
#include "platform/win/msgmap.h"
#include "platform/win/paint.h"
#include "platform/win/wnd.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <vector>
