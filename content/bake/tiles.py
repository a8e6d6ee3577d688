"""Surfaces that repeat without a seam: each is a height and a colour, lit from above left."""

import numpy as np
from scipy import ndimage

from paint import colour, mix, save, step


class Tile:
    """Measured in metres from the lower left."""

    def __init__(self, base, width, height=None, pixels=512, seed=1, variety=0.12):
        height = height or width
        self.w, self.h = width, height
        rows = round(pixels * height / width)
        rows = 2 ** round(np.log2(rows))
        self.shape = (rows, pixels)
        self.random = np.random.default_rng(seed)
        self.x, self.y = np.meshgrid((np.arange(pixels) + 0.5) * width / pixels, (rows - np.arange(rows) - 0.5) * height / rows)
        self.lift = np.zeros(self.shape)
        self.rgb = np.ones(self.shape + (3,)) * colour(base)
        self.glow = np.zeros(self.shape + (3,))
        self.rgb *= 1 + (self.noise(1.8) - 0.5)[..., None] * variety * 2

    def noise(self, slope=1.6, size=None, stretch=(1, 1)):
        """Clouds around 0.5 that repeat; `size` is that of the largest, in metres."""
        rows, columns = self.shape
        fy, fx = np.meshgrid(np.fft.fftfreq(rows) * rows / self.h, np.fft.fftfreq(columns) * columns / self.w, indexing="ij")
        f = np.hypot(fx * stretch[1], fy * stretch[0])
        f[0, 0] = 1
        wave = np.fft.fft2(self.random.standard_normal(self.shape)) * f ** -slope * (f > 1 / (size or 1e9))
        wave[0, 0] = 0
        field = np.real(np.fft.ifft2(wave))
        return 0.5 + field / field.std() * 0.2

    def paint(self, mask, value, strength=1.0):
        value = colour(value) if isinstance(value, str) else value
        self.rgb = self.rgb + (value - self.rgb) * (mask * strength)[..., None]

    def rect(self, x0, y0, x1, y1, value=None, lift=0.0, soft=0.02, round_=0.0, smooth=False):
        """A filled rectangle; negative lift sinks it. A smooth one, such as glass, shows nothing of the wall below."""
        dx, dy = np.maximum(x0 - self.x, self.x - x1), np.maximum(y0 - self.y, self.y - y1)
        if round_:
            away = np.hypot(np.maximum(dx + round_, 0), np.maximum(dy + round_, 0)) - round_
        else:
            away = np.maximum(dx, dy)
        mask = step(soft, -soft, away)
        if value is not None:
            self.paint(mask, value)
        if smooth:
            self.lift *= 1 - mask
        self.lift += lift * mask
        return mask

    def blocks(self, w, h, gap=0.03, lift=0.03, shift=0.5, variety=0.2, rough=0.0):
        """Rows of stones, bricks or plates; returns where the gaps are."""
        rows, columns = round(self.h / h), round(self.w / w)
        row = np.floor(self.y / self.h * rows).astype(int)
        x = self.x / self.w * columns + shift * (row % 2)
        column = np.floor(x).astype(int) % columns
        wobble = (self.noise(1.2, 1) - 0.5) * rough
        dx = np.minimum(x % 1, 1 - x % 1) * w + wobble
        dy = np.minimum(self.y / self.h * rows % 1, 1 - self.y / self.h * rows % 1) * h + wobble
        edge = np.minimum(dx, dy)
        inside = step(gap * 0.4, gap * 1.3, edge)
        tone = self.random.random((rows, columns))[row % rows, column]
        self.rgb *= (1 + (tone - 0.5) * variety * 2)[..., None]
        self.lift += lift * inside * (0.8 + 0.4 * tone)
        self.rgb *= (0.55 + 0.45 * inside)[..., None]
        return 1 - inside

    def ribs(self, gap, lift, along="x"):
        """Corrugated sheet."""
        t = (self.x if along == "x" else self.y) / gap
        self.lift += lift * np.clip(np.sin(2 * np.pi * t) * 1.6, -1, 1)

    def stains(self, value, amount, below=None, stretch=(1, 0.4)):
        """Runs of rust or soot."""
        mask = step(0.60 - amount * 0.2, 1.05 - amount * 0.2, self.noise(1.55, 2.5, stretch))
        if below is not None:
            mask = mask * step(below, below * 0.2, self.y)
        self.paint(mask, value, 0.8)

    def light(self, strength=1.0):
        px = self.w / self.shape[1]
        gy, gx = np.gradient(np.pad(self.lift, 2, mode="wrap"), px)
        gx, gy = gx[2:-2, 2:-2] * strength, gy[2:-2, 2:-2] * strength
        n = 1 / np.sqrt(1 + gx * gx + gy * gy)
        lit = (0.35 * -gx + 0.55 * gy * -1 * -1 + 1.0) * n  # rows run downwards
        hollow = ndimage.gaussian_filter(self.lift, 0.07 / px, mode="wrap") - self.lift
        return np.clip(lit, 0.25, 1.7) * np.clip(1 - np.maximum(hollow, 0) * 9 * strength, 0.35, 1)

    def save(self, path, strength=1.0):
        picture = self.rgb * self.light(strength)[..., None]
        save(path, picture + self.glow)


