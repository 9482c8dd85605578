"""Low-poly shapes with one colour for each face, and the glTF files in which they are saved.

Axes are those of the game: x right, y up, z forward, in metres. A model stands at the origin and looks forward."""

import base64
import json
import math
import os
import random
import struct


def add(a, b): return (a[0] + b[0], a[1] + b[1], a[2] + b[2])
def sub(a, b): return (a[0] - b[0], a[1] - b[1], a[2] - b[2])
def dot(a, b): return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]
def cross(a, b): return (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])


def unit(a):
    length = math.sqrt(dot(a, a)) or 1.0
    return (a[0] / length, a[1] / length, a[2] / length)


def rgb(text):
    """Converts "#rrggbb" or "#rrggbbaa" to numbers from 0 to 1."""
    return tuple(int(text[i:i + 2], 16) / 255 for i in range(1, len(text), 2))


def shade(color, factor):
    return tuple(min(1.0, part * factor) for part in color[:3]) + tuple(color[3:])


def mix(a, b, part):
    return tuple(x + (y - x) * part for x, y in zip(rgb(a), rgb(b)))


class Shape:
    """A list of faces, each with a colour, and with corners that are clockwise when seen from outside. The colour may also be a
    function of the place, for gradients.

    Parts are put together with `place`:
        wall = box(4, 3, 0.2, "#f0e3c8")
        house.place(wall, at=(0, 0, 2), turn=90)"""

    def __init__(self):
        self.faces = []    # (corners, colour, bone)

    def face(self, corners, color, bone=0):
        self.faces.append((list(corners), rgb(color) if isinstance(color, str) else color, bone))

    def place(self, other, at=(0, 0, 0), turn=0, tilt=0, roll=0, scale=1, bone=None):
        """Adds another shape. Angles are in degrees: first `roll` about z, then `tilt` about x, then `turn` about y."""
        sx, sy, sz = (scale, scale, scale) if isinstance(scale, (int, float)) else scale
        cr, sr = math.cos(math.radians(roll)), math.sin(math.radians(roll))
        ct, st = math.cos(math.radians(tilt)), math.sin(math.radians(tilt))
        cy, sn = math.cos(math.radians(turn)), math.sin(math.radians(turn))

        def move(p):
            x, y, z = p[0] * sx, p[1] * sy, p[2] * sz
            x, y = x * cr - y * sr, x * sr + y * cr
            y, z = y * ct - z * st, y * st + z * ct
            x, z = x * cy + z * sn, -x * sn + z * cy
            return (x + at[0], y + at[1], z + at[2])

        for corners, color, own in other.faces:
            self.faces.append(([move(p) for p in corners], color, own if bone is None else bone))
        return self


def box(width, height, depth, color, top=None, taper=1.0):
    """Stands on the ground; `taper` scales its upper end."""
    x, z = width / 2, depth / 2
    low = [(-x, 0, -z), (x, 0, -z), (x, 0, z), (-x, 0, z)]
    high = [(p[0] * taper, height, p[2] * taper) for p in low]
    shape = Shape()
    for i in range(4):
        j = (i + 1) % 4
        shape.face([low[i], high[i], high[j], low[j]], color)
    shape.face([high[0], high[3], high[2], high[1]], top or color)
    shape.face([low[0], low[1], low[2], low[3]], color)
    return shape


def beam(start, end, thickness, color):
    """A square beam from one point to another."""
    way = sub(end, start)
    length = math.sqrt(dot(way, way))
    flat = math.hypot(way[0], way[2])
    part = Shape().place(box(thickness, length, thickness, color))
    return Shape().place(part, at=start, tilt=math.degrees(math.atan2(flat, way[1])), turn=math.degrees(math.atan2(way[0], way[2])))


def ring(sides, radius, y, phase=0.0):
    return [(radius * math.cos(2 * math.pi * (i + phase) / sides), y, radius * math.sin(2 * math.pi * (i + phase) / sides))
            for i in range(sides)]


def fill_rings(rows, add):
    """Calls add(a, b, c) for each triangle between rings of points. Every other ring is rotated by half a step. The first ring may
    be a single point."""
    for k, (inner, outer) in enumerate(zip(rows, rows[1:])):
        for i in range(len(outer)):
            j = (i + 1) % len(outer)
            if len(inner) == 1: add(inner[0], outer[i], outer[j])
            elif k % 2:
                add(inner[i], outer[i], outer[j])
                add(inner[i], outer[j], inner[j])
            else:
                add(inner[i], outer[i], inner[j])
                add(inner[j], outer[i], outer[j])


def lathe(profile, sides, color, colors=None, closed=True):
    """Rotates a profile around the y axis: a list of (radius, height), from the bottom up."""
    shape = Shape()
    rings = [ring(sides, max(radius, 0.0), y) for radius, y in profile]
    for k in range(len(rings) - 1):
        tint = colors[k] if colors else color
        for i in range(sides):
            j = (i + 1) % sides
            corners = [rings[k][i], rings[k][j], rings[k + 1][j], rings[k + 1][i]]
            if profile[k][0] <= 0: corners = [rings[k][i], rings[k + 1][j], rings[k + 1][i]]
            elif profile[k + 1][0] <= 0: corners = [rings[k][i], rings[k][j], rings[k + 1][i]]
            shape.face(corners[::-1], tint)
    if closed and profile[0][0] > 0: shape.face(rings[0], color)
    if closed and profile[-1][0] > 0: shape.face(rings[-1][::-1], colors[-1] if colors else color)
    return shape


