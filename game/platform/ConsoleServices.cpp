#include "ConsoleServices.h"

REGISTER(QZ5SupportPowerTicker)
