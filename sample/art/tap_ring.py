#!/usr/bin/env python3
"""Draws the effect on the ground where the player taps: a wave, and petals that fly out of it."""

import math
import os

from shapes import Shape, ring, save_model

FOLDER = os.path.join(os.path.dirname(os.path.dirname(os.path.abspath(__file__))), "bundles", "effects", "tap")


def wave():
    """A flat ring with radius 1, bright at its edge and transparent towards the center."""
    shape, sides = Shape(), 28
    color = lambda p: (1, 1, 1, max(0.0, min(1.0, (math.hypot(p[0], p[2]) - 0.55) / 0.4)) if math.hypot(p[0], p[2]) < 1.01 else 0)
    for inner, outer in ((0.55, 0.95), (0.95, 1.0), (1.0, 1.04)):
        a, b = ring(sides, inner, 0), ring(sides, outer, 0)
        for i in range(sides): shape.face([a[i], a[(i + 1) % sides], b[(i + 1) % sides], b[i]], color)
    return shape


def petal():
    shape = Shape()
    shape.face([(0, 0, 0.16), (0.07, 0, 0), (0, 0, -0.1), (-0.07, 0, 0)], lambda p: (1, 1, 1, 1))
    return shape


if __name__ == "__main__":
    for name, shape in {"wave": wave(), "petal": petal()}.items():
        save_model(os.path.join(FOLDER, name + ".gltf"), name, spark=shape)
