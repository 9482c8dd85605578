"""The villagers: bones, bodies, animations and clothes."""

import math
import os

from shapes import Gltf, Shape, box, lathe, rgb, shade, sub

DARK, STRAW = "#5b3d2e", "#dcae5a"

# The client finds swinging chains below "Model/Bip001" by the names of their first bones; "bone_01" is one of these names.
BONES = [    # name, parent, position
    ("Model", None, (0, 0, 0)), ("Bip001", "Model", (0, 0, 0)),
    ("hips", "Bip001", (0, 0.85, 0)), ("chest", "hips", (0, 1.05, 0)), ("head", "chest", (0, 1.45, 0)),
    ("arm_left", "chest", (-0.27, 1.38, 0)), ("hand_left", "arm_left", (-0.3, 1.05, 0)),
    ("arm_right", "chest", (0.27, 1.38, 0)), ("hand_right", "arm_right", (0.3, 1.05, 0)),
    ("leg_left", "hips", (-0.12, 0.82, 0)), ("foot_left", "leg_left", (-0.12, 0.45, 0)),
    ("leg_right", "hips", (0.12, 0.82, 0)), ("foot_right", "leg_right", (0.12, 0.45, 0)),
    ("bone_01", "chest", (0, 1.38, -0.2)), ("scarf_2", "bone_01", (0, 1.2, -0.23)), ("scarf_3", "scarf_2", (0, 1.02, -0.25)),
    ("scarf_4", "scarf_3", (0, 0.84, -0.26)),
]
PLACES = {name: place for name, _, place in BONES}
BONE = {name: i for i, (name, _, _) in enumerate(BONES)}


def villager(coat, hat, skin="#f2c9a0", hair="#7a4a2e", trousers="#5d6a7a"):
    shape = Shape()
    part = lambda other, bone, **place: shape.place(other, bone=BONE[bone], **place)
    part(box(0.42, 0.2, 0.28, trousers), "hips", at=(0, 0.78, 0))
    part(box(0.5, 0.5, 0.3, coat, taper=0.86), "chest", at=(0, 0.93, 0))
    part(box(0.53, 0.09, 0.33, DARK), "chest", at=(0, 0.95, 0))
    part(box(0.14, 0.1, 0.14, skin), "head", at=(0, 1.4, 0))
    part(box(0.38, 0.38, 0.36, skin, taper=0.94), "head", at=(0, 1.47, 0))
    part(box(0.42, 0.2, 0.24, hair), "head", at=(0, 1.68, -0.09))
    part(box(0.4, 0.3, 0.08, hair), "head", at=(0, 1.5, -0.19))
    for side in (-1, 1): part(box(0.05, 0.08, 0.02, "#3a2c28"), "head", at=(side * 0.09, 1.62, 0.175))
    part(box(0.07, 0.07, 0.07, shade(rgb(skin), 0.93)), "head", at=(0, 1.55, 0.19))
    part(lathe([(0.36, 1.83), (0.34, 1.87)], 10, hat), "head")
    part(lathe([(0.22, 1.87), (0.17, 2.05)], 10, hat), "head")
    part(lathe([(0.228, 1.87), (0.218, 1.92)], 10, DARK), "head")
    for name, side in (("left", -1), ("right", 1)):
        part(box(0.14, 0.36, 0.16, coat), "arm_" + name, at=(side * 0.31, 1.04, 0))
        part(box(0.12, 0.24, 0.14, coat), "hand_" + name, at=(side * 0.31, 0.82, 0))
        part(box(0.12, 0.12, 0.13, skin), "hand_" + name, at=(side * 0.31, 0.71, 0))
        part(box(0.17, 0.4, 0.2, trousers), "leg_" + name, at=(side * 0.12, 0.42, 0))
        part(box(0.16, 0.32, 0.18, trousers), "foot_" + name, at=(side * 0.12, 0.12, 0))
        part(box(0.18, 0.14, 0.32, DARK), "foot_" + name, at=(side * 0.12, 0, 0.05))
    return shape


def scarf(color="#d8483c", stripe="#f6e3c0"):
    """Lies around the neck and hangs down the back, with a bone for each piece."""
    shape = Shape()
    part = lambda other, bone, **place: shape.place(other, bone=BONE[bone], **place)
    part(lathe([(0.26, 1.37), (0.29, 1.42), (0.24, 1.47)], 10, color), "chest")
    for bone, tint in (("bone_01", color), ("scarf_2", stripe), ("scarf_3", color)):
        x, y, z = PLACES[bone]
        part(box(0.24, 0.2, 0.05, tint), bone, at=(x, y - 0.19, z - 0.01))
    return shape


LOOKS = {
    "villager": {"coat": "#4f8f7a", "hat": STRAW}, "baker": {"coat": "#f2ead8", "hat": "#ffffff", "hair": "#3a2c28", "trousers": "#b65c4a"},
    "fisher": {"coat": "#3f6f9c", "hat": "#2f4f6a", "hair": "#d9d5cc", "trousers": "#6b5a48"},
    "miller": {"coat": "#c98a3d", "hat": "#8c5a3a", "hair": "#a8622e", "trousers": "#55636f"},
}

