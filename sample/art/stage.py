#!/usr/bin/env python3
"""Draws the stand for figures in windows."""

import math
import os

from shapes import Shape, lathe, rgb, ring, save_model

FOLDER = os.path.join(os.path.dirname(os.path.dirname(os.path.abspath(__file__))), "bundles", "uis", "stage")


def stand():
    """A round stone with its top at height 0."""
    return lathe([(0.86, -0.16), (0.9, -0.13), (0.9, -0.03), (0.86, 0)], 24, "#cdbb9a")


def top():
    """The surface that receives the shadow."""
    shape, sides = Shape(), 24
    rim = ring(sides, 0.86, 0.004)
    for i in range(sides): shape.face([(0, 0.004, 0), rim[(i + 1) % sides], rim[i]], (1, 1, 1))
    return shape


if __name__ == "__main__":
    save_model(os.path.join(FOLDER, "stand.gltf"), "stand", figure=stand())
    save_model(os.path.join(FOLDER, "top.gltf"), "top", figure=top())
