#pragma once

#include "platform/text/string.h"

// Downloaded programs come with a signature beside them: that of their SHA-256 digest, as `openssl dgst -sha256 -sign`
// makes it.
CString GetSignatureFile(const CString& path);

// By the publisher whose public key the installation has put into Publisher.pem of the program folder. Without that key
// or without a signature nothing is trusted.
bool IsSignedByPublisher(const CString& path);
