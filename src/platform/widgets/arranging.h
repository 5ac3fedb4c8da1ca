// Widgets that place the panels within theirs.
#pragma once
#include "widgets/panel.h"

ENUMERATION(StackWay, Down, Right, Up, Left);

// One after the other. Across its way, their anchors hold as usual; along it, those that stretch share what
// is left. In a row that is too full, those that fit their content give way.
class Stack : public Widget {
  MEMBERS(Stack);
  FIELD(StackWay, way) = StackWay::Down;
  FIELD(float, gap) = 8;
  FIELD(Margins, padding);
  FIELD(float, lead) = 0;  // the share of the spare room that lies before the first: 0.5 centres them

  Vector2 Wanted(float width) override;
  bool Arrange() override;

 private:
  bool IsRow() const { return way == StackWay::Right || way == StackWay::Left; }
};

// Cells of one size, in rows from the top left.
class Grid : public Widget {
  MEMBERS(Grid);
  FIELD(Vector2, cell){100, 100};
  FIELD(Vector2, gap){8, 8};
  FIELD(Margins, padding);
  FIELD(int, columns) = 0;  // with none, as many as fit

  Vector2 Wanted(float width) override;
  bool Arrange() override;

 private:
  int ColumnsIn(float width) const;
};
