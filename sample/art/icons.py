#!/usr/bin/env python3
"""Draws the icons of the things in the bag, and the frames of its cells, which are in the same atlas.

Each picture is a list of layers from back to front. A layer has a function for the distance to the edge of a shape, which is
negative inside, and the colours at the top and at the bottom. Coordinates go from -1 to 1, to the right and up."""

import math

from make import save_atlas
from shapes import rgb

SIDE = 96
OUTLINE = rgb("#5a3d2b")
EDGE = 0.075


# ---- Shapes

def disc(x, y, radius, height=None):
    height = height or radius
    return lambda px, py: (math.hypot((px - x) / radius, (py - y) / height) - 1) * min(radius, height)


def slab(x, y, width, height, radius=0.06, turn=0):
    """A rectangle with round corners. `width` and `height` are measured from its center to its edges."""
    c, s = math.cos(math.radians(turn)), math.sin(math.radians(turn))

    def distance(px, py):
        ax, ay = (px - x) * c + (py - y) * s, (py - y) * c - (px - x) * s
        ax, ay = abs(ax) - width + radius, abs(ay) - height + radius
        return math.hypot(max(ax, 0), max(ay, 0)) + min(max(ax, ay), 0) - radius
    return distance


def line(radius, *points):
    """A line through all points. With two radii, its thickness changes from the first to the last."""
    first, last = radius if isinstance(radius, tuple) else (radius, radius)

    def distance(px, py):
        nearest = 9.0
        for i, ((ax, ay), (bx, by)) in enumerate(zip(points, points[1:])):
            dx, dy = bx - ax, by - ay
            part = max(0.0, min(1.0, ((px - ax) * dx + (py - ay) * dy) / max(dx * dx + dy * dy, 1e-9)))
            thick = first + (last - first) * (i + part) / (len(points) - 1)
            nearest = min(nearest, math.hypot(px - ax - part * dx, py - ay - part * dy) - thick)
        return nearest
    return distance


def area(*points, soft=0.03):
    def distance(px, py):
        nearest, inside = 9.0, False
        for (ax, ay), (bx, by) in zip(points, points[1:] + points[:1]):
            dx, dy = bx - ax, by - ay
            part = max(0.0, min(1.0, ((px - ax) * dx + (py - ay) * dy) / max(dx * dx + dy * dy, 1e-9)))
            nearest = min(nearest, math.hypot(px - ax - part * dx, py - ay - part * dy))
            if (ay > py) != (by > py) and px < ax + (py - ay) * dx / dy: inside = not inside
        return (-nearest if inside else nearest) - soft
    return distance


def both(a, b): return lambda x, y: max(a(x, y), b(x, y))
def without(a, b): return lambda x, y: max(a(x, y), -b(x, y))


def curve(x, y, radius, first, last, height=None):
    steps = [math.radians(first + (last - first) * i / 12) for i in range(13)]
    return [(x + radius * math.cos(angle), y + (height or radius) * math.sin(angle)) for angle in steps]


def star(points, outer, inner, x=0, y=0, turn=90):
    return [(x + radius * math.cos(math.radians(turn + 180 * i / points)), y + radius * math.sin(math.radians(turn + 180 * i / points)))
            for i, radius in enumerate([outer, inner] * points)]


# ---- The things

WOOD, GOLD, STEEL, LEAF = ("#c98b52", "#9a6136"), ("#ffe08a", "#e8a53a"), ("#eef4f6", "#a9bcc6"), ("#9fd06a", "#5f9c45")
LEATHER, CREAM, GLASS, SHINE = ("#b8794c", "#8a5433"), ("#fff6dc", "#ead9ae"), ("#e8f6f6", "#b4d8dc"), ("#ffffff", "#ffffff")


