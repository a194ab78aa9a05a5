#pragma once

#include "libs/market/Directory.h"
#include "libs/market/Feed.h"

// The two services on which the program runs, each made at its first use. To connect others, return them here.
std::shared_ptr<market::Feed> ConnectFeed(); // its notices may come at once
std::shared_ptr<market::Directory> ConnectDirectory();
