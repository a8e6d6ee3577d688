"""A map in the making: what stands in it, and the walls that stop tanks and shots, from one description."""

from pathlib import Path

import bpy
import numpy as np

from light import bake, clear, node
from model import Model, blender_mesh, short
from paint import Texels, mix, step
from shapes import *

LEVELS = {"high": "#FFFFFF", "normal": "#00FFFF", "low": "#0000FF"}
SCALE = 4  # drawing units a metre


def turned(points, angle, x=0, y=0):
    a = np.radians(angle)
    c, s = np.cos(a), np.sin(a)
    return [(x + px * c - py * s, y + px * s + py * c) for px, py in points]


def rectangle(w, l):
    return [(-w / 2, -l / 2), (w / 2, -l / 2), (w / 2, l / 2), (-w / 2, l / 2)]


class World:
    def __init__(self, name, surfaces, half=120):
        """`surfaces`: kind -> (tile, width and height in metres that it covers)."""
        self.name, self.surfaces, self.half = name, surfaces, half
        self.model = Model()
        self.walls, self.spawns, self.places = [], [], []
        self.lamps = []  # (place, colour, strength, size)
        self.alphas, self.twosided = set(), set()

    # What stops a tank
    def wall(self, outline, level="high"):
        assert 3 <= len(outline) <= 8
        self.walls.append((level, outline))

    def put(self, solid, kind, x=0.0, y=0.0, angle=0.0, z=0.0, bevel=0.0, fit=None, density=1.0, drop=(0, 0, -1), is_open=False, tint=None):
        """`fit` stretches the tile so that whole ones fill each side: (width, height), or a region (u0, v0, u1, v1). `tint`
        multiplies the tile: three numbers around 1."""
        self.model.add(moved(solid, (x, y, z), angle), kind, "map", bevel, drop=drop, detail=("fit", fit) if fit else "", density=density, is_open=is_open, tint=tint)

    def block(self, x, y, w, l, h, kind, roof=None, angle=0, level="high", fit=None, z=0.0, parapet=0.0, bevel=0.0, density=1.0):
        """A box that is a wall, or a house with a flat roof behind a parapet."""
        if level:
            self.wall(turned(rectangle(w, l), angle, x, y), level)
        if roof is None:
            self.put(box((0, 0, h / 2), (w, l, h)), kind, x, y, angle, z, bevel, fit, density)
            return
        sides = prism(rectangle(w, l), 0, h, "z")
        self.put((sides[0], sides[1][:-2]), kind, x, y, angle, z, 0, fit, density, None, True)
        p = 0.35 if parapet else 0
        top = h - parapet
        if parapet:
            outer, inner = rectangle(w, l), rectangle(w - 2 * p, l - 2 * p)
            rim = loft([[(a, b, h) for a, b in outer], [(a, b, h) for a, b in inner], [(a, b, top) for a, b in inner]], False)
            self.put(rim, roof, x, y, angle, z, density=0.6, drop=None, is_open=True)
        plane = ([(a, b, top) for a, b in rectangle(w - 2 * p, l - 2 * p)], [[0, 1, 2, 3]])
        self.put(plane, roof, x, y, angle, z, density=0.45, drop=None, is_open=True)

    def round(self, x, y, profile, kind, sides=10, level="high", density=1.0, fit=None):
        """Something turned: [(height, radius), ...]; its foot is the wall."""
        self.put(lathe((0, 0, 0), (0, 0, 1), profile, sides), kind, x, y, density=density, fit=fit)
        if level:
            r = max(r for h, r in profile if h < 2.5)
            self.wall([(x + r * np.cos(np.pi * (i + 0.5) / 4), y + r * np.sin(np.pi * (i + 0.5) / 4)) for i in range(8)], level)

    def ground(self, kind, cells=15, rim=300, hills=None, rim_kind=None, half=None):
        h = half or self.half
        at = np.linspace(-h, h, cells + 1)
        points = [(x, y, 0) for y in at for x in at]
        n = cells + 1
        self.put((points, [[j * n + i, j * n + i + 1, (j + 1) * n + i + 1, (j + 1) * n + i] for j in range(cells) for i in range(cells)]), kind, density=1, drop=None, is_open=True)
        if not rim:
            return
        random = np.random.default_rng(4)
        edge = [(h * a, h * b) for a, b in [(t, -1) for t in np.linspace(-1, 1, 9)[:-1]] + [(1, t) for t in np.linspace(-1, 1, 9)[:-1]]
                + [(t, 1) for t in np.linspace(1, -1, 9)[:-1]] + [(-1, t) for t in np.linspace(1, -1, 9)[:-1]]]
        rings = []
        for k, (far, rise) in enumerate(((1, 0), (1.25, 0.25), (1.7, 1), (2.6, 0.8), (1 + rim / h * 1.6, 0))):
            rings.append([(x * far, y * far, rise * (hills or 0) * random.uniform(0.3, 1.2)) for x, y in edge])
        points, faces = loft(rings[::-1], False)
        self.put((points, faces), rim_kind or kind, density=0.06, drop=None, is_open=True)

    def spawn(self, x, y, angle, team):
        """Faces `angle` degrees to the left of north."""
        self.spawns.append((x, y, angle, team))

    def place(self, *points):
        """Where pickups may lie."""
        self.places += points

    # Out it goes
    def svg(self):
        c = self.half * SCALE

        def corners(outline):
            return " ".join(f"{c + x * SCALE:.2f},{c - y * SCALE:.2f}" for x, y in outline)

        lines = [f'<svg xmlns="http://www.w3.org/2000/svg" width="{2 * c}" height="{2 * c}" viewBox="0 0 {2 * c} {2 * c}">',
                 f'<polygon fill="#FF0000" points="{corners(rectangle(1, 1))}"/>']
        lines += [f'<polygon fill="{LEVELS[level]}" points="{corners(outline)}"/>' for level, outline in self.walls]
        for x, y, angle, team in self.spawns:
            lines.append(f'<polygon fill="{"#FFFF00" if team == 1 else "#FF00FF"}" points="{corners(turned([(-1.5, -2.5), (1.5, -2.5), (0, 2.5)], angle, x, y))}"/>')
        lines += [f'<polygon fill="#00FF00" points="{corners(turned(rectangle(2, 2), 0, x, y))}"/>' for x, y in self.places]
        return "\n".join(lines + ["</svg>", ""])

    def free(self, x, y, angle, far=200.0):
        """How far a tank's breadth sees from a place before a wall that is higher than its hull."""
        a = np.radians(angle + 90)
        way = np.array([np.cos(a), np.sin(a)])
        across = np.array([-way[1], way[0]])
        for level, outline in self.walls:
            if level == "low":
                continue
            p = np.array(outline) - (x, y)
            p = np.stack([p @ way, p @ across], 1)
            for (a0, b0), (a1, b1) in zip(p, np.roll(p, -1, 0)):
                if max(b0, b1) < -2 or min(b0, b1) > 2 or max(a0, a1) < 0:
                    continue
                t = np.clip((np.array([-2.0, 2.0]) - b0) / (b1 - b0), 0, 1) if abs(b1 - b0) > 1e-6 else np.array([0.0, 1.0])
                there = a0 + (a1 - a0) * t
                if there.max() > 0:
                    far = min(far, max(there.min(), 0))
        return far

    def nearness(self, x, y, reach):
        """1 at the foot of a wall, 0 from `reach` on."""
        n = 480
        at = (np.arange(n) + 0.5) / n * 2 * self.half - self.half
        gx, gy = np.meshgrid(at, at)
        away = np.full((n, n), 99.0)
        for _, outline in self.walls:
            p = np.array(outline)
            near = (np.abs(gx - p[:, 0].mean()) < np.ptp(p[:, 0]) / 2 + reach + 1) & (np.abs(gy - p[:, 1].mean()) < np.ptp(p[:, 1]) / 2 + reach + 1)
            place = np.stack([gx[near], gy[near]], 1)
            for a, b in zip(p, np.roll(p, -1, 0)):
                way = b - a
                t = np.clip((place - a) @ way / max(way @ way, 1e-9), 0, 1)
                away[near] = np.minimum(away[near], np.hypot(*(place - a - t[:, None] * way).T))
        from scipy import ndimage
        where = [(y + self.half) / (2 * self.half) * n - 0.5, (x + self.half) / (2 * self.half) * n - 0.5]
        return np.clip(1 - ndimage.map_coordinates(away, where, order=1, mode="nearest") / reach, 0, 1)

    def check(self):
        """Spawn points and pickups stand free, and the camera has its room behind a new life."""
        for x, y, angle, _ in self.spawns:
            behind, ahead = self.free(x, y, angle + 180), self.free(x, y, angle)
            if behind < 30 or ahead < 40:
                print(f"{self.name}: ({x}, {y}) has {behind:.0f} free units behind and {ahead:.0f} ahead")
        for x, y, what in [(x, y, 5) for x, y, *_ in self.spawns] + [(x, y, 2.5) for x, y in self.places]:
            for _, outline in self.walls:
                p = np.array(outline)
                q = np.roll(p, -1, 0)
                way = q - p
                t = np.clip((((x, y) - p) * way).sum(1) / (way ** 2).sum(1), 0, 1)
                near = np.hypot(*(p + way * t[:, None] - (x, y)).T).min()
                side = way[:, 0] * (y - p[:, 1]) - way[:, 1] * (x - p[:, 0])
                if near < what or (side > 0).all() or (side < 0).all():
                    print(f"{self.name}: ({x}, {y}) is too near to a wall ({near:.1f})")

    def write(self, folder, sun, sky, fog, size=2048, samples=8, macro=None, gain=1.0, dark=0.5, quick=False):
        """`sun`: (direction, colour, strength); `macro(x, y)` colours the ground; `dark` softens the shade."""
        folder = Path(folder)
        folder.mkdir(parents=True, exist_ok=True)
        self.check()
        m = self.model
        m.freeze()
        m.unwrap(size, gap=2)
        (folder / f"{self.name}.svg").write_text(self.svg())
        (folder / f"{self.name}.xml").write_text('<map><fog colorR="%d" colorG="%d" colorB="%d" start="%g" distance="%g"/></map>\n' % fog)
        self._mesh(folder / f"{self.name}.mesh")
        for kind, (tile, _) in self.surfaces.items():
            if any(p["kind"] == kind for p in m.parts):
                tile.save(folder / f"{kind}.jpg")
        self._light(folder / "light.jpg", sun, sky, 512 if quick else size, 4 if quick else samples, macro, gain, dark)

    def _mesh(self, path):
        m = self.model
        lines, total = [], 0
        for kind, (_, (w, h)) in self.surfaces.items():
            seen, faces = {}, []
            for i, part in enumerate(m.parts):
                if part["kind"] != kind:
                    continue
                fit = part["detail"][1] if part["detail"] else None
                for t in np.nonzero(m.part == i)[0]:
                    n, p = m.normal[t], m.points[m.triangles[t]]
                    upright = abs(n[2]) < 0.8
                    if upright:
                        side = np.array([-n[1], n[0], 0]) / np.hypot(n[0], n[1])
                        up = np.array([0, 0, 1.0])
                    else:
                        side, up = np.array([1.0, 0, 0]), np.array([0, 1.0, 0])
                    if fit and upright:
                        plate = m.plates[m.polygon[t]]
                        a, b = (plate @ side).min(), (plate @ up).min()
                        wide, high = (plate @ side).max() - a, (plate @ up).max() - b
                        if len(fit) == 2:
                            u = (p @ side - a) / wide * max(0.5, round(2 * wide / fit[0]) / 2)
                            v = -(p @ up - b) / high * max(1, round(high / fit[1]))
                        else:
                            u = fit[0] + (p @ side - a) / wide * (fit[2] - fit[0])
                            v = fit[3] - (p @ up - b) / high * (fit[3] - fit[1])
                    else:
                        u, v = (p @ side) / w, -(p @ up) / h
                        u, v = u - np.floor(u.min()), v - np.floor(v.min())
                    corners = []
                    for k in range(3):
                        line = short([p[k][0], p[k][2], p[k][1], 0, 1, 0, u[k], v[k], *m.uv[t, k]], (2, 2, 2, 1, 1, 1, 3, 3, 4, 4))
                        corners.append(seen.setdefault(line, len(seen)))
                    faces.append("f %d %d %d" % tuple(corners))
            if faces:
                lines += [f"mesh {kind}", f"texture {kind}.jpg", "lightmap light.jpg"] + ["twosided"] * (kind in self.twosided) + ["v " + v for v in seen] + faces
                total += len(faces)
        path.write_text("\n".join(lines) + "\n")
        print(f"{path}: {total} triangles, {path.stat().st_size // 1024} KB")

    def _light(self, path, sun, sky, size, samples, macro, gain, dark):
        m = self.model
        x = Texels(m, size)
        direction, sun_colour, strength = sun
        # The sky's light is soft and may be smoothed; the sun's keeps its edges.
        value, known = self._shone(x, size, samples, 1.6 if strength else 1.0, sky, lamps=self.lamps)
        if strength:
            value += self._shone(x, size, 4, 0.55, (0, 0, 0), known, sun)[0]
            # What the sunny ground throws back
            value += np.array(sun_colour) * strength * 0.035 * (1 - np.clip(x.flat[:, 2:], 0, 1))
        flat = (x.flat[:, 2] > 0.99) & (x.place[:, 2] < 0.05)
        usual = np.percentile(value[flat].mean(1), 80)
        value = (value / usual) ** dark * 0.5 * gain
        tints = np.array([p["tint"] or (1, 1, 1) for p in m.parts], np.float32)
        value *= tints[x.part]
        if macro is not None:
            value[flat] *= macro(x.place[flat, 0], x.place[flat, 1])
        value /= np.maximum(value.max(1, keepdims=True), 1)  # what is too bright keeps its colour
        x.save(path, value, None, size)

    def _shone(self, x, size, samples, smooth, sky, known=None, sun=None, lamps=()):
        """The light that reaches each texel of the grey map, and which texels Blender has reached: those at a piece's edge take
        the light of their neighbours."""
        m = self.model
        scene = clear()
        scene.cycles.max_bounces = 2
        item = blender_mesh("map", m.points[m.triangles], m.uv)
        if sun:
            from mathutils import Vector
            lamp = bpy.data.lights.new("sun", "SUN")
            lamp.energy, lamp.color, lamp.angle = sun[2], sun[1], 0.02
            light = bpy.data.objects.new("sun", lamp)
            light.rotation_euler = Vector(sun[0]).to_track_quat("-Z", "Y").to_euler()
            scene.collection.objects.link(light)
        for place, value, power, radius in lamps:
            lamp = bpy.data.lights.new("lamp", "POINT")
            lamp.energy, lamp.color, lamp.shadow_soft_size = power, value, radius
            light = bpy.data.objects.new("lamp", lamp)
            light.location = place
            scene.collection.objects.link(light)
        scene.world.node_tree.nodes["Background"].inputs[0].default_value = (*sky, 1)
        material = bpy.data.materials.new("grey")
        material.use_nodes = True
        tree = material.node_tree
        tree.nodes.clear()
        surface = node(tree, "ShaderNodeBsdfDiffuse", {"Color": (0.55, 0.53, 0.5, 1)})
        node(tree, "ShaderNodeOutputMaterial", {"Surface": surface.outputs[0]})
        light = bake(item, material, size, "DIFFUSE", samples, pass_filter={"DIRECT"} if sun else {"DIRECT", "INDIRECT"})[..., :3]
        from scipy import ndimage
        if known is None:
            known = x.covered & (light.sum(-1) > 1e-4)
        nearest = ndimage.distance_transform_edt(~known, return_distances=False, return_indices=True)
        picture = np.where(x.covered[..., None], light[tuple(nearest)], 0)
        # A little smoothing inside the pieces hides the grain.
        weight = ndimage.gaussian_filter(x.covered.astype(np.float32), smooth)
        for c in range(3):
            picture[..., c] = ndimage.gaussian_filter(picture[..., c], smooth) / np.maximum(weight, 1e-3)
        return picture[x.covered], known


