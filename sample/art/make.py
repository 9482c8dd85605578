#!/usr/bin/env python3
"""Draws the sample game's art: models as glTF, textures as PNG. Run it after changing a shape or a colour here.
Any file may be replaced by one from a modelling or painting program; then delete its lines below."""

import json
import math
import os
import random
import struct
import zlib

import cave
import light
import wood
from people import save_people
from pony import save_pony
from shapes import Gltf, Shape, beam, blob, box, cross, gable, lathe, mix, rgb, ring, save_model, shade, sub, unit

SAMPLE = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
MODELS = os.path.join(SAMPLE, "models")
TEXTURES = os.path.join(SAMPLE, "bundles", "scenes", "map", "isle")
WATER = os.path.join(SAMPLE, "bundles", "scenes", "water")
EMOJI_PICTURE = os.path.join(SAMPLE, "bundles", "uis", "emoji_atlas", "emoji_tex.png")
SCREENS = os.path.join(SAMPLE, "bundles", "uis", "screens")
START = os.path.join(SAMPLE, "app", "start")
FONTS = os.path.join(SAMPLE, "bundles", "uis")
EMOJI_TABLE = os.path.join(SAMPLE, "bundles", "misc", "bundle", "emoji.txt")

PLASTER, TIMBER, PLANK, DARK = "#f3e4c4", "#8c5a3a", "#b98254", "#5b3d2e"
STONE, PALE_STONE, DARK_STONE = "#a8a49a", "#c9c3b4", "#7f7d7a"
RED, BLUE, STRAW, MOSS = "#cf5f41", "#50779a", "#dcae5a", "#7f9a58"
LEAF, BRIGHT_LEAF, PINE, BLOSSOM = "#6aa84c", "#93c052", "#3f7f58", "#f0a8a8"
GLASS, GLOW, IRON = "#ffd98a00", "#ffe9a800", "#4b4f57"    # an opacity of 0 makes them glow
GRASS, MEADOW, SAND, PATH = "#86b558", "#9cc564", "#e6cb94", "#d2b584"


# ---- Houses

def window(shape, at, turn):
    shape.place(box(0.8, 0.95, 0.1, TIMBER), at=at, turn=turn)
    shape.place(Shape().place(box(0.6, 0.75, 0.14, GLASS), at=(0, 0.1, 0)), at=at, turn=turn)
    for side in (-1, 1):
        shape.place(Shape().place(box(0.3, 0.9, 0.08, BLUE), at=(side * 0.58, 0.02, 0.03)), at=at, turn=turn)


def house(width, depth, walls, slope, roof, storeys=1, chimney=1):
    shape = Shape()
    shape.place(box(width + 0.3, 0.35, depth + 0.3, STONE, top=PALE_STONE))
    plaster = box(width, walls, depth, PLASTER)
    del plaster.faces[4:]    # Houses open where they hide the player. Then the floor shows, not a ceiling.
    shape.place(plaster, at=(0, 0.35, 0))
    top = walls + 0.35
    # Timber frame: posts at the corners, beams between the storeys, braces beside the door.
    for x in (-width / 2, width / 2):
        for z in (-depth / 2, depth / 2):
            shape.place(box(0.24, walls, 0.24, TIMBER), at=(x, 0.35, z))
    for storey in range(1, storeys + 1):
        y = 0.35 + walls * storey / storeys - 0.2
        for z in (-depth / 2, depth / 2): shape.place(box(width + 0.1, 0.2, 0.14, TIMBER), at=(0, y, z))
        for x in (-width / 2, width / 2): shape.place(box(0.14, 0.2, depth + 0.1, TIMBER), at=(x, y, 0))
    for z in (1, -1):
        for side in (-1, 1):
            shape.place(beam((side * (width / 2 - 0.15), 0.4, z * (depth / 2 + 0.02)),
                             (side * (width / 2 - 0.75), 0.35 + walls / storeys - 0.2, z * (depth / 2 + 0.02)), 0.13, TIMBER))
    # The gables close the house under its roof.
    height = slope * depth / 2
    for side in (-1, 1):
        x = side * width / 2
        corners = [(x, top, -depth / 2), (x, top + height, 0), (x, top, depth / 2)]
        shape.face(corners if side > 0 else corners[::-1], PLASTER)
        shape.place(beam((x, top, 0), (x, top + height * 0.92, 0), 0.14, TIMBER))
    shape.place(gable(width, height, depth, 0.45, 0.16, roof, TIMBER, has_attic=True), at=(0, top, 0))
    shape.place(box(width + 1.0, 0.16, 0.26, shade(rgb(roof), 0.8)), at=(0, top + height + 0.13 * math.hypot(1, slope), 0))
    # Door with step and lamp, windows around.
    front = depth / 2
    shape.place(box(1.15, 2.0, 0.18, TIMBER), at=(0, 0.35, front))    # stands out further than the shutters beside it
    shape.place(box(0.9, 1.85, 0.2, DARK), at=(0, 0.35, front))
    shape.place(box(0.08, 0.08, 0.08, GLOW), at=(0.3, 1.25, front + 0.12))
    shape.place(box(1.5, 0.18, 0.7, PALE_STONE), at=(0, 0, front + 0.45))
    for storey in range(storeys):
        y = 0.35 + walls * storey / storeys + 0.85
        places = [-width / 2 + 1.0, width / 2 - 1.0] if width > 3.6 else [width / 2 - 0.9]
        if storey > 0: places = [-width / 4, width / 4]
        for x in places: window(shape, (x, y, front), 0)
        window(shape, (0, y, -front), 180)
        for side in (-1, 1): window(shape, (side * width / 2, y, -depth / 6), side * 90)
    for _ in range(chimney):
        x, y = width / 2 - 0.9, top + height * 0.45
        shape.place(box(0.6, 1.5, 0.6, STONE), at=(x, y, -depth / 5))
        shape.place(box(0.76, 0.16, 0.76, DARK_STONE), at=(x, y + 1.5, -depth / 5))
    return shape


