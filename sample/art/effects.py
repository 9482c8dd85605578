#!/usr/bin/env python3
"""Draws the textures of smoke, flames, sparks and lens flares, and the model of the camp fire."""

import math
import os
import random

from make import save_png
from shapes import Shape, blob, box, save_model

SAMPLE = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
PICTURES = os.path.join(SAMPLE, "bundles", "effects", "textures")


def step(low, high, x):
    part = max(0.0, min(1.0, (x - low) / (high - low)))
    return part * part * (3 - 2 * part)


def sheet(columns, rows, draw):
    """A sheet of frames, from the top left. `draw` gets the frame's number and a place in it, from -1 to 1, with y upwards."""
    def pixel(u, v):
        column, row = min(int(u * columns), columns - 1), min(int(v * rows), rows - 1)
        return draw(row * columns + column, (u * columns - column) * 2 - 1, 1 - (v * rows - row) * 2)
    return pixel


# A puff of smoke is a group of balls that move apart and fade.
BALLS = [(0.0, 0.0, 0.5), (-0.34, 0.1, 0.34), (0.32, 0.16, 0.36), (0.05, 0.36, 0.34), (-0.2, -0.26, 0.33), (0.27, -0.24, 0.32), (-0.3, 0.36, 0.22)]


def puff(frame, x, y):
    age = frame / 15
    apart, thin = 1 + 0.2 * age, 0.6 * age
    height, cover = 0.0, 0.0
    for bx, by, radius in BALLS:
        distance = math.hypot(x - bx * apart, y - by * apart) / radius
        cover = 1 - (1 - cover) * (1 - step(1.1, 0.8 - thin, distance) * (1 - 0.8 * thin))
        if distance < 1: height = max(height, by * apart + radius * math.sqrt(1 - distance * distance) * 0.5 + (y - by * apart) * 0.6)
    light = 0.78 + 0.22 * step(-0.35, 0.55, height)
    return (light, light, light, cover * step(1.0, 0.8, math.hypot(x, y)))


def flame(frame, x, y):
    """A drop with a swaying tip."""
    up = (y + 0.85) / 1.75    # 0 at the bottom, 1 at the tip
    sway = 0.3 * math.sin(frame * math.pi / 2 + 2.6 * up) * up
    width = 0.52 * math.sqrt(max(0.0, min(1.0, up * 3.4))) * max(0.0, 1 - up) ** 0.75
    inside = step(1.0, 0.25, abs(x - sway) / max(width, 1e-3)) if 0 < up < 1 else 0.0
    core = step(0.75, 0.0, abs(x - sway) / max(width, 1e-3)) * (1 - 0.6 * up) if 0 < up < 1 else 0.0
    return (1.0, 0.55 + 0.45 * core, 0.25 + 0.6 * core * core, inside)


def glow(x, y):
    distance = math.hypot(x, y)
    return (1.0, 1.0, 1.0, 0.55 * step(1.0, 0.0, distance) ** 2 + 0.45 * step(0.42, 0.2, distance))


def flare(kind, x, y):
    """The parts of a lens flare, by `kind`: a glow with rays, a ring, a hexagonal spot, and a round one."""
    distance, angle = math.hypot(x, y), math.atan2(y, x)
    if kind == 0:
        rays = sum(math.cos(angle * count + phase) for count, phase in ((6, 0.4), (10, 1.7), (16, 0.9))) / 3
        light = 0.75 * step(1.0, 0.0, distance) ** 3 + 0.5 * step(0.22, 0.05, distance) + 0.16 * max(0.0, rays) * step(1.0, 0.1, distance)
    elif kind == 1:
        light = 0.8 * step(0.7, 0.86, distance) * step(0.96, 0.88, distance)
    elif kind == 2:
        side = max(abs(math.cos(turn) * x + math.sin(turn) * y) for turn in (0, math.pi / 3, 2 * math.pi / 3))
        light = step(0.84, 0.78, side) * (0.35 + 0.5 * step(0.4, 0.84, side))
    else:
        light = 0.7 * step(0.95, 0.3, distance)
    return (1.0, 1.0, 1.0, min(1.0, light))


def campfire():
    """Stones in a ring, and logs that lean against each other."""
    dice, shape = random.Random(7), Shape()
    for i in range(9):
        angle = 2 * math.pi * i / 9
        stone = blob(0.16 + dice.uniform(-0.02, 0.03), dice.choice(("#a9a294", "#98918a", "#b7ae9d")), 60 + i, squash=0.75, roughness=0.15)
        shape.place(stone, at=(0.62 * math.cos(angle), 0.07, 0.62 * math.sin(angle)))
    for i in range(5):
        shape.place(box(0.11, 0.72, 0.11, "#6e4a31", top="#d9b27c", taper=0.85), at=(0.34 * math.sin(i * 1.2566), 0.02, 0.34 * math.cos(i * 1.2566)), tilt=-38, turn=i * 72)
    return shape


if __name__ == "__main__":
    save_png(os.path.join(PICTURES, "puff.png"), 256, 256, sheet(4, 4, puff))
    save_png(os.path.join(PICTURES, "flame.png"), 256, 64, sheet(4, 1, flame))
    save_png(os.path.join(PICTURES, "glow.png"), 32, 32, lambda u, v: glow(u * 2 - 1, 1 - v * 2))
    save_png(os.path.join(SAMPLE, "bundles", "effects", "flare", "flare.png"), 256, 256, sheet(2, 2, flare))
    save_model(os.path.join(SAMPLE, "models", "campfire.gltf"), "campfire", village=campfire())
