#include "Common.h"
#include "mordane/engine/math/Curve.h"

using Mordane::Engine::Curve;

TEST(Curve, RunsThroughItsKeysAndHoldsItsEnds) {
  const Curve arc{{{0, 0, 0, 8}, {1, 0, -8, 0}, {3, 2, 0, 0}}};
  for (const auto& [time, value] :
       {std::pair{-1.0f, 0.0f}, {0.05f, 0.38f}, {0.5f, 2.0f}, {1.0f, 0.0f}, {2.0f, 1.0f}, {3.0f, 2.0f}, {9.0f, 2.0f}})
    EXPECT_NEAR(arc.Evaluate(time), value, 1e-6f) << time;
  EXPECT_EQ(arc.Duration(), 3);
  EXPECT_EQ(Curve().Evaluate(1), 0);

  const Curve line = Curve::Linear(1, 10, 3, -10);
  EXPECT_FLOAT_EQ(line.Evaluate(1.5f), 5);
  EXPECT_EQ(Curve::Linear(2, 5, 2, 7).Evaluate(2), 7);
}
