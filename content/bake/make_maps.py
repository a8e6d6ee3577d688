"""The three battle maps and the showroom. Battle maps are the same from both sides: everything stands twice."""

import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parent))

import numpy as np

import tiles
from paint import colour, step
from world import *


def pairs(*rows):
    """Each row and its twin across the middle: x, y, angle and the rest."""
    for x, y, angle, *rest in rows:
        yield (x, y, angle, *rest)
        yield (-x, -y, angle + 180, *rest)


def teams(world, points):
    for x, y, a in points:
        world.spawn(x, y, a, 1)
        world.spawn(-x, -y, a + 180, 2)


def cloudy(seed, size=60):
    """A soft pattern over the ground."""
    t = tiles.Tile("FFFFFF", 240, pixels=512, seed=seed, variety=0)
    field = t.noise(1.7, size)

    def value(x, y):
        i = ((120 - y) / 240 * 512).astype(int) % 512
        j = ((x + 120) / 240 * 512).astype(int) % 512
        return field[i, j]
    return value


def tracks(x, y, lines, width=1.1):
    """How much wheels have worn the ground along lines."""
    worn = np.zeros_like(x)
    for (ax, ay), (bx, by) in lines:
        w = np.array([bx - ax, by - ay])
        length = np.hypot(*w)
        w = w / length
        along = (x - ax) * w[0] + (y - ay) * w[1]
        across = np.abs((x - ax) * -w[1] + (y - ay) * w[0] + 0.8 * np.sin(along / 9))
        worn = np.maximum(worn, np.exp(-((across - 1.4) / width * 1.6) ** 2) * (along > 0) * (along < length))
    return worn


def palm(w, x, y, h, seed, level="normal"):
    r = np.random.default_rng(seed)
    lean = r.uniform(-0.6, 0.6, 2)
    w.put(loft([[(lean[0] * t * t + 0.22 * (1 - 0.4 * t) * np.cos(a), lean[1] * t * t + 0.22 * (1 - 0.4 * t) * np.sin(a), t * h) for a in np.arange(5) * 2 * np.pi / 5] for t in (0, 0.5, 1)]), "wood", x, y, density=0.5)
    for i in range(8):
        a = i * np.pi / 4 + r.uniform(-0.2, 0.2)
        c, s = np.cos(a), np.sin(a)
        size = r.uniform(2.2, 2.9)
        spine = [(0, 0.1), (0.45 * size, 0.45), (0.85 * size, 0.1), (size, -0.7)]
        points = [(lean[0] + c * d - s * k, lean[1] + s * d + c * k, h + z + 0.05 * abs(k)) for (d, z), width in zip(spine, (0.08, 0.42, 0.34, 0.03)) for k in (-width, width)]
        w.put((points, [[2, 3, 1, 0], [4, 5, 3, 2], [6, 7, 5, 4]]), "leaf", x, y, density=0.3, drop=None, is_open=True)
    if level:
        w.wall(turned(rectangle(0.6, 0.6), 0, x, y), level)


def house(w, x, y, a, width, length, floors, r):
    """A plain ground floor, windows, balconies and carpets above; a few pieces of wall in ever new order."""
    w.wall(turned(rectangle(width, length), a, x, y))
    tint = ((1.0, 1.0, 1.0), (1.06, 1.05, 1.05), (1.02, 0.95, 0.86), (1.0, 0.92, 0.86), (0.97, 0.99, 1.0))[r.integers(5)]
    for side in range(4):
        wide, deep = (width, length) if side % 2 == 0 else (length, width)
        pieces = round(wide / 4)
        for floor in range(floors):
            first, row = r.integers(4), r.integers(2) + 2 * (floor > 0)
            u, v = first / 4, row / 4
            w.put(([(-wide / 2, -deep / 2, 4 * floor), (wide / 2, -deep / 2, 4 * floor), (wide / 2, -deep / 2, 4 * floor + 4), (-wide / 2, -deep / 2, 4 * floor + 4)], [[0, 1, 2, 3]]), "house", x, y, a + 90 * side,
                  fit=(u, v + 0.002, u + pieces / 4, v + 0.248), drop=None, is_open=True, density=0.8, tint=tint)
            for k in range(pieces):
                at, kind = (k + 0.5) * wide / pieces - wide / 2, (first + k) % 4
                if row == 3 and kind == 1:  # a balcony before its door
                    w.put(box((at, -deep / 2 - 0.65, 4.0), (3.0, 1.3, 0.2)), "wood", x, y, a + 90 * side, drop=None, density=0.6)
                    w.put(([(at - 1.45, -deep / 2, 4.1), (at - 1.45, -deep / 2 - 1.25, 4.1), (at + 1.45, -deep / 2 - 1.25, 4.1), (at + 1.45, -deep / 2, 4.1),
                            (at - 1.45, -deep / 2, 4.95), (at - 1.45, -deep / 2 - 1.25, 4.95), (at + 1.45, -deep / 2 - 1.25, 4.95), (at + 1.45, -deep / 2, 4.95)],
                           [[0, 1, 5, 4], [1, 2, 6, 5], [2, 3, 7, 6]]), "lattice", x, y, a + 90 * side, drop=None, is_open=True, density=0.4)
                if floor == 0 and row == 1 and kind == 2:  # a shop, its awning above the tanks and its wares beside the door
                    w.put(([(at - 1.8, -deep / 2, 3.9), (at + 1.8, -deep / 2, 3.9), (at + 1.8, -deep / 2 - 1.7, 3.25), (at - 1.8, -deep / 2 - 1.7, 3.25)], [[3, 2, 1, 0]]), "cloth", x, y, a + 90 * side, drop=None, is_open=True, density=0.6)
                    for dx, size in ((-1.9, 0.55), (1.7, 0.45)):
                        px, py = turned([(at + dx, -deep / 2 - 0.5)], a + 90 * side, x, y)[0]
                        w.put(lathe((0, 0, 0), (0, 0, 1), [(0, size * 0.6), (size, size), (size * 1.9, size * 0.5)], 6), "plaster", px, py, density=0.4, tint=(0.95, 0.72, 0.55))
    h, p = 4.0 * floors, 0.35
    outer, inner = rectangle(width, length), rectangle(width - 2 * p, length - 2 * p)
    w.put(loft([[(i, j, h) for i, j in outer], [(i, j, h + 0.55) for i, j in outer], [(i, j, h + 0.55) for i, j in inner], [(i, j, h) for i, j in inner]], False), "plaster", x, y, a, density=0.5, drop=None, is_open=True, tint=tint)
    w.put(([(i, j, h) for i, j in inner], [[0, 1, 2, 3]]), "plaster", x, y, a, density=0.35, drop=None, is_open=True, tint=(0.92, 0.88, 0.82))
    if floors > 1:  # a room on the roof
        w.put(box((r.uniform(-2, 2), r.uniform(-2, 2), h + 1.3), (5, 4.5, 2.6)), "plaster", x, y, a, density=0.6, tint=tint)
    else:
        w.put(joined(*[tube([(i, -3, h), (i, -3, h + 2.2)], 0.08, 3) for i in (-3.2, 3.2)]), "wood", x, y, a, density=0.4)
        w.put(([(-3.6, -3.6, h + 2.3), (3.6, -3.6, h + 2.1), (3.6, 0.4, h + 2.5), (-3.6, 0.4, h + 2.7)], [[0, 1, 2, 3]]), "cloth", x, y, a, drop=None, is_open=True)