SKY_HEIGHTS = (-8, 0, 4, 10, 18, 30, 50, 90)  # degrees above the horizon,
SKY_ROWS = (0, 0.10, 0.27, 0.47, 0.66, 0.80, 0.92, 1)  # and where they lie in a strip of the picture


def sky_dome(path, texture, radius=700, sides=12):
    """The sky: seen from inside. Its picture holds the eastern half of the round above the western one."""
    lines = ["mesh sky", f"texture {texture}", "twosided"]
    n = sides + 1
    for half in range(2):
        for height, row in zip(SKY_HEIGHTS, SKY_ROWS):
            a = np.radians(height)
            for i in range(n):
                b = np.pi * (half + i / sides)
                u, v = 0.001 + 0.998 * i / sides, (half + 0.992 - 0.984 * row) / 2
                lines.append(f"v {radius * np.cos(a) * np.cos(b):.1f} {radius * np.sin(a):.1f} {radius * np.cos(a) * np.sin(b):.1f} 0 1 0 {u:.4f} {v:.4f}")
    for half in range(2):
        for j in range(len(SKY_ROWS) - 1):
            for i in range(sides):
                a = (half * len(SKY_ROWS) + j) * n + i
                lines += [f"f {a} {a + 1} {a + n + 1}", f"f {a} {a + n + 1} {a + n}"]
    Path(path).write_text("\n".join(lines) + "\n")
