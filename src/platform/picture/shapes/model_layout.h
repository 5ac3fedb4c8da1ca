// How a model lies in the pack: vertices and indices of each level, then the rest.
#pragma once
#include "picture/recipes/exchange.h"

constexpr const char* ModelFolder = "models/";
constexpr const char* FixedPartEnding = ".fixed";

void ExchangeModel(auto& exchange, auto& model) {
  exchange(model.fixedPart, model.ground, model.mount, model.bounds, model.touchesGround, model.isWreck);
  exchange.List(model.materials, [&](auto& name) { exchange(name); });
  exchange.List(model.anchors, [&](auto& one) { exchange(one.name, one.under, one.place, one.piece); });
  exchange.List(model.pieces, [&](auto& one) { exchange(one.model, one.anchor, one.place, one.parent); });
}
