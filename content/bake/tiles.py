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


def sand(base="C9AD7C", seed=2, pebbles=0.35):
    t = Tile(base, 9, pixels=512, seed=seed, variety=0.10)
    t.lift += 0.05 * t.noise(1.3, 3) + 0.02 * np.sin(2 * np.pi * (t.y / 9 * 22 + 1.2 * t.noise(2.2, 6)))
    stones = step(0.86, 0.92, t.noise(0.9, 0.7))
    t.lift += 0.05 * stones
    t.paint(stones, colour(base) * 0.7, pebbles)
    t.paint(step(0.5, 0.8, t.noise(1.5, 4)), colour(base) * 0.86, 0.5)
    return t


def plaster(base="D8C096", seed=3):
    t = Tile(base, 6, pixels=512, seed=seed, variety=0.08)
    t.lift += 0.02 * t.noise(1.1, 1)
    broken = step(0.73, 0.78, t.noise(1.7, 2))
    bricks = Tile("A67C52", 6, pixels=512, seed=seed + 1)
    bricks.blocks(0.4, 0.2, 0.02, 0.02)
    t.rgb = mix(t.rgb, bricks.rgb, broken[..., None])
    t.lift += bricks.lift * broken - 0.04 * broken
    t.stains("8B7350", 0.35, None)
    return t


def house(base="D8C096", seed=4, shutters="4F7A7A", door="6B4A2E"):
    """Four by four metres of wall with a window or a door in each half."""
    t = Tile(base, 8, 4, pixels=1024, seed=seed, variety=0.08)
    t.lift += 0.015 * t.noise(1.1, 1)
    broken = step(0.76, 0.8, t.noise(1.7, 2))
    bricks = Tile("A67C52", 8, 4, pixels=1024, seed=seed + 1)
    bricks.blocks(0.4, 0.2, 0.02, 0.02)
    t.rgb = mix(t.rgb, bricks.rgb, broken[..., None])
    t.lift -= 0.03 * broken
    for x in (1.35, ):
        t.rect(x - 0.12, 1.3, x + 1.42, 3.1, colour(base) * 0.82, 0.05)
        t.rect(x, 1.42, x + 1.3, 2.98, "241C16", -0.16)
        for side in (-0.62, 1.24):
            t.rect(x + side, 1.35, x + side + 0.68, 3.05, shutters, 0.14)
            for i in range(9):
                t.rect(x + side + 0.08, 1.45 + i * 0.175, x + side + 0.6, 1.54 + i * 0.175, None, -0.03)
        t.rect(x - 0.2, 1.18, x + 1.5, 1.3, colour(base) * 1.08, 0.09)
    t.rect(5.3, -0.2, 6.9, 2.75, colour(base) * 0.8, 0.06, round_=0.5)
    t.rect(5.48, -0.2, 6.72, 2.55, door, -0.12, round_=0.45)
    for i in range(4):
        t.rect(5.52 + i * 0.31, 0, 5.54 + i * 0.31, 2.5, "2A1C12", -0.03)
    for i in range(5):  # beam ends
        t.rect(0.6 + i * 1.6, 3.5, 0.78 + i * 1.6, 3.68, "6A4A2E", 0.14)
    t.stains("8B7350", 0.3), t.paint(step(0.9, 0.0, t.y), colour(base) * 0.62, 0.6)
    return t


def stone(base="BFA377", seed=5, w=1.0, h=0.5):
    t = Tile(base, 6, pixels=512, seed=seed)
    t.blocks(w, h, 0.035, 0.05, rough=0.05)
    t.lift += 0.03 * t.noise(1.0, 0.8)
    return t


def flat_roof(base="CDB58A", seed=6):
    t = Tile(base, 6, pixels=512, seed=seed, variety=0.1)
    t.lift += 0.02 * t.noise(1.2, 1)
    t.stains("8F7954", 0.4, stretch=(1, 1))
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


def snow(seed=9):
    t = Tile("DDE6EE", 10, pixels=512, seed=seed, variety=0.04)
    t.lift += 0.10 * t.noise(1.6, 4) + 0.015 * t.noise(0.7, 0.4)
    dirt = step(0.70, 0.95, t.noise(1.3, 4))
    t.paint(dirt, "9AA2A8", 0.45)
    return t


