"""The wood: a pond in a hollow, with tall firs and birches, and a rock in the north with the entrance of the cave."""

import math
import random

from shapes import Shape, beam, blob, box, cross, fill_rings, lathe, mix, opening, rgb, shade, sub, unit

BARK, DARK_BARK, BIRCH, PLANK = "#7a5a48", "#4d3a35", "#e9e4d6", "#a8794f"
FIR, LIGHT_FIR, LEAF, MOSS = "#2f6b58", "#4d8a62", "#9db84f", "#5f8f4e"
SOIL, LITTER, MUD, PATH = "#4f7a4c", "#7f8a48", "#5b6a52", "#a98f6a"
ROCK, DARK_ROCK = "#7d8588", "#5f676e"
SPAN = 84    # metres; the side of the area that the light map covers

POND = (2.0, -5.0, 11.0, 8.0)    # center and half the size
WAY = [(-2, -18.5), (-4.5, -16.5), (-10, -13.5), (-13.5, -5), (-11, 4.5), (-4, 10), (2, 13), (4, 19.5)]    # from the jetty to the cave


def smooth(low, high, value):
    part = max(0.0, min(1.0, (value - low) / (high - low)))
    return part * part * (3 - 2 * part)


def pond_at(x, z):
    """The distance from the pond's center, relative to its bank: 1 on the bank, less in the pond."""
    angle = math.atan2(z - POND[1], x - POND[0])
    bay = 1 + 0.09 * math.sin(3 * angle + 1) + 0.05 * math.sin(5 * angle)
    return math.hypot((x - POND[0]) / POND[2], (z - POND[1]) / POND[3]) / bay


def way_distance(x, z):
    nearest = 99.0
    for (ax, az), (bx, bz) in zip(WAY, WAY[1:]):
        dx, dz = bx - ax, bz - az
        part = max(0.0, min(1.0, ((x - ax) * dx + (z - az) * dz) / (dx * dx + dz * dz)))
        nearest = min(nearest, math.hypot(x - ax - part * dx, z - az - part * dz))
    return nearest


def height_at(x, z):
    """The ground rises around the hollow, but so little that the camera, which may be outside, sees the player. In the south it slopes
    down into the mist."""
    distance = math.hypot(x, z)
    north = smooth(-0.75, -0.2, z / max(distance, 1))
    rim = smooth(23, 33, distance) * (4 + math.sin(math.atan2(z, x) * 5)) * north
    sink = smooth(25, 37, distance) * 9 * (1 - north) + smooth(33, 41, distance) * 15 * north
    rolling = 0.3 * math.sin(x * 0.31 + 1) * math.cos(z * 0.27) * smooth(0.5, 2, way_distance(x, z))
    return (0.75 + rolling) - 2.3 * (1 - smooth(0.72, 1.22, pond_at(x, z))) + rim - sink


def ground_points():
    """The corners of the ground, in rings from the middle outwards."""
    dice, sides = random.Random(11), 46
    points = []
    radii = [0, 1.6] + [1.6 + 1.75 * k for k in range(1, 18)] + [34.5, 38.5, 42]
    for k, radius in enumerate(radii):
        row = []
        for i in range(1 if k == 0 else sides):
            angle = 2 * math.pi * (i + 0.5 * (k % 2)) / sides
            x, z = (radius * part + dice.uniform(-0.35, 0.35) for part in (math.cos(angle), math.sin(angle)))
            row.append((x, height_at(x, z), z))
        points.append(row)
    return points


def ground():
    dice, shape = random.Random(12), Shape()

    def add(a, b, c):
        if cross(sub(b, a), sub(c, a))[1] < 0: b, c = c, b
        x, y, z = ((a[n] + b[n] + c[n]) / 3 for n in range(3))
        steep = unit(cross(sub(b, a), sub(c, a)))[1]
        if steep < 0.74: color = mix(DARK_ROCK, ROCK, dice.random())
        elif y < 0.2: color = rgb(MUD)
        elif way_distance(x, z) < 1.25: color = mix(PATH, LITTER, 0.3 * dice.random())
        else: color = mix(SOIL, LITTER, 0.35 + 0.35 * math.sin(x * 0.4 + 2 * math.sin(z * 0.3)))
        shape.face([a, b, c], color)

    fill_rings(ground_points(), add)
    return shape


def thicket():
    """Bushes cover the ground around the hollow. They end the way of players before they reach the edge of the map."""
    dice, shape = random.Random(21), Shape()
    points = [[(x, y + dice.uniform(0.3, 1.6), z) for x, y, z in row] for row in ground_points()[14:]]

    def add(a, b, c):
        if cross(sub(b, a), sub(c, a))[1] < 0: b, c = c, b
        shape.face([a, b, c], mix(FIR, MOSS, 0.5 * dice.random()))

    fill_rings(points, add)
    return shape