def cart(w, x, y, a, load="plaster"):
    """Two wheels, shafts on the ground, and sacks."""
    w.put(box((0, 0, 1.0), (2.0, 3.4, 0.18)), "wood", x, y, a, density=0.8, drop=None)
    w.put(joined(*[box((sx * 0.98, 0, 1.35), (0.08, 3.4, 0.55)) for sx in (-1, 1)], *[tube([(sx * 0.7, 1.6, 1.0), (sx * 0.55, 4.2, 0.15)], 0.07, 3) for sx in (-1, 1)]), "wood", x, y, a, density=0.6)
    w.put(joined(*[cylinder((sx * 1.1, -0.3, 0.85), (sx * 1.24, -0.3, 0.85), 0.85, 10) for sx in (-1, 1)]), "wood", x, y, a, density=0.6, drop=None, tint=(0.75, 0.7, 0.66))
    for i, (dx, dy, z) in enumerate(((-0.45, -0.9, 1.1), (0.45, -0.8, 1.1), (-0.4, 0.4, 1.1), (0.5, 0.5, 1.1), (0, -0.2, 1.6))):
        w.put(lathe((dx, dy, z), (0, 0, 1), [(0, 0.5), (0.35, 0.58), (0.7, 0.3)], 6), load, x, y, a, density=0.5, tint=(0.95, 0.8, 0.62))
    w.wall(turned(rectangle(2.5, 3.6), a, x, y), "normal")


def wreck(w, x, y, a, kind, dark=(0.55, 0.5, 0.47)):
    """A burnt-out lorry on its rims."""
    w.put(tower([(0.75, rectangle(2.5, 7.4)), (1.05, rectangle(2.5, 7.4))]), kind, x, y, a, density=0.6, drop=None, tint=dark)
    w.put(loft([[(sx, 1.3, z) for sx, z in ((-1.2, 1.0), (1.2, 1.0), (1.2, 2.9), (-1.2, 2.9))], [(sx, 2.5, z) for sx, z in ((-1.2, 1.0), (1.2, 1.0), (1.1, 2.8), (-1.1, 2.8))], [(sx, 2.9, z) for sx, z in ((-1.2, 1.0), (1.2, 1.0), (1.15, 1.95), (-1.15, 1.95))], [(sx, 4.1, z) for sx, z in ((-1.0, 1.0), (1.0, 1.0), (0.9, 1.75), (-0.9, 1.75))]]), kind, x, y, a, density=0.9, drop=None, tint=dark)
    w.put(box((1.28, -1.3, 1.48), (0.06, 4.6, 0.85)), "wood", x, y, a, density=0.5, tint=dark)  # one side of the bed; the other has fallen
    w.put(([(-1.25, -3.6, 1.05), (-1.25, 1.0, 1.05), (-2.0, 1.0, 0.5), (-2.0, -3.6, 0.4)], [[0, 1, 2, 3]]), "wood", x, y, a, drop=None, is_open=True, density=0.5, tint=dark)
    w.put(tube([(0.9 * np.cos(t) * 1.35, -1.4, 1.05 + 1.75 * np.sin(t)) for t in np.linspace(0, np.pi, 6)], 0.05, 3), kind, x, y, a, density=0.4, drop=None, tint=dark), w.put(tube([(0.9 * np.cos(t) * 1.35, -3.4, 1.05 + 1.75 * np.sin(t)) for t in np.linspace(0, np.pi, 6)], 0.05, 3), kind, x, y, a, density=0.4, drop=None, tint=dark)
    w.put(joined(*[cylinder((sx * 0.95, sy, 0.5), (sx * 1.3, sy, 0.5), 0.52, 8) for sx in (-1, 1) for sy in (-2.4, 2.9)]), kind, x, y, a, density=0.5, drop=None, tint=(0.32, 0.3, 0.3))
    w.wall(turned(rectangle(2.7, 8), a, x, y), "normal")


def stones(w, kind, seed, count, places, size=(0.25, 0.6), tint=None):
    """Small ones where no tank drives: along walls."""
    r = np.random.default_rng(seed)
    for _ in range(count):
        _, outline = w.walls[r.integers(places)]
        k, t = r.integers(len(outline)), r.uniform(0.05, 0.95)
        (ax, ay), (bx, by) = outline[k], outline[(k + 1) % len(outline)]
        far = np.hypot(bx - ax, by - ay)
        s = r.uniform(*size)
        x, y = ax + (bx - ax) * t + (by - ay) / far * s * 0.7, ay + (by - ay) * t - (bx - ax) / far * s * 0.7
        if max(abs(x), abs(y)) < 98:
            w.put(loft([[(s * np.cos(q), s * np.sin(q) * 0.8, 0) for q in np.arange(4) * np.pi / 2], [(s * 0.45 * np.cos(q + 0.4), s * 0.45 * np.sin(q + 0.4), s * 0.8) for q in np.arange(4) * np.pi / 2]]), kind, x, y, r.uniform(0, 90), density=1.0, tint=tint)