def windmill():
    shape = Shape()
    shape.place(lathe([(2.6, 0), (2.5, 0.6)], 10, STONE))
    shape.place(lathe([(2.3, 0.6), (1.55, 6.4)], 10, PLASTER))
    for y, radius in ((2.5, 2.12), (4.5, 1.86), (6.2, 1.66)): shape.place(lathe([(radius, y), (radius - 0.03, y + 0.2)], 10, TIMBER))
    shape.place(lathe([(2.0, 6.35), (1.3, 7.6), (0, 9.0)], 10, RED, colors=[RED, shade(rgb(RED), 0.92)]))
    shape.place(box(1.1, 2.0, 0.3, TIMBER), at=(0, 0.3, 2.35))
    shape.place(box(0.85, 1.85, 0.4, DARK), at=(0, 0.3, 2.35))
    window(shape, (0, 3.2, 1.98), 0)
    shape.place(beam((0, 6.7, 0.5), (0, 6.9, 2.6), 0.3, TIMBER))
    return shape


def sails():
    """Centered on the axle, so that they can turn."""
    shape = Shape().place(box(0.5, 0.5, 0.3, DARK), at=(0, -0.25, 0))
    for k in range(4):
        arm = Shape().place(box(0.14, 4.2, 0.12, TIMBER))
        arm.place(box(0.95, 3.0, 0.05, "#f7efdc"), at=(0.5, 1.0, 0.02))
        for i in range(5): arm.place(box(1.0, 0.07, 0.1, PLANK), at=(0.5, 1.0 + i * 0.74, 0.02))
        shape.place(arm, roll=k * 90 + 20)
    return shape


# ---- Around the square

def well():
    shape = Shape()
    for k in range(3):    # rings of stones, every other ring turned by half a stone
        for i in range(10):
            a = 2 * math.pi * (i + 0.5 * (k % 2)) / 10
            color = (STONE, PALE_STONE, DARK_STONE)[(i * 7 + k * 5) % 3]
            shape.place(box(0.72, 0.32, 0.3, color), at=(1.05 * math.sin(a), k * 0.31, 1.05 * math.cos(a)), turn=math.degrees(a))
    shape.place(lathe([(0.95, 0), (0.95, 0.55)], 10, "#4f93a8"))
    for side in (-1, 1): shape.place(box(0.18, 2.5, 0.18, TIMBER), at=(side * 1.05, 0, 0))
    shape.place(gable(2.3, 0.75, 1.6, 0.2, 0.1, RED, TIMBER), at=(0, 2.4, 0))
    shape.place(beam((-1.05, 2.0, 0), (1.05, 2.0, 0), 0.14, PLANK))
    shape.place(beam((0, 2.0, 0), (0, 1.35, 0), 0.04, "#e8d9b0"))
    shape.place(lathe([(0.17, 1.0), (0.23, 1.35)], 8, PLANK))
    return shape


def stall():
    shape = Shape()
    for x in (-1.3, 1.3):
        shape.place(box(0.12, 2.5, 0.12, TIMBER), at=(x, 0, -0.8))
        shape.place(box(0.12, 2.0, 0.12, TIMBER), at=(x, 0, 0.8))
    shape.place(box(2.8, 0.12, 1.2, PLANK), at=(0, 0.85, 0.2))
    shape.place(box(2.6, 0.8, 0.08, TIMBER), at=(0, 0.05, 0.7))
    for i in range(8):    # striped cloth
        a, b = -1.6 + i * 0.4, -1.2 + i * 0.4
        color = (RED, "#fbf2de")[i % 2]
        shape.face([(a, 2.0, 1.15), (b, 2.0, 1.15), (b, 2.62, -0.95), (a, 2.62, -0.95)], color)
        shape.face([(a, 2.0, 1.15), (a, 2.62, -0.95), (b, 2.62, -0.95), (b, 2.0, 1.15)], shade(rgb(color), 0.8))
        shape.face([(a, 1.8, 1.2), (b, 1.8, 1.2), (b, 2.0, 1.15), (a, 2.0, 1.15)], shade(rgb(color), 0.95))
    dice = random.Random(4)
    for k, color in enumerate(("#e07b39", "#8fbf4d", "#d9483b")):    # baskets of fruit
        shape.place(lathe([(0.3, 0.97), (0.38, 1.17)], 8, STRAW), at=(-0.85 + k * 0.85, 0, 0.2))
        for _ in range(7):
            at = (-0.85 + k * 0.85 + dice.uniform(-0.2, 0.2), 1.2, 0.2 + dice.uniform(-0.2, 0.2))
            shape.place(blob(0.11, color, 1, detail=0, roughness=0.05), at=at)
    return shape


