#pragma once

// Of this process. A forked client tells its test by this that a CHECK in it has failed.
inline int failedChecks = 0;
