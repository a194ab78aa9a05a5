/*
 * Gives the counter shared by all CSingleDBChecker objects its storage.
 */
#include "libs/qoUtil/SingleDBChecker.h"

int CSingleDBChecker::s_count = 0;
