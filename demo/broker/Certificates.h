#pragma once

#include <map>
#include <memory>
#include <string>

namespace broker {

// A small authority: gives users certificates for demonstration and knows their signatures again.
class Certificates {
public:
    Certificates();
    ~Certificates();
    Certificates(const Certificates&) = delete;

    // Key and certificate of the user in PEM form; always the same ones.
    const std::string& Issue(const std::string& user, int validDays = 365);

    // Whether `signature` (Base64 of a PKCS#7 message) is the user's and covers `text`. An empty serial isn't compared.
    bool IsValid(
        const std::string& user, const std::string& text, const std::string& signature, const std::string& serial = {});

private:
    struct Authority;
    Authority& TheAuthority();

    std::unique_ptr<Authority> m_authority; // made when it is first needed
    std::map<std::string, std::string> m_issued;
};

// A signature as IsValid wants it, made with the key and certificate that Issue gave.
std::string SignText(const std::string& pem, const std::string& text);

}