def sand(base="C9AD7C", seed=2):
    """Plain from afar: only fine grain and a few pebbles, for whoever stands on it."""
    t = Tile(base, 10, pixels=512, seed=seed, variety=0.035)
    t.lift += 0.012 * t.noise(0.8, 1.0)
    stones = step(0.97, 1.02, t.noise(0.8, 0.5))
    t.lift += 0.03 * stones
    t.paint(stones, colour(base) * 0.72, 0.5)
    return t


def plaster(base="D8C096", seed=3):
    t = Tile(base, 6, pixels=512, seed=seed, variety=0.05)
    t.lift += 0.015 * t.noise(1.1, 1)
    t.paint(step(0.62, 0.95, t.noise(1.7, 3)), colour(base) * 0.86, 0.7)
    return t


def fronts(base="E4D3B2", seed=4):
    """Sixteen pieces of a house's wall, 4 by 4 metres each. The two lower rows of the picture are upper floors, the two above
    them ground floors, which stay plain, so that a tank before them stands out."""
    t = Tile(base, 16, pixels=1024, seed=seed, variety=0.04)
    base = colour(base)
    t.lift += 0.012 * t.noise(1.1, 1)
    t.paint(step(0.66, 0.95, t.noise(1.7, 4)), base * 0.84, 0.7)
    t.paint(step(0.80, 0.83, t.noise(1.7, 2.5)) * step(1.2, 0.9, np.abs(t.y % 4 - 1.0)), "B98F62", 0.55)  # bricks show below
    wood, dark, pale = "8A6848", "33291F", base * 1.07

    def arch(x, y, w, h, frame=pale, inside=dark, deep=-0.12, sill=False):
        t.rect(x - w / 2 - 0.16, y, x + w / 2 + 0.16, y + h + 0.14, frame, 0.04, round_=w * 0.45)
        t.rect(x - w / 2, y, x + w / 2, y + h, inside, deep, round_=w * 0.42, smooth=True)
        t.rect(x - w / 2 - 0.16, y - 0.02, x + w / 2 + 0.16, y + 0.35, frame, 0.04)
        t.rect(x - w / 2, y - 0.02, x + w / 2, y + 0.45, inside, 0, smooth=True)
        if sill:
            t.rect(x - w / 2 - 0.25, y - 0.16, x + w / 2 + 0.25, y, pale, 0.09)

    def boards(x, y, w, h, value, gap=0.26):
        t.rect(x - w / 2, y, x + w / 2, y + h, value, 0.02)
        for i in range(1, round(w / gap)):
            t.rect(x - w / 2 + i * gap - 0.015, y, x - w / 2 + i * gap + 0.015, y + h, colour(value) * 0.6, -0.02)

    def shutters(x, y, w, h, value):
        t.rect(x - w / 2 - 0.1, y - 0.1, x + w / 2 + 0.1, y + h + 0.1, pale, 0.04)
        t.rect(x - w / 2, y, x + w / 2, y + h, dark, -0.14, smooth=True)
        for side in (-1, 1):
            cx = x + side * (w / 2 + 0.33)
            t.rect(cx - 0.31, y - 0.05, cx + 0.31, y + h + 0.05, value, 0.10)
            for i in range(int(h / 0.2)):
                t.rect(cx - 0.24, y + 0.06 + i * 0.2, cx + 0.24, y + 0.15 + i * 0.2, colour(value) * 0.78, -0.03)
        t.rect(x - w / 2 - 0.2, y - 0.2, x + w / 2 + 0.2, y - 0.08, pale, 0.09)

    def carpet(x, y, w, h, a, b, c):
        t.rect(x - w / 2, y, x + w / 2, y + h, a, 0.05), t.rect(x - w / 2 + 0.1, y + 0.1, x + w / 2 - 0.1, y + h - 0.1, b, 0)
        t.rect(x - w / 2 + 0.18, y + 0.18, x + w / 2 - 0.18, y + h - 0.18, a, 0)
        for i in range(int((h - 0.4) / 0.42)):
            diamond = step(0.02, -0.02, np.abs(t.x - x) / w * 1.3 + np.abs(t.y - y - 0.42 - i * 0.42) - 0.19)
            t.paint(diamond, c)

    def lattice(x, y, w, h):
        t.rect(x - w / 2, y, x + w / 2, y + h, wood, 0.16)
        for i in range(int(w / 0.2)):
            for j in range(int(h / 0.2)):
                if j % 5 and i:
                    t.rect(x - w / 2 + i * 0.2 - 0.06, y + j * 0.2 - 0.06, x - w / 2 + i * 0.2 + 0.06, y + j * 0.2 + 0.06, dark, -0.04)

    # Upper floors: y from 0 to 8
    shutters(2, 1.1, 1.0, 1.6, "4E8C8A")
    arch(6, 0.05, 1.5, 2.5), boards(6.42, 0.05, 0.62, 2.0, "5C8FA0")  # the door to a balcony
    lattice(10, 0.8, 1.9, 2.2), t.rect(8.9, 3.0, 11.1, 3.15, wood, 0.16), t.rect(8.95, 0.6, 11.05, 0.8, wood, 0.12)
    shutters(14, 1.3, 0.9, 1.4, "4E8C8A"), carpet(14, 0.1, 1.1, 1.12, "A33A2C", "E0B560", "2E4A63")
    for x in (1.25, 2.75):
        arch(x, 5.0, 0.8, 1.9, sill=True)
    shutters(6, 5.2, 1.0, 1.5, "A8643C")
    arch(10, 5.0, 1.3, 1.7, sill=True), carpet(10, 4.1, 1.2, 0.95, "35597A", "E6D3A0", "B4432F")
    shutters(14, 5.2, 1.0, 1.5, "6C8A4E")
    for y in (3.55, 7.55):  # beam ends, and a ledge below the roof
        for i in range(16):
            t.rect(0.42 + i, y, 0.58 + i, y + 0.16, "7A5A3C", 0.12)
    # Ground floors: y from 8 to 16
    arch(2, 8.0, 1.3, 2.3, pale, "9B7B58", -0.08), boards(2, 8.0, 1.24, 1.7, "9B7B58")
    t.rect(5.3, 9.9, 5.9, 10.6, "4A3B2D", -0.1), t.rect(6.3, 9.9, 6.9, 10.6, "4A3B2D", -0.1)
    arch(10, 8.0, 2.4, 2.7, pale, "5A4734", -0.2)  # a shop
    for i in range(3):
        t.rect(8.9, 8.35 + i * 0.62, 11.1, 8.43 + i * 0.62, "B08F66", 0.05)
        for k in range(5):
            t.rect(9.02 + k * 0.42, 8.43 + i * 0.62, 9.3 + k * 0.42, 8.74 + i * 0.62 - 0.1 * (k % 2), ("B8794E", "C9A46C", "8C9A78", "A9705A", "C4B08A")[(k + i * 2) % 5], 0.05, round_=0.08)
    t.rect(13.5, 9.6, 14.5, 10.7, "4A3B2D", -0.12), t.rect(13.3, 9.45, 14.7, 9.6, pale, 0.08)
    t.rect(1.2, 12.0, 2.8, 14.5, pale, 0.05), t.rect(1.36, 12.0, 2.64, 14.35, "A58A66", -0.1), boards(2, 12.0, 1.24, 2.3, "A58A66")
    for x in (5.2, 6.4):
        arch(x, 13.3, 0.6, 1.1, sill=True)
    t.rect(9.2, 13.9, 10.8, 14.4, "4A3B2D", -0.1)
    for i in range(6):
        t.rect(9.3 + i * 0.27, 13.9, 9.36 + i * 0.27, 14.4, wood, 0.05)
    arch(14, 12.0, 1.2, 2.2, pale, "7F9A97", -0.08), boards(14, 12.0, 1.14, 1.6, "7F9A97")
    for y in (8, 12):
        t.paint(step(1.0, 0.0, t.y - y) * (t.y >= y), base * 0.72, 0.45)
        t.rect(-1, y + 3.72, 17, y + 3.9, pale, 0.07)
    return t


