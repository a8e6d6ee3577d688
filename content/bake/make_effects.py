"""make_effects.py OUT [PICTURE...]: the pictures that effects are made of.

Smoke and fire are clouds in space. They are seen from far away and lit from straight above, so adding up along the
axes of a grid renders them, without the grain that a path tracer leaves."""

import sys
from math import pi
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parent))

import numpy as np
from PIL import Image
from scipy import ndimage

from paint import Noise, colour, step

DEPTH = 112
HEAT = np.array([0, 0.18, 0.36, 0.55, 0.75, 1])  # and how it glows
GLOW = np.array([[0.05, 0.03, 0.03], [0.28, 0.05, 0.02], [0.85, 0.22, 0.03], [1, 0.55, 0.1], [1, 0.85, 0.4], [1, 0.98, 0.85]])


def space(width, height, half=1.0):
    """The places of a grid: x to the right, y away from the eye, z up; `half` is half its width."""
    side = lambda n, reach: ((np.arange(n, dtype=np.float32) + 0.5) / n * 2 - 1) * reach
    return np.stack(np.meshgrid(side(width, half), side(DEPTH, half), side(height, half * height / width), indexing="ij"), -1)


def clouds(seed, points, period, slope):
    return Noise(seed, slope=slope, n=128)(points.reshape(-1, 3), period).reshape(points.shape[:-1])


def swirls(seed, points, period, slope):
    return np.stack([clouds(seed + i, points, period, slope) for i in range(3)], -1) - 0.5


def heap(random, points, count=12, reach=0.45, size=0.36):
    """How deep each place lies inside balls that melt together."""
    depth = np.full(points.shape[:-1], -9, np.float32)
    for i in range(count):
        away = random.standard_normal(3)
        center = (away * reach * random.uniform(0.5, 1) / np.linalg.norm(away) * (i > 0)).astype(np.float32)
        radius = size * random.uniform(0.6, 1.1) * (1 if i else 1.3)
        depth = np.logaddexp(depth * 16, (radius - np.linalg.norm(points - center, axis=-1)) * 16) / 16
    return depth


def seen(density, value, half):
    """What the eye sees of a cloud, from row 0 on top: the mean value of what shows, and how much that covers."""
    length = 2 * half / DEPTH
    through = np.exp(-np.cumsum(density, 1) * length)
    cover = 1 - through[:, -1]
    return ((density * through * length * value).sum(1) / np.maximum(cover, 1e-4)).T[::-1], cover.T[::-1]


def puff(seed, thickness, edge=0.22):
    """A ball of boiling cloud: (places, swirls, how deep inside, density)."""
    points = space(256, 256, 0.8)
    turned = swirls(seed * 10, points, 2.2, 1.6)
    folds = np.abs(clouds(seed * 10 + 4, points + turned * 0.3, 1.8, 1.3) - 0.5) * 2
    inside = heap(np.random.default_rng(seed), points + turned * 0.47) + 0.3 * (folds - 0.25)
    density = step(-0.02, edge, inside) ** 1.3 * thickness * (0.4 + 1.2 * clouds(seed * 10 + 5, points, 1.6, 1.5))
    density *= step(0.79, 0.55, np.linalg.norm(points[..., [0, 2]], axis=-1))  # a quad has no room for more
    return points, turned, inside, folds, density


def smoke(seed):
    *_, density = puff(seed, 11)
    above = np.cumsum(density[..., ::-1], 2)[..., ::-1] * 1.6 / 256
    light, cover = seen(density, 0.44 * np.exp(-0.7 * above) + 0.26 * np.exp(-0.15 * above) + 0.36, 0.8)
    return np.repeat(light[..., None], 3, -1), cover


def glowing(heat):
    return np.stack([np.interp(heat, HEAT, GLOW[:, c]) for c in range(3)], -1)


def fire(seed):
    points, turned, inside, folds, density = puff(seed, 17, 0.32)
    heat = 0.5 + 1.6 * (clouds(seed * 10 + 6, points + turned * 0.4, 1.5, 1.4) - 0.5) + 0.95 * inside.clip(0, 0.4) - 0.25 * folds - 0.1 * points[..., 2]
    heat, cover = seen(density, heat, 0.8)
    return glowing(heat), cover


