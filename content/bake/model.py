"""A model in the making: parts, their unwrapping into one picture, and the files that the content program reads."""

from collections import defaultdict
from math import cos, radians

import bmesh
import bpy
import numpy as np

MIRRORED = np.diag([-1.0, 1, 1, 1])


def shift(x=0, y=0, z=0):
    m = np.eye(4)
    m[:3, 3] = x, y, z
    return m


def short(values, digits):
    """Numbers in as few letters as possible."""
    texts = (f"{v:.{d}f}".rstrip("0").rstrip(".") for v, d in zip(values, digits))
    return " ".join("0" if t in ("", "-0", "-") else t for t in texts)


class Model:
    """Triangles with what the painter wants to know of each. Copies of a part share its place in the picture."""

    def __init__(self):
        self.points = []  # of all parts
        self.triangles = []  # three points each
        self.part = []  # of each triangle
        self.polygon = []  # the flat plate that a triangle belongs to
        self.plates = []  # corners of each plate
        self.parts = []  # what `add` was given

    def add(self, solid, kind="armour", mesh="body", bevel=0.0, mirror=False, copies=None, drop=None, density=1.0, detail="", tint=None,
            is_open=False):
        """`drop` leaves out faces that look that way; `copies` are further places of the same part; open skins keep their sides."""
        b = bmesh.new()
        corners = [b.verts.new(p) for p in solid[0]]
        for face in solid[1]:
            b.faces.new([corners[i] for i in face])
        if not is_open:
            bmesh.ops.recalc_face_normals(b, faces=b.faces)
        if bevel:
            bmesh.ops.dissolve_degenerate(b, dist=1e-4, edges=b.edges)
            sharp = [e for e in b.edges if len(e.link_faces) == 2 and e.calc_face_angle(0) > radians(28)]
            bmesh.ops.bevel(b, geom=sharp, offset=bevel, segments=1, affect="EDGES", clamp_overlap=True)
        if drop is not None:
            gone = [f for f in b.faces if f.normal.dot(drop) > 0.95]
            bmesh.ops.delete(b, geom=gone, context="FACES")
        layer = b.faces.layers.int.new("plate")
        for face in b.faces:
            face[layer] = len(self.plates)
            self.plates.append(np.array([v.co[:] for v in face.verts]))
        bmesh.ops.triangulate(b, faces=b.faces)
        b.verts.index_update()
        first = len(self.points)
        self.points += [v.co[:] for v in b.verts]
        for face in b.faces:
            if face.calc_area() < 1e-7:
                continue
            self.triangles.append([first + v.index for v in face.verts])
            self.part.append(len(self.parts))
            self.polygon.append(face[layer])
        b.free()
        places = [np.eye(4)] + list(copies or [])
        if mirror:
            places += [MIRRORED @ m for m in places]
        self.parts.append(dict(kind=kind, mesh=mesh, copies=places, density=density, detail=detail, tint=tint))

    def thaw(self):
        """Opens a frozen model for more parts."""
        for name in ("points", "triangles", "part", "polygon"):
            setattr(self, name, list(getattr(self, name)))

    def add_plane(self, corners, mesh, detail="", kind="armour", density=1.0):
        """One flat four-sided face, seen from where its corners run counter-clockwise."""
        first = len(self.points)
        self.points += [tuple(c) for c in corners]
        for t in ((0, 1, 2), (0, 2, 3)):
            self.triangles.append([first + i for i in t])
            self.part.append(len(self.parts))
            self.polygon.append(len(self.plates))
        self.plates.append(np.array(corners))
        self.parts.append(dict(kind=kind, mesh=mesh, copies=[np.eye(4)], density=density, detail=detail, tint=None))

    def freeze(self):
        self.points = np.array(self.points, float)
        self.triangles = np.array(self.triangles, int)
        self.part = np.array(self.part, int)
        self.polygon = np.array(self.polygon, int)
        a, b, c = (self.points[self.triangles[:, i]] for i in range(3))
        cross = np.cross(b - a, c - a)
        self.area = np.linalg.norm(cross, axis=1) / 2
        self.normal = cross / (2 * self.area[:, None])
        self._smooth()

    def _smooth(self):
        """Normals at corners: across soft edges, led by the largest face, so that chamfers catch the light."""
        at = defaultdict(list)
        for t, corners in enumerate(self.triangles):
            for p in corners:
                at[p].append(t)
        self.corner_normal = np.zeros((len(self.triangles), 3, 3))
        limit = cos(radians(50))
        for t, corners in enumerate(self.triangles):
            for k, p in enumerate(corners):
                near = np.array(at[p])
                near = near[self.normal[near] @ self.normal[t] > limit]
                n = (self.normal[near] * self.area[near, None]).sum(0)
                self.corner_normal[t, k] = n / np.linalg.norm(n)

    def unwrap(self, size=1024, gap=3, share=0.5):
        """Cuts the skin into nearly flat pieces and packs them into the square. Texture coordinates count from the top left."""
        beside = defaultdict(list)
        for t, corners in enumerate(self.triangles):
            for i in range(3):
                beside[frozenset((corners[i], corners[(i + 1) % 3]))].append(t)
        neighbours = defaultdict(list)
        for pair in beside.values():
            for t in pair:
                neighbours[t] += [o for o in pair if o != t]
        piece = np.full(len(self.triangles), -1)
        limit = cos(radians(52))
        pieces = []
        guests = [isinstance(p["detail"], tuple) and p["detail"][0] == "decal" for p in self.parts]  # have their place elsewhere
        for seed in np.argsort(-self.area):
            if piece[seed] >= 0 or guests[self.part[seed]]:
                continue
            found, front = [seed], [seed]
            piece[seed] = len(pieces)
            while front:
                for o in neighbours[front.pop()]:
                    if piece[o] < 0 and self.normal[o] @ self.normal[seed] > limit:
                        piece[o] = len(pieces)
                        found.append(o)
                        front.append(o)
            pieces.append(np.array(found))
        flat = np.zeros((len(self.triangles), 3, 2))
        sizes, dark = [], []
        for found in pieces:
            n = (self.normal[found] * self.area[found, None]).sum(0)
            n /= np.linalg.norm(n)
            up = np.array((0, 0, 1.0) if abs(n[2]) < 0.8 else (0, 1.0, 0))
            side = np.cross(up, n)
            side /= np.linalg.norm(side)
            up = np.cross(n, side)
            part = self.parts[self.part[found[0]]]
            dark.append(part["kind"] in ("track", "link", "metal", "glass") or part["kind"] in ("wheel", "sprocket") and abs(n[0]) < 0.5)
            density = part["density"] * (0.35 if n[2] < -0.7 and not dark[-1] else 1)
            p = self.points[self.triangles[found]]
            uv = np.stack([p @ side, -(p @ up)], -1) * density
            uv -= uv.reshape(-1, 2).min(0)
            flat[found] = uv
            sizes.append(uv.reshape(-1, 2).max(0))
        sizes = np.array(sizes)
        low, high = 1.0, 400.0
        best = None
        for _ in range(12):
            scale = (low + high) / 2
            places = pack(np.ceil(sizes * scale).astype(int) + 1 + gap, size, np.array(dark))
            if places is None:
                high = scale
            else:
                low, best = scale, (scale, places)
        scale, places = best
        self.uv = np.zeros_like(flat)
        for k, found in enumerate(pieces):
            x, y, turned = places[k]
            uv = flat[found] * scale
            if turned:
                uv = np.stack([sizes[k][1] * scale - uv[..., 1], uv[..., 0]], -1)
            self.uv[found] = (uv + (x + gap / 2 + 0.5, y + gap / 2 + 0.5)) / size
        self.texels_per_metre = scale
        print(f"{len(self.triangles)} own triangles, {sum(len(self.parts[p]['copies']) for p in self.part)} in all, "
              f"{len(pieces)} pieces, {scale:.0f} texels a metre")

    def instances(self, wanted=None, first=True, others=True):
        """All triangles as they stand: points, and the number of the triangle that each is a copy of."""
        points, numbers, matrices = [], [], []
        for i, part in enumerate(self.parts):
            if wanted is not None and not wanted(part):
                continue
            own = np.nonzero(self.part == i)[0]
            for k, m in enumerate(part["copies"]):
                if k == 0 and not first or k > 0 and not others:
                    continue
                p = self.points[self.triangles[own]] @ m[:3, :3].T + m[:3, 3]
                if np.linalg.det(m[:3, :3]) < 0:
                    p = p[:, ::-1]
                points.append(p)
                numbers.append(own)
                matrices += [m] * len(own)
        if not points:
            return np.zeros((0, 3, 3)), np.zeros(0, int), []
        return np.concatenate(points), np.concatenate(numbers), matrices

    def write(self, path, meshes, texture="diffuse.png", decals=None):
        """`meshes`: name in the file -> name given to `add`. `decals(part, point)` gives second coordinates."""
        lines = []
        total = 0
        for name, mesh in meshes.items():
            lines += [f"mesh {name}", f"texture {texture}"]
            seen, faces = {}, []
            for i, part in enumerate(self.parts):
                if part["mesh"] != mesh:
                    continue
                for t in np.nonzero(self.part == i)[0]:
                    for m in part["copies"]:
                        flipped = np.linalg.det(m[:3, :3]) < 0
                        corners = []
                        for k in (2, 1, 0) if flipped else (0, 1, 2):
                            p = m[:3, :3] @ self.points[self.triangles[t, k]] + m[:3, 3]
                            n = m[:3, :3] @ self.corner_normal[t, k]
                            u, v = self.uv[t, k]
                            values = [p[0], p[2], p[1], n[0], n[2], n[1], u, v]
                            if decals is not None:
                                values += decals(part, p)
                            corners.append(seen.setdefault(short(values, (3, 3, 3, 2, 2, 2, 4, 4, 3, 3)), len(seen)))
                        if len(set(corners)) == 3:
                            faces.append(corners)
            lines += ["v " + v for v in seen]
            lines += ["f %d %d %d" % tuple(f) for f in faces]
            total += len(faces)
        with open(path, "w") as file:
            file.write("\n".join(lines) + "\n")
        print(f"{path}: {total} triangles")


