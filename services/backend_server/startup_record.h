#pragma once
#include "backend/backend_protocol.h"
#include "backend_server/endpoint.h"

// What the menu is promised at this moment, and so what rewards are paid by.
StartupRecord StartupRecordFor(const Request& request);
