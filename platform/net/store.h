#pragma once

#include "platform/net/cookies.h"

// Between http.cpp and cookies.cpp: curl keeps the cookies.

void* GetCookieShare();
