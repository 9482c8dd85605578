"""The baked light of the isle's ground: it is dimmer under trees and beside walls."""

import json
import math
import os
import re

SPAN = 96    # metres; the side of the area that the light map covers, around the center of the isle

# The radius and the strength of the shade around each model.
GLOOM = {"house_red": (4.6, 0.55), "house_blue": (4.4, 0.6), "house_straw": (4.8, 0.55), "windmill": (4.2, 0.6), "well": (1.9, 0.45),
         "stall": (2.4, 0.4), "barrels": (1.4, 0.4), "bench": (1.2, 0.3), "oak": (3.4, 0.5), "cherry": (2.9, 0.4), "pine": (2.6, 0.55),
         "bush": (1.5, 0.45), "rocks": (2.0, 0.4), "lamp": (0.7, 0.3)}


def place(p):
    """The place in the light map for a point of the ground."""
    return (p[0] / SPAN + 0.5, p[2] / SPAN + 0.5)


def bake(sample, size):
    """Returns the light map as a function of a place in it, with rows from the top down."""
    with open(os.path.join(sample, "maps", "isle_main.json")) as file:
        things = json.loads(re.sub(r"^\s*//.*$", "", file.read(), flags=re.M))["objects"]
    light = [1.0] * (size * size)
    for thing in things:
        if thing["model"] not in GLOOM: continue
        reach, depth = GLOOM[thing["model"]]
        reach *= thing.get("scale", 1) * size / SPAN
        x, z = (part * size for part in place((thing["position"][0], 0, thing["position"][-1])))
        for row in range(max(0, int(z - reach)), min(size, int(z + reach) + 2)):
            for column in range(max(0, int(x - reach)), min(size, int(x + reach) + 2)):
                near = 1 - math.hypot(column + 0.5 - x, row + 0.5 - z) / reach
                if near > 0: light[row * size + column] *= 1 - depth * near * near * (3 - 2 * near)

    def pixel(u, v):
        gloom = light[(size - 1 - round(v * size)) * size + round(u * size)]
        return (gloom, 0.04 + 0.96 * gloom, 0.08 + 0.92 * gloom)    # bluish, because light from the sky remains in the shade

    return pixel