def boulder(base="C9A67A", seed=19, layers=0.35):
    """Rock in layers."""
    t = Tile(base, 8, pixels=512, seed=seed, variety=0.06)
    t.lift += 0.35 * t.noise(1.5, 3, (1, layers)) + 0.05 * t.noise(0.9, 1)
    t.rgb *= (0.9 + 0.2 * t.noise(1.2, 2, (1, 0.12)))[..., None]
    t.paint(step(0.012, 0.0, np.abs(t.noise(1.7, 3) - 0.5)), colour(base) * 0.6, 0.5)
    return t


def stone(base="BFA377", seed=5, w=1.0, h=0.5):
    t = Tile(base, 6, pixels=512, seed=seed, variety=0.06)
    t.blocks(w, h, 0.03, 0.025, rough=0.05, variety=0.09)
    t.lift += 0.02 * t.noise(1.0, 0.8)
    t.paint(np.ones(t.shape), base, 0.45)
    return t


def planks(base="8A6A44", seed=7, width=0.25):
    t = Tile(base, 3, pixels=512, seed=seed)
    t.rgb *= (0.82 + 0.36 * t.noise(1.1, 1, (1, 0.06)))[..., None]
    t.blocks(width, 3, 0.012, 0.02, variety=0.22)
    return t


def cloth(a="B5452F", b="E2CFA3", seed=8):
    t = Tile(b, 3, pixels=256, seed=seed)
    t.paint((np.sin(2 * np.pi * t.x / 0.75) > 0).astype(float), a)
    t.lift += 0.06 * np.sin(2 * np.pi * t.x / 1.5) + 0.02 * t.noise(1.5, 1)
    return t


