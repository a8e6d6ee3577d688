"""Solids, each as (points, faces). x is right, y ahead, z up; one unit is a metre."""

from math import cos, pi, sin

import numpy as np


def loft(rings, capped=True):
    """Joins outlines of equally many points to a skin."""
    n = len(rings[0])
    points = [tuple(p) for ring in rings for p in ring]
    faces = []
    for r in range(len(rings) - 1):
        for i in range(n):
            j = (i + 1) % n
            faces.append([r * n + i, r * n + j, r * n + n + j, r * n + n + i])
    if capped:
        faces.append(list(range(n))[::-1])
        faces.append([len(points) - n + i for i in range(n)])
    return points, faces


def prism(outline, a, b, axis="x"):
    """An outline in the plane across the axis, drawn out from a to b."""
    place = {"x": lambda p, t: (t, p[0], p[1]), "y": lambda p, t: (p[0], t, p[1]), "z": lambda p, t: (p[0], p[1], t)}[axis]
    return loft([[place(p, t) for p in outline] for t in (a, b)])


def tower(levels):
    """Outlines in plan, each at its height: [(z, [(x, y), ...]), ...]."""
    return loft([[(x, y, z) for x, y in outline] for z, outline in levels])


def box(center, size, top=(1, 1)):
    """A box; `top` scales its upper end."""
    (cx, cy, cz), (w, l, h) = center, size
    corners = [(-1, -1), (1, -1), (1, 1), (-1, 1)]
    return tower([(cz - h / 2, [(cx + x * w / 2, cy + y * l / 2) for x, y in corners]),
                  (cz + h / 2, [(cx + x * w / 2 * top[0], cy + y * l / 2 * top[1]) for x, y in corners])])


def frame(direction):
    """Two directions across a third."""
    d = np.array(direction, float)
    d /= np.linalg.norm(d)
    side = np.cross(d, (0, 0, 1) if abs(d[2]) < 0.9 else (0, 1, 0))
    side /= np.linalg.norm(side)
    return d, side, np.cross(side, d)


def lathe(start, direction, profile, n=12, turn=0.5, flat=1):
    """Turns a profile [(way, radius), ...] about a line; `flat` presses it."""
    d, side, up = frame(direction)
    rings = []
    for t, r in profile:
        r = max(r, 1e-4)
        rings.append([np.array(start) + d * t + side * (r * cos(2 * pi * (i + turn) / n)) + up * (r * flat * sin(2 * pi * (i + turn) / n))
                      for i in range(n)])
    return loft(rings)


def cylinder(start, end, radius, n=12, radius2=None):
    way = np.subtract(end, start)
    return lathe(start, way, [(0, radius), (np.linalg.norm(way), radius if radius2 is None else radius2)], n)


def tube(points, radius, n=4):
    """A rod through points."""
    rings = []
    points = [np.array(p, float) for p in points]
    for i, p in enumerate(points):
        way = points[min(i + 1, len(points) - 1)] - points[max(i - 1, 0)]
        _, side, up = frame(way)
        rings.append([p + radius * (side * cos(2 * pi * (k + 0.5) / n) + up * sin(2 * pi * (k + 0.5) / n)) for k in range(n)])
    return loft(rings)


def joined(*solids):
    points, faces = [], []
    for p, f in solids:
        faces += [[i + len(points) for i in face] for face in f]
        points += p
    return points, faces


def moved(solid, by=(0, 0, 0), turn=0, axis="z", about=(0, 0, 0)):
    """Turned by degrees about an axis through a point, then shifted."""
    a = turn * pi / 180
    c, s = cos(a), sin(a)
    m = {"x": [[1, 0, 0], [0, c, -s], [0, s, c]], "y": [[c, 0, s], [0, 1, 0], [-s, 0, c]], "z": [[c, -s, 0], [s, c, 0], [0, 0, 1]]}[axis]
    points = (np.array(solid[0], float) - about) @ np.array(m).T + about + by
    return [tuple(p) for p in points], solid[1]


def round_outline(w, l, n=12, power=2.0, center=(0, 0), front=1):
    """A rounded outline in plan: power 2 is an ellipse, more is boxier; `front` narrows the front."""
    points = []
    for i in range(n):
        a = 2 * pi * (i + 0.5) / n
        c, s = cos(a), sin(a)
        k = (abs(c) ** power + abs(s) ** power) ** (-1 / power)
        narrow = 1 + (front - 1) * max(0, s * k)
        points.append((center[0] + w / 2 * c * k * narrow, center[1] + l / 2 * s * k))
    return points


def belt(circles, width, thickness, bend=36):
    """A track around circles [(y, z, radius), ...], at x = 0: (points, faces). It touches each wheel that it turns about and never
    cuts into it; `bend` is the most degrees that it turns at one corner."""
    cloud = sorted({(round(y + r * cos(a), 6), round(z + r * sin(a), 6), k) for k, (y, z, r) in enumerate(circles) for a in np.arange(360) * pi / 180})

    def half(points):
        chain = []
        for p in points:
            while len(chain) > 1 and (chain[-1][0] - chain[-2][0]) * (p[1] - chain[-2][1]) <= (chain[-1][1] - chain[-2][1]) * (p[0] - chain[-2][0]):
                chain.pop()
            chain.append(p)
        return chain[:-1]

    hull = half(cloud) + half(cloud[::-1])
    start = next(i for i in range(len(hull)) if hull[i - 1][2] != hull[i][2])
    arcs = []  # wheel, and the directions in which its part of the track begins and ends
    for y, z, k in hull[start:] + hull[:start]:
        a = np.arctan2(z - circles[k][1], y - circles[k][0])
        if arcs and arcs[-1][0] == k:
            arcs[-1][2] = arcs[-1][1] + (a - arcs[-1][1]) % (2 * pi)
        else:
            arcs.append([k, a, a])
    points = []
    for k, a, b in arcs:
        if b - a < 0.05:  # it only runs past
            continue
        y, z, r = circles[k]
        n = int(np.ceil((b - a) / (bend * pi / 180)))
        for i in range(n):
            t, out = a + (b - a) * (i + 0.5) / n, 1 / cos((b - a) / n / 2)
            for x, far in ((-width / 2, r), (-width / 2, r + thickness), (width / 2, r + thickness), (width / 2, r)):
                points.append((x, y + cos(t) * far * out, z + sin(t) * far * out))
    n = len(points) // 4
    faces = [[k * 4 + i, (k + 1) % n * 4 + i, (k + 1) % n * 4 + (i + 1) % 4, k * 4 + (i + 1) % 4] for k in range(n) for i in range(4)]
    return points, faces
