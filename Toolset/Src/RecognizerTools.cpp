#include "RecognizerTools.h"