# For each clip: the seconds, the rotations of each bone at equal steps, and the heights of the hips in metres. Rotations are in
# degrees, about x or about (x, z). A positive x swings a hanging limb back, a positive z swings it to the right.
CLIPS = {
    "idle": (2.4, {"chest": [0, 1.5, 0], "head": [0, -2, 0], "arm_left": [2, 4, 2], "arm_right": [2, 4, 2]}, [0, -0.012, 0]),
    "walk": (0.9, {"leg_left": [-28, 0, 28, 0, -28], "leg_right": [28, 0, -28, 0, 28], "foot_left": [4, 8, 22, 48, 4],
                   "foot_right": [22, 48, 4, 8, 22], "arm_left": [24, 0, -24, 0, 24], "arm_right": [-24, 0, 24, 0, -24],
                   "hand_left": [-12, -16, -24, -16, -12], "hand_right": [-24, -16, -12, -16, -24], "chest": [3, 3, 3, 3, 3]},
             [0, 0.035, 0, 0.035, 0]),
    "wave": (1.6, {"arm_right": [0, -150, -165, -150, -165, -150, 0], "hand_right": [0, -10, -35, 5, -35, -10, 0],
                   "head": [0, -5, -5, -5, -5, -5, 0]}, [0, 0, 0, 0, 0, 0, 0]),
    # Sitting on a pony, and jumping down from it.
    "ride": (1.1, {"leg_left": [(-48, -32)] * 3, "leg_right": [(-48, 32)] * 3, "foot_left": [(44, 22)] * 3, "foot_right": [(44, -22)] * 3,
                   "chest": [2, 6, 2], "arm_left": [-26, -30, -26], "arm_right": [-26, -30, -26], "hand_left": [-40] * 3,
                   "hand_right": [-40] * 3}, [0]),
    "hop": (0.5, {"leg_left": [-50, -10, -34, 0], "leg_right": [-50, -10, -34, 0], "foot_left": [60, 14, 62, 0],
                  "foot_right": [60, 14, 62, 0], "chest": [6, 0, 16, 0], "arm_left": [-60, -40, 20, 0], "arm_right": [-60, -40, 20, 0]},
            [0.4, 0.5, -0.16, 0]),
}


def save_skinned(path, name, shape, clips, bones=BONES, lifted="hips"):
    """`lifted` is the bone that the clips move up and down."""
    gltf = Gltf()
    places = {bone: place for bone, _, place in bones}
    mirror = lambda p: (-p[0], p[1], p[2])
    below = lambda bone, parent: sub(places[bone], places[parent]) if parent else places[bone]
    for bone, parent, _ in bones: gltf.node(root=parent is None, name=bone, translation=mirror(below(bone, parent)))
    for i, (bone, _, _) in enumerate(bones):
        children = [k for k, (_, parent, _) in enumerate(bones) if parent == bone]
        if children: gltf.json["nodes"][i]["children"] = children
    matrices = [(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, place[0], -place[1], -place[2], 1) for _, _, place in bones]
    gltf.json["skins"] = [{"joints": list(range(len(bones))), "inverseBindMatrices": gltf.accessor(matrices, "f", 5126, "MAT4")}]
    gltf.node(root=True, name=name, mesh=gltf.mesh(name, [gltf.primitive(shape, "figure", gloom=0.5, isSkinned=True)]), skin=0)
    rest = next(below(bone, parent) for bone, parent, _ in bones if bone == lifted)
    if clips: gltf.json["animations"] = [make_clip(gltf, name, lifted, rest, *clip) for name, clip in clips.items()]
    gltf.save(path)


def rotation(turn):
    x, z = [math.radians(angle) / 2 for angle in (turn if isinstance(turn, tuple) else (turn, 0))]
    return (math.sin(x) * math.cos(z), -math.sin(x) * math.sin(z), -math.cos(x) * math.sin(z), math.cos(x) * math.cos(z))


def make_clip(gltf, name, lifted, rest, seconds, turns, heights):
    clip = {"name": name, "samplers": [], "channels": []}
    bones = {node["name"]: i for i, node in enumerate(gltf.json["nodes"])}

    def track(bone, what, kind, rows):
        times = gltf.accessor([(seconds * i / (len(rows) - 1),) for i in range(len(rows))], "f", 5126, "SCALAR", bounds=True)
        clip["samplers"].append({"input": times, "output": gltf.accessor(rows, "f", 5126, kind), "interpolation": "LINEAR"})
        clip["channels"].append({"sampler": len(clip["samplers"]) - 1, "target": {"node": bones[bone], "path": what}})

    for bone, angles in turns.items():
        track(bone, "rotation", "VEC4", [rotation(angle) for angle in angles])
    if any(heights): track(lifted, "translation", "VEC3", [(0, rest[1] + height, 0) for height in heights])
    return clip


def save_people(folder):
    # All looks use the clips of "villager".
    for name, colors in LOOKS.items():
        save_skinned(os.path.join(folder, name + ".gltf"), "body", villager(**colors), CLIPS if name == "villager" else {})
    save_skinned(os.path.join(folder, "scarf.gltf"), "scarf", scarf(), {})
