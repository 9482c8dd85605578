#!/usr/bin/env python3
"""Draws the star for the sparkle of rare things in the bag."""

import math
import os

from make import save_png

SAMPLE = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))


def twinkle(u, v):
    """Four rays, white inside, with a golden rim that is also visible on a light background."""
    x, y = abs(u * 2 - 1), abs(v * 2 - 1)
    ray = math.sqrt(x) + math.sqrt(y)    # 1 at the tips, and on the curve between them
    inside = max(0.0, min(1.0, (0.98 - ray) * 9))
    core = max(0.0, min(1.0, (0.8 - ray) * 6))
    return (1.0, 0.72 + 0.28 * core, 0.16 + 0.8 * core, inside)


if __name__ == "__main__":
    save_png(os.path.join(SAMPLE, "bundles", "effects", "textures", "twinkle.png"), 64, 64, twinkle)