THINGS = {
    # Food
    "apple": [(line(0.06, (0, 0.4), (0.08, 0.74)), *WOOD), (disc(-0.2, -0.08, 0.48, 0.54), "#f0604a", "#c2352f"),
              (disc(0.2, -0.08, 0.48, 0.54), "#f0604a", "#c2352f"), (disc(0.34, 0.6, 0.2, 0.1), *LEAF), (disc(-0.34, 0.16, 0.1, 0.15), *SHINE)],
    "bread": [(slab(0, -0.06, 0.76, 0.42, 0.4), "#f0b766", "#c67d3a"),
              *[(line(0.05, (x - 0.1, -0.08), (x + 0.1, 0.22)), "#fbe2ad", "#f3cd8a") for x in (-0.36, 0, 0.36)]],
    "fish": [(area((0.3, 0), (0.82, 0.42), (0.7, 0), (0.82, -0.42)), "#7fc4d8", "#4b8fb0"), (disc(-0.14, 0, 0.62, 0.38), "#9fdbe6", "#4f9cbe"),
             (disc(-0.5, 0.08, 0.07), OUTLINE, OUTLINE), (line(0.03, *curve(-0.42, 0, 0.26, -55, 55)), "#4f8fae", "#3f7c9c")],
    "cheese": [(area((-0.72, -0.42), (-0.72, 0.06), (0.3, 0.54), (0.72, 0.06), (0.72, -0.42)), "#ffe27a", "#efb43e"),
               (area((-0.72, 0.06), (0.3, 0.54), (0.72, 0.06)), "#fff0ae", "#ffe58a"),
               *[(disc(x, y, r), "#d99a2e", "#e5aa3c") for x, y, r in ((-0.4, -0.16, 0.1), (0.1, -0.22, 0.13), (0.48, -0.1, 0.08))]],
    "carrot": [*[(line(0.07, (0.3, 0.34), (0.3 + x, 0.34 + y)), *LEAF) for x, y in ((0.08, 0.42), (0.3, 0.36), (0.42, 0.1))],
               (line((0.24, 0.04), (0.28, 0.3), (-0.66, -0.66)), "#ffa24a", "#e57428")],
    "berries": [(line(0.05, (-0.3, 0.1), (0, 0.62), (0.3, 0.1)), *LEAF), (disc(0.24, 0.62, 0.26, 0.13), *LEAF),
                *[(disc(x, y, 0.33), "#8f8ae8", "#4a43b0") for x, y in ((-0.34, -0.06), (0.34, -0.06), (0, -0.44))],
                *[(disc(x, y, 0.07), *SHINE) for x, y in ((-0.44, 0.08), (0.24, 0.08), (-0.1, -0.3))]],
    "honey": [(slab(0, -0.16, 0.5, 0.5, 0.24), "#ffc94f", "#e08e22"), (slab(0, 0.46, 0.44, 0.14), *CREAM), (slab(0, -0.2, 0.32, 0.2), *CREAM),
              (area(*star(3, 0.12, 0.1, 0, -0.2)), *GOLD)],
    "pie": [(area((-0.62, -0.1), (0.62, -0.1), (0.44, -0.56), (-0.44, -0.56), soft=0.05), *STEEL),
            (both(disc(0, -0.1, 0.74, 0.56), slab(0, 0.3, 0.8, 0.42, 0.1)), "#f6c67a", "#d68f45"),
            *[(line(0.04, (x * 0.7, 0.1), (x, 0.26)), "#a8592b", "#a8592b") for x in (-0.34, 0, 0.34)]],
    # Tools
    "hammer": [(line(0.09, (-0.5, -0.7), (0.16, 0.3)), *WOOD), (slab(0.2, 0.4, 0.52, 0.25, 0.07, -34), *STEEL)],
    "rope": [(line(0.1, (0.3, -0.4), (0.5, -0.6), (0.74, -0.62)), "#f0d39a", "#c79a58"), (without(disc(0, 0.06, 0.66), disc(0, 0.06, 0.3)), "#f0d39a", "#c79a58"),
             *[(line(0.022, *[(r * math.cos(a + t), 0.06 + r * math.sin(a + t)) for r, t in ((0.34, 0), (0.62, 0.34))]), "#a37a3e", "#a37a3e")
               for a in [math.radians(30 * i) for i in range(12)]]],
    "lantern": [(line(0.05, *curve(0, 0.44, 0.26, 0, 180)), *STEEL), (slab(0, -0.1, 0.42, 0.48, 0.1), "#fff3b0", "#ffb84a"),
                (slab(0, 0.42, 0.5, 0.11), *LEATHER), (slab(0, -0.62, 0.5, 0.11), *LEATHER),
                (line((0.13, 0.04), (0, -0.26), (0, 0.1)), "#ff8a3a", "#ffcf5a")],
    "axe": [(line(0.08, (-0.5, -0.74), (0.24, 0.66)), *WOOD), (area((-0.06, 0.38), (0.16, 0.84), (0.74, 0.56), (0.72, -0.02), (0.3, 0.2)), *STEEL)],
    "net": [(line(0.08, (-0.72, -0.72), (-0.06, -0.06)), *WOOD), (disc(0.24, 0.24, 0.5), "#eaf6f4", "#c5dedb"),
            *[(both(line(0.022, (x, -0.4), (x, 0.9)), disc(0.24, 0.24, 0.46)), "#7fa8a8", "#7fa8a8") for x in (0.02, 0.24, 0.46)],
            *[(both(line(0.022, (-0.4, y), (0.9, y)), disc(0.24, 0.24, 0.46)), "#7fa8a8", "#7fa8a8") for y in (0.02, 0.24, 0.46)],
            (without(disc(0.24, 0.24, 0.54), disc(0.24, 0.24, 0.42)), *WOOD)],
    "rod": [(line((0.09, 0.03), (-0.7, -0.7), (0.1, 0.3), (0.62, 0.72)), *WOOD), (line(0.02, (0.62, 0.72), (0.66, -0.3)), *CREAM),
            (disc(0.66, -0.36, 0.15, 0.18), "#ee6a50", "#c43c34"), (disc(-0.4, -0.24, 0.15), *STEEL)],
    "basket": [(line(0.07, *curve(0, -0.02, 0.5, 0, 180, 0.72)), *WOOD), (area((-0.66, 0.02), (0.66, 0.02), (0.5, -0.62), (-0.5, -0.62), soft=0.05), "#e8b878", "#bd834a"),
               *[(line(0.025, (-0.56 + 0.05 * i, -0.16 - 0.17 * i), (0.56 - 0.05 * i, -0.16 - 0.17 * i)), "#94602f", "#94602f") for i in range(3)],
               (slab(0, 0.02, 0.74, 0.1), *WOOD)],
    "bucket": [(line(0.04, *curve(0, 0.2, 0.56, 0, 180, 0.5)), *STEEL), (area((-0.56, 0.24), (0.56, 0.24), (0.4, -0.66), (-0.4, -0.66), soft=0.05), *WOOD),
               (slab(0, -0.3, 0.52, 0.07, 0.02), *STEEL), (slab(0, 0.24, 0.62, 0.14, 0.14), "#9fdbe6", "#4f9cbe")],
    # Finds
    "amber": [(area((-0.5, -0.4), (-0.6, 0.16), (-0.1, 0.6), (0.46, 0.4), (0.6, -0.16), (0.16, -0.56), soft=0.08), "#ffd06a", "#e0761e"),
              (area((-0.38, 0.1), (-0.06, 0.42), (0.12, 0.3), (-0.2, 0.02)), "#fff0bf", "#ffe08f"),
              (line(0.04, (0.06, -0.24), (0.28, -0.02)), "#8a4514", "#8a4514"), (disc(0.18, -0.13, 0.12, 0.07), "#8a4514", "#8a4514")],
    "coin": [(disc(0, 0, 0.66), *GOLD), (disc(0, 0, 0.48), "#ffd15e", "#f0b040"), (area(*star(5, 0.32, 0.15)), "#fff2c0", "#ffe08a")],
    "bottle": [(slab(0, 0.46, 0.17, 0.32), *GLASS), (disc(0, -0.22, 0.56), *GLASS), (slab(0, -0.24, 0.15, 0.34, 0.06, 24), *CREAM),
               (line(0.035, (0.02, -0.5), (-0.16, -0.08)), "#c43c34", "#c43c34"), (slab(0, 0.7, 0.2, 0.13), *WOOD), (disc(-0.3, 0.02, 0.08, 0.13), *SHINE)],
    "shell": [(area((-0.14, -0.62), (0.14, -0.62), *curve(0, -0.04, 0.74, 8, 172, 0.66)), "#ffd9c4", "#f0957c"),
              *[(line(0.03, (0, -0.5), (0.6 * math.sin(a), 0.5 * math.cos(a))), "#e88a72", "#d87460") for a in (-0.9, -0.45, 0, 0.45, 0.9)]],
    "feather": [(area((-0.42, -0.4), (-0.44, 0.1), (0.1, 0.66), (0.7, 0.72), (0.62, 0.14), (0.04, -0.42)), "#8fd0e8", "#4f92c4"),
                (line(0.035, (-0.72, -0.72), (0.5, 0.54)), *CREAM)],
    "pearl": [(area((-0.3, -0.66), (0.3, -0.66), *curve(0, -0.4, 0.76, 0, 180, 0.56)), "#bfd3e6", "#7f9cc0"), (disc(0, -0.02, 0.36), "#ffffff", "#dcd3ea"),
              (area((-0.3, -0.68), (0.3, -0.68), (0.72, -0.3), (-0.72, -0.3), soft=0.05), "#d5e3f0", "#93aed0"), (disc(-0.12, 0.1, 0.08), *SHINE)],
    "star": [(area(*star(5, 0.78, 0.38), soft=0.06), *GOLD), (disc(-0.16, 0.22, 0.09, 0.13), *SHINE)],
    "key": [(without(disc(-0.36, 0.36, 0.36), disc(-0.36, 0.36, 0.15)), *GOLD), (line(0.09, (-0.12, 0.12), (0.62, -0.62)), *GOLD),
            (line(0.08, (0.36, -0.36), (0.56, -0.16)), *GOLD), (line(0.08, (0.58, -0.58), (0.76, -0.4)), *GOLD)],
}


