"""Squares on a tank's plates that can wear a decal."""

import numpy as np


def add_decals(model):
    """A decal lies just above its plate: (from where, looking which way, size, mesh) each. Turrets wear theirs on both sides."""
    squares = []
    other = [((-x, y, z), (-a, b, c), size, mesh) for (x, y, z), (a, b, c), size, mesh in model.decals if mesh == "turret"]
    for start, way, size, mesh in model.decals + other:
        points, numbers, matrices = model.instances(lambda p: p["mesh"] == mesh and p["kind"] == "armour")
        start, way = np.array(start, float), np.array(way, float)
        a, b, c = points[:, 0], points[:, 1], points[:, 2]
        e, f = b - a, c - a
        h = np.cross(way, f)
        det = (e * h).sum(1)
        det[np.abs(det) < 1e-9] = 1e-9
        s = start - a
        u = (s * h).sum(1) / det
        q = np.cross(s, e)
        v = (q @ way) / det
        t = (f * q).sum(1) / det
        hit = (u >= 0) & (v >= 0) & (u + v <= 1) & (t > 0)
        nearest = np.argmin(np.where(hit, t, 1e9))
        normal = np.cross(e[nearest], f[nearest])
        normal /= np.linalg.norm(normal)
        up = np.array([0, 0, 1.0]) - normal * normal[2]
        up /= np.linalg.norm(up)
        right = np.cross(up, normal)
        squares.append((start + way * t[nearest] + normal * 0.012, right, up, size, mesh, numbers[nearest], matrices[nearest]))
    model.thaw()
    for center, right, up, size, mesh, host, matrix in squares:
        corners = [center + right * size / 2 * x + up * size / 2 * y for x, y in ((-1, -1), (1, -1), (1, 1), (-1, 1))]
        model.add_plane(corners, mesh, detail=("decal", center, right, up, size, host, matrix))


def lay_decals(model):
    """The squares show the same place of the picture as the plates below them, so that paint runs on."""
    for i, part in enumerate(model.parts):
        if not isinstance(part["detail"], tuple) or part["detail"][0] != "decal":
            continue
        host, matrix = part["detail"][5:]
        a, b, c = model.points[model.triangles[host]]
        back = np.linalg.inv(matrix)
        for t in np.nonzero(model.part == i)[0]:
            for k, p in enumerate(model.points[model.triangles[t]]):
                p = back[:3, :3] @ p + back[:3, 3]
                (x, y), *_ = np.linalg.lstsq(np.stack([b - a, c - a], 1), p - a, rcond=None)
                u, v, w = model.uv[host]
                model.uv[t, k] = u + x * (v - u) + y * (w - u)


def decal_coordinates(part, point):
    if not isinstance(part["detail"], tuple) or part["detail"][0] != "decal":
        return -1, -1
    center, right, up, size = part["detail"][1:5]
    way = point - center
    return 0.5 + (way @ right) / size, 0.5 - (way @ up) / size