def pond():
    """The opacity is the depth of the water, as for the sea around the isle."""
    def depth(p): return (1, 1, 1, 0.85 * max(0.0, min(1.0, (-0.12 - height_at(p[0], p[2])) / 1.3)))

    shape, sides = Shape(), 40
    rows = [[(POND[0] + POND[2] * part * math.cos(2 * math.pi * i / sides), 0, POND[1] + POND[3] * part * math.sin(2 * math.pi * i / sides))
             for i in range(sides)] for part in (0.001, 0.35, 0.6, 0.75, 0.87, 0.97, 1.07, 1.2)]
    for inner, outer in zip(rows, rows[1:]):
        for i in range(sides):
            j = (i + 1) % sides
            shape.face([inner[i], inner[j], outer[j], outer[i]], depth)
    return shape


# ---- Plants and the gate

def fir():
    shape = Shape().place(lathe([(0.42, 0), (0.24, 0.7), (0.13, 7.5)], 6, DARK_BARK))
    for k in range(5):
        radius, y = 2.15 - k * 0.4, 2.3 + k * 1.25
        tint = mix(FIR, LIGHT_FIR, k / 4)
        shape.place(lathe([(radius, y), (radius * 0.45, y + 1.1), (0, y + 2.5)], 7, tint, colors=[tint, shade(tint, 1.12)]), turn=k * 27)
    return shape


def birch():
    shape = Shape().place(lathe([(0.2, 0), (0.14, 2.2), (0.1, 4.4)], 6, BIRCH))
    for k in range(6): shape.place(box(0.2, 0.07, 0.06, DARK_BARK), at=(0, 0.5 + 0.62 * k, 0.13 - 0.008 * k), turn=k * 67)
    shape.place(beam((0, 2.7, 0), (0.8, 3.7, 0.2), 0.09, BIRCH)).place(beam((0, 3.0, 0), (-0.7, 4.0, -0.2), 0.08, BIRCH))
    for at, radius, seed in (((0, 5.0, 0), 1.05, 41), ((0.85, 4.1, 0.2), 0.75, 42), ((-0.75, 4.4, -0.2), 0.7, 43), ((0.1, 5.9, 0.1), 0.65, 44)):
        shape.place(blob(radius, mix(LEAF, "#d2c155", 0.15 * (seed % 4)), seed, squash=0.85), at=at)
    return shape


def toadstools():
    shape = Shape()
    for x, z, size in ((0, 0, 1), (0.42, 0.2, 0.7), (-0.25, 0.36, 0.55)):
        part = Shape().place(lathe([(0.07, 0), (0.05, 0.3)], 6, BIRCH))
        part.place(lathe([(0.25, 0.27), (0.2, 0.4), (0, 0.5)], 8, "#c9472f"))
        for k in range(4): part.place(box(0.05, 0.04, 0.05, "#f7ecd8"), at=(0.15 * math.cos(k * 1.7), 0.41, 0.15 * math.sin(k * 1.7)))
        shape.place(part, at=(x, 0, z), scale=size)
    return shape


def fern():
    shape = Shape()
    for k in range(7):
        turn, tint = k * 2 * math.pi / 7, mix("#4f9a4a", "#8cc05a", (k % 3) / 3)
        along, side = (math.cos(turn), math.sin(turn)), (-math.sin(turn), math.cos(turn))
        def at(out, up, wide): return (along[0] * out + side[0] * wide, up, along[1] * out + side[1] * wide)
        for a, b in (((0, 0, 0.03), (0.45, 0.5, 0.14)), ((0.45, 0.5, 0.14), (0.95, 0.32, 0.02))):
            corners = [at(a[0], a[1], -a[2]), at(b[0], b[1], -b[2]), at(b[0], b[1], b[2]), at(a[0], a[1], a[2])]
            shape.face(corners, tint)
            shape.face(corners[::-1], shade(tint, 0.85))
    return shape


def trunk():
    """A fallen tree with moss."""
    shape = Shape().place(lathe([(0.42, 0), (0.36, 3.4)], 8, BARK, colors=[BARK]), at=(-1.7, 0.32, 0), roll=-90)
    for x, z in ((-0.9, 0.1), (0.1, -0.12), (0.9, 0.08)): shape.place(blob(0.33, MOSS, round(x * 10) + 60, squash=0.4), at=(x, 0.66, z))
    return shape.place(beam((0.5, 0.5, 0), (0.9, 1.2, 0.3), 0.12, BARK))


def reeds():
    dice, shape = random.Random(5), Shape()
    for _ in range(11):
        x, z, height = dice.uniform(-0.6, 0.6), dice.uniform(-0.45, 0.45), dice.uniform(0.9, 1.7)
        lean = (x + dice.uniform(-0.12, 0.12), height, z + dice.uniform(-0.1, 0.1))
        shape.place(beam((x, -0.5, z), lean, 0.035, "#86a552"))
        if dice.random() < 0.6: shape.place(box(0.09, 0.3, 0.09, "#6b432c"), at=(lean[0], height - 0.1, lean[2]))
    return shape