def flame(seed):
    points = space(128, 256)
    high = (points[..., 2] + 2) / 4
    tall = points * np.array([1, 1, 0.42], np.float32)
    turned = swirls(seed * 10, tall, 4, 2.2)
    away = np.linalg.norm(points[..., :2] + turned[..., :2] * (0.15 + 1.3 * high[..., None]), axis=-1)
    inside = 0.68 * np.sin(pi * (high * 0.88 + 0.12) ** 0.7) ** 0.9 - away + (clouds(seed * 10 + 4, tall + turned * 0.4, 4, 1.9) - 0.55) * 1.2 * (high + 0.15)
    density = step(0, 0.35, inside) * 8 * step(1, 0.7, np.abs(points[..., 0])) * step(1, 0.8, high) * step(0, 0.2, high)
    heat = 0.26 + 1.5 * inside.clip(0, 0.6) + clouds(seed * 10 + 6, tall, 2.4, 1.8) - 0.5 - 0.15 * (high - 0.3)
    heat, cover = seen(density, heat, 1)
    return glowing(heat), cover


def plane(width, height=None):
    """x to the right and y up, from -1 to 1."""
    height = height or width
    return np.meshgrid((np.arange(width) + 0.5) / width * 2 - 1, 1 - (np.arange(height) + 0.5) / height * 2)


def tinted(inner, outer, share):
    return colour(inner) + (colour(outer) - colour(inner)) * np.clip(share, 0, 1)[..., None]


def around(seed, angle, count):
    """A value for each direction, without a seam."""
    random = np.random.default_rng(seed)
    waves = [(k, random.uniform(0, 2 * pi), random.uniform(0.4, 1)) for k in range(2, count)]
    return sum(a * np.sin(k * angle + p) for k, p, a in waves) / np.sqrt(sum(a * a for _, _, a in waves) / 2)


def glow():
    r = np.hypot(*plane(64))
    return tinted("FFFFFF", "FFFFFF", r), np.clip(np.exp(-4 * r * r) - np.exp(-4), 0, 1) ** 1.2 * step(1, 0.7, r)


def flash():
    x, y = plane(128)
    r, angle = np.hypot(x, y), np.arctan2(y, x)
    long = 0.42 + 0.16 * around(3, angle, 24)
    return tinted("FFFFFF", "FFC870", r * 1.6), np.clip(1.5 * np.exp(-(r / 0.26) ** 2) + 0.9 * np.exp(-(r / np.maximum(long, 0.08)) ** 2), 0, 1) * step(1, 0.6, r)


def spark():
    x, y = plane(32, 128)
    wide = 0.75 * step(-1, 0.9, y) * np.sqrt(step(1, 0.8, y)) + 1e-3
    body = np.exp(-(x / wide / 0.6) ** 2) * step(-1, 0.5, y) * step(1, 0.85, y) * step(1, 0.6, np.abs(x))
    return tinted("FFFBE6", "FFA030", np.abs(x) / wide * 1.2 + 0.4 * (1 - y) / 2), body


def line():
    x, y = plane(16, 128)
    return tinted("FFFFFF", "FFFFFF", x), np.exp(-(x / 0.35) ** 2) * step(1, 0.5, np.abs(x)) * step(-1, 0.3, y) * step(1, 0.6, y)


def glint():
    x, y = np.abs(plane(64))
    r = np.hypot(x, y)
    return tinted("FFFFFF", "FFFFFF", r), np.clip(0.03 / (x + 0.03) * step(0.95, 0.1, y) * step(0.3, 0, x) + 0.03 / (y + 0.03) * step(0.95, 0.1, x) * step(0.3, 0, y) + np.exp(-(r / 0.14) ** 2), 0, 1)


def blast():
    """Dust that a shock drives before it, as seen from above."""
    x, y = plane(256)
    r, angle = np.hypot(x, y), np.arctan2(y, x)
    cloud = Noise(7, slope=1.4, n=96)(np.stack([x * 1.2, y * 1.2, 0.2 * np.log(r + 0.02)], -1).reshape(-1, 3), 2.4).reshape(r.shape)
    rim = 0.84 + 0.035 * around(5, angle, 14)
    body = step(1, 0.8, r / rim) * (0.12 + 0.88 * step(0.25, 0.9, r / rim) ** 2) * step(0.12, 0.75, cloud + 0.1)
    return tinted("B8B0A4", "FFFFFF", step(0.3, 0.8, cloud)), body * 0.95


