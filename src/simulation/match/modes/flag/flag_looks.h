// How the flag and its zones are seen in the world.
#pragma once

class CTFFlag;
class CTFZone;

void ShowFlag(CTFFlag& flag);
void ShowFlagZone(CTFZone& zone);