def snow(base="E4EBF2", seed=9):
    t = Tile(base, 10, pixels=512, seed=seed, variety=0.02)
    t.lift += 0.05 * t.noise(1.9, 4) + 0.006 * t.noise(0.8, 0.4)
    return t


def ice(seed=10):
    t = Tile("B2CAD6", 16, pixels=512, seed=seed, variety=0.05)
    for _ in range(3):
        crack = np.abs(t.noise(1.7, 9) - 0.5)
        t.paint(step(0.008, 0.0, crack), "E6F2F7", 0.5)
    t.paint(step(0.55, 0.75, t.noise(1.5, 6)), "E0EAF0", 0.6)
    return t


def concrete(base="9A9C98", seed=11, slab=4.0, size=8.0, pixels=512, stain="5E5F5C", amount=0.35):
    t = Tile(base, size, pixels=pixels, seed=seed, variety=0.08)
    t.lift += 0.012 * t.noise(0.9, 1)
    if slab:
        t.blocks(slab, slab, 0.03, 0.02, shift=0, variety=0.06)
    t.stains(stain, amount, stretch=(1, 1))
    return t


def sheet(base="6F7D86", seed=12, rust="6B4027", windows=False, roller=False):
    """A wall of corrugated sheet on a concrete foot."""
    t = Tile(base, 8, 8, pixels=512, seed=seed, variety=0.08)
    t.ribs(0.25, 0.035)
    t.stains(rust, 0.35)
    t.rect(-1, -0.2, 9, 0.9, "8A8A85", 0.06)
    if windows:
        for i in range(3):
            x = 0.6 + i * 2.5
            t.rect(x - 0.08, 5.0, x + 1.88, 6.7, "3F4A50", 0.08)
            for a in range(3):
                for b in range(2):
                    lit = t.random.random() < 0.3
                    m = t.rect(x + 0.04 + a * 0.6, 5.1 + b * 0.78, x + 0.56 + a * 0.6, 5.8 + b * 0.78, "C9A45C" if lit else "27353D", -0.08)
                    t.glow += (m * 0.25 * lit)[..., None] * colour("FFC266")
    if roller:
        t.rect(1.3, -0.2, 6.7, 4.6, "55595B", 0.08)
        t.rect(1.5, -0.2, 6.5, 4.4, roller if isinstance(roller, str) else "B08A3A", -0.1)
        for i in range(15):
            t.rect(1.5, 0.28 * i, 6.5, 0.28 * i + 0.04, None, -0.04)
        t.stains(rust, 0.25)
    return t