def ice(seed=10):
    t = Tile("9FBFCE", 16, pixels=512, seed=seed, variety=0.1)
    for _ in range(3):
        crack = np.abs(t.noise(1.7, 9) - 0.5)
        t.paint(step(0.008, 0.0, crack), "E6F2F7", 0.9)
    t.paint(step(0.55, 0.75, t.noise(1.5, 6)), "E4ECF1", 0.85)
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
    for i, (c, name) in enumerate((("9E3B2B", 0), ("2F5F82", 1), ("4C7048", 2), ("C58A2C", 3))):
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
    """A hall's wall: brick piers and tall windows with fire behind them."""
    t = Tile("7E4A38", 8, 8, pixels=1024, seed=seed, variety=0.1)
    t.blocks(0.32, 0.16, 0.014, 0.015, variety=0.16)
    for i in range(2):
        x = 0.9 + i * 4
        t.rect(x - 0.2, 1.6, x + 2.4, 6.9, "6A3E30", 0.08, round_=0.3)
        t.rect(x, 1.8, x + 2.2, 6.7, "2B2623", -0.09, round_=0.25, smooth=True)
        for a in range(3):
            for b in range(6):
                lit = t.random.random()
                m = t.rect(x + 0.08 + a * 0.72, 1.9 + b * 0.8, x + 0.68 + a * 0.72, 2.58 + b * 0.8, "3A4246" if lit > 0.45 else "E08A35", 0)
                t.glow += (m * (lit <= 0.45) * 0.35 * (1 - b * 0.1))[..., None] * colour("FFA040")
    for x in (0, 4):
        t.rect(x - 0.35, -0.2, x + 0.35, 8.2, None, 0.16)
    t.rect(7.65, -0.2, 8.2, 8.2, None, 0.16)
    t.rect(-0.2, 7.5, 8.2, 8.2, "8A8278", 0.12), t.rect(-0.2, -0.2, 8.2, 0.7, "77716A", 0.1)
    t.stains("2E2420", 0.45)
    return t


def plate(base="5E5A55", seed=15, rust=0.6, rivets=True):
    """Riveted steel."""
    t = Tile(base, 4, pixels=512, seed=seed, variety=0.1)
    t.blocks(2, 2, 0.02, 0.015, variety=0.06)
    if rivets:
        for y in (0.09, 1.91, 2.09, 3.91):
            for x in range(16):
                t.lift += 0.03 * np.exp(-(((t.x - 0.125 - x * 0.25) ** 2 + (t.y - y) ** 2) / 0.0009))
    t.stains("7A4526", rust), t.stains("3A2A22", 0.3)
    return t


def gravel(base="5F5A55", seed=16):
    t = Tile(base, 7, pixels=512, seed=seed, variety=0.12)
    stones = t.noise(0.55, 0.5)
    t.lift += 0.10 * stones + 0.03 * t.noise(1.5, 3)
    t.rgb *= (0.7 + 0.6 * stones)[..., None]
    t.paint(step(0.55, 0.8, t.noise(1.5, 3)), "3A3633", 0.6)
    return t


def rock(base="4A4340", seed=17, glow=False):
    t = Tile(base, 8, pixels=512, seed=seed, variety=0.15)
    t.lift += 0.7 * t.noise(1.5, 4) + 0.12 * t.noise(0.9, 1)
    if glow:
        vein = step(0.03, 0.0, np.abs(t.noise(1.6, 3) - 0.42)) * step(0.5, 0.65, t.noise(1.6, 5))
        t.glow += vein[..., None] * colour("FF6A1E") * 0.9
    return t


def sky(top, horizon, cloud, seed, clouds=0.5, sun=None, hills=None, size=(512, 2048), low=None):
    """A panorama: the lower edge is a little below the horizon."""
    t = Tile("000000", 8, 2, pixels=size[1], seed=seed, variety=0)
    h = np.clip((t.y - 0.12) / 1.88, 0, 1)
    top, horizon, cloud = colour(top), colour(horizon), colour(cloud)
    rgb = horizon + (top - horizon) * (h ** 0.55)[..., None]
    if low is not None:
        rgb = rgb + (colour(low) - rgb) * np.exp(-(h / 0.10) ** 2)[..., None]
    cover = t.noise(1.75, 2.2, (0.55, 1.6))
    veil = t.noise(1.5, 3, (0.3, 2.2))
    mask = step(0.62 - clouds * 0.25, 0.95 - clouds * 0.25, cover + 0.25 * (veil - 0.5)) * step(0.02, 0.18, h)
    above = np.roll(cover, -6, 0)
    bright = np.clip(0.92 + (cover - above) * 3.5, 0.72, 1.18)
    rgb = rgb + (cloud * bright[..., None] - rgb) * (mask * 0.85)[..., None]
    if sun is not None:
        x, y, value, glare = sun
        away = np.hypot((np.abs(t.x - x)), (t.y - y))
        rgb = rgb + colour(value) * (np.exp(-(away / 0.045) ** 2) * 0.9 + glare * np.exp(-away / 0.35))[..., None]
    if hills is not None:
        value, height = hills
        waves = sum(np.sin(2 * np.pi * (k * t.x / 8 + t.random.random())) * t.random.normal() / k ** 1.15 for k in range(2, 60))
        ridge = 0.13 + height * (0.35 + 0.45 * waves / np.abs(waves).max())
        far = step(ridge + 0.006, ridge - 0.006, t.y)
        rgb = rgb + (colour(value) - rgb) * (far * 0.8)[..., None]
    t.rgb = np.clip(rgb, 0, 1)
    return t
