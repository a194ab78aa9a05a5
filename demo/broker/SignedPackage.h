#pragma once

#include <string>

namespace broker {

// A new version of a program. Installations that have its publisher's key take it. The release is the program's id, the
// version, and the installer's arguments.
struct SignedPackage {
    SignedPackage(const std::string& package, const std::string& release);

    const std::string content;
    std::string signature;
    std::string publisherKey; // the public one, PEM
};

}
