#pragma once

#include <string>
#include <vector>

// From now on this process, its threads and what it starts write below these folders only, start programs from the
// system's libraries and `programs` only, and connect to no port of the network but `port`. False when the kernel
// can't.
bool StayInside(const std::vector<std::string>& folders, const std::string& programs, int port);