def stone(seed):
    random = np.random.default_rng(seed)
    x, y = plane(64)
    sides = random.standard_normal((26, 3)) * (1, 1, 0.8)
    sides /= np.linalg.norm(sides, axis=1, keepdims=True)
    reach = random.uniform(0.55, 0.8, len(sides))
    top, shade, cover = np.full(x.shape, 9.0), np.zeros(x.shape), np.ones(x.shape)
    for side, far in zip(sides, reach):
        if side[2] < 0.05:
            continue
        high = (far - side[0] * x - side[1] * y) / side[2]
        shade = np.where(high < top, 0.5 + 0.4 * side @ (-0.3, 0.8, 0.5), shade)
        top = np.minimum(top, high)
    for side, far in zip(sides, reach):
        flat = side[:2] / np.linalg.norm(side[:2])
        cover *= step(0.02, -0.03, flat[0] * x + flat[1] * y - far)
    grain = Noise(seed, slope=0.8, n=64)(np.stack([x, y, top], -1).reshape(-1, 3), 1.5).reshape(x.shape)
    return np.clip(shade * (0.7 + 0.6 * grain), 0.05, 1)[..., None] * colour("FFF4E4"), cover


def arc(seed):
    """A crackling discharge from the bottom to the top."""
    random = np.random.default_rng(seed)
    x, y = plane(128, 256)
    light = np.zeros(x.shape)

    def branch(start, end, bend, strength):
        path = [np.array(start, float), np.array(end, float)]
        while len(path) < 40:
            between = [(a + b) / 2 + random.normal(0, bend, 2) * (1, 0.3) for a, b in zip(path, path[1:])]
            path = [p for pair in zip(path, between) for p in pair] + path[-1:]
            bend *= 0.52
        near = np.full(x.shape, 9.0)
        for a, b in zip(path, path[1:]):
            way = b - a
            t = np.clip(((x - a[0]) * way[0] + (y * 2 - a[1]) * way[1]) / (way @ way), 0, 1)
            near = np.minimum(near, np.hypot(x - a[0] - t * way[0], y * 2 - a[1] - t * way[1]))
        light[:] = np.maximum(light, strength * (np.exp(-(near / 0.025) ** 2) + 0.45 * np.exp(-near / 0.09)))
        return path

    path = branch((random.uniform(-0.2, 0.2), -1.85), (random.uniform(-0.2, 0.2), 1.85), 0.3, 1)
    for _ in range(3):
        start = path[random.integers(8, len(path) - 8)]
        branch(start, np.clip(start + random.uniform((-0.8, -0.9), (0.8, 0.9)), (-0.8, -1.8), (0.8, 1.8)), 0.12, 0.6)
    light = np.clip(light, 0, 1) * step(1, 0.75, np.abs(x)) * step(1, 0.9, np.abs(y))
    return tinted("A86CFF", "FFFFFF", (light - 0.4) * 1.8), light


def cross():
    x, y = np.abs(plane(64))
    arm = lambda wide: np.minimum(np.maximum(x - wide, y - 0.62), np.maximum(y - wide, x - 0.62))
    inside = arm(0.21)
    return tinted("8DFF74", "F4FFE8", step(-0.05, -0.2, inside)), np.clip(step(0.03, -0.03, inside) + 0.5 * np.exp(-np.maximum(inside, 0) / 0.12) * step(1, 0.7, np.maximum(x, y)), 0, 1)


def ring():
    """Light that lies on the ground: a sharp rim which fades to the inside."""
    r = np.hypot(*plane(256))
    return tinted("FFFFFF", "FFFFFF", r), np.clip(step(0.93, 0.9, r) * (step(0.82, 0.86, r) + 0.45 * step(0.45, 0.9, r) ** 2) + 0.35 * np.exp(-((r - 0.9) / 0.05) ** 2), 0, 1) * step(1, 0.96, r)


def wave():
    """Disturbed air waves: rings that break up."""
    x, y = plane(256)
    r, angle = np.hypot(x, y), np.arctan2(y, x)
    gaps = step(-0.5, 0.3, around(11, angle, 9) * np.sin(r * 9 + 1) + 0.35)
    rings = sum(a * np.exp(-((r - at) / wide) ** 2) for at, wide, a in ((0.88, 0.02, 1), (0.8, 0.012, 0.6), (0.73, 0.009, 0.4), (0.66, 0.007, 0.3)))
    return tinted("B98CFF", "FFFFFF", rings - 0.4), np.clip(rings * (0.3 + 0.7 * gaps) + 0.35 * step(0.2, 0.9, r) ** 2 * step(0.93, 0.86, r), 0, 1)


