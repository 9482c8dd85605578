#!/usr/bin/env python3
"""Creates the gallery's pictures and sounds. Run it after changing one here."""

import math
import os
import struct
import sys
import wave

GALLERY = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
sys.path.append(os.path.join(GALLERY, "..", "..", "sample", "art"))
from make import mix, rgb, save_png


def view(u, v):
    """A sun over hills and water."""
    if math.hypot((u - 0.7) * 4 / 3, v - 0.28) < 0.13:
        return rgb("#fff3c4")
    if v > 0.78:
        return mix("#3f7f9f", "#8fd0dd", 0.5 + 0.5 * math.sin(60 * v + 9 * math.sin(7 * u)))
    if v > 0.62 + 0.1 * math.sin(7 * u + 1):
        return mix("#6aa84c", "#3f7f58", u)
    if v > 0.5 + 0.12 * math.sin(5 * u + 4):
        return mix("#8aa7b8", "#6d8ea5", u)
    return mix("#6fb1e0", "#ffe2c0", v / 0.6)


def shine(u, v):
    """Bands of light that continue at the opposite edge."""
    wave = 0.5 + 0.5 * math.cos(2 * math.pi * (2 * u + v))
    return mix("#ff5fa2", "#ffd24a", v) + (0.9 * wave ** 3,)


def corner(u, v):
    """The upper left quarter of a frame: mirror images of it make the rest."""
    x, y = 1 - u, 1 - v
    far = math.hypot(max(x - 0.5, 0), max(y - 0.5, 0)) * 2 if x > 0.5 and y > 0.5 else max(x, y) * 2 - 1
    edge = (1 - far) * 24
    leaf = math.hypot(u - 0.3, v - 0.3) < 0.09
    color = rgb("#5b3d2e") if edge < 2 or 6 < edge < 7.5 else rgb("#dcae5a") if edge < 6 or leaf else rgb("#f3e4c4")
    return color[:3] + (max(0, min(1, edge)),)


def bell(time):
    """One stroke. Its higher tones fade sooner."""
    parts = (1, 0.5), (2.76, 0.25), (5.4, 0.12)
    stroke = sum(level * math.sin(2 * math.pi * 440 * pitch * time) * math.exp(-4 * pitch * time) for pitch, level in parts)
    return stroke * min(1, time * 500) * min(1, (1 - time) * 50)


def save_sound(path, seconds, sound, rate=16000):
    with wave.open(path, "wb") as file:
        file.setparams((1, 2, rate, 0, "NONE", ""))
        file.writeframes(b"".join(struct.pack("<h", round(32767 * sound(i / rate))) for i in range(round(seconds * rate))))


if __name__ == "__main__":
    folder = os.path.join(GALLERY, "bundles", "gallery")
    save_png(os.path.join(folder, "view.png"), 144, 108, view)
    save_png(os.path.join(folder, "shine.png"), 64, 64, shine)
    save_png(os.path.join(folder, "corner.png"), 48, 48, corner)
    save_sound(os.path.join(folder, "bell.wav"), 1, bell)
