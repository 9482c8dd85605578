#!/usr/bin/env python3
"""Makes the sample game's music and sounds. Run it after changing a tune or a sound here.
Any file may be replaced by a recording; then delete its line at the end."""

import array
import ctypes
import math
import os
import random
import wave

SAMPLE = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
RATE = 22050


class Track:
    """Mono sound. Notes that extend beyond the end continue at the beginning, so that a loop has no seam."""

    def __init__(self, seconds):
        self.samples = [0.0] * round(seconds * RATE)

    def add(self, at, sound, volume=1.0):
        start, count = round(at * RATE), len(self.samples)
        for i, sample in enumerate(sound):
            self.samples[(start + i) % count] += sample * volume
        return self

    def echo(self, seconds, part):
        """The echo of a room: each sample is repeated, more quietly each time."""
        delay, count = round(seconds * RATE), len(self.samples)
        wet = [0.0] * count
        for i in range(2 * count):    # the second pass continues the echoes of the end at the beginning
            wet[i % count] = self.samples[i % count] + part * wet[(i - delay) % count]
        self.samples = wet
        return self

    def from_zero(self):
        """Makes a loop begin where the wave crosses zero; otherwise it would start with a click."""
        first = next(i for i, sample in enumerate(self.samples) if self.samples[i - 1] < 0 <= sample)
        self.samples = self.samples[first:] + self.samples[:first]
        return self

    def level(self, peak):
        factor = peak / max(abs(sample) for sample in self.samples)
        self.samples = [sample * factor for sample in self.samples]
        return self


# ---- Instruments

known = {}


def note(instrument, name, seconds):
    """A note such as "C4" or "F#3"."""
    key = (instrument, name, seconds)
    if key not in known:
        half_steps = "C C#D D#E F F#G G#A A#B ".index(name[:-1].ljust(2)) // 2 + 12 * int(name[-1]) - 57
        known[key] = instrument(440 * 2 ** (half_steps / 12), seconds)
    return known[key]


def pluck(pitch, seconds):
    """A small harp: high partials fade first."""
    partials = [(1, 0.7, 2.2), (2.001, 0.25, 4.0), (3.003, 0.1, 6.5), (5.01, 0.04, 11.0)]
    sound = []
    for i in range(round(seconds * RATE)):
        time = i / RATE
        value = sum(size * math.exp(-fall * time) * math.sin(2 * math.pi * pitch * part * time) for part, size, fall in partials)
        sound.append(value * min(1, time / 0.004) * min(1, (seconds - time) / 0.05))
    return sound


def flute(pitch, seconds):
    sound, phase = [], 0.0
    for i in range(round(seconds * RATE)):
        time = i / RATE
        vibrato = 1 + 0.004 * min(1, time) * math.sin(2 * math.pi * 5 * time)
        phase += 2 * math.pi * pitch * vibrato / RATE
        swell = min(1, time / 0.09) * min(1, (seconds - time) / 0.15)
        sound.append(swell * (0.8 * math.sin(phase) + 0.15 * math.sin(2 * phase) + 0.05 * math.sin(3 * phase)))
    return sound


def pad(pitch, seconds):
    """Distant strings."""
    sound = []
    for i in range(round(seconds * RATE)):
        time = i / RATE
        swell = min(1, time / 0.9, (seconds - time) / 0.9)
        sound.append(swell * 0.5 * (math.sin(2 * math.pi * pitch * 0.998 * time) + math.sin(2 * math.pi * pitch * 1.002 * time)))
    return sound


def noise(seconds, softness, seed):
    """Wind or water. More softness gives a deeper sound."""
    chance, value, smooth, sound = random.Random(seed), 0.0, 0.0, []
    for _ in range(round(seconds * RATE)):
        value += (chance.uniform(-1, 1) - value) / softness
        smooth += (value - smooth) / softness
        sound.append(smooth * softness)
    return sound


# ---- Music

def tune(beat, chords, melody, arpeggio, lead):
    """One chord for each bar, which the harp breaks in the given order, and a melody of (note, beats); "-" is a rest."""
    beats = len(arpeggio) / 2
    track = Track(len(chords) * beats * beat)
    for bar, chord in enumerate(chords):
        start = bar * beats * beat
        for name in chord[:3]: track.add(start - 0.3, note(pad, name, beats * beat + 0.9), 0.10)
        for step, tone in enumerate(arpeggio):
            track.add(start + step * beat / 2 + 0.012 * (step % 2), note(pluck, chord[tone], 2.4), 0.34 if step else 0.44)
    time = 0.0
    for name, length in melody:
        if name != "-": track.add(time, note(lead, name, length * beat + 0.12), 0.26)
        time += length * beat
    assert abs(time - len(track.samples) / RATE) < 0.01, "the melody is not as long as its chords"
    return track.echo(0.31, 0.28).echo(0.083, 0.2).from_zero().level(0.35)


def login_music():
    f, g, a, c, e = (["F3", "A3", "C4", "E4", "G4"], ["G3", "B3", "D4", "G4", "A4"], ["A3", "C4", "E4", "G4", "B4"],
                     ["C3", "G3", "E4", "G4", "D5"], ["E3", "G3", "B3", "D4", "G4"])
    quiet = [("-", 4)] * 4
    song = [("E5", 3), ("D5", 1), ("B4", 4), ("C5", 2), ("E5", 1), ("G5", 1), ("E5", 4),
            ("A5", 3), ("G5", 1), ("D5", 3), ("E5", 1), ("C5", 4), ("-", 4)]
    return tune(0.82, [f, g, a, e] + [f, g, a, e, f, g, c, c], quiet + song, [0, 1, 2, 3, 4, 3, 2, 1], flute)


