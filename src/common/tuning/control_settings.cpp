/*
 * Passes the request for fresh control settings on to AccountRequests.
 */
#include "tuning/control_settings.h"

#include "backend/account/account_requests.h"

void ControlSettings::Redownload() {
  AccountRequests::DownloadControlSettings();
}