def sandstone(out, quick):
    w = World("sandstone", {
        "sand": (tiles.sand("DCC196"), (10, 10)), "house": (tiles.fronts(), (16, 16)), "plaster": (tiles.plaster("E0CDAA"), (6, 6)), "stone": (tiles.stone("D0B68C", w=1.2, h=0.6), (6, 6)), "rock": (tiles.boulder(), (8, 8)),
        "wood": (tiles.planks("8C6C48"), (3, 3)), "lattice": (tiles.planks("7A5B3A", 22, 0.15), (3, 3)), "cloth": (tiles.cloth(), (3, 3)), "leaf": (tiles.planks("6F8440", 21, 0.12), (3, 3))})
    w.twosided |= {"leaf", "cloth", "lattice"}
    w.ground("sand", hills=3, half=104)
    r = np.random.default_rng(3)
    for x, y, a, width, length, h in pairs(
            (-41, -28, 0, 16, 14, 8), (-65, -29, 0, 16, 12, 4.2), (-86, -27, 0, 12, 16, 8), (40, -29, 0, 16, 16, 4.2), (62, -27, 0, 14, 12, 8), (85, -29, 0, 14, 16, 4.2),
            (-84, -57, 0, 14, 14, 4.2), (-59, -59, 0, 18, 14, 8), (-33, -57, 0, 14, 16, 4.2), (25, -58, 0, 14, 14, 8), (49, -60, 0, 18, 14, 4.2), (76, -58, 0, 16, 16, 8)):
        house(w, x, y, a, width, length, 2 if h > 5 else 1, r)
    built = len(w.walls)
    # The bath house with its dome
    for x, y, a in pairs((-5, -62, 0)):
        w.block(x, y, 18, 14, 7, "stone", "plaster", a, parapet=0.6)
        for side in (0, 180):
            for dx, width, h in ((0, 3.4, 4.4), (-5, 1.5, 2.6), (5, 1.5, 2.6)):
                z = 0 if dx == 0 else 2
                arch = [(-width / 2, z), (width / 2, z), (width / 2, z + h * 0.7), (width * 0.28, z + h * 0.92), (0, z + h), (-width * 0.28, z + h * 0.92), (-width / 2, z + h * 0.7)]
                frame_ = [(p * 1.25, z + (q - z) * 1.1) for p, q in arch]
                w.put(prism([(p + dx, q) for p, q in frame_], 7.0, 7.12, "y"), "plaster", x, y, a + side, density=0.5, drop=None)
                w.put(prism([(p + dx, q) for p, q in arch], 7.1, 7.17, "y"), "wood", x, y, a + side, density=0.5, drop=None)
        w.put(lathe((0, 0, 6.3), (0, 0, 1), [(0, 5.2), (1.2, 5.2), (1.3, 4.9), (2.8, 4.5), (4.4, 3.2), (5.4, 1.4), (5.7, 0.2), (6.8, 0.05)], 16), "plaster", x, y, density=0.6)
        for sx in (-1, 1):
            w.put(lathe((sx * 8.2, 6.2, 0), (0, 0, 1), [(0, 0.8), (11, 0.65), (11.2, 1.0), (11.6, 1.0), (11.7, 0.6), (13.4, 0.55), (14.4, 0.05)], 8), "stone", x, y, a, density=0.6)
    # Market stalls: a counter to shoot over, a cloth above
    for x, y, a in pairs((-16, -24, 10), (-3, -32, -5), (10, -23, 4), (17, -37, 90), (-17, -40, 80)):
        w.block(x, y, 5.2, 1.8, 1.0, "wood", angle=a, level="low")
        w.put(joined(*[tube([(sx * 2.5, sy * 1.5, 0), (sx * 2.5, sy * 1.5, 2.5 + 0.4 * (sy < 0))], 0.07, 4) for sx in (-1, 1) for sy in (-1, 1)]), "wood", x, y, a, density=0.4)
        w.put(([(-3, -2.1, 3.0), (3, -2.1, 3.0), (3, 0, 2.95), (-3, 0, 2.95), (3, 2.1, 2.45), (-3, 2.1, 2.45)], [[0, 1, 2, 3], [3, 2, 4, 5]]), "cloth", x, y, a, drop=None, is_open=True)
        w.put(joined(*[box((i * 0.9 - 1.9, 0.1, 1.2), (0.7, 0.9, 0.4)) for i in range(5)]), "plaster", x, y, a, density=0.4)
    # The dry river between its low banks, with fords
    for y in (-13, 13):
        for x0, x1 in ((-100, -74), (-62, -34), (-22, -6), (6, 22), (34, 62), (74, 100)):
            w.block((x0 + x1) / 2, y, x1 - x0, 1.2, 0.9, "stone", level="low", density=0.7)
    for x, y, a, s in pairs((-48, 3, 20, 3.6), (-20, -5, 50, 2.8), (-78, -4, 10, 3.0)):
        rough = np.random.default_rng(int(abs(x)))
        foot = [(s * 0.62 * np.cos(t) * rough.uniform(0.85, 1.1), s * 0.62 * np.sin(t) * rough.uniform(0.8, 1.1)) for t in np.arange(8) * np.pi / 4]
        w.put(tower([(0, foot), (s * 0.35, [(p * rough.uniform(0.88, 1.08), q * rough.uniform(0.88, 1.08)) for p, q in foot]), (s * 0.62, [(p * rough.uniform(0.6, 0.8), q * rough.uniform(0.6, 0.8)) for p, q in foot]), (s * 0.8, [(p * 0.3 + 0.2, q * 0.3) for p, q in foot])]), "rock", x, y, a)
        w.wall(turned(foot, a, x, y), "normal")
    # At each crossing one thing to remember: the well, carts, a wrecked lorry, an old oven
    w.round(0, 0, [(0, 2.0), (0.95, 2.0), (0.95, 1.5), (0.3, 1.45)], "stone", 12, "low")
    w.put(joined(*[tube([(sx * 1.75, 0, 0.9), (sx * 1.75, 0, 3.5)], 0.12, 4) for sx in (-1, 1)], tube([(-2.0, 0, 2.6), (2.0, 0, 2.6)], 0.14, 5), tube([(0, 0, 2.6), (0, 0, 1.4)], 0.03, 3), box((0, 0, 1.3), (0.5, 0.5, 0.5))), "wood", density=0.6)
    w.put(([(-2.5, -1.5, 3.5), (2.5, -1.5, 3.5), (2.5, 0, 4.4), (-2.5, 0, 4.4), (2.5, 1.5, 3.5), (-2.5, 1.5, 3.5)], [[0, 1, 2, 3], [3, 2, 4, 5]]), "lattice", drop=None, is_open=True, density=0.6)
    for x, y, a in pairs((-21, -48, 35), (66, -40, 115)):
        cart(w, x, y, a)
    for x, y, a in pairs((38, -74.5, 75), ):
        wreck(w, x, y, a, "wood")
    for x, y, a in pairs((-73, -43.5, 0), ):
        w.round(x, y, [(0, 1.9), (1.1, 1.75), (1.9, 1.1), (2.3, 0.45), (3.1, 0.4)], "plaster", 8, "normal")
    # Ruined walls and stacks to hide behind
    for x, y, a, width, h, level in pairs((-24, -74, 0, 12, 1.1, "low"), (14, -76, 0, 14, 1.1, "low"), (62, -78, 90, 8, 2.6, "normal"), (-72, -76, 90, 9, 2.6, "normal"), (-10, -47, 0, 9, 2.4, "normal"), (0, -20, 0, 0, 0, "")):
        if width:
            w.block(x, y, width, 0.9, h, "stone", angle=a, level=level)
    # The town wall with its towers, and palms beyond
    for x, y, a in ((0, -101, 0), (0, 101, 0), (-101, 0, 90), (101, 0, 90)):
        w.block(x, y, 204, 3, 6.5, "stone", angle=a, density=0.6)
        for i in range(25):
            w.put(box((i * 8 - 96, 0, 7.0), (4, 3, 1.0)), "stone", x, y, a, density=0.3)
    for x in (-100, -50, 0, 50, 100):
        for y in (-100, 100):
            w.round(x, y, [(0, 5), (9, 4.4), (9.2, 5), (10.4, 5)], "stone", 10, density=0.5), x and abs(x) == 50 and w.round(y, x, [(0, 5), (9, 4.4), (9.2, 5), (10.4, 5)], "stone", 10, density=0.5)
    for i, (x, y, a) in enumerate(pairs((-47, -88, 0), (36, -80, 0), (28, -49.8, 0), (-76, -49, 0), (92, -78, 0), (-31.8, -24, 0))):
        palm(w, x, y, 6 + i % 3, i)
    stones(w, "rock", 6, 70, built)
    for i in range(9):
        a = i * 2 * np.pi / 9 + 0.2
        palm(w, 122 * np.cos(a) * 1.05, 122 * np.sin(a) * 1.05, 7 + i % 3, 50 + i, None)
    teams(w, [(12, -66, 0), (26, -88, 80), (62, -90, 80), (-42, -84, -90), (-66, -86, -80), (-24, -34, -60)])
    w.place(*[(x, y) for x, y, _ in pairs((-8, -26, 0), (30, 0, 0), (60, 4, 0), (-26, -44, 0), (0, -80, 0), (74, -44, 0), (-62, -44, 0), (36, -45, 0))])
    soft, fine = cloudy(5), cloudy(6, 14)

    def macro(x, y):
        bed = step(13.5, 9, np.abs(y) + 2 * np.sin(x / 17))
        worn = tracks(x, y, [((-100, -44), (100, -44)), ((-100, 44), (100, 44)), ((-95, -82), (95, -82)), ((-95, 82), (95, 82)), ((-28, -100), (-28, 0)), ((28, 100), (28, 0)), ((-100, 2), (100, -2))], 0.8)
        drift = step(0.25, 0.8, w.nearness(x, y, 4.5) + 0.5 * (fine(x, y) - 0.5))
        hard = step(0.55, 0.72, soft(x, y) + 0.2 * (fine(x, y) - 0.5)) * (1 - bed)  # trodden earth shows between the sand
        cracks = step(0.035, 0.0, np.abs(fine(x, y) - 0.5)) * bed
        value = np.ones((len(x), 3)) * (1 + (soft(x, y) - 0.5) * 0.16)[:, None]
        value *= 1 - hard[:, None] * np.array([0.07, 0.11, 0.15])
        value *= 1 - bed[:, None] * np.array([0.06, 0.10, 0.15]) - cracks[:, None] * 0.06
        value *= 1 - (worn * (1 - drift) * (0.6 + 0.8 * fine(x, y)))[:, None] * np.array([0.13, 0.16, 0.18])
        return value * (1 + drift[:, None] * np.array([0.07, 0.06, 0.03]))

    sun = (-0.62, 0.42, -0.66)
    w.write(out / "sandstone", (sun, (1.0, 0.90, 0.74), 4.4), (0.31, 0.41, 0.56), (226, 210, 182, 60, 420), macro=macro, gain=1.06, dark=0.72, quick=quick)
    sky(out, "sandstone", sun, "3C78B8", "A9C3D2", "FFFAF0", 5, "FFE9BE", 0.5, (tiles.Ridge("A98C76", "D9B48E", 6.5, 0.55, "mesas"), tiles.Ridge("97704F", "DDAE7C", 4.0, 0.3, "mesas"), tiles.Ridge("B08B60", "E2C08E", 1.6, 0.15)), haze="E6D6B8", clouds=0.35)