def isle_music():
    g, c, d, e, a = (["G3", "B3", "D4", "G4", "B4"], ["C3", "G3", "C4", "E4", "G4"], ["D3", "A3", "D4", "F#4", "A4"],
                     ["E3", "G3", "B3", "E4", "G4"], ["A3", "C4", "E4", "A4", "C5"])
    first = [("D5", 2), ("B4", 1), ("C5", 1), ("E5", 2), ("D5", 2), ("B4", 1), ("G4", 3), ("A4", 2), ("B4", 1)]
    second = [("B5", 2), ("A5", 1), ("G5", 2), ("E5", 1), ("D5", 1), ("E5", 1), ("G5", 1), ("A5", 3)]
    end = [("B5", 1), ("A5", 1), ("G5", 1), ("E5", 2), ("D5", 1), ("B4", 1), ("D5", 1), ("A4", 1), ("G4", 3)]
    rest = [("-", 3)] * 4
    chords = [g, c, g, d, g] + [d, e, c, g, d] + [e, c, g, g] + [g, d, c, d]
    return tune(0.46, chords, first + second + [("-", 3)] + end + rest, [0, 2, 3, 4, 3, 2], flute)


# ---- Sounds

def sea():
    """Waves that roll in and out, each a little different."""
    seconds, track = 18, Track(18)
    deep, bright = noise(seconds + 2, 14, 1), noise(seconds + 2, 3, 2)
    sound = []
    for i in range(len(deep)):
        turn = 2 * math.pi * i / RATE / seconds
        swell = 0.5 + 0.3 * math.sin(3 * turn) + 0.2 * math.sin(5 * turn + 1)
        sound.append(0.25 * deep[i] * (0.5 + 0.5 * swell) + 0.16 * bright[i] * swell ** 3)
    fade = 2 * RATE    # the end is cross-faded with the beginning
    for i in range(fade):
        part = math.sin(math.pi / 2 * i / fade)
        sound[i] *= part
        sound[-fade + i] *= math.sqrt(1 - part * part)
    return track.add(0, sound).from_zero().level(0.25)


def click():
    """The sound of a finger on a wooden button."""
    sound = [math.exp(-70 * i / RATE) * (math.sin(2 * math.pi * 620 * i / RATE) + 0.4 * math.sin(2 * math.pi * 1490 * i / RATE))
             for i in range(RATE // 12)]
    return Track(0.1).add(0.002, sound).level(0.2)


def step(number):
    """A step on sandy ground: the heel, then the sole."""
    heel = [grain * math.exp(-38 * i / RATE) for i, grain in enumerate(noise(0.14, 9 + number, number))]
    sole = [grain * math.exp(-26 * i / RATE) * min(1, i / 300) for i, grain in enumerate(noise(0.16, 3, 10 + number))]
    return Track(0.3).add(0.005, heel, 1.2).add(0.05 + 0.006 * number, sole, 0.5).level(0.3)


def mill():
    """One sail passes, and the axle creaks: a quarter of a turn."""
    seconds = 3.6
    air = noise(seconds, 7, 5)
    whoosh = [grain * math.sin(math.pi * i / len(air)) ** 4 for i, grain in enumerate(air)]
    creak, phase = [], 0.0
    for i in range(round(0.5 * RATE)):
        time = i / RATE
        phase += 2 * math.pi * (150 + 60 * time + 12 * math.sin(40 * time)) / RATE
        creak.append(math.sin(math.pi * time / 0.5) ** 2 * sum(math.sin(part * phase) / part for part in (1, 2, 3, 5)))
    return Track(seconds).add(0, whoosh).add(2.5, creak, 0.16).add(0.6, creak[::2], 0.05).level(0.9)


# ---- Files

def save(track, *path):
    path = os.path.join(SAMPLE, *path)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    if path.endswith(".mp3"): return save_mp3(track, path)
    with wave.open(path, "wb") as file:
        file.setparams((1, 2, RATE, 0, "NONE", ""))
        file.writeframes(array.array("h", (round(32767 * sample) for sample in track.samples)).tobytes())


def save_mp3(track, path):
    """Encodes with the library with which the game decodes its sounds."""
    class Info(ctypes.Structure):
        _fields_ = [("frames", ctypes.c_int64), ("samplerate", ctypes.c_int), ("channels", ctypes.c_int),
                    ("format", ctypes.c_int), ("sections", ctypes.c_int), ("seekable", ctypes.c_int)]
    mp3, write = 0x230000 | 0x82, 0x20
    library = ctypes.CDLL("libsndfile.so.1")
    library.sf_open.restype = ctypes.c_void_p
    file = ctypes.c_void_p(library.sf_open(path.encode(), write, ctypes.byref(Info(0, RATE, 1, mp3, 0, 0))))
    if not file: raise OSError(path + " can't be written")
    quality = ctypes.c_double(0.3)    # 0 is the best
    library.sf_command(file, 0x1301, ctypes.byref(quality), ctypes.sizeof(quality))
    samples = (ctypes.c_float * len(track.samples))(*track.samples)
    library.sf_write_float(file, samples, ctypes.c_int64(len(samples)))
    library.sf_close(file)


if __name__ == "__main__":
    save(login_music(), "sounds", "music", "login.mp3")
    save(isle_music(), "sounds", "music", "isle.mp3")
    save(sea(), "sounds", "sea.mp3")
    save(click(), "sounds", "click.wav")
    for number in range(4): save(step(number), "bundles", "sounds", "step_%d.wav" % (number + 1))
    save(mill(), "bundles", "sounds", "mill.wav")