def danger():
    """Where a strike will fall."""
    x, y = plane(256)
    r, angle = np.hypot(x, y), np.degrees(np.arctan2(y, x)) % 360
    band = lambda at, wide: step(wide + 0.008, wide - 0.008, np.abs(r - at))
    dashes = step(2, 3.5, np.abs((angle + 7.5) % 15 - 7.5))
    chevrons = step(0.035, 0.02, np.abs(np.abs((angle + 45) % 90 - 45) / 45 * r * 0.9 - (r - 0.55) * 0.5)) * step(0.5, 0.53, r) * step(0.74, 0.71, r)
    mark = np.maximum.reduce([band(0.92, 0.022), band(0.82, 0.03) * dashes, chevrons])
    return tinted("FF2A12", "FFB090", mark - 0.55), np.clip(mark + 0.3 * step(0.1, 0.92, r) ** 2 * step(0.95, 0.9, r), 0, 1)


def target():
    x, y = plane(256)
    r, angle = np.hypot(x, y), np.degrees(np.arctan2(y, x)) % 90
    band = lambda at, wide: step(wide + 0.008, wide - 0.008, np.abs(r - at))
    ticks = step(0.03, 0.02, np.minimum(np.abs(x), np.abs(y))) * step(0.5, 0.52, r) * step(0.97, 0.95, r)
    mark = np.maximum.reduce([band(0.86, 0.035) * step(6, 8, np.minimum(angle, 90 - angle)), band(0.46, 0.022), ticks, step(0.1, 0.08, r)])
    return tinted("FFC000", "FFF0B0", mark - 0.5), np.clip(mark + 0.16 * step(0.95, 0.9, r) + 0.25 * np.exp(-np.abs(r - 0.86) / 0.06) * step(1, 0.93, r), 0, 1)


def arrow():
    """Points down, like the texture's v."""
    x, y = plane(128)
    x = np.abs(x)
    head, shaft = np.maximum((x * 0.72 - (y + 0.86) * 0.62) / 0.95, y - 0.02), np.maximum(x - 0.27, np.abs(y - 0.4) - 0.46)
    inside = np.minimum(head, shaft)
    face = tinted("FFC000", "FFE680", step(-0.07, -0.11, inside) * (0.25 + 0.5 * y))
    return face * step(0.0, -0.05, inside)[..., None] + colour("3A2600") * (1 - step(0.0, -0.05, inside))[..., None], step(0.05, 0.02, inside)


EFFECT = {f"{kind.__name__}_{i + 1}": (kind, seed) for kind, seeds in ((smoke, (1, 2, 3)), (fire, (4, 5, 6)), (flame, (1, 3, 7)), (stone, (1, 2))) for i, seed in enumerate(seeds)}
EFFECT |= {kind.__name__: (kind,) for kind in (glow, flash, spark, line, glint, blast)}
SKILL = {f"arc_{i}": (arc, i) for i in (1, 2, 3)} | {kind.__name__: (kind,) for kind in (cross, ring, wave, danger, target, arrow)}


def save(path, rgb, cover):
    """Straight alpha. What is clear takes the colour beside it, for filters and smaller copies to mix in."""
    index = ndimage.distance_transform_edt(cover < 0.03, return_distances=False, return_indices=True)
    beside = ndimage.gaussian_filter(rgb[tuple(index)], (4, 4, 0))
    rgb = np.where(cover[..., None] < 0.03, beside, rgb)
    Image.fromarray((np.dstack([rgb, cover]).clip(0, 1) * 255 + 0.5).astype(np.uint8)).save(path, optimize=True)


if __name__ == "__main__":
    out, wanted = Path(sys.argv[1]), sys.argv[2:]
    for folder, pictures in (("effect", EFFECT), ("effect_skill", SKILL)):
        (out / folder).mkdir(parents=True, exist_ok=True)
        for name, (paint, *seed) in pictures.items():
            if not wanted or name in wanted:
                save(out / folder / f"{name}.png", *paint(*seed))
