// What a destroyed robot leaves behind for others.
#pragma once

class ItemPickup;
struct Death;

void DropPartsOf(const Death& death, ItemPickup& items);