def sky(out, name, sun, top, horizon, cloud, seed, colour, glare, ridges, **more):
    x, y, z = (-t for t in sun)
    tiles.panorama(top, horizon, cloud, seed, SKY_HEIGHTS, SKY_ROWS, (np.degrees(np.arctan2(y, x)), np.degrees(np.arctan2(z, np.hypot(x, y))), colour, glare), ridges, **more).save(out / name / "sky.jpg", 0)
    sky_dome(out / name / f"{name}_sky.mesh", "sky.jpg")


def container(w, x, y, a, colours, level="high"):
    """A stack; each colour is one container. The lowest is bleached, so that a tank before it stands out."""
    for i, c in enumerate(colours):
        tint = ((1.04, 0.95, 0.92), (0.92, 0.98, 1.04), (0.94, 1.0, 0.95), (1.0, 1.0, 1.0))[c] if i == 0 else None
        c = 3 if i == 0 else c % 3
        v = 1 - (c + 1) / 4
        sides = prism(rectangle(12.1, 2.5), 0, 2.6, "z")
        w.put((sides[0], sides[1][:-2]), "containers", x, y, a, z=2.6 * i, drop=None, is_open=True, fit=(0, v + 0.004, 1, v + 0.246), density=0.7, tint=tint)
    w.wall(turned(rectangle(12.1, 2.5), a, x, y), level if len(colours) > 1 else "normal")
    w.put(([(p, q, 2.6 * len(colours)) for p, q in rectangle(12.1, 2.5)], [[0, 1, 2, 3]]), "snow", x, y, a, density=0.3, drop=None, is_open=True)