def containers(seed=13):
    """Four containers' sides, one above the other, each 12 by 2.6 metres."""
    t = Tile("A33B2A", 12, 10.4, pixels=1024, seed=seed, variety=0.06)
    t.ribs(0.30, 0.035)
    for i, (c, name) in enumerate((("9E3B2B", 0), ("2F5F82", 1), ("4C7048", 2), ("B4BABC", 3))):
        y = i * 2.6
        t.paint(((t.y >= y) & (t.y < y + 2.6)).astype(float), c, 0.9)
        t.rect(-0.1, y, 12.1, y + 0.16, colour(c) * 0.6, 0.05), t.rect(-0.1, y + 2.44, 12.1, y + 2.6, colour(c) * 0.75, 0.05)
        for x in (0, 5.92, 11.84):
            t.rect(x, y, x + 0.16, y + 2.6, colour(c) * 0.7, 0.05)
        t.rect(1.0, y + 1.5, 3.6, y + 2.05, "E8E4D6", 0, soft=0.01), t.rect(1.1, y + 1.6, 3.5, y + 1.95, c, 0, soft=0.01)
    t.stains("5B3A26", 0.4)
    return t


def bricks(seed=18):
    """Sooty brickwork, with a ring of iron now and then."""
    t = Tile("7E4A38", 8, 8, pixels=512, seed=seed, variety=0.1)
    t.blocks(0.32, 0.16, 0.014, 0.015, variety=0.16)
    t.stains("2E2420", 0.6)
    for y in (1.9, 5.9):
        t.rect(-0.2, y, 8.2, y + 0.22, "3A3330", 0.05, smooth=True)
    return t


def brick_hall(seed=14):
    """A hall's wall: plain render as high as a tank, brick piers and tall windows above; in a few of them a fire shows."""
    t = Tile("96604A", 8, 8, pixels=1024, seed=seed, variety=0.08)
    t.blocks(0.32, 0.16, 0.014, 0.012, variety=0.12)
    for i in range(2):
        x = 0.9 + i * 4
        t.rect(x - 0.2, 3.5, x + 2.4, 7.1, "7E4C3A", 0.08, round_=0.3)
        t.rect(x, 3.7, x + 2.2, 6.9, "2F2C2C", -0.09, round_=0.25, smooth=True)
        for a in range(3):
            for b in range(4):
                lit = i == 1 and b < 2 and (a + b) % 3 != 1
                m = t.rect(x + 0.08 + a * 0.72, 3.8 + b * 0.78, x + 0.68 + a * 0.72, 4.46 + b * 0.78, "E08A35" if lit else "5C6B78", 0)
                t.glow += (m * lit * 0.3)[..., None] * colour("FFA040")
    for x in (0, 4):
        t.rect(x - 0.35, -0.2, x + 0.35, 8.2, None, 0.12)
    t.rect(7.65, -0.2, 8.2, 8.2, None, 0.12)
    t.stains("4A3A34", 0.4)
    t.rect(-0.2, 7.5, 8.2, 8.2, "A59C92", 0.1)
    t.rect(-0.2, -0.2, 8.2, 3.2, "ADA397", 0.05, smooth=True), t.rect(-0.2, 3.1, 8.2, 3.3, "C0B6A8", 0.1)
    t.paint(step(0.62, 0.95, t.noise(1.7, 3)) * (t.y < 3.1), "94897E", 0.6), t.paint(step(0.8, 0.0, t.y), "7F766E", 0.5)
    return t


