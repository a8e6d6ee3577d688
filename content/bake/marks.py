"""What tells one tank from another at a distance: camouflage, bands and numbers. All of it is paint, and wears like paint."""

import numpy as np
from PIL import Image, ImageDraw, ImageFont

from paint import colour, mix, step

FONT = "/usr/share/fonts/truetype/roboto/unhinted/RobotoCondensed-Bold.ttf"


def mask(p, n, cloud):
    """Two stripes from the nose over the roof."""
    return step(0.07, 0.055, np.abs(np.abs(p[:, 0]) - 0.27) - 0.06) * step(0.1, 0.25, n[:, 2] + 0.6 * n[:, 1])


def spots(p, n, cloud):
    """Rings with a lighter middle."""
    at = cloud(p, 2.1)
    return step(0.60, 0.615, at) * (1 - 0.75 * step(0.70, 0.72, at))


def patches(p, n, cloud):
    return step(0.515, 0.53, cloud(p, 9))


def slanted(p, n, cloud):
    way = p[:, 1] + 0.7 * p[:, 2] + 0.9 * (cloud(p, 7) - 0.5)
    return step(0.25, 0.3, np.sin(way * 2.4))


def saddle(p, n, cloud):
    """A dark back with a ragged edge."""
    return step(0.5, 0.56, 0.62 * np.clip(n[:, 2], 0, 1) + 0.9 * (cloud(p, 3) - 0.5) + 0.15)


def zigzag(p, n, cloud):
    way = np.abs((p[:, 1] / 1.25) % 1 - 0.5) * 0.62
    height = np.where(p[:, 2] > 1.6, 1.95, 0.86)
    return step(0.085, 0.07, np.abs(p[:, 2] - height - way + 0.05)) * step(0.5, 0.6, np.abs(n[:, 0]))


def whitewash(p, n, cloud):
    """Brushed on for a winter, and half gone."""
    return 0.92 * step(0.33, 0.47, cloud(p, 3.4) + 0.5 * (cloud(p, 9) - 0.5))


def number(x, rgb, parts, text, y, z, size, tint):
    """On both sides of the turret, to be read from each."""
    font = ImageFont.truetype(FONT, 160)
    left, top, right, bottom = font.getbbox(text)
    picture = Image.new("L", (right - left + 8, bottom - top + 8))
    ImageDraw.Draw(picture).text((4 - left, 4 - top), text, 255, font)
    letters = np.asarray(picture, np.float32) / 255
    scale = letters.shape[0] / size
    side = np.sign(x.flat[:, 0])
    u = (x.place[:, 1] - y) * side * scale + letters.shape[1] / 2
    v = (z - x.place[:, 2]) * scale + letters.shape[0] / 2
    there = parts & (np.abs(x.flat[:, 0]) > 0.5) & (u >= 0) & (v >= 0) & (u < letters.shape[1]) & (v < letters.shape[0])
    rgb[there] = mix(rgb[there], colour(tint), letters[v[there].astype(int), u[there].astype(int)])


def add_marks(x, model, rgb, painted, cloud):
    look = model.paint
    if "camouflage" in look:
        kind, tint = look["camouflage"]
        rgb[painted] = mix(rgb[painted], colour(tint), kind(x.place[painted], x.flat[painted], cloud))
    turret = np.array([q["mesh"] == "turret" and q["kind"] == "armour" for q in model.parts])[x.part]
    for low, high, tint in look.get("bands", ()):  # around the turret
        z = x.place[turret, 2]
        rgb[turret] = mix(rgb[turret], colour(tint), step(low - 0.01, low, z) * step(high + 0.01, high, z))
    for low, high, tint in look.get("rings", ()):  # around the gun
        there = np.array([q["kind"] == "gun" for q in model.parts])[x.part]
        y = x.place[there, 1]
        rgb[there] = mix(rgb[there], colour(tint), step(low - 0.01, low, y) * step(high + 0.01, high, y))
    if "number" in look:
        number(x, rgb, turret & np.array([len(q["copies"]) == 1 for q in model.parts])[x.part], *look["number"])
    hazard = np.array([q["tint"] == "hazard" for q in model.parts])[x.part]
    stripes = (np.abs(x.place[hazard, 0]) + x.place[hazard, 2]) / 0.42 % 1 < 0.5
    rgb[hazard] = np.where(stripes[:, None], colour("E0A21A"), colour("26282A"))
    red = np.array([q["tint"] == "red" for q in model.parts])[x.part]
    rgb[red] = colour("B3261C")