def gable(width, height, depth, overhang, thickness, color, edge, rows=4, has_attic=False):
    """A roof with its ridge along x and its eaves at height 0. Its tiles are in rows. Inside an attic its underside is left out."""
    shape = Shape()
    x, z = width / 2 + overhang, depth / 2 + overhang
    slope = height / (depth / 2)
    lift = thickness * math.hypot(1, slope)
    for side in (1, -1):

        def corner(end, part, above):    # part 0 is the eaves, 1 the ridge
            return (end * x, height - slope * z * (1 - part) + (lift if above else 0), side * z * (1 - part))

        def quad(a, b, c, d, tint):
            shape.face([d, c, b, a] if side > 0 else [a, b, c, d], tint)

        for row in range(rows):
            low, high = row / rows, (row + 1) / rows
            quad(corner(1, low, 1), corner(-1, low, 1), corner(-1, high, 1), corner(1, high, 1), shade(rgb(color), (0.93, 1.05)[row % 2]))
        inner, eaves = (width / 2 / x, overhang / z) if has_attic else (0, 1)
        quad(corner(-1, 0, 0), corner(1, 0, 0), corner(1, eaves, 0), corner(-1, eaves, 0), edge)
        if has_attic:
            for near, far in ((-1, -inner), (inner, 1)):
                quad(corner(near, eaves, 0), corner(far, eaves, 0), corner(far, 1, 0), corner(near, 1, 0), edge)
        quad(corner(-1, 0, 1), corner(1, 0, 1), corner(1, 0, 0), corner(-1, 0, 0), edge)
        quad(corner(1, 0, 1), corner(1, 1, 1), corner(1, 1, 0), corner(1, 0, 0), edge)
        quad(corner(-1, 1, 1), corner(-1, 0, 1), corner(-1, 0, 0), corner(-1, 1, 0), edge)
    return shape


def opening(width, height, rim, heart):
    """The light at the end of a passage: a glowing arch that is brightest in its middle."""
    half, middle = width / 2, (0, 0.42 * height, 0)
    arch = [(half, 0), (half, 0.72 * height), (half / 2, height), (-half / 2, height), (-half, 0.72 * height), (-half, 0)]
    color = lambda p: rgb(rim) + (0.45,) if math.hypot(p[0], p[1] - middle[1]) > 0.1 else rgb(heart) + (0.0,)
    shape = Shape()
    for (ax, ay), (bx, by) in zip(arch, arch[1:] + arch[:1]): shape.face([middle, (ax, ay, 0), (bx, by, 0)], color)
    return shape


def blob(radius, color, seed, roughness=0.18, squash=1.0, detail=1):
    """A bumpy ball around the origin, for treetops, bushes and rocks."""
    g = (1 + 5 ** 0.5) / 2
    points = [unit(p) for p in [(-1, g, 0), (1, g, 0), (-1, -g, 0), (1, -g, 0), (0, -1, g), (0, 1, g), (0, -1, -g), (0, 1, -g),
                                (g, 0, -1), (g, 0, 1), (-g, 0, -1), (-g, 0, 1)]]
    faces = [(0, 11, 5), (0, 5, 1), (0, 1, 7), (0, 7, 10), (0, 10, 11), (1, 5, 9), (5, 11, 4), (11, 10, 2), (10, 7, 6), (7, 1, 8),
             (3, 9, 4), (3, 4, 2), (3, 2, 6), (3, 6, 8), (3, 8, 9), (4, 9, 5), (2, 4, 11), (6, 2, 10), (8, 6, 7), (9, 8, 1)]
    for _ in range(detail):
        middles = {}

        def middle(a, b):
            key = (min(a, b), max(a, b))
            if key not in middles:
                middles[key] = len(points)
                points.append(unit(add(points[a], points[b])))
            return middles[key]

        faces = [small for a, b, c in faces for ab, bc, ca in [(middle(a, b), middle(b, c), middle(c, a))]
                 for small in ((a, ab, ca), (b, bc, ab), (c, ca, bc), (ab, bc, ca))]
    dice = random.Random(seed)
    points = [tuple(part * radius * bump for part in p) for p in points for bump in [1 + dice.uniform(-roughness, roughness)]]
    shape = Shape()
    for face in faces:
        corners = [(points[i][0], points[i][1] * squash, points[i][2]) for i in face]
        normal = cross(sub(corners[1], corners[0]), sub(corners[2], corners[0]))
        shape.face(corners if dot(normal, corners[0]) > 0 else corners[::-1], color)
    return shape


# ---- Files