def lamp():
    shape = Shape().place(box(0.4, 0.2, 0.4, STONE)).place(box(0.14, 2.6, 0.14, IRON), at=(0, 0.2, 0))
    shape.place(beam((0, 2.7, 0), (0, 2.75, 0.5), 0.08, IRON))
    shape.place(box(0.26, 0.34, 0.26, GLOW, taper=1.2), at=(0, 2.3, 0.45))
    shape.place(lathe([(0.26, 2.64), (0, 2.86)], 4, IRON), at=(0, 0, 0.45))
    return shape


def fence():
    shape = Shape()
    for x in (-1.0, 1.0): shape.place(box(0.16, 1.0, 0.16, TIMBER, taper=0.8), at=(x, 0, 0))
    for y in (0.35, 0.7): shape.place(beam((-1.0, y, 0), (1.0, y + 0.04, 0), 0.1, PLANK))
    return shape


def gate():
    """One wing, from its hinge to the right. It is painted, so that players notice it beside the fences."""
    shape = Shape()
    for x in (0.1, 3.05): shape.place(box(0.16, 1.35, 0.14, BLUE), at=(x, 0.1, 0))
    for y in (0.35, 1.2): shape.place(beam((0.1, y, 0), (3.05, y, 0), 0.13, BLUE))
    shape.place(beam((0.1, 0.35, 0), (3.05, 1.2, 0), 0.1, BLUE))
    for i in range(7): shape.place(box(0.28, 1.1, 0.05, PLASTER), at=(0.42 + i * 0.385, 0.22, 0))
    return shape


def barrels():
    def barrel(height):
        return lathe([(0.3, 0), (0.37, height * 0.3), (0.37, height * 0.7), (0.3, height)], 9, PLANK,
                     colors=[TIMBER, PLANK, TIMBER])

    shape = Shape().place(barrel(0.95)).place(barrel(0.85), at=(0.8, 0, 0.15)).place(barrel(0.8), at=(0.42, 0.37, 0.85), tilt=90, turn=70)
    return shape.place(box(0.7, 0.7, 0.7, PLANK, top=STRAW), at=(-0.75, 0, 0.3), turn=20)


def bench():
    shape = Shape()
    for x in (-0.7, 0.7): shape.place(box(0.14, 0.42, 0.4, STONE), at=(x, 0, 0))
    return shape.place(box(1.8, 0.1, 0.5, PLANK), at=(0, 0.42, 0))


def jetty():
    shape = Shape()
    for k in range(12):
        shape.place(box(2.0, 0.12, 0.62, (PLANK, "#c79364", "#ad7a4e")[k % 3]), at=(0, 0.5, 0.35 + k * 0.7), turn=(k * 37 % 5 - 2) * 0.8)
    shape.place(box(1.7, 0.1, 8.3, DARK), at=(0, 0.46, 4.2))    # closes the gaps between the planks
    for k in range(5):
        for side in (-1, 1): shape.place(box(0.2, 2.6, 0.2, TIMBER), at=(side * 0.95, -1.6, 0.4 + k * 1.95))
    return shape


def boat():
    ribs = [(-1.9, 0.15, 0.55), (-1.0, 0.65, 0.3), (0.3, 0.75, 0.25), (1.3, 0.5, 0.35), (2.1, 0.06, 0.7)]
    shape = Shape()
    for (z0, w0, h0), (z1, w1, h1) in zip(ribs, ribs[1:]):
        for side in (-1, 1):
            outer = [(side * w0, h0, z0), (side * w1, h1, z1), (side * w1 * 0.4, -0.3, z1 * 0.9), (side * w0 * 0.4, -0.3, z0 * 0.9)]
            shape.face(outer if side > 0 else outer[::-1], BLUE)
            shape.face(outer[::-1] if side > 0 else outer, PLANK)
        floor = [(-w0 * 0.4, -0.3, z0 * 0.9), (-w1 * 0.4, -0.3, z1 * 0.9), (w1 * 0.4, -0.3, z1 * 0.9), (w0 * 0.4, -0.3, z0 * 0.9)]
        shape.face(floor, TIMBER)
        shape.face(floor[::-1], DARK)
    for z in (-0.7, 0.5): shape.place(box(1.35, 0.07, 0.3, PLANK), at=(0, 0.15, z))
    return shape


# ---- Green things and stones

def oak():
    shape = Shape().place(lathe([(0.34, 0), (0.2, 0.5), (0.16, 2.1)], 6, TIMBER))
    shape.place(beam((0, 1.5, 0), (0.7, 2.4, 0.2), 0.12, TIMBER))
    shape.place(blob(1.35, LEAF, 3), at=(0, 3.1, 0))
    shape.place(blob(0.95, BRIGHT_LEAF, 4), at=(0.85, 2.7, 0.35))
    return shape.place(blob(0.9, BRIGHT_LEAF, 5), at=(-0.55, 3.75, -0.35))


def cherry():
    shape = Shape().place(lathe([(0.26, 0), (0.15, 0.4), (0.12, 1.6)], 6, DARK))
    for at, radius, seed in (((0, 2.3, 0), 0.95, 8), ((0.7, 2.0, -0.3), 0.65, 9), ((-0.6, 2.1, 0.4), 0.7, 10)):
        shape.place(blob(radius, BLOSSOM, seed, squash=0.85), at=at)
    return shape