def pack(sizes, side, first):
    """Places rectangles below a rising skyline: (x, y, turned) each, or None when they do not fit. Those marked `first` stand
    together: small copies of the picture mix neighbours, and treads must not take the colour of a roof."""
    sky = [(0, 0, side)]  # x, height, width
    places = [None] * len(sizes)
    order = np.lexsort((-np.maximum(sizes[:, 0], sizes[:, 1]), ~first))
    for i in order:
        best = None
        for turned in (False, True):
            w, h = sizes[i][::-1] if turned else sizes[i]
            for k, (x, _, _) in enumerate(sky):
                if x + w > side:
                    break
                top, left, j = 0, w, k
                waste = 0
                while left > 0:
                    top = max(top, sky[j][1])
                    left -= sky[j][2]
                    j += 1
                if top + h > side:
                    continue
                score = (top + h, x)
                if best is None or score < best[0]:
                    best = (score, x, top, w, h, turned)
        if best is None:
            return None
        _, x, y, w, h, turned = best
        places[i] = (x, y, turned)
        new = []
        for sx, sh, sw in sky:
            if sx + sw <= x or sx >= x + w:
                new.append((sx, sh, sw))
                continue
            if sx < x:
                new.append((sx, sh, x - sx))
            if sx + sw > x + w:
                new.append((x + w, sh, sx + sw - x - w))
        new.append((x, y + h, w))
        new.sort()
        sky = []
        for s in new:
            if sky and sky[-1][1] == s[1]:
                sky[-1] = (sky[-1][0], s[1], sky[-1][2] + s[2])
            else:
                sky.append(s)
    return places


def blender_mesh(name, points, uv=None):
    """An object of loose triangles."""
    mesh = bpy.data.meshes.new(name)
    n = len(points)
    mesh.from_pydata(points.reshape(-1, 3).tolist(), [], np.arange(3 * n).reshape(-1, 3).tolist())
    if uv is not None:
        layer = mesh.uv_layers.new(name="uv")
        layer.data.foreach_set("uv", np.stack([uv[..., 0], 1 - uv[..., 1]], -1).reshape(-1))
    item = bpy.data.objects.new(name, mesh)
    bpy.context.scene.collection.objects.link(item)
    return item
