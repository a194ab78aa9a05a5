#pragma once

#include <string>

namespace broker {

// A new version of a program. Installations that have its publisher's key take it.
struct SignedPackage {
    explicit SignedPackage(std::string package);

    const std::string content;
    std::string signature;
    std::string publisherKey; // the public one, PEM
};

}