def pine():
    shape = Shape().place(lathe([(0.26, 0), (0.18, 1.0)], 6, TIMBER))
    for k in range(4):
        radius, y = 1.55 - k * 0.33, 0.9 + k * 0.95
        tint = shade(rgb(PINE), 0.92 + 0.08 * k)
        shape.place(lathe([(radius, y), (0, y + 1.75)], 8, tint), turn=k * 22)
    return shape


def bush():
    shape = Shape().place(blob(0.55, LEAF, 13, squash=0.8), at=(0, 0.3, 0)).place(blob(0.4, BRIGHT_LEAF, 14), at=(0.5, 0.25, 0.2))
    for k in range(6):
        a = k * 1.1
        shape.place(blob(0.07, ("#f6d34f", "#e8734a")[k % 2], 1, detail=0), at=(0.5 * math.cos(a), 0.45 + 0.1 * (k % 3), 0.45 * math.sin(a)))
    return shape


def rocks():
    shape = Shape().place(blob(0.9, STONE, 21, squash=0.7), at=(0, 0.25, 0))
    return shape.place(blob(0.5, PALE_STONE, 22, squash=0.8), at=(0.95, 0.1, 0.3)).place(blob(0.35, DARK_STONE, 23), at=(-0.7, 0.08, 0.6))


# ---- The island

def shore_at(x, z):
    """The distance from the center at which deep water begins, in the direction of a place."""
    angle = math.atan2(z, x)
    return 36 + 3.5 * math.sin(angle * 3 + 0.6) + 1.8 * math.sin(angle * 7)


def height_at(x, z):
    """The middle is flat for the village; a hill rises in the north, and a beach runs into the sea."""
    distance = math.hypot(x, z)
    hill = 5.5 * math.exp(-((x + 12) ** 2 + (z - 22) ** 2) / 80) * min(1.0, max(0.0, (distance - 9.4) / 4))
    rolling = 0.35 * math.sin(x * 0.21 + 1) * math.cos(z * 0.17) * min(1.0, max(0.0, (distance - 13) / 8))
    edge = max(0.0, min(1.0, (shore_at(x, z) - distance) / 9))
    return (edge * edge * (3 - 2 * edge)) * 2.6 - 2.0 + (hill + rolling) * edge


def island():
    """Rings of triangles around the square. Their colours depend on the height, and on the three paths that begin at the square."""
    dice = random.Random(7)
    sides, square = 64, 8.9
    rings = [0, 4.5, square, 9.4] + [11.4 + 2 * k for k in range(14)] + [39.5, 42]
    points = []
    for k, radius in enumerate(rings):
        row = []
        for i in range(1 if k == 0 else sides):
            a = 2 * math.pi * (i + 0.5 * (k % 2)) / sides
            wobble = 0 if radius < 10 else dice.uniform(-0.45, 0.45)
            x, z = (radius + wobble) * math.cos(a), (radius + wobble) * math.sin(a)
            row.append((x, height_at(x, z) + (0.06 if radius <= square else 0), z))
        points.append(row)
    shape = Shape()
    ways = [math.radians(a) for a in (180, -29, 75)]    # to the jetty, to the mill, to the wood

    def ground(a, b, c, outer):
        if cross(sub(b, a), sub(c, a))[1] < 0: b, c = c, b
        x, y, z = ((a[n] + b[n] + c[n]) / 3 for n in range(3))
        steep = unit(cross(sub(b, a), sub(c, a)))[1]
        on_way = any(abs(x * math.cos(w) - z * math.sin(w)) < 1.4 and x * math.sin(w) + z * math.cos(w) > 0 for w in ways)
        if outer <= square: color = DARK_STONE
        elif outer < 10 or steep < 0.7: color = STONE
        elif on_way and y > 0: color = PATH
        elif y < 0.2: color = SAND
        else: color = mix(GRASS, MEADOW, 0.5 + 0.5 * math.sin(x * 0.33 + 2 * math.sin(z * 0.23)))
        shape.face([a, b, c], color)

    for k in range(1, len(points)):
        inner, outer = points[k - 1], points[k]
        for i in range(sides):
            j = (i + 1) % sides
            if len(inner) == 1:
                triangles = [(inner[0], outer[i], outer[j])]
            elif k % 2:
                triangles = [(inner[i], outer[i], inner[j]), (inner[j], outer[i], outer[j])]
            else:
                triangles = [(inner[i], outer[i], outer[j]), (inner[i], outer[j], inner[j])]
            for triangle in triangles: ground(*triangle, rings[k])

    # Rings of slabs pave the square. The dark ground is visible in the gaps.
    floor = height_at(0, 0) + 0.09
    for radius in (1.35, 2.55, 3.75, 4.95, 6.15, 7.35):
        count = round(2 * math.pi * radius / 1.25)
        joints = [2 * math.pi * (i + dice.uniform(-0.15, 0.15)) / count + radius for i in range(count)]
        for start, end in zip(joints, joints[1:] + [joints[0] + 2 * math.pi]):
            inner, outer, gap = radius + 0.035, radius + 1.165, 0.035 / radius
            tone = rgb(dice.choice((PALE_STONE, "#d3cab6", "#c4bcab", "#dbd2bf")))
            turns = [start + gap + (end - start - 2 * gap) * k / 3 for k in range(4)]    # three strips, for a round edge
            for near, far in zip(turns, turns[1:]):
                strip = [(r * math.cos(a), floor, r * math.sin(a)) for r, a in ((inner, near), (inner, far), (outer, far), (outer, near))]
                shape.face(strip, lambda p, tone=tone: tone)
    return shape


