/*
 * Holds the one CServices object, made on the first call.
 */
#include "util/Services.h"

CServices& Services()
{
    static CServices services;
    return services;
}
