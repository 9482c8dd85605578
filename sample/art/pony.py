"""The pony, which carries one rider."""

import os

from people import save_skinned
from shapes import Shape, box, rgb, shade

COAT, MANE, HOOF, SADDLE, BLANKET = "#b98254", "#f0dfb8", "#4a3a34", "#8c4a34", "#4f8f7a"

BONES = [    # name, parent, position
    ("Model", None, (0, 0, 0)), ("body", "Model", (0, 0.8, 0)),
    ("neck", "body", (0, 1.0, 0.5)), ("head", "neck", (0, 1.4, 0.72)), ("tail", "body", (0, 1.08, -0.62)),
]
for end, z in (("front", 0.42), ("back", -0.44)):
    for side, x in (("left", -0.15), ("right", 0.15)):
        BONES += [("%s_%s" % (end, side), "body", (x, 0.72, z)), ("%s_%s_shin" % (end, side), "%s_%s" % (end, side), (x, 0.4, z))]
BONE = {name: i for i, (name, _, _) in enumerate(BONES)}


def pony():
    shape = Shape()
    part = lambda other, bone, **place: shape.place(other, bone=BONE[bone], **place)
    part(box(0.5, 0.28, 1.16, COAT), "body", at=(0, 0.86, 0))
    part(box(0.4, 0.24, 1.04, COAT, taper=1.22), "body", at=(0, 0.62, 0))
    part(box(0.4, 0.05, 1.0, COAT, taper=0.8), "body", at=(0, 1.14, 0))
    part(box(0.54, 0.34, 0.46, BLANKET), "body", at=(0, 0.84, 0))
    part(box(0.44, 0.05, 0.46, BLANKET), "body", at=(0, 1.17, 0))
    part(box(0.28, 0.05, 0.36, SADDLE), "body", at=(0, 1.2, 0))
    part(box(0.28, 0.09, 0.06, SADDLE), "body", at=(0, 1.22, -0.17))
    part(box(0.32, 0.66, 0.46, COAT, taper=0.72), "neck", at=(0, 0.86, 0.4), tilt=30)
    part(box(0.1, 0.66, 0.16, MANE), "neck", at=(0, 0.98, 0.27), tilt=30)
    part(box(0.27, 0.3, 0.36, COAT), "head", at=(0, 1.32, 0.76), tilt=18)
    part(box(0.22, 0.2, 0.26, shade(rgb(COAT), 1.2)), "head", at=(0, 1.24, 1.0), tilt=18)
    part(box(0.12, 0.12, 0.26, MANE), "head", at=(0, 1.6, 0.72), tilt=14)
    for side in (-1, 1):
        part(box(0.08, 0.18, 0.06, COAT, taper=0.35), "head", at=(side * 0.1, 1.58, 0.7), roll=-side * 14)
        part(box(0.02, 0.08, 0.06, "#3a2c28"), "head", at=(side * 0.136, 1.47, 0.94))
        part(box(0.02, 0.04, 0.03, "#3a2c28"), "head", at=(side * 0.07, 1.28, 1.15))
    part(box(0.16, 0.62, 0.14, MANE, taper=0.7), "tail", at=(0, 1.14, -0.56), tilt=-163)
    for end in ("front", "back"):
        for side in ("left", "right"):
            name = end + "_" + side
            x, _, z = BONES[BONE[name]][2]
            part(box(0.17, 0.36, 0.22, COAT), name, at=(x, 0.38, z))
            part(box(0.13, 0.32, 0.16, COAT), name + "_shin", at=(x, 0.1, z))
            part(box(0.17, 0.12, 0.2, HOOF), name + "_shin", at=(x, 0, z + 0.01))
    return shape


def steps(swing, fold, orders):
    """Four legs that make the same movement, each with a delay in eighths of the clip. They fold while they move forward."""
    turns = {}
    round_of = lambda values, late: [values[(i + late) % 8] for i in range(9)]
    thigh = [swing * part for part in (-1, -0.5, 0, 0.5, 1, 0.3, -0.6, -1.1)]    # slowly back on the ground, then quickly forward
    shin = [fold * part for part in (0, 0, 0, 0, 0.2, 1, 0.9, 0.3)]
    for name, late in orders.items():
        turns[name] = round_of(thigh, late)
        turns[name + "_shin"] = round_of(shin, late)
    return turns


CLIPS = {
    "idle": (4, {"neck": [0, 2, 0, 14, 26, 24, 26, 6, 0], "head": [0, -2, 0, 4, 8, 16, 6, 2, 0], "tail": [0, 6, 0, -4, 0, 8, 0, -3, 0]}, [0]),
    "walk": (1.1, {**steps(20, 34, {"back_left": 0, "front_left": 6, "back_right": 4, "front_right": 2}),
                   "neck": [2, 6, 2, -2, 2, 6, 2, -2, 2], "tail": [0, 5, 0, -5, 0, 5, 0, -5, 0]},
             [0, 0.012, 0, 0.012, 0, 0.012, 0, 0.012, 0]),
    "trot": (0.6, {**steps(32, 62, {"back_left": 0, "front_right": 0, "back_right": 4, "front_left": 4}),
                   "neck": [-6, -2, -6, -10, -6, -2, -6, -10, -6], "tail": [22, 28, 22, 16, 22, 28, 22, 16, 22]},
             [0, 0.03, 0.06, 0.03, 0, 0.03, 0.06, 0.03, 0]),
}


def save_pony(folder):
    save_skinned(os.path.join(folder, "pony.gltf"), "body", pony(), CLIPS, BONES, lifted="body")