def sea():
    """The opacity is the depth of the water, which Sea.shader uses."""
    def depth(p):
        bottom = max(0.0, min(1.0, (-0.15 - height_at(p[0], p[2])) / 1.85))
        return (1, 1, 1, 0.45 * bottom + 0.55 * max(0.0, min(1.0, (math.hypot(p[0], p[2]) - shore_at(p[0], p[2])) / 30)))

    shape = Shape()
    radii = [22 + 1.4 * k for k in range(16)] + [46, 50, 56, 64, 76, 100, 160, 400]
    for inner, outer in zip(radii, radii[1:]):
        a, b = ring(72, inner, 0), ring(72, outer, 0)
        for i in range(72):
            j = (i + 1) % 72
            shape.face([a[i], a[j], b[j], b[i]], depth)
    return shape


def cloud():
    shape = Shape()
    for k, (x, z, radius) in enumerate(((-4.5, 0, 2.2), (-1.2, 0.8, 3.4), (2.6, -0.3, 2.7), (5.4, 0.5, 1.6))):
        shape.place(blob(radius, "#fbfdff", 31 + k, squash=0.62, roughness=0.1), at=(x, radius * 0.45, z))
    return shape


def sky():
    """Visible from inside. The texture runs from the horizon to the top. The part below the horizon is for reflections in water."""
    half = [(10, 0), (9.2, 3.8), (7, 7.1), (3.8, 9.2), (0.01, 10)]
    return lathe([(radius, -height) for radius, height in half[:0:-1]] + half, 16, "#ffffff", closed=False)


# ---- Textures

def save_png(path, width, height, pixel):
    """`pixel` returns red, green, blue and optionally opacity for a place from 0 to 1. Rows go from the top down."""
    rows = b"".join(b"\0" + bytes(max(0, min(255, round(part * 255))) for x in range(width) for part in pixel(x / width, y / height))
                    for y in range(height))
    kind = {3: 2, 4: 6}[len(pixel(0, 0))]
    chunk = lambda kind, data: struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))
    os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(path, "wb") as file:
        file.write(b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", struct.pack(">IIBBBBB", width, height, 8, kind, 0, 0, 0)) +
                   chunk(b"IDAT", zlib.compress(rows, 9)) + chunk(b"IEND", b""))


def coarser(pixel, side, scale):
    """The same picture with `scale` times fewer pixels on each side."""
    def at(u, v):
        spots = [pixel(u + i / side, v + j / side) for i in range(scale) for j in range(scale)]
        opacity = sum(spot[3] for spot in spots)
        return tuple(sum(spot[i] * spot[3] for spot in spots) / max(opacity, 1e-9) for i in range(3)) + (opacity / len(spots),)
    return pixel if scale == 1 else at


