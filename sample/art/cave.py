"""The cave: daylight falls through a hole in its roof onto a pool, and crystals glow along its walls. All light is baked."""

import json
import math
import os
import random
import re

from shapes import Shape, blob, box, cross, fill_rings, lathe, mix, opening, rgb, ring, shade, sub

STONE, DARK_STONE, PALE_STONE, SAND = "#8d86a0", "#5f5a78", "#aca6b8", "#b3a692"
SPAN = 40                       # metres; the side of the area that the floor's light map covers
POOL = (5.0, 4.0, 4.6)          # center and radius
EXIT = (-8.2, 11.2)
HIGHEST = 13.0
BRIGHTEST = 2.0                 # the material multiplies the baked light by this

# Things that glow: colour, strength and height.
SHINE = {"crystal_blue": ((0.25, 0.62, 1.0), 3.4, 1.0), "crystal_rose": ((0.95, 0.35, 0.85), 3.0, 0.9), "glowcaps": ((0.3, 0.95, 0.55), 1.1, 0.5),
         "cave_exit": ((0.85, 0.95, 0.75), 7.0, 1.6), "campfire": ((1.0, 0.6, 0.25), 3.6, 0.9)}


def rim_at(angle):
    return 15.2 + 1.5 * math.sin(2 * angle + 1) + 0.9 * math.sin(5 * angle) + 0.5 * math.sin(9 * angle + 2)


def height_at(x, z):
    distance, rim = math.hypot(x, z), rim_at(math.atan2(z, x))
    pool = math.hypot(x - POOL[0], z - POOL[1]) / POOL[2]
    bottom = -1.5 * max(0.0, min(1.0, (1.25 - pool) / 0.5)) + 1.75 * max(0.0, min(1.0, (0.36 - pool) / 0.2))    # with an islet
    edge = max(0.0, distance / rim - 0.92) / 0.08 * min(1.0, max(0.0, math.hypot(x - EXIT[0], z - EXIT[1]) / 2 - 1))
    return 0.45 + 0.13 * math.sin(x * 0.9) * math.cos(z * 0.7 + 1) + bottom + 1.9 * edge


def floor():
    dice, shape, sides = random.Random(3), Shape(), 44
    parts = [0] + [k / 14 for k in range(2, 13)] + [0.92, 1.0]
    rows = []
    for k, part in enumerate(parts):
        row = []
        for i in range(1 if k == 0 else sides):
            angle = 2 * math.pi * (i + 0.5 * (k % 2)) / sides
            wobble = dice.uniform(-0.2, 0.2) if 0 < part < 0.9 else 0
            x, z = ((rim_at(angle) * part + wobble) * side for side in (math.cos(angle), math.sin(angle)))
            row.append((x, height_at(x, z), z))
        rows.append(row)

    def add(a, b, c):
        if cross(sub(b, a), sub(c, a))[1] < 0: b, c = c, b
        x, y, z = ((a[n] + b[n] + c[n]) / 3 for n in range(3))
        islet = math.hypot(x - POOL[0], z - POOL[1]) < 0.6 * POOL[2]
        if islet: color = lambda p: rgb("#557a35" if p[1] > -0.2 else SAND)
        elif y < 0.25: color = rgb(SAND)
        elif math.hypot(x, z) > 0.9 * rim_at(math.atan2(z, x)): color = rgb(DARK_STONE)
        else: color = mix(STONE, PALE_STONE, dice.random() * 0.7)
        shape.face([a, b, c], color)

    fill_rings(rows, add)
    return shape


def walls():
    """Visible only from inside, so that the camera may be behind them. The seam of their light map is in the south."""
    dice, shape, sides = random.Random(8), Shape(), 40
    profile = [(0.97, -0.5), (1.03, 1.8), (1.0, 3.6), (1.05, 5.4), (0.98, 7.4), (0.86, 9.6), (0.62, 11.6), (0.3, HIGHEST)]
    rows = []
    for part, height in profile:
        row = []
        for i in range(sides):
            angle = -math.pi / 2 + 2 * math.pi * i / sides
            radius = rim_at(angle) * part * (1 + dice.uniform(-0.035, 0.035))
            row.append((radius * math.cos(angle), height + dice.uniform(-0.35, 0.35) * (0 < height < 12), radius * math.sin(angle)))
        row.append((row[0][0] - 1e-6, *row[0][1:]))    # a ring ends just before the seam; a face across it would show the whole light map
        rows.append(row)
    for low, high in zip(rows, rows[1:]):
        for i in range(sides):
            j = i + 1
            layer = (DARK_STONE, STONE, "#776f92")[int(low[i][1] + 0.5 * math.sin(i)) % 3]
            for corners in ([low[i], low[j], high[j]], [low[i], high[j], high[i]]): shape.face(corners, mix(layer, STONE, dice.random() * 0.4))
    return shape


