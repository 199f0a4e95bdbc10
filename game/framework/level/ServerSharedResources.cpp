#include "ServerSharedResources.h"

REGISTER(ServerSharedResources)