def frostport(out, quick):
    w = World("frostport", {
        "snow": (tiles.snow(), (10, 10)), "ice": (tiles.ice(), (16, 16)), "concrete": (tiles.concrete("A9AFB2", stain="868C8E"), (8, 8)), "containers": (tiles.containers(), (12, 10.4)),
        "sheet": (tiles.sheet("8494A0", windows=True), (8, 8)), "gate": (tiles.sheet("8494A0", roller="7D99A4"), (8, 8)), "plate": (tiles.plate("AEB4B8", rust=0.2, stain="8A6A58"), (4, 4)), "steel": (tiles.plate("D0A040", 25, rust=0.25, stain="8A6234"), (4, 4)),
        "wood": (tiles.planks("6E5A42"), (3, 3))})
    w.ground("snow", hills=6, half=104)
    # The frozen basin, its quay broken by ramps
    at = np.linspace(-66, 66, 9)
    rows = np.linspace(-22, 22, 4)
    w.put(([(x, y, 0.03) for y in rows for x in at], [[j * 9 + i, j * 9 + i + 1, (j + 1) * 9 + i + 1, (j + 1) * 9 + i] for j in range(3) for i in range(8)]), "ice", drop=None, is_open=True, density=0.9)
    for y in (-22.6, 22.6):
        for x0, x1 in ((-67, -46), (-30, -8), (8, 30), (46, 67)):
            w.block((x0 + x1) / 2, y, x1 - x0, 1.3, 0.85, "concrete", level="low", density=0.7)
    for x in (-66.6, 66.6):
        for y0, y1 in ((-22, -7), (7, 22)):
            w.block(x, (y0 + y1) / 2, 1.3, y1 - y0, 0.85, "concrete", level="low", density=0.7)
    # Two ships caught in the ice
    for x, y, a in pairs((-32, 4, 8)):
        hull = [(-4.5, -17), (4.5, -17), (5, 4), (3.4, 12), (0, 18), (-3.4, 12), (-5, 4)]
        w.put(tower([(0, [(p * 0.9, q * 0.96) for p, q in hull]), (2.9, [(p * 0.98, q * 0.99) for p, q in hull])]), "plate", x, y, a, tint=(0.95, 0.98, 1.0))
        w.put(tower([(2.9, [(p * 0.98, q * 0.99) for p, q in hull]), (3.8, hull), (4.9, [(p * 1.03, q * 1.015) for p, q in hull])]), "plate", x, y, a, tint=(0.95, 0.36, 0.28))
        w.put(([(p, q, 4.92) for p, q in hull], [list(range(7))]), "snow", x, y, a, drop=None, is_open=True, density=0.5)
        w.wall(turned([(p, q) for p, q in hull], a, x, y))
        w.put(box((0, -11, 7.2), (7, 7, 5.2)), "sheet", x, y, a, fit=(8, 8)), w.put(box((0, -10, 10.9), (8, 4, 2.2)), "gate", x, y, a)
        w.put(lathe((0, -14, 9.8), (0, 0, 1), [(0, 1.1), (3.6, 0.95), (3.6, 0.6)], 8), "steel", x, y, a), w.put(tube([(0, 4, 4.6), (0, 4, 15)], 0.22, 5), "steel", x, y, a), w.put(tube([(0, 4, 6), (0, 13, 12)], 0.15, 4), "steel", x, y, a)
    # Warehouses
    for x, y, a, width, length, h in pairs((-72, -62, 0, 32, 18, 8), (24, -66, 0, 32, 16, 8), (84, -34, 90, 32, 18, 8), (-92, -18, 90, 22, 10, 8)):
        w.wall(turned(rectangle(width, length), a, x, y))
        sides = prism(rectangle(width, length), 0, h, "z")
        w.put((sides[0], [f for i, f in enumerate(sides[1][:-2]) if i % 2 == 0]), "gate", x, y, a, fit=(8, 8), drop=None, is_open=True, density=0.8)
        w.put((sides[0], [f for i, f in enumerate(sides[1][:-2]) if i % 2 == 1]), "sheet", x, y, a, fit=(8, 8), drop=None, is_open=True, density=0.8)
        for s in (-1, 1):
            w.put(([(-width / 2 - 0.5, s * (length / 2 + 0.6), h - 0.2), (width / 2 + 0.5, s * (length / 2 + 0.6), h - 0.2), (width / 2 + 0.5, 0, h + 3), (-width / 2 - 0.5, 0, h + 3)], [[0, 1, 2, 3] if s < 0 else [3, 2, 1, 0]]), "snow", x, y, a, drop=None, is_open=True, density=0.5)
            w.put(([(s * width / 2, -length / 2, h), (s * width / 2, length / 2, h), (s * width / 2, 0, h + 2.9)], [[0, 1, 2] if s > 0 else [2, 1, 0]]), "sheet", x, y, a, drop=None, is_open=True, density=0.6)
    # Containers
    for x, y, a, colours in pairs((-40, -36, 0, (0, 1)), (-40, -39, 0, (2,)), (-18, -42, 90, (3, 0, 2)), (-15, -42, 90, (1, 2)), (4, -36, 15, (1,)), (40, -38, 0, (2, 3)), (58, -36, 90, (0, 3)), (61, -36, 90, (1,)),
                                  (-38, -76, 90, (1, 0)), (-35, -76, 90, (3, 2, 1)), (-8, -84, 0, (2,)), (58, -72, 90, (3, 1)), (61.2, -74, 90, (0, 2)), (74, -62, 0, (1, 3)), (74, -59, 0, (0,)), (-8, -58, 0, (0, 3)), (-90, -42, 0, (3,)), (-60, -33, 90, (2,))):
        container(w, x, y, a, colours)
    # Cranes stride over the quay
    for x, y, a in pairs((22, -31, 0)):
        for sx in (-6, 6):
            for sy in (-4.5, 4.5):
                w.put(tower([(0, turned(rectangle(1.3, 1.3), 0, sx, sy)), (17, turned(rectangle(0.9, 0.9), 0, sx * 0.8, sy))]), "steel", x, y, a, density=0.6)
                px, py = turned([(sx, sy)], a, x, y)[0]
                w.wall(turned(rectangle(1.3, 1.3), a, px, py))
        w.put(joined(box((0, 0, 17.5), (13, 11, 1.2)), box((-1.5, 6, 19), (1.2, 44, 1.3)), box((1.5, 6, 19), (1.2, 44, 1.3))), "steel", x, y, a, density=0.4, drop=None)
        w.put(box((0, -4, 20.4), (5, 6, 3)), "sheet", x, y, a, density=0.6), w.put(joined(tube([(0, 20, 19), (0, 20, 9)], 0.06, 3), box((0, 20, 8.6), (2.4, 0.8, 0.8))), "plate", x, y, a, density=0.4, drop=None)
    for x, y, a, width, h, level in pairs((-54, -84, 0, 10, 1.0, "low"), (10, -79, 0, 10, 1.0, "low"), (88, -84, 0, 10, 1.0, "low"), (-26, -54, 0, 8, 1.0, "low"), (44, -52, 0, 8, 1.0, "low"), (0, -28, 0, 7, 1.0, "low"), (84, -8, 90, 8, 1.0, "low")):
        w.block(x, y, width, 0.8, h, "concrete", angle=a, level=level, bevel=0.12)
    for x, y, a in pairs((-50, -46, 0), (10, -52, 30), (90, -60, 10), (-82, -78, 5)):  # bollards and crates
        w.block(x, y, 2.2, 2.2, 2.1, "wood", angle=a, level="normal"), w.block(x + 2.4, y + 0.3, 1.8, 1.8, 1.7, "wood", angle=a + 12, level="normal")
    for x, y, a, length in ((0, -101, 0, 204), (0, 101, 0, 204), (-101, 0, 90, 200), (101, 0, 90, 200)):
        w.block(x, y, length, 2, 5, "concrete", "snow", a, density=0.6)
    for i, (x, y, a) in enumerate(pairs((-80, -96, 0), (-30, -96, 0), (30, -96, 0), (80, -96, 0), (-96, -70, 0), (96, -10, 0))):  # lamps
        w.put(joined(tube([(0, 0, 0), (0, 0, 9)], 0.14, 5), box((0, 0.9 if y < 0 else -0.9, 9), (0.5, 2, 0.25))), "steel", x, y, density=0.4, drop=None)
        w.lamps.append(((x, y + (2 if y < 0 else -2), 8.4), (1.0, 0.75, 0.42), 900, 0.5))
        w.wall(turned(rectangle(0.5, 0.5), 0, x, y), "normal")
    built = len(w.walls)
    # At each crossing one thing to remember: a boat on its cradle, a wrecked lorry, a sledge with barrels
    for x, y, a in pairs((-6, -70, 80)):
        keel = [(-1.4, -3.6), (1.4, -3.6), (1.6, 0.5), (0.9, 2.8), (0, 4.2), (-0.9, 2.8), (-1.6, 0.5)]
        w.put(tower([(0.6, [(p * 0.3, q * 0.85) for p, q in keel]), (1.5, [(p * 0.9, q * 0.97) for p, q in keel])]), "plate", x, y, a, drop=None)
        w.put(tower([(1.5, [(p * 0.9, q * 0.97) for p, q in keel]), (2.5, [(p * 1.1, q * 1.04) for p, q in keel])]), "plate", x, y, a, drop=None, tint=(0.35, 0.55, 0.75))
        w.put(([(p * 1.05, q, 2.52) for p, q in keel], [list(range(7))]), "snow", x, y, a, drop=None, is_open=True, density=0.5)
        w.put(box((0, -1.6, 3.3), (1.7, 1.9, 1.7)), "sheet", x, y, a, fit=(8, 8)), w.put(tube([(0, 0.4, 2.5), (0, 0.4, 7)], 0.08, 4), "wood", x, y, a, density=0.4)
        w.put(joined(*[box((0, q, 0.45), (3.0, 0.3, 0.9)) for q in (-2.2, 1.4)]), "wood", x, y, a, density=0.6)
        w.wall(turned(rectangle(3.4, 8), a, x, y), "normal")
    for x, y, a in pairs((-47, -61, 20)):
        wreck(w, x, y, a, "plate", (0.62, 0.6, 0.6))
    for x, y, a in pairs((66, -50, 70)):
        w.put(joined(box((0, 0, 0.55), (2.2, 4, 0.15)), *[tube([(sx * 0.9, -2.2, 0.12), (sx * 0.9, 2.0, 0.12), (sx * 0.9, 2.7, 0.7)], 0.09, 4) for sx in (-1, 1)]), "wood", x, y, a, density=0.6)
        for dx, dy in ((-0.55, -1.2), (0.55, -1.1), (-0.5, 0.1), (0.6, 0.2), (0, 1.3)):
            w.put(lathe((dx, dy, 0.62), (0, 0, 1), [(0, 0.45), (0.5, 0.5), (1.05, 0.45)], 8), "plate", x, y, a, density=0.5, tint=(0.75, 0.8, 0.86))
        w.wall(turned(rectangle(2.4, 4.4), a, x, y), "low")
    stones(w, "snow", 8, 110, built, (0.4, 1.0))
    teams(w, [(52, -46, 0), (-32, -48, -30), (60, -88, 90), (-64, -90, -90), (10, -92, -80), (-18, -90, -90)])
    w.place(*[(x, y) for x, y, _ in pairs((0, 6, 0), (54, 10, 0), (-8, -34, 0), (-50, -53, 0), (50, -58, 0), (24, -50, 0), (-78, -44, 0), (74, -12, 0))])
    soft, fine = cloudy(8), cloudy(9, 14)

    def macro(x, y):
        worn = tracks(x, y, [((-95, -49), (95, -49)), ((-95, 49), (95, 49)), ((-95, -86), (95, -86)), ((-95, 86), (95, 86)), ((-26, -95), (-26, 95)), ((26, 95), (26, -95)), ((-74, -90), (-74, 90)), ((74, 90), (74, -90))], 0.9)
        drift = step(0.25, 0.8, w.nearness(x, y, 4.5) + 0.5 * (fine(x, y) - 0.5))
        frozen = step(0.66, 0.72, soft(x, y) + 0.25 * (fine(x, y) - 0.5)) * (1 - drift)  # puddles
        value = np.ones((len(x), 3)) * (0.97 + (soft(x, y) - 0.5) * 0.12)[:, None]
        value *= 1 - frozen[:, None] * np.array([0.24, 0.15, 0.09])
        value *= 1 - (worn * (1 - drift) * (0.5 + 0.8 * fine(x, y)))[:, None] * np.array([0.26, 0.22, 0.18])
        return value * (1 + drift[:, None] * 0.07)

    sun = (0.66, 0.48, -0.52)
    w.write(out / "frostport", (sun, (1.0, 0.84, 0.66), 4.2), (0.34, 0.44, 0.62), (206, 216, 226, 50, 360), macro=macro, gain=1.0, dark=0.66, quick=quick)
    sky(out, "frostport", sun, "5B86B4", "BFD0DC", "FFFAF2", 9, "FFE2B4", 0.6, (tiles.Ridge("7F97B6", "F6F3EE", 8.5, 0.36), tiles.Ridge("587394", "FFFAF2", 5.0, 0.12), tiles.Ridge("4F6678", "B9C8D4", 1.7, 0.1)), haze="DCE3E8", clouds=0.5, wind=70, shade="A9B8C8")