def pool():
    def depth(p): return (1, 1, 1, 0.8 * max(0.0, min(1.0, (-0.1 - height_at(p[0], p[2])) / 0.9)))

    shape = Shape()
    rows = [[(POOL[0] + x, 0, POOL[1] + z) for x, _, z in ring(32, POOL[2] * part, 0)] for part in (0.1, 0.26, 0.34, 0.45, 0.6, 0.78, 0.9, 1.0, 1.15)]
    for inner, outer in zip(rows, rows[1:]):
        for i in range(32): shape.face([inner[i], inner[(i + 1) % 32], outer[(i + 1) % 32], outer[i]], depth)
    return shape


def shaft():
    """Daylight in dusty air: faint cones inside each other."""
    shape = Shape()
    for k, radius in enumerate((3.1, 2.7, 2.3, 1.9, 1.5, 1.1, 0.7)):
        low, high = ring(16, radius * 1.15, 0.2), ring(16, radius * 0.55, HIGHEST)
        for i in range(16):
            j = (i + 1) % 16
            shape.face([low[i], low[j], high[j], high[i]], lambda p: (1.0, 0.95, 0.78, 0.01 + 0.045 * p[1] / HIGHEST))
    return shape


def crystal(color, seed):
    dice, shape = random.Random(seed), Shape()
    for k in range(6):
        height, turn = (1.9, 1.3, 1.1, 0.9, 0.75, 0.6)[k], k * 67 + dice.uniform(-15, 15)
        tint = mix(color, "#ffffff", 0.1 + 0.3 * dice.random())
        part = lathe([(0.2 * height ** 0.5, 0), (0.24 * height ** 0.5, height * 0.75), (0, height)], 6, tint + (0.25,),
                     colors=[shade(tint, 0.8) + (0.35,), tint + (0.05,)], closed=False)
        shape.place(part, tilt=0 if k == 0 else 22 + 5 * k, turn=turn, at=(0.16 * k * math.sin(math.radians(turn)), -0.1, 0.16 * k * math.cos(math.radians(turn))))
    return shape.place(blob(0.55, DARK_STONE, seed, squash=0.4), at=(0, 0, 0))


def column():
    """Stalagmites."""
    shape = Shape().place(lathe([(0.95, -0.2), (0.6, 0.8), (0.38, 2.0), (0.2, 3.1), (0, 4.1)], 7, STONE, colors=[DARK_STONE, STONE, PALE_STONE, STONE]))
    return shape.place(lathe([(0.5, -0.2), (0.28, 0.8), (0, 1.7)], 6, PALE_STONE), at=(0.95, 0, 0.3)).place(
        lathe([(0.38, -0.2), (0.2, 0.5), (0, 1.1)], 6, STONE), at=(-0.6, 0, 0.85))


def glowcaps():
    shape = Shape()
    for x, z, size in ((0, 0, 1), (0.45, 0.15, 0.75), (-0.3, 0.3, 0.6), (0.15, -0.4, 0.5)):
        part = Shape().place(lathe([(0.06, 0), (0.045, 0.42)], 6, "#d9efe0")).place(lathe([(0.26, 0.36), (0.2, 0.5), (0, 0.6)], 8, rgb("#5fe39a") + (0.05,)))
        shape.place(part, at=(x, 0, z), scale=size)
    return shape


def way_out():
    """An arch with the green light of the wood behind it."""
    shape = Shape()
    for x, y, radius, seed in ((-2.3, 0.9, 1.5, 81), (2.3, 0.8, 1.6, 82), (-1.8, 3.1, 1.3, 83), (1.7, 3.2, 1.4, 84), (0, 4.2, 1.5, 85)):
        shape.place(blob(radius, mix(DARK_STONE, STONE, (seed % 3) / 2), seed), at=(x, y, -0.5))
    shape.place(opening(2.8, 3.1, "#2f4a38", "#f6fbe0"), at=(0, 0, 0.95))
    return shape


# ---- The light

def floor_place(p): return (p[0] / SPAN + 0.5, p[2] / SPAN + 0.5)


def wall_place(p):
    """The texture place of a point on a wall: u runs around the cave from the seam, v runs up."""
    turn = (math.atan2(p[2], p[0]) + math.pi / 2) / (2 * math.pi) % 1
    return (0.01 + 0.98 * turn, 0.02 + 0.96 * max(0.0, min(1.0, (p[1] + 1) / (HIGHEST + 1))))