def lilies():
    shape = Shape()
    for k, (x, z, radius) in enumerate(((0, 0, 0.42), (0.85, 0.3, 0.34), (-0.5, 0.75, 0.3), (0.35, -0.8, 0.36))):
        rim = [(x + radius * math.cos(a), 0.02, z + radius * math.sin(a)) for a in (0.3 + k + i * 2 * math.pi / 9 for i in range(9))]
        shape.face([(x, 0.03, z)] + rim[::-1], mix("#4f9a58", "#78b45e", k / 4))
        if k % 2: continue
        for i in range(6):
            a = i * math.pi / 3
            shape.place(blob(0.09, "#f8dfe6", 70 + i, detail=0, squash=1.3), at=(x + 0.11 * math.cos(a), 0.1, z + 0.11 * math.sin(a)))
        shape.place(box(0.08, 0.12, 0.08, "#f4c552"), at=(x, 0.08, z))
    return shape


def gate():
    """The rock with the entrance of the cave, from which a cold light shines."""
    shape = Shape()
    for x, y, z, radius, seed in ((-3.4, 1.0, -0.4, 2.5, 51), (3.5, 1.1, -0.3, 2.6, 52), (0, 5.4, -1.4, 3.0, 53), (-2.9, 4.0, -1.2, 2.5, 54),
                                  (3.0, 4.2, -1.2, 2.4, 55), (-5.6, 0.4, -0.6, 1.9, 56), (5.9, 0.5, -0.7, 2.0, 57), (0.6, 7.6, -2.0, 1.9, 58)):
        shape.place(blob(radius, mix(DARK_ROCK, ROCK, (seed % 3) / 2), seed, squash=0.95), at=(x, y, z))
    for side in (-1, 1): shape.place(box(0.55, 3.2, 0.6, BARK), at=(side * 1.5, 0, 0.9))
    shape.place(box(4.2, 0.5, 0.8, BARK), at=(0, 3.1, 0.9))
    shape.place(opening(2.7, 3.15, "#16233a", "#a9e6f6"), at=(0, 0.02, 0.8))
    for side in (-1, 1): shape.place(box(0.22, 0.34, 0.22, "#9fe6ff00", taper=0.7), at=(side * 1.5, 2.2, 1.3))
    return shape


# ---- The light

def dapples(x, z):
    """The spots of sunlight that fall through the leaves, from 0 to 1."""
    spots = math.sin(x * 1.15 + 2.1 * math.sin(z * 0.6)) * math.cos(z * 1.05 + 1.7 * math.sin(x * 0.55 + 1)) + 0.45 * math.sin(x * 2.7 + z * 2.2)
    return smooth(0.25, 0.75, spots)


def bake(sample, size):
    """Returns the light map as a function of a place in it, with rows from the top down."""
    return light


def light(u, v):
    x, z = (u - 0.5) * SPAN, (0.5 - v) * SPAN
    open_sky = max(1 - smooth(0.7, 1.5, pond_at(x, z)), 0.55 * (1 - smooth(1.2, 3.4, way_distance(x, z))))
    sun = dapples(x, z) * (0.55 + 0.45 * open_sky)
    shade_color, sun_color = (0.42, 0.53, 0.56), (1.0, 0.95, 0.74)
    part = min(1.0, 0.3 * open_sky + 0.75 * sun)
    return tuple(a + (b - a) * part for a, b in zip(shade_color, sun_color))


def surface(u, v):
    """Needles and leaves. The texture tiles."""
    tone = 0.9
    for dx in (-1, 0, 1):
        for dy in (-1, 0, 1):
            for x, y, turn, length, bright in NEEDLES:
                px, py = u - x + dx, v - y + dy
                if abs(px) > 0.09 or abs(py) > 0.09: continue
                along, aside = px * math.cos(turn) + py * math.sin(turn), -px * math.sin(turn) + py * math.cos(turn)
                if abs(along) < length and abs(aside) < 0.009 + 0.012 * (1 - abs(along) / length): tone = bright
    return (tone, tone, tone * 0.97)


_dice = random.Random(9)
NEEDLES = [(_dice.random(), _dice.random(), _dice.uniform(0, 3.14), _dice.uniform(0.03, 0.075), _dice.choice((0.8, 0.85, 0.97, 1.0)))
           for _ in range(95)]


def heaven(u, v):
    low, high = rgb("#c4d8cc"), rgb("#7fa8a4")
    part = max(0.0, min(1.0, 1.2 * (1 - v))) ** 0.8
    return tuple(a + (b - a) * part for a, b in zip(low, high))


def ground_place(p): return (p[0] / SPAN + 0.5, p[2] / SPAN + 0.5)


# For each model: the function that draws it, its material, and the function that maps a point to the light map.
MODELS = {
    "wood_ground": (ground, "wood_ground", ground_place), "thicket": (thicket, "wood", None), "pond": (pond, "pond", None),
    "wood_gate": (gate, "wood", None), "fir": (fir, "wood", None), "birch": (birch, "wood", None), "toadstools": (toadstools, "wood", None),
    "fern": (fern, "wood", None), "trunk": (trunk, "wood", None), "reeds": (reeds, "wood", None), "lilies": (lilies, "wood", None),
}