def ironworks(out, quick):
    w = World("ironworks", {
        "gravel": (tiles.sand("A89F92", 16), (10, 10)), "hall": (tiles.brick_hall(), (8, 8)), "brick": (tiles.bricks(), (8, 8)), "concrete": (tiles.concrete("B4ACA2", 31, stain="8F877F"), (8, 8)), "plate": (tiles.plate("9A9896", rust=0.3, stain="83695A"), (6, 6)), "roof": (tiles.sheet("7C7876", 33, "6E5448"), (8, 8)),
        "slag": (tiles.boulder("8E847C", 20, 1), (8, 8)), "ember": (tiles.ember(), (6, 6)), "pipe": (tiles.plate("8E8880", 35, 0.3, False, "7A6252"), (4, 4)), "wood": (tiles.planks("6E5A46"), (3, 3))})
    w.ground("gravel", hills=3, half=104)
    fire = (1.0, 0.42, 0.12)
    hot = (2.6, 2.3, 2.0)  # shines in the shade
    # Halls with saw-tooth roofs
    for x, y, a, width, length, h in pairs((-62, -50, 0, 40, 24, 12), (34, -62, 0, 32, 16, 9), (86, -40, 90, 40, 16, 9)):
        w.wall(turned(rectangle(width, length), a, x, y))
        sides = prism(rectangle(width, length), 0, h, "z")
        w.put((sides[0], sides[1][:-2]), "hall", x, y, a, fit=(8, 8.5), drop=None, is_open=True)
        teeth = round(width / 8)
        for i in range(teeth):
            x0 = -width / 2 + i * width / teeth
            x1 = x0 + width / teeth
            w.put(prism([(x0, h), (x1, h), (x1, h + 2.8)], -length / 2, length / 2, "y"), "roof", x, y, a, density=0.5)
    # Blast furnaces, their pipes and chimneys
    for x, y, a in pairs((-26, -20, 0)):
        w.round(x, y, [(0, 6), (5, 6), (5.2, 5), (14, 5.4), (20, 3.4), (24, 3.2), (24, 2.4)], "plate", 14)
        for z in (5.1, 12, 17.5):
            r = 6.3 if z < 6 else 6.0 if z < 13 else 4.8
            w.put(lathe((0, 0, z), (0, 0, 1), [(0, r - 1), (0, r), (0.3, r), (0.3, r - 1)], 14), "pipe", x, y, drop=None, density=0.4)
        w.put(tube([(2, 0, 24), (6, 2, 25.5), (11, 4, 20), (11, 4, 9)], 0.9, 7), "pipe", x, y, a, density=0.6, drop=None)
        px, py = turned([(11, 4)], a, x, y)[0]
        w.round(px, py, [(0, 2.6), (8, 2.6), (9.6, 1.0)], "pipe", 10)
        # The tap hole, and iron that runs from it
        w.put(prism([(-1.0, 0.1), (1.0, 0.1), (1.0, 1.5), (0, 2.2), (-1.0, 1.5)], 5.6, 6.25, "y"), "ember", x, y, a, tint=hot, density=0.8, drop=None)
        w.put(([(-0.5, 5.8, 0.06), (0.5, 5.8, 0.06), (0.8, 13.5, 0.06), (-0.7, 13.5, 0.06)], [[0, 1, 2, 3]]), "ember", x, y, a, tint=hot, density=0.8, drop=None, is_open=True)
        w.lamps.append((turned([(0, 8.5)], a, x, y)[0] + (1.6,), fire, 1500, 1.0))
    for x, y, a, h in pairs((-88, -66, 0, 38), (-88, -56, 0, 32), (56, -74, 0, 34)):
        w.round(x, y, [(0, 2.6), (1.5, 2.4), (h * 0.9, 1.5), (h * 0.9, 1.8), (h, 1.75), (h, 1.3)], "brick", 10, density=0.5)
    # A bridge of pipes from side to side, above the camera of whoever drives below it
    for x, y, a in pairs((10, -40, 0)):
        for i in range(4):
            w.put(joined(box((-1.1, 0, 6), (0.4, 0.5, 12)), box((1.1, 0, 6), (0.4, 0.5, 12)), box((0, 0, 11.6), (3.2, 0.6, 0.4))), "plate", x, y - 12 + i * 13 * (1 if a == 0 else -1) * (1 if y < 0 else 1), density=0.5, drop=None)
            w.wall(turned(rectangle(2.8, 0.6), 0, x, y - 12 + i * 13 * (1 if a == 0 else -1)), "normal")
        for sx, z, r in ((-0.8, 12.4, 0.55), (0.7, 12.3, 0.45)):
            w.put(cylinder((sx, -14 if a == 0 else -53, z), (sx, 29 if a == 0 else -10, z), r, 7), "pipe", x, y, density=0.6, drop=None)
    # Slag heaps; shots pass above their feet
    cores = []
    for x, y, a, r, h in pairs((-48, -16, 0, 7, 4.5), (58, -14, 0, 8, 5), (2, -66, 0, 7, 4), (-28, -84, 0, 5, 3), (70, -86, 0, 5, 3.2)):
        pick = np.random.default_rng(int(abs(x)))
        outline = [(r * np.cos(t), r * np.sin(t)) for t in (np.arange(8) + 0.5) * np.pi / 4]
        w.put(tower([(0, outline), (h * 0.55, [(p * pick.uniform(0.5, 0.66), q * pick.uniform(0.5, 0.66)) for p, q in outline]), (h, [(p * 0.16 + 0.4, q * 0.16) for p, q in outline])]), "slag", x, y, a, density=0.8)
        w.wall(turned(outline, a, x, y), "low")
        core = np.interp(1.9, (0, h * 0.55, h), (1, 0.58, 0.16))
        cores.append(turned([(p * core, q * core) for p, q in outline], a, x, y))
    # Rails run across, with wagons standing on them
    for y in (-30.0, 30.0):
        for s in (-0.72, 0.72):
            w.put(box((0, 0, 0.07), (196, 0.12, 0.14)), "plate", 0, y + s, density=0.25)
        w.put(joined(*[box((i * 2.8 - 96.6, 0, 0.03), (0.3, 2.4, 0.06)) for i in range(70)]), "wood", 0, y, density=0.25)
    for x, y, a in pairs((-8, -30, 0), (-66, -30, 0), (52, -30, 0), (62.5, -30, 0)):
        w.put(box((0, 0, 0.95), (9, 2.6, 0.4)), "plate", x, y), w.put(tower([(1.1, rectangle(8.4, 2.2)), (2.9, rectangle(9, 3))]), "plate", x, y, density=0.9)
        w.put(joined(*[cylinder((i, -0.95, 0.48), (i, 0.95, 0.48), 0.46, 8) for i in (-3.3, -2.2, 2.2, 3.3)]), "pipe", x, y, density=0.4, drop=None), w.put(([(p, q, 2.75) for p, q in rectangle(8.5, 2.6)], [[0, 1, 2, 3]]), "ember" if x % 4 else "slag", x, y, tint=hot if x % 4 else None, drop=None, is_open=True)
        w.wall(turned(rectangle(9, 3), 0, x, y), "normal")
    # Ladles, barriers, stacks of plates
    for x, y, a in pairs((-6, -8, 0), (28, -10, 0), (-80, -8, 0)):
        w.round(x, y, [(0, 1.3), (0.3, 1.7), (2.4, 2.1), (2.4, 1.8), (1.9, 1.7)], "plate", 10, "normal")
    for x, y, a, width, h, level in pairs((-54, -76, 0, 10, 1.0, "low"), (-10, -80, 0, 12, 1.0, "low"), (30, -82, 0, 10, 1.0, "low"), (-20, -46, 90, 8, 1.0, "low"), (36, -44, 0, 9, 1.0, "low"), (0, 0, 25, 10, 1.0, "low"), (74, -66, 0, 8, 1.0, "low"), (-88, -26, 0, 9, 1.0, "low")):
        if (x, y) != (0, 0) or a < 100:
            w.block(x, y, width, 0.9, h, "concrete", angle=a, level=level, bevel=0.12)
    for x, y, a in pairs((-36, -70, 15), (14, -20, 80), (64, -52, 5), (-70, -82, 0)):
        w.block(x, y, 5.5, 2.4, 1.9, "plate", angle=a, level="normal")
    for x, y, a, length in ((0, -101, 0, 204), (0, 101, 0, 204), (-101, 0, 90, 200), (101, 0, 90, 200)):
        w.block(x, y, length, 2, 6, "concrete", angle=a, density=0.6)
        # The coping leans out: from afar a ledge's underside would be a line of dashes.
        w.put(tower([(6, rectangle(length, 2)), (6.4, rectangle(length, 2.4))]), "concrete", x, y, a, density=0.2)
    built = len(w.walls)
    # At each crossing one thing to remember: a signal box, a wrecked lorry, a signal
    for x, y, a in pairs((33, -24, 0)):
        w.put(box((0, 0, 1.7), (3.6, 3.6, 3.4)), "concrete", x, y, a), w.put(box((0, 0, 4.9), (4.6, 4.6, 3.0)), "hall", x, y, a, drop=None, fit=(0.09, 0.13, 0.42, 0.56))
        w.put(tower([(6.4, rectangle(5.6, 5.6)), (7.6, rectangle(1.6, 1.6))]), "roof", x, y, a, drop=None), w.put(tube([(0.4, 0.4, 7), (0.4, 0.4, 9)], 0.25, 5), "brick", x, y, a, density=0.4)
        w.put(joined(*[box((2.3, 2.6 - i * 0.7, 0.3 + i * 0.45), (1.2, 0.7, 0.12)) for i in range(7)]), "wood", x, y, a, density=0.4)
        w.wall(turned(rectangle(4.6, 4.6), a, x, y))
    for x, y, a in pairs((62, -71, 100)):
        wreck(w, x, y, a, "plate")
    for x, y, a in pairs((-42, -34, 0), (20, -33, 0)):
        w.put(joined(tube([(0, 0, 0), (0, 0, 7.5)], 0.13, 5), box((0.9, 0, 6.9), (1.9, 0.1, 0.4))), "wood", x, y, a, density=0.5), w.put(box((1.2, -0.08, 6.9), (0.5, 0.06, 0.42)), "ember", x, y, a, tint=hot, density=0.4)
        w.wall(turned(rectangle(0.6, 0.6), a, x, y), "normal")
    stones(w, "slag", 8, 120, built, (0.3, 0.8))
    for core in cores:
        w.wall(core, "normal")
    teams(w, [(60, -92, 80), (-12, -92, -80), (-34, -62, -70), (-38, -92, -90), (-36, -36, 0), (72, -36, 0)])
    w.place(*[(x, y) for x, y, _ in pairs((16, 4, 0), (-64, 2, 0), (-36, -40, 0), (24, -36, 0), (52, -42, 0), (12, -74, 0), (-80, -76, 0), (88, -8, 0))])
    soft, fine = cloudy(12), cloudy(13, 14)

    def macro(x, y):
        worn = tracks(x, y, [((-95, -86), (95, -86)), ((-95, 86), (95, 86)), ((-95, -36), (95, -36)), ((-95, 36), (95, 36)), ((-38, -95), (-38, 95)), ((38, 95), (38, -95)), ((-95, 0), (95, 0))], 0.9)
        ash = step(0.2, 0.8, w.nearness(x, y, 5) + 0.6 * (fine(x, y) - 0.5))
        wet = step(0.64, 0.68, soft(x, y) + 0.25 * (fine(x, y) - 0.5)) * (1 - ash)  # puddles hold the evening sky
        bed = step(2.6, 1.9, np.abs(np.abs(y) - 30))
        value = np.ones((len(x), 3)) * (1 + (soft(x, y) - 0.5) * 0.22)[:, None]
        value *= 1 - bed[:, None] * np.array([0.16, 0.17, 0.17])
        value *= 1 - (worn * (1 - ash) * (0.5 + 0.9 * fine(x, y)))[:, None] * np.array([0.20, 0.19, 0.17])
        value *= 1 - ash[:, None] * np.array([0.15, 0.16, 0.16])
        return value + wet[:, None] * np.array([0.10, 0.04, 0.08])

    sun = (0.80, -0.36, -0.46)
    w.write(out / "ironworks", (sun, (1.0, 0.74, 0.50), 4.6), (0.34, 0.34, 0.46), (206, 172, 154, 25, 300), macro=macro, gain=1.08, dark=0.68, quick=quick)
    sky(out, "ironworks", sun, "4C5A80", "C9A294", "F6C49A", 15, "FFC27A", 0.8, (tiles.Ridge("8A7482", "C79A86", 5.5, 0.45), tiles.Ridge("6C5664", "A87C70", 5.0, 0.3, "works"), tiles.Ridge("57444F", "8A6660", 3.2, 0.12, "works")), haze="DDB49A", clouds=0.55, wind=20, shade="7C6A80")