def plate(base="5E5A55", seed=15, rust=0.6, rivets=True, stain="7A4526"):
    """Riveted steel."""
    t = Tile(base, 4, pixels=512, seed=seed, variety=0.1)
    t.blocks(2, 2, 0.02, 0.015, variety=0.06)
    if rivets:
        for y in (0.09, 1.91, 2.09, 3.91):
            for x in range(16):
                t.lift += 0.03 * np.exp(-(((t.x - 0.125 - x * 0.25) ** 2 + (t.y - y) ** 2) / 0.0009))
    t.stains(stain, rust)
    if stain == "7A4526":
        t.stains("3A2A22", 0.3)
    return t


def ember(seed=17):
    """Molten, below a broken crust."""
    t = Tile("FF9A32", 6, pixels=256, seed=seed, variety=0.2)
    t.paint(step(0.55, 0.8, t.noise(1.5, 2)), "FFD878", 0.8)
    t.paint(step(0.56, 0.40, t.noise(1.3, 1.5)), "C23C12", 0.8)
    crust = step(0.60, 0.66, t.noise(1.4, 2.5))
    t.paint(crust, "3A2A26", 0.9)
    t.lift += 0.04 * crust
    return t


class Ridge:
    """What stands on the horizon. `height` in degrees; `haze` says how far away it is."""

    def __init__(self, dark, lit, height, haze, kind="peaks"):
        self.dark, self.lit, self.height, self.haze, self.kind = colour(dark), colour(lit), height, haze, kind

    def outline(self, random, n):
        def wave(slope, low, high):
            f = np.fft.rfftfreq(n) * n
            f[0] = 1
            field = np.fft.irfft(np.fft.rfft(random.standard_normal(n)) * f ** -slope * (f > low) * (f < high), n)
            return field / field.std()
        if self.kind == "mesas":  # flat tops above steep sides
            form = wave(0.9, 2, 26)
            return self.height * (0.30 + 0.62 * step(0.35, 0.75, form) + 0.28 * step(-0.5, 0.0, form) + 0.02 * wave(0.6, 40, 400)) / 1.2
        if self.kind == "works":  # roofs and chimneys
            tops = np.repeat(random.uniform(0.15, 0.5, n // 24 + 1), 24)[:n] + np.tile(np.linspace(0, 0.10, 12), n // 12 + 1)[:n] * np.repeat(random.random(n // 96 + 1) > 0.5, 96)[:n]
            for at in random.integers(20, n - 20, n // 110):
                wide, high = random.integers(3, 6), random.uniform(0.6, 1.0)
                tops[at:at + wide] = high
            return self.height * tops
        form = 1 - np.abs(wave(1.35, 2, 500)) * 0.55
        return self.height * np.clip(0.35 + 0.5 * form + 0.2 * wave(1.2, 1, 9), 0.12, 1.2)


def panorama(top, horizon, cloud, seed, heights, rows, sun, ridges, clouds=0.5, wind=30, haze=None, size=(512, 2048), shade=None):
    """The whole round of the sky in two strips, the northern half above; `heights` in degrees lie at `rows` of each.
    `sun`: (direction in degrees, height, colour, glare)."""
    random = np.random.default_rng(seed)
    h, w = size
    x, y = np.meshgrid((np.arange(w) + 0.5) / w, np.arange(h // 2) + 0.5)
    high = np.radians(np.interp((0.992 - y / (h // 2)) / 0.984, rows, heights))
    high = np.concatenate([high, high])
    around = np.concatenate([np.pi * (k + (x - 0.001) / 0.998) for k in range(2)])
    top, horizon, cloud, haze = colour(top), colour(horizon), colour(cloud), colour(haze or horizon)
    angle, sun_height, sun_colour, glare = sun
    angle, sun_height, sun_colour = np.radians(angle), np.radians(sun_height), colour(sun_colour)
    up = np.clip(high, 0, None)
    facing = np.cos(around - angle)  # 1 towards the sun
    away = np.arccos(np.clip(np.cos(high) * np.cos(sun_height) * facing + np.sin(high) * np.sin(sun_height), -1, 1))
    rgb = horizon + (top - horizon) * (1 - np.exp(-up / 0.33))[..., None]
    low = haze + (sun_colour - haze) * (0.75 * step(-0.2, 1.0, facing) * glare)[..., None]
    rgb = rgb + (low - rgb) * np.exp(-(up / 0.16) ** 1.3)[..., None]
    # Clouds lie on a plane above and run with the wind.
    field = Tile("FFFFFF", 16, pixels=1024, seed=seed, variety=0)
    thick, fine = field.noise(1.9, 5, (0.35, 1.5)), field.noise(1.35, 1.5, (0.45, 1.3))
    dense = thick + 0.45 * (fine - 0.5)
    far = 1 / (np.sin(up) + 0.10)
    c, s = np.cos(np.radians(wind)), np.sin(np.radians(wind))
    px, py = np.cos(around) * np.cos(up) * far * 1.3, np.sin(around) * np.cos(up) * far * 1.3
    place = [(px * s - py * c) * 64 % 1024, (px * c + py * s) * 64 % 1024]
    cover = ndimage.map_coordinates(dense, place, order=1, mode="grid-wrap")
    towards = [place[0] + 9 * np.sin(np.radians(wind) - angle), place[1] + 9 * np.cos(np.radians(wind) - angle)]
    beyond = ndimage.map_coordinates(dense, towards, order=1, mode="grid-wrap")
    mask = step(0.66 - clouds * 0.3, 0.98 - clouds * 0.3, cover) * step(0.03, 0.16, up)
    under = colour(shade) if shade else cloud * 0.74
    lit = np.clip(0.62 + (cover - beyond) * 3.2 + 0.25 * np.exp(-away / 0.5), 0, 1)
    rgb = rgb + (under + (cloud - under) * lit[..., None] - rgb) * (mask * 0.9)[..., None]
    rgb = rgb + sun_colour * (np.exp(-(away / 0.035) ** 4) * 0.9 + glare * 0.55 * np.exp(-away / 0.22))[..., None] * (1 - 0.6 * mask)[..., None]
    # Ridges, the farthest first, each in more of the air's colour towards its foot
    n = 4096
    rough = field.noise(1.3, 1.2, (1, 0.5))
    for ridge in ridges:
        line = np.radians(ridge.outline(random, n))
        at = around / (2 * np.pi) * n
        edge = np.interp(at, np.arange(n + 1), np.append(line, line[0]))
        there = step(-0.0022, 0.0022, edge - high)
        down = np.clip((edge - high) / max(line.max(), 1e-6), 0, 1)
        grain = ndimage.map_coordinates(rough, [(high * 330 + 40 * down) % 1024, at * 0.25 % 1024], order=1, mode="grid-wrap")
        if ridge.kind == "mesas":  # layers of rock
            light = 0.55 + 0.35 * facing * -1 + 0.10 * np.sin(high * 210 + 2 * grain) + (grain - 0.5) * 0.5
        elif ridge.kind == "works":
            light = np.zeros_like(high) + 0.25 - 0.2 * facing
        else:
            # Lower ridges stand before the highest one; each has sunny and shaded sides.
            light = np.zeros_like(high)
            for k in range(9):
                crest = ndimage.gaussian_filter1d(random.standard_normal(n), 15, mode="wrap")
                crest = line * (1 - k / 9) + (k > 0) * line.max() * 0.17 * (1.2 - np.abs(crest / crest.std()))
                lean = ndimage.gaussian_filter1d(np.gradient(crest), 1.5, mode="wrap") * n / (2 * np.pi)
                side = np.interp(at, np.arange(n + 1), np.append(lean, lean[0])) * -np.sin(around - angle)
                over = np.interp(at, np.arange(n + 1), np.append(crest, crest[0])) - high
                light += (0.5 + 0.42 * np.tanh(side * 2.0) - 0.12 * facing - light) * step(-0.002, 0.002, over)
            light = light + (grain - 0.5) * 0.35
        value = ridge.dark + (ridge.lit - ridge.dark) * np.clip(light, 0, 1)[..., None]
        air = np.clip(ridge.haze + (0.85 - ridge.haze) * down ** 1.2 * 0.9, 0, 0.97)
        value = value + (low - value) * air[..., None]
        rgb = rgb + (value - rgb) * there[..., None]
    rgb = np.where((high < -0.01)[..., None], low, rgb)
    t = Tile("000000", 8, 2, pixels=w, seed=seed, variety=0)
    t.rgb = np.clip(rgb, 0, 1)
    return t
