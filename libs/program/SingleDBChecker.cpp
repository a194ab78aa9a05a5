/*
 * Defines the count that all checkers share, zero while none exists.
 */
#include "libs/program/SingleDBChecker.h"

int CSingleDBChecker::s_count = 0;