def bake(sample, size):
    """Returns the light map as a function of a place in it. The floor is in its left half, the walls are in the right half."""
    with open(os.path.join(sample, "maps", "cave_main.json")) as file:
        things = json.loads(re.sub(r"^\s*//.*$", "", file.read(), flags=re.M))["objects"]
    lamps, columns = [], []
    for thing in things:
        at = thing.get("position", [0, 0])
        if thing["model"] == "column": columns.append((at[0], at[-1], 0.55 * thing.get("scale", 1)))
        if thing["model"] not in SHINE: continue
        color, strength, height = SHINE[thing["model"]]
        lamps.append((at[0], 0.4 + height, at[-1], [part * strength * thing.get("scale", 1) for part in color]))

    def light_at(x, y, z, normal, hasColumns):
        light = [0.16, 0.15, 0.24]
        for lx, ly, lz, color in lamps:
            way = (lx - x, ly - y, lz - z)
            far = math.sqrt(way[0] ** 2 + way[1] ** 2 + way[2] ** 2)
            falling = sum(a * b for a, b in zip(way, normal)) / max(far, 0.1)
            part = max(0.0, 0.35 + 0.65 * falling) / (1.6 + 0.42 * far * far)
            for cx, cz, radius in columns if hasColumns and part > 0.004 else ():
                flat = way[0] ** 2 + way[2] ** 2
                along = ((cx - x) * way[0] + (cz - z) * way[2]) / max(flat, 0.01)
                if 0 < along < 1:
                    beside = math.hypot(x + way[0] * along - cx, z + way[2] * along - cz)
                    part *= min(1.0, max(0.12, (beside - radius * 0.6) / (radius * 0.7 + 0.2)))
            light = [a + b * part for a, b in zip(light, color)]
        day = math.hypot(x - POOL[0], z - POOL[1])
        bright = 1.3 * max(0.0, 1 - (day / 4.3) ** 2) ** 0.7 if y < 3 else 0
        haze = 0.55 / (1 + 0.03 * day * day)
        for cx, cz, radius in columns if hasColumns else ():
            haze *= min(1.0, 0.35 + math.hypot(x - cx, z - cz) / (3 * radius))
        return tuple(min(1.0, (a + b * bright + c * haze) / BRIGHTEST) for a, b, c in zip(light, (1, 0.94, 0.76), (0.75, 0.8, 0.85)))

    def pixel(u, v):
        if u < 0.5: return light_at((2 * u - 0.5) * SPAN, 0.45, (0.5 - v) * SPAN, (0, 1, 0), True)
        angle, height = ((2 * u - 1 - 0.01) / 0.98) * 2 * math.pi - math.pi / 2, (1 - v - 0.02) / 0.96 * (HIGHEST + 1) - 1
        radius = rim_at(angle) * (1 if height < 8 else 1 - 0.7 * (height - 8) / 5)
        dark = 0.55 + 0.45 * math.sin(height * 1.3 + 2 * math.sin(angle * 6))    # ledges
        light = light_at(radius * math.cos(angle), height, radius * math.sin(angle), (-math.cos(angle), 0, -math.sin(angle)), False)
        return tuple(part * (0.8 + 0.2 * dark) for part in light)

    return pixel


def surface(u, v):
    """Layers of rock with cracks. The texture tiles."""
    wave = lambda a, b, phase: math.sin(2 * math.pi * (a * u + b * v) + phase)
    layers = wave(1, 5, 1.6 * wave(2, 1, 0)) + 0.6 * wave(-1, 11, 1.5 * wave(3, 2, 1))
    crack = min(abs(wave(3, 2, 2.4 * wave(1, -3, 2))), abs(wave(-2, 3, 2.2 * wave(2, 2, 4))))
    return (0.9 + 0.05 * layers - 0.22 * max(0.0, 1 - crack / 0.09),) * 3


def heaven(u, v):
    return tuple(a + (b - a) * (1 - v) for a, b in zip(rgb("#2a2740"), rgb("#14121f")))


# For each model: the function that draws it, its material, and the function that maps a point to the light map.
MODELS = {
    "cave_floor": (floor, "cave", floor_place), "cave_walls": (walls, "cave", wall_place), "pool": (pool, "pond", None),
    "shaft": (shaft, "shaft", None), "column": (column, "rock", None), "glowcaps": (glowcaps, "crystal", None), "cave_exit": (way_out, "rock", None),
    "crystal_blue": (lambda: crystal("#4fb4ff", 3), "crystal", None), "crystal_rose": (lambda: crystal("#f07ae0", 4), "crystal", None),
}
