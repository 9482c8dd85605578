#!/usr/bin/env python3
"""Draws the grass and the flowers of the meadow. The builder scatters them: see bundles/scenes/meadow/meadow.template.json."""

import math
import os
import random

from shapes import Shape, mix, rgb, save_model

FOLDER = os.path.join(os.path.dirname(os.path.dirname(os.path.abspath(__file__))), "bundles", "scenes", "meadow")
ROOT, TIP = "#7fae53", "#b9d873"    # the blades have the colour of the ground at their root


def blade(shape, at, turn, height, width, lean, root=ROOT, tip=TIP):
    """A blade of grass: a triangle on top of a short trapezium, bent outwards."""
    along, out = (math.cos(turn), math.sin(turn)), (-math.sin(turn), math.cos(turn))
    def point(side, up, bend): return (at[0] + along[0] * side + out[0] * bend, up, at[1] + along[1] * side + out[1] * bend)
    middle = mix(root, tip, 0.45)
    colors = {0.0: rgb(root), height * 0.55: middle, height: rgb(tip)}
    color = lambda p: min(colors.items(), key=lambda known: abs(known[0] - p[1]))[1]
    a, b = point(-width / 2, 0.0, 0), point(width / 2, 0.0, 0)
    c, d = point(width * 0.35, height * 0.55, lean * 0.35), point(-width * 0.35, height * 0.55, lean * 0.35)
    shape.face([a, b, c, d], color)
    shape.face([d, c, point(0, height, lean)], color)


def tuft():
    dice, shape = random.Random(3), Shape()
    for i in range(6):
        angle = i * math.pi / 3 + dice.uniform(-0.4, 0.4)
        blade(shape, (0.1 * math.cos(angle), 0.1 * math.sin(angle)), angle + math.pi / 2, dice.uniform(0.24, 0.42), 0.07, dice.uniform(-0.16, -0.05))
    return shape


def flower(petals, heart):
    shape = Shape()
    blade(shape, (0, 0), 0.4, 0.4, 0.035, 0.02)
    ring = [(0.075 * math.cos(i * math.pi / 3), 0.41 + 0.02 * (i % 2), 0.075 * math.sin(i * math.pi / 3)) for i in range(6)]
    for i in range(6): shape.face([(0, 0.395, 0), ring[i], ring[(i + 1) % 6]], lambda p: rgb(heart if math.hypot(p[0], p[2]) < 0.01 else petals))
    return shape


if __name__ == "__main__":
    for name, shape in {"tuft": tuft(), "daisy": flower("#fdf6e8", "#f3bd3c"), "poppy": flower("#e8563f", "#6b2b25")}.items():
        save_model(os.path.join(FOLDER, name + ".gltf"), name, meadow=shape)
