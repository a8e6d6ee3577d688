"""Solids, each as (points, faces). x is right, y ahead, z up; one unit is a metre."""

from math import cos, pi, sin, sqrt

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


def belt(circles, width, thickness, links):
    """A track around circles [(y, z, radius), ...], at x = 0: (points, faces, way of each point along it)."""
    cloud = [(y + r * cos(2 * pi * i / 48), z + r * sin(2 * pi * i / 48)) for y, z, r in circles for i in range(48)]
    cloud = sorted(set((round(y, 4), round(z, 4)) for y, z in cloud))

    def half(points):
        chain = []
        for p in points:
            while len(chain) > 1 and (chain[-1][0] - chain[-2][0]) * (p[1] - chain[-2][1]) <= (chain[-1][1] - chain[-2][1]) * (p[0] - chain[-2][0]):
                chain.pop()
            chain.append(p)
        return chain[:-1]

    hull = half(cloud) + half(cloud[::-1])
    ring = np.array(hull + hull[:1])
    length = np.concatenate([[0], np.cumsum(np.linalg.norm(np.diff(ring, axis=0), axis=1))])
    # Straight runs need few corners, bends many.
    ways = [0.0]
    for i in range(1, len(ring) - 1):
        bend = np.linalg.norm(ring[i + 1] - ring[i]) > 0.3 or np.linalg.norm(ring[i] - ring[i - 1]) > 0.3
        if bend or length[i] - ways[-1] > length[-1] / links:
            ways.append(length[i])
    points, faces, along = [], [], []
    for k, t in enumerate(ways):
        y, z = (np.interp(t, length, ring[:, a]) for a in (0, 1))
        dy, dz = (np.interp((t + 0.02) % length[-1], length, ring[:, a]) - np.interp((t - 0.02) % length[-1], length, ring[:, a]) for a in (0, 1))
        size = sqrt(dy * dy + dz * dz) or 1
        ny, nz = dz / size, -dy / size
        for x, out in ((-width / 2, 0), (-width / 2, thickness), (width / 2, thickness), (width / 2, 0)):
            points.append((x, y + ny * out, z + nz * out))
            along.append(t)
    n = len(ways)
    for k in range(n):
        for i in range(4):
            faces.append([k * 4 + i, (k + 1) % n * 4 + i, (k + 1) % n * 4 + (i + 1) % 4, k * 4 + (i + 1) % 4])
    return points, faces