def save_atlas(bundle, pictures):
    """Saves an atlas, and the small version that is shown until it has loaded. `pictures` has side, border and pixels by name."""
    for folder, scale in ((bundle, 1), (bundle.replace("uis/", "uis/lods/", 1), 4)):
        atlas = os.path.join(SAMPLE, "bundles", folder, "images_atlas.atlas")
        for name, (side, border, pixel) in pictures.items():
            picture = os.path.join(atlas, name + ".png")
            save_png(picture, side // scale, side // scale, coarser(pixel, side, scale))
            if not border: continue
            with open(picture + ".json", "w") as file: file.write(json.dumps({"border": [border // scale] * 4}) + "\n")
        if scale == 1: continue
        with open(atlas + ".json", "w") as file: file.write(json.dumps({"pixelsPerUnit": 100 // scale}) + "\n")


def surface(u, v):
    """Soft brush strokes, multiplied with the colours of the shapes. The texture tiles."""
    wave = lambda a, b, phase: math.sin(2 * math.pi * (a * u + b * v) + phase)
    strokes = wave(1, 3, 2 * wave(2, 1, 1)) + wave(3, -2, 2 * wave(-1, 2, 3)) + 0.6 * wave(5, 7, 3 * wave(2, -3, 5))
    return (0.97 + 0.012 * strokes,) * 3


def heaven(u, v):
    """A sky from the horizon (bottom) to the top."""
    low, high = rgb("#dff0f2"), rgb("#6fb1e0")
    part = max(0.0, min(1.0, 1.15 * (1 - v))) ** 0.8
    return tuple(a + (b - a) * part for a, b in zip(low, high))


# The parts of screens. They are white, so that each image can tint them. Their borders keep their size when they are stretched.
# There are gaps between them; without gaps, filtering would mix the edges of neighbours.
PARTS = {    # left, bottom, side, border
    "panel": (0, 0, 104, 48), "button": (106, 0, 88, 40), "field": (196, 0, 56, 24), "bar": (196, 64, 24, 11),
}


def part(u, v):
    px, py = u * 256, 127 - v * 128    # the pixel, from the bottom left
    for name, (left, bottom, side, _) in PARTS.items():
        x, y = px - left - side / 2 + 0.5, py - bottom - side / 2 + 0.5
        if max(abs(x), abs(y)) < side / 2: return draw_part(name, x, y)
    return (1, 1, 1, 0)


def whole_part(name):
    side = PARTS[name][2]
    return side, PARTS[name][3], lambda u, v: draw_part(name, (u - 0.5) * side + 0.5, (0.5 - v) * side - 0.5)


def draw_part(name, x, y):
    def distance(half, radius, height=None, down=0.0):    # from the edge of a rounded square; negative inside
        ax, ay = abs(x) - half + radius, abs(y + down) - (height or half) + radius
        return math.hypot(max(ax, 0), max(ay, 0)) + min(max(ax, ay), 0) - radius

    cover = lambda d: max(0.0, min(1.0, 0.5 - d))    # the edge is one pixel soft
    if name == "bar": return (1, 1, 1, cover(distance(12, 12)))
    if name == "field":    # with a darker rim
        d = distance(27, 18)
        return (1 - 0.16 * cover(-d - 3),) * 3 + (cover(d),)
    if name == "button":    # a darker lower edge makes it look thick
        return (0.76 + 0.24 * cover(distance(38, 26, height=34.5, down=-3.5)),) * 3 + (cover(distance(38, 28)),)
    inside = cover(distance(36, 26))
    shadow = 0.32 * max(0.0, 1 - max(0.0, distance(36, 26, down=5) + 3) / 14) ** 2
    opacity = inside + (1 - inside) * shadow
    return (inside / opacity if opacity > 0 else 1,) * 3 + (opacity,)


# Name, kind (1 normal, 2 big, 4 long) and number of cells. The atlas has four cells in a row and is filled from the bottom left,
# so the flags are not split between two rows.
EMOJI = [("smile", 1, 1), ("laugh", 1, 1), ("wink", 1, 1), ("love", 1, 1), ("cool", 1, 1), ("sad", 1, 1), ("wow", 1, 1),
         ("flags", 4, 3), ("heart", 1, 1), ("star", 1, 1), ("fish", 1, 1), ("shell", 1, 1), ("sun", 2, 1), ("boat", 1, 1)]
EMOJI_CELLS = [(name, kind, cells, k) for name, kind, cells in EMOJI for k in range(cells)]


def emoji(u, v):
    cell = (3 - int(v * 4)) * 4 + int(u * 4)
    name, _, cells, k = EMOJI_CELLS[cell]
    x, y = (u * 4 % 1) * 2 - 1, 1 - (v * 4 % 1) * 2
    color, shown = None, 0.0

    def paint(distance, paint_color):    # `distance` is negative inside; the edge is one pixel soft
        nonlocal color, shown
        part = max(0.0, min(1.0, 0.5 - distance * 64))
        if shown: color = tuple(a + (b - a) * part for a, b in zip(color, rgb(paint_color)))
        elif part or not color: color = rgb(paint_color)    # also outside, or the edge would be dark when drawn smaller
        shown = max(shown, part)

    def disc(cx, cy, r, width=1.0): return math.hypot((x - cx) / width, y - cy) - r

    def heart(cx, cy, size):    # a square on its corner, and two discs
        hx, hy = abs(x - cx) / size, (y - cy) / size
        return min((hx + abs(hy) - 0.7) * 0.707, math.hypot(hx - 0.35, hy - 0.35) - 0.495) * size

    def star(cx, cy, size, points=5, depth=0.5):
        angle, radius = math.atan2(x - cx, y - cy), math.hypot(x - cx, y - cy)
        wave = abs((angle / (2 * math.pi) * points + 0.5) % 1 - 0.5) * 2
        return (radius - size * (1 - depth * wave)) * 0.7

    if name == "heart":
        paint(heart(0, -0.1, 1.04), "#c93a4a")
        paint(heart(0, -0.08, 0.9), "#ee5a66")
        paint(disc(-0.42, 0.36, 0.13, 1.3), "#f79aa0")
    elif name == "star":
        paint(star(0, -0.04, 0.94), "#dc9426")
        paint(star(0, -0.03, 0.78), "#ffcf45")
    elif name == "sun":
        paint(star(0, 0, 0.96, 12, 0.32), "#f2a52c")
        paint(disc(0, 0, 0.6), "#ffd54a")
    elif name == "fish":
        tail = max(0.42 - x, x - 0.9, abs(y) - (x - 0.3) * 0.95)
        paint(min(disc(-0.14, 0, 0.44, 1.6), tail), "#2f7ea6")
        paint(disc(-0.14, 0.03, 0.36, 1.66), "#5cb4d8")
        paint(max(abs(disc(-0.78, 0, 0.42)) - 0.035, 0.1 - x - 0.6), "#2f7ea6")
        paint(disc(-0.54, 0.1, 0.09), "#20323c")
    elif name == "shell":
        angle, radius = math.atan2(x, y + 0.75), math.hypot(x, y + 0.75)
        paint(max(radius - 1.5 - 0.04 * math.cos(angle * 18), abs(angle) - 0.62), "#d97f86")
        paint(max(radius - 1.42, abs(angle) - 0.57), "#f6b9b4")
        for rib in (-0.36, -0.12, 0.12, 0.36): paint(max(abs(angle - rib) * radius - 0.025, radius - 1.42, 0.25 - radius), "#e39a9a")
        paint(max(abs(x) - 0.26, abs(y + 0.72) - 0.13), "#d97f86")
    elif name == "boat":
        paint(max(abs(x - 0.02) - 0.035, abs(y - 0.2) - 0.68), "#7a4e32")
        paint(max(0.08 - x, ((x - 0.08) / 0.74 + (y + 0.22) / 1.06 - 1) * 0.6, -0.22 - y), "#f8efdc")
        paint(max(x + 0.04, ((y + 0.22) / 0.86 - (x + 0.04) / 0.62 - 1) * 0.5, -0.22 - y), "#e5714f")
        paint(max(abs(x) + (y + 0.3) * -0.55 - 0.86, y + 0.3, -0.68 - y), "#9a6238")
        paint(max(abs(y + 0.74 - 0.05 * math.sin(x * 9)) - 0.07, abs(x) - 0.92), "#4fa3c7")
    elif name == "flags":
        way = x + 2 * k - 2    # from -3 to 3
        rope = 0.42 + 0.028 * way * way
        paint(max(abs(y - rope) - 0.045, abs(way) - 2.9), "#7a4e32")
        number = math.floor((way + 2.9) / 1.16)
        middle = (number + 0.5) * 1.16 - 2.9
        if 0 <= number < 5:
            down = rope - y
            paint(max(-down, (abs(way - middle) + down * 0.36 - 0.5) * 0.94),
                  ("#e5593f", "#f7c53b", "#5aa469", "#4f93c7", "#b06ab3")[number])
    else:
        dark = "#5a3a1e"
        paint(disc(0, 0, 0.92), "#dd9a2a")
        paint(disc(0, 0.03, 0.83), "#ffd24a")
        paint(disc(-0.22, 0.42, 0.2, 1.7), "#ffe07e")
        if name in ("smile", "love"):
            for side in (-1, 1): paint(disc(side * 0.56, -0.12, 0.1, 1.3), "#f9ab4e")
        for side in (-1, 1):
            if name == "love": paint(heart(side * 0.34, 0.2, 0.3), "#e2464f")
            elif name == "cool": paint(max(abs(x - side * 0.34) - 0.28, abs(y - 0.2) - 0.17), "#27323c")
            elif name == "wink" and side > 0: paint(max(abs(disc(0.32, 0.08, 0.2)) - 0.05, 0.14 - y), dark)
            elif name == "laugh": paint(max(abs(disc(side * 0.32, 0.1, 0.19)) - 0.05, 0.16 - y), dark)
            else: paint(disc(side * 0.31, 0.2, 0.14, 0.75), dark)
        if name == "cool": paint(max(abs(x) - 0.72, abs(y - 0.3) - 0.05), "#27323c")
        if name in ("laugh", "love"):
            paint(max(disc(0, -0.1, 0.5), y + 0.12), "#8c2f2a")
            paint(max(disc(0, -0.58, 0.28, 1.1), disc(0, -0.1, 0.48)), "#e8736a")
        elif name == "wow": paint(disc(0, -0.38, 0.24, 0.8), "#8c2f2a")
        elif name == "sad":
            paint(max(abs(disc(0, -0.78, 0.4)) - 0.05, -0.6 - y), dark)
            paint(disc(0.5, -0.12, 0.13, 0.8), "#6cbce0")
        else: paint(max(abs(disc(0, 0, 0.48)) - 0.055, y + 0.2), dark)
    return color + (shown,)


def save_emoji_table(path):
    with open(path, "w") as file:
        file.write("number\tkey\tcells\tx\ty\twidth\theight\tkind\n")
        for i, (name, kind, cells) in enumerate(EMOJI):
            cell = next(cell for cell, entry in enumerate(EMOJI_CELLS) if entry[0] == name)
            file.write("%d\t%s\t%d\t%g\t%g\t0.25\t0.25\t%d\n" % (i + 1, name, cells, cell % 4 / 4, cell // 4 / 4, kind))


# The golden digits. Each is drawn with strokes in a unit square whose origin is the lower left corner.

def arc(x, y, radius, first, last, height=None):
    steps = [math.radians(first + (last - first) * i / 14) for i in range(15)]
    return [(x + radius * math.cos(angle), y + (height or radius) * math.sin(angle)) for angle in steps]


NUMBERS = {
    "0": [arc(0.5, 0.5, 0.24, 0, 360, 0.36)],
    "1": [[(0.34, 0.7), (0.54, 0.86), (0.54, 0.14)]],
    "2": [arc(0.5, 0.64, 0.23, 165, -35) + [(0.27, 0.14), (0.75, 0.14)]],
    "3": [arc(0.48, 0.67, 0.19, 150, -90), arc(0.48, 0.32, 0.2, 90, -150)],
    "4": [[(0.62, 0.14), (0.62, 0.86), (0.28, 0.36), (0.73, 0.36)]],
    "5": [[(0.72, 0.86), (0.33, 0.86), (0.3, 0.52)] + arc(0.47, 0.36, 0.23, 125, -145)],
    "6": [arc(0.5, 0.35, 0.22, 0, 360), [(0.29, 0.42), (0.6, 0.86)]],
    "7": [[(0.26, 0.86), (0.74, 0.86), (0.42, 0.14)]],
    "8": [arc(0.5, 0.68, 0.17, 0, 360), arc(0.5, 0.33, 0.21, 0, 360)],
    "9": [arc(0.5, 0.65, 0.22, 0, 360), [(0.71, 0.58), (0.4, 0.14)]],
    "%": [arc(0.35, 0.74, 0.08, 0, 360), arc(0.65, 0.26, 0.08, 0, 360), [(0.68, 0.86), (0.32, 0.14)]],
}
NUMBER_WIDTH, NUMBER_HEIGHT = 46, 64


def stroke_distance(x, y, stroke):
    nearest = 1.0
    for (ax, ay), (bx, by) in zip(stroke, stroke[1:]):
        dx, dy = bx - ax, by - ay
        part = max(0.0, min(1.0, ((x - ax) * dx + (y - ay) * dy) / max(dx * dx + dy * dy, 1e-9)))
        nearest = min(nearest, math.hypot(x - ax - part * dx, y - ay - part * dy))
    return nearest


def number(u, v):
    cell, x = divmod(u * 512, NUMBER_WIDTH)
    if cell >= len(NUMBERS): return (0, 0, 0, 0)
    x, y = (x - NUMBER_WIDTH / 2) / NUMBER_HEIGHT + 0.5, 1 - v
    distance = min(stroke_distance(x, y, stroke) for stroke in list(NUMBERS.values())[int(cell)]) * NUMBER_HEIGHT
    inside, rim = (max(0.0, min(1.0, width + 0.5 - distance)) for width in (4.5, 8))
    fill = mix("#ff8a2a", "#fff3b8", y)
    return tuple(dark + (light - dark) * inside for dark, light in zip(rgb("#6b3420"), fill)) + (rim,)


def save_numbers(folder):
    for quality, side in (("_lod1", 0.25), ("", 1)):
        picture = os.path.join(folder, "fonts_texture" + quality, "fontatlas" + quality + ".png")
        save_png(picture, round(512 * side), round(64 * side), number)
        with open(picture + ".json", "w") as file: file.write('{"wrap": "Clamp"}\n')
    letters = [{"code": ord(letter), "uv": [i * NUMBER_WIDTH / 512, 0, NUMBER_WIDTH / 512, 1], "place": [0, -8, NUMBER_WIDTH, NUMBER_HEIGHT],
                "advance": 40} for i, letter in enumerate(NUMBERS)]
    font = {"type": "Font", "characters": letters, "characterSize": 64, "ascent": 56, "lineHeight": 64, "material": "@fontatlas.mat"}
    os.makedirs(os.path.join(folder, "fonts_bundle"), exist_ok=True)
    with open(os.path.join(folder, "fonts_bundle", "numbers.font.json"), "w") as file:
        file.write(json.dumps(font).replace('{"code"', '\n    {"code"') + "\n")


def save_map(name, art, light_width):
    """Saves the models, textures and baked light of a map that has its own Python file."""
    for model, (draw, material, baked) in art.MODELS.items():
        save_model(os.path.join(MODELS, model + ".gltf"), model, baked, **{material: draw()})
    for quality, size in (("env_textures", 256), ("env_textures_lod1", 16)):
        folder = os.path.join(SAMPLE, "bundles", "scenes", "map", name, quality)
        save_png(os.path.join(folder, "surface.png"), size, size, art.surface)
        save_png(os.path.join(folder, "sky.png"), 4, size // 2, art.heaven)
        save_png(os.path.join(folder, "light.png"), light_width * size, size, art.bake(SAMPLE, size))


def main():
    models = {
        "island": island(), "sky": sky(), "windmill": windmill(), "sails": sails(), "well": well(), "stall": stall(),
        "lamp": lamp(), "fence": fence(), "gate": gate(), "barrels": barrels(), "bench": bench(), "jetty": jetty(), "cloud": cloud(), "boat": boat(), "oak": oak(),
        "cherry": cherry(), "pine": pine(), "bush": bush(), "rocks": rocks(), "house_red": house(5, 4, 2.6, 0.95, RED),
        "house_blue": house(4.2, 4, 4.8, 1.1, BLUE, storeys=2), "house_straw": house(6, 4.4, 2.5, 0.85, STRAW),
    }
    for name, shape in models.items():
        is_ground = name in ("island", "jetty")
        save_model(os.path.join(MODELS, name + ".gltf"), name, light.place if is_ground else None, **{"isle_ground" if is_ground else "village": shape})
    save_model(os.path.join(WATER, "sea.gltf"), "sea", sea=sea())
    save_people(os.path.join(SAMPLE, "bundles", "actors", "villager"))
    save_pony(os.path.join(SAMPLE, "bundles", "actors", "pony_template"))
    for folder in (SCREENS, START):
        save_png(os.path.join(folder, "parts.png"), 256, 128, part)
        for name, (left, bottom, side, border) in PARTS.items():
            with open(os.path.join(folder, name + ".sprite.json"), "w") as file:
                json.dump({"type": "Sprite", "texture": "@parts.png", "rect": [left, bottom, side, side], "border": [border] * 4}, file)
                file.write("\n")
    save_atlas("uis/images/parts", {name: whole_part(name) for name in ("panel", "button", "field")})
    for folder, size in (("env_textures", 128), ("env_textures_lod1", 16)):
        save_png(os.path.join(TEXTURES, folder, "surface.png"), size, size, surface)
        save_png(os.path.join(TEXTURES, folder, "sky.png"), 4, size, heaven)
        save_png(os.path.join(TEXTURES, folder, "light.png"), 4 * size, 4 * size, light.bake(SAMPLE, 4 * size))
    save_map("wood", wood, 1)
    save_map("cave", cave, 2)
    save_numbers(FONTS)
    save_png(EMOJI_PICTURE, 512, 512, emoji)
    save_emoji_table(EMOJI_TABLE)


if __name__ == "__main__":
    main()