def draw(layers):
    layers = [(distance, *(rgb(color) if isinstance(color, str) else color for color in colors)) for distance, *colors in layers]
    pixel = 2 / SIDE
    cover = lambda distance: max(0.0, min(1.0, 0.5 - distance / pixel))

    def at(u, v):
        x, y = (2 * u - 1 + pixel / 2) * 1.08, (1 - 2 * v - pixel / 2) * 1.08
        distances = [distance(x, y) for distance, _, _ in layers]
        color, opacity = OUTLINE, cover(min(distances) - EDGE)
        for distance, (_, top, bottom) in zip(distances, layers):
            part = cover(distance)
            fill = tuple(b + (t - b) * (y + 0.8) / 1.6 for t, b in zip(top, bottom))
            color = tuple(a + (b - a) * part for a, b in zip(color, fill))
        return color + (opacity,)
    return at


# The frames of the cells are white, so that each cell can tint them. Their borders keep their size when they are stretched.
def frame(inner):
    """A soft square if `inner` is set, otherwise only its rim."""
    outside = slab(0, 0, 0.94, 0.94, 0.4)

    def at(u, v):
        distance = outside(2 * u - 1 + 1 / SIDE, 1 - 2 * v - 1 / SIDE) * SIDE / 2
        opacity = max(0.0, min(1.0, 0.5 - distance))
        return (1, 1, 1, opacity if inner else min(opacity, max(0.0, min(1.0, distance + 7.5))))
    return at


if __name__ == "__main__":
    pictures = {name: (SIDE, 0, draw(layers)) for name, layers in THINGS.items()}
    save_atlas("uis/bag_atlas", {**pictures, "frame": (SIDE, 36, frame(True)), "chosen": (SIDE, 36, frame(False))})