def showroom(out, quick):
    """A workshop at night: all light falls on the tank."""
    w = World("showroom", {
        "floor": (tiles.concrete("74787A", 41, 5, 10, 1024, "6E6255", 0.1), (10, 10)), "hall": (tiles.sheet("56636A", 43, "5A3B2A"), (8, 8)), "gate": (tiles.sheet("56636A", 44, "5A3B2A", roller="4C5A60"), (8, 8)), "plate": (tiles.plate("5E6468", 45, 0.25), (4, 4)),
        "steel": (tiles.plate("C98F1E", 46, 0.25, False), (4, 4)), "wood": (tiles.planks("7E6342"), (3, 3)), "drum": (tiles.plate("8E3A2A", 47, 0.3, False), (4, 4))}, half=30)
    w.ground("floor", 10, rim=0)
    half, h = 30, 12
    sides = prism(rectangle(2 * half, 2 * half), 0, h, "z")
    inward = [f[::-1] for f in sides[1][:-2]]
    w.put((sides[0], [inward[0], inward[1], inward[3]]), "hall", fit=(8, 6), drop=None, is_open=True, density=0.5)
    w.put((sides[0], [inward[2]]), "gate", fit=(20, 12), drop=None, is_open=True, density=0.5)
    w.put(([(p, q, h) for p, q in rectangle(2 * half, 2 * half)], [[3, 2, 1, 0]]), "plate", drop=None, is_open=True, density=0.15)
    for i in range(5):  # pillars
        for s in (-1, 1):
            w.put(box((s * 29.4, i * 13 - 26, 6), (0.8, 1.2, 12)), "steel", density=0.5), w.put(box((i * 13 - 26, s * 29.4, 6), (1.2, 0.8, 12)), "steel", density=0.5)
    r = np.random.default_rng(9)
    for s, a in ((-1, 90), (1, -90), (-1, 0)):  # racks with what a workshop needs
        for k in (-16, -7, 7, 16):
            x, y = (s * 27, k) if a else (k, -27)
            w.put(joined(*[box((0, 0, z), (6, 1.5, 0.12)) for z in (0.5, 1.9, 3.3)], *[box((p, q, 1.8), (0.14, 0.14, 3.6)) for p in (-3, 3) for q in (-0.7, 0.7)]), "plate", x, y, a, drop=None, density=0.5)
            for z in (0.56, 1.96, 3.36):
                p = -2.6
                while p < 2.2:
                    size = r.uniform(0.5, 1.1)
                    kind = ("wood", "plate", "steel", "drum")[r.integers(4)]
                    w.put(box((p + size / 2, r.uniform(-0.15, 0.15), size * 0.4), (size, 0.9, size * 0.8)), kind, x, y, a, z=z, density=0.6)
                    p += size + r.uniform(0.1, 0.5)
    for x, y in ((21, 22), (22.2, 23), (20.4, 23.6), (-21, 23), (-22.4, 22.4), (-23, -22), (-21.8, -22.8), (23, -21)):
        w.put(lathe((0, 0, 0), (0, 0, 1), [(0, 0.44), (0.42, 0.44), (0.45, 0.47), (0.48, 0.44), (1.1, 0.44), (1.1, 0.38), (1.06, 0.36)], 12), "drum", x, y, density=0.8)
    for x, y, a in ((24, 12, 10), (-24, 13, 80), (-24, 16, 84)):
        w.put(box((0, 0, 0.7), (1.8, 1.4, 1.4)), "wood", x, y, a, density=0.8), w.put(box((0.1, 0, 1.85), (1.3, 1.1, 0.9)), "wood", x, y, a + 12, density=0.8)
    # What a crew needs lies around the tank, beside the longest of them and inside the camera's way
    for x, y in ((5.3, 3.3), (6.2, 3.7), (5.7, 4.5), (-5.9, -4.6)):
        w.put(lathe((0, 0, 0), (0, 0, 1), [(0, 0.36), (0.34, 0.36), (0.36, 0.39), (0.39, 0.36), (0.95, 0.36), (0.95, 0.31), (0.91, 0.3)], 12), "drum", x, y, density=1.6)
    for x, y, a in ((5.4, -1.6, 78), (6.0, 0.9, 96)):  # trolleys with drawers and tools, where no component is looked at from
        w.put(joined(box((0, 0, 0.56), (1.2, 0.6, 0.72)), *[box((0, -0.31, 0.34 + 0.22 * i), (1.08, 0.03, 0.18)) for i in range(3)]), "drum", x, y, a, density=1.6)
        w.put(joined(box((0, 0, 0.95), (1.3, 0.68, 0.05)), tube([(-0.66, -0.3, 0.95), (-0.82, -0.3, 1.08), (-0.82, 0.3, 1.08), (-0.66, 0.3, 0.95)], 0.025, 4)), "plate", x, y, a, drop=None, density=1.2)
        w.put(joined(*[cylinder((p, q - 0.04, 0.1), (p, q + 0.04, 0.1), 0.1, 8) for p in (-0.48, 0.48) for q in (-0.24, 0.24)]), "hall", x, y, a, drop=None, density=0.8)
        w.put(joined(box((-0.25, 0.05, 1.05), (0.5, 0.26, 0.16)), box((0.3, -0.1, 1.0), (0.45, 0.06, 0.05)), box((0.34, 0.12, 1.0), (0.3, 0.08, 0.06))), "steel", x, y, a, density=1.6)
    for x, y, a, z in ((-6.1, -1.7, 8, 0), (-6.1, -2.7, -4, 0), (-6.05, -2.2, 14, 0.45)):  # shells in their boxes
        w.put(joined(box((0, 0, 0.225), (1.35, 0.75, 0.45)), *[box((p, 0, 0.225), (0.08, 0.8, 0.49)) for p in (-0.45, 0.45)]), "wood", x, y, a, z=z, density=1.6)
    for i, (x, y) in enumerate(((5.5, -4.2), (5.56, -4.16), (5.46, -4.22))):  # spare wheels lie in a pile
        w.put(lathe((0, 0, 0.02 + 0.24 * i), (0, 0, 1), [(0, 0.42), (0.22, 0.42), (0.22, 0.3), (0.16, 0.28), (0.18, 0.12), (0.24, 0.1)], 14), "plate", x, y, density=1.6)
    for s in (-1.55, 1.55):  # ramps behind
        w.put(prism([(-1.5, 0), (1.5, 0), (1.5, 0.48), (0.9, 0.48)], -0.42, 0.42), "steel", s, -7.1, 180, density=1.4)
    # The hook of a crane, on its chain
    w.put(joined(box((0, 0, 5.35), (0.34, 0.26, 0.46)), tube([(0, 0, 5.12), (0, 0, 4.9), (0.16, 0, 4.76), (0.18, 0, 4.6), (0.02, 0, 4.46), (-0.16, 0, 4.56)], 0.05, 6)), "steel", 3.6, -4.4, 30, drop=None, density=1.6)
    w.put(joined(*[tube([(d, 0, 5.5), (d, 0, 11.9)], 0.03, 4) for d in (-0.1, 0.1)]), "plate", 3.6, -4.4, 30, drop=None, density=0.3)
    for x, y in ((-14, -14), (14, -14), (14, 14), (-14, 14)):  # lamps hang at the sides: the camera looks in from above
        w.put(lathe((0, 0, 10.4), (0, 0, 1), [(0, 1.1), (0.5, 0.7), (0.9, 0.25), (1.6, 0.06)], 10), "steel", x * 1.5, y * 1.5, drop=None, density=0.4)
        w.lamps.append(((x * 1.5, y * 1.5, 9.8), (1.0, 0.80, 0.52), 1100, 0.8))
    w.lamps.append(((0, 0, 14.5), (1.0, 0.93, 0.82), 0, 1.2))
    w.lamps.append(((4, 5, 10.5), (1.0, 0.92, 0.78), 4200, 1.6)), w.lamps.append(((-5, -4, 10.5), (0.72, 0.84, 1.0), 2600, 1.6))

    def macro(x, y):
        d = np.hypot(x, y)
        value = np.ones((len(x), 3))
        a = np.degrees(np.arctan2(y, x)) % 15
        ring = step(8.1, 8.2, d) * step(8.75, 8.65, d)
        value *= 1 - ring[:, None] * (1 - np.where((a < 7.5)[:, None], np.array([1.55, 1.15, 0.28]), np.array([0.28, 0.28, 0.28])))
        value *= (1 - 0.16 * np.exp(-(np.abs(np.abs(x) - 1.6) / 0.45) ** 4) * step(30, 8, np.abs(y)))[:, None]  # where tracks have run
        for ox, oy, r_ in ((11.5, -10, 0.5), (12.4, -9.6, 0.25), (-13, 5, 0.6), (14, 9, 0.45), (-9, 15, 0.55), (-9.8, 14.2, 0.2)):  # oil
            drop = step(r_, r_ * 0.6, np.hypot(x - ox, (y - oy) * 1.2) + 0.12 * np.sin(x * 9) * np.cos(y * 8))
            value *= 1 - drop[:, None] * np.array([0.42, 0.55, 0.68])
        return value

    w.write(out / "showroom", ((0, 0, -1), (1, 1, 1), 0), (0.05, 0.06, 0.08), (30, 32, 34, 60, 400), 2048, macro=macro, gain=0.67, dark=0.8, quick=quick, samples=20)
    (out / "showroom" / "showroom.svg").unlink()


MAPS = dict(sandstone=sandstone, frostport=frostport, ironworks=ironworks, showroom=showroom)

if __name__ == "__main__":
    out, *wanted = sys.argv[sys.argv.index("--") + 1:]
    quick = "quick" in wanted
    for name, make in MAPS.items():
        if name in wanted or not set(wanted) - {"quick"}:
            make(Path(out), quick)
