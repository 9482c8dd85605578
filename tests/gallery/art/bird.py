#!/usr/bin/env python3
"""Draws the parts of the flat bird: its body, wing, tail and eyelid, side by side."""

import math
import os
import sys

GALLERY = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
sys.path.append(os.path.join(GALLERY, "..", "..", "sample", "art"))
from make import mix, rgb, save_png

WIDTH, HEIGHT = 256, 128


def drop(x, y, length, width):
    """1 inside a drop that lies along x, from its thick end at 0 to its tip; softened at the rim."""
    along = x / length
    if not 0 <= along <= 1: return 0
    half = width * math.sqrt(min(1, along * 5)) * (1 - along) ** 0.6
    return max(0, min(1, half - abs(y) + 0.5))


def bird(u, v):
    x, y = u * WIDTH, (1 - v) * HEIGHT    # pixels from the lower left corner
    if x < 128:
        # Looking to the left: beak, head, body, eye.
        beak = max(0, min(1, (x - 4) * 0.45 - abs(y - 76) + 0.5)) if x < 34 else 0
        head = max(0, min(1, 24.5 - math.hypot(x - 46, y - 76)))
        body = max(0, min(1, (1 - math.hypot((x - 74) / 48, (y - 56) / 32)) * 32 + 0.5))
        if math.hypot(x - 38, y - 82) < 5: return rgb("#2b2a33")[:3] + (1,)
        if max(head, body) > 0: return mix("#f6ead2", "#4f86b8", max(0, min(1, (y - 40) / 22)))[:3] + (max(head, body),)
        return rgb("#e8a03a")[:3] + (beak,)
    if y >= 64:
        return mix("#3f6f9f", "#8fb7d8", (x - 128) / 128)[:3] + (drop(x - 132, y - 96, 116, 24),)    # wing
    if x < 192:
        return rgb("#3f6f9f")[:3] + (drop(188 - x, y - 32, 56, 16),)                                # tail
    return mix("#4f86b8", "#3f6f9f", y / 64)[:3] + (max(0, min(1, 8.5 - math.hypot(x - 224, y - 32))),)    # eyelid


if __name__ == "__main__":
    save_png(os.path.join(GALLERY, "bundles", "gallery", "bird.png"), WIDTH, HEIGHT, bird)