def corners_of(shape, variation, gloom, seed):
    """The corners of all triangles with their colours. The faces differ a little in brightness, and are darker near the ground and
    on their underside."""
    dice = random.Random(seed)
    for corners, color, bone in shape.faces:
        normal = unit(cross(sub(corners[1], corners[0]), sub(corners[2], corners[0])))
        tint = 1 + dice.uniform(-variation, variation)
        if normal[1] < -0.5: tint *= 1 - 0.2 * gloom
        fan = [(corners[0], corners[i], corners[i + 1]) for i in range(1, len(corners) - 1)]
        for triangle in fan:
            for p in triangle:
                light = 1 - gloom * 0.4 * max(0.0, 1 - max(p[1], 0) / 0.9) ** 2 * (0 if normal[1] > 0.8 else 1)
                yield p, normal, color(p) if callable(color) else shade(color, tint * light), bone


def texture_place(p, normal):
    """Projects the texture along the axis that is closest to the normal, with a tile every 2 m."""
    axis = max(range(3), key=lambda i: abs(normal[i]))
    u, v = [(p[2], p[1]), (p[0], p[2]), (p[0], p[1])][axis]
    return (u / 2, v / 2)


class Gltf:
    """Collects the parts of a glTF file. The format is right-handed, so x is negated and the order of corners is reversed."""

    def __init__(self):
        self.data = bytearray()
        self.json = {"asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": []}], "nodes": [], "meshes": [],
                     "materials": [], "accessors": [], "bufferViews": []}

    def accessor(self, rows, code, component, kind, normalized=False, bounds=False):
        while len(self.data) % 4: self.data.append(0)
        view = {"buffer": 0, "byteOffset": len(self.data)}
        for row in rows: self.data += struct.pack("<%d%s" % (len(row), code), *row)
        view["byteLength"] = len(self.data) - view["byteOffset"]
        self.json["bufferViews"].append(view)
        accessor = {"bufferView": len(self.json["bufferViews"]) - 1, "componentType": component, "count": len(rows), "type": kind}
        if normalized: accessor["normalized"] = True
        if bounds:
            accessor["min"] = [min(row[i] for row in rows) for i in range(len(rows[0]))]
            accessor["max"] = [max(row[i] for row in rows) for i in range(len(rows[0]))]
        self.json["accessors"].append(accessor)
        return len(self.json["accessors"]) - 1

    def primitive(self, shape, material, variation=0.05, gloom=1.0, isSkinned=False, baked=None):
        """`baked` maps a point to its place in a light map."""
        corners = list(corners_of(shape, variation, gloom, len(shape.faces)))
        corners = [corner for i in range(0, len(corners), 3) for corner in (corners[i], corners[i + 2], corners[i + 1])]
        place = lambda p: struct.unpack("<3f", struct.pack("<3f", -p[0], p[1], p[2]))
        attributes = {
            "POSITION": self.accessor([place(p) for p, _, _, _ in corners], "f", 5126, "VEC3", bounds=True),
            "TEXCOORD_0": self.accessor([texture_place(p, n) for p, n, _, _ in corners], "f", 5126, "VEC2"),
            "COLOR_0": self.accessor([(tuple(round(c * 255) for c in color) + (255,))[:4] for _, _, color, _ in corners], "B", 5121,
                                     "VEC4", normalized=True),
        }
        if baked:
            attributes["TEXCOORD_1"] = self.accessor([(u, 1 - v) for p, _, _, _ in corners for u, v in [baked(p)]], "f", 5126, "VEC2")
        if isSkinned:
            attributes["JOINTS_0"] = self.accessor([(bone, 0, 0, 0) for _, _, _, bone in corners], "B", 5121, "VEC4")
            attributes["WEIGHTS_0"] = self.accessor([(255, 0, 0, 0)] * len(corners), "B", 5121, "VEC4", normalized=True)
        names = [known["name"] for known in self.json["materials"]]
        if material not in names:
            names.append(material)
            self.json["materials"].append({"name": material})
        return {"attributes": attributes, "material": names.index(material)}

    def mesh(self, name, primitives):
        self.json["meshes"].append({"name": name, "primitives": primitives})
        return len(self.json["meshes"]) - 1

    def node(self, root=False, **fields):
        self.json["nodes"].append(fields)
        if root: self.json["scenes"][0]["nodes"].append(len(self.json["nodes"]) - 1)
        return len(self.json["nodes"]) - 1

    def save(self, path):
        self.json["buffers"] = [{"byteLength": len(self.data),
                                 "uri": "data:application/octet-stream;base64," + base64.b64encode(bytes(self.data)).decode()}]
        os.makedirs(os.path.dirname(path), exist_ok=True)
        with open(path, "w") as file:
            json.dump(self.json, file, separators=(",", ":"))
            file.write("\n")


def save_model(path, name, baked=None, **parts):
    """Saves one mesh with a part for each material."""
    gltf = Gltf()
    mesh = gltf.mesh(name, [gltf.primitive(shape, material, baked=baked) for material, shape in parts.items()])
    gltf.node(root=True, name=name, mesh=mesh)
    gltf.save(path)
