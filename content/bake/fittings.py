"""What tanks have in common: running gear, guns, hatches, lamps, boxes."""

import numpy as np

from model import shift
from shapes import belt, box, cylinder, frame, joined, lathe, moved, prism, tower, tube


def gear(m, x, width, wheels, radius, front, back, rollers=(), sides=12, thickness=0.1, hub=0.32, overlap=False):
    """Both tracks with their wheels. `wheels` are places along the hull; front and back are (y, z, radius) of the drive."""
    z = radius + thickness
    circles = [(y, z, radius) for y in wheels] + [front, back] + [(y, h, 0.12) for y, h in rollers]
    points, faces = belt(circles, width, thickness)
    m.add(([(px + x, py, pz) for px, py, pz in points], faces), "track", mirror=True, density=0.62)
    m.tracks = [(circles, x, width, thickness)]
    m.top = max(h + r for _, h, r in circles) + thickness
    m.ends = [min(y - r for y, _, r in circles) - thickness, max(y + r for y, _, r in circles) + thickness]

    def wheel(y, height, r, copies=(), kind="wheel", inset=0.0):
        w = width * 0.78
        profile = [(0, r), (w, r), (w - 0.07, r * 0.72), (w - 0.05, r * hub * 1.3), (w + 0.04, r * hub)]
        m.add(lathe((x + width / 2 - w - 0.03 - inset, y, height), (1, 0, 0), profile, sides), kind, mirror=True, copies=list(copies),
              detail=("wheel", (y, height), r), density=0.9)

    first = wheels[0]
    if overlap:  # every other wheel stands further in
        wheel(first, z, radius, [shift(y=y - first) for y in wheels[2::2]])
        wheel(wheels[1], z, radius, [shift(y=y - wheels[1]) for y in wheels[3::2]], inset=width * 0.3)
    else:
        wheel(first, z, radius, [shift(y=y - first) for y in wheels[1:]])
    for y, h, r in (front, back):
        wheel(y, h, r * 0.96, kind="sprocket")


def belly(m, outline, half, **look):
    """The hull between the tracks, from its outline (y, z): back, low back, low front, nose, ... A towing hook on each side of both ends."""
    m.add(prism(outline, -half, half), drop=(0, 0, -1), detail="plate", **look)
    for a, b, ahead in ((outline[2], outline[3], 1), (outline[0], outline[1], -1)):
        y, z = np.add(a, b) / 2
        m.add(joined(box((half * 0.62, y + 0.05 * ahead, z), (0.2, 0.14, 0.26)), box((half * 0.62, y + 0.14 * ahead, z + 0.03), (0.08, 0.2, 0.13))), "metal", mirror=True)


def fender(m, x0, x1, y0, y1, z, front=0.35, back=0.25, mirror=True):
    """A thin plate above the track, bent down at both ends; it keeps clear of the links."""
    z, y0, y1 = max(z, m.top + 0.07), min(y0, m.ends[0] + 0.16), max(y1, m.ends[1] - 0.16)
    outline = [(y0 - back * 0.8, z - back), (y0, z), (y1, z), (y1 + front * 0.8, z - front),
               (y1 + front * 0.8 - 0.02, z - front - 0.03), (y1 - 0.02, z - 0.05), (y0 + 0.02, z - 0.05), (y0 - back * 0.8 + 0.02, z - back - 0.03)]
    m.add(prism(outline, x0, x1), mirror=mirror, detail="thin")


def barrel(m, start, end, radius, brake=None, sleeve=0.35, steps=1.0, sides=10):
    """The gun's tube: a thicker root, a bore and, if wanted, a muzzle brake."""
    a, b = np.array(start, float), np.array(end, float)
    length = np.linalg.norm(b - a)
    s = length * sleeve
    profile = [(0, radius * 1.45 * steps), (s, radius * 1.35 * steps), (s + 0.05, radius * 1.08)]
    tip = {"double": 0.5, "drum": 0.34, "slim": 0.25}.get(brake, 0)
    if brake == "double":
        profile += [(length - tip, radius), (length - tip + 0.03, radius * 1.75), (length - tip + 0.2, radius * 1.75), (length - tip + 0.22, radius * 1.15),
                    (length - 0.2, radius * 1.15), (length - 0.17, radius * 1.7), (length, radius * 1.5)]
    elif brake:
        k = 1.55 if brake == "drum" else 1.3
        profile += [(length - tip, radius), (length - tip + 0.03, radius * k), (length, radius * k)]
    else:
        profile += [(length, radius * 0.95)]
    last = profile[-1][1]
    profile += [(length, last * 0.62), (length - 0.25, last * 0.5)]
    m.add(lathe(a, b - a, profile, sides), "gun", "turret", detail=("bore", tuple(b), last * 0.64))


def hatch(m, at, radius, mesh="turret", height=0.09, sides=10, open_=False, blocks=0):
    x, y, z = at
    m.add(lathe(at, (0, 0, 1), [(-0.05, radius * 1.12), (height * 0.6, radius * 1.12), (height * 0.6, radius), (height, radius * 0.9)], sides),
          mesh=mesh, drop=(0, 0, -1), detail="hatch")
    for i in range(blocks):  # periscopes around it
        a = np.pi * (i + 0.5) / blocks
        m.add(moved(box((x, y + radius * 1.08, z + height), (0.2, 0.12, 0.14)), turn=np.degrees(a) - 90, about=at), "glass", mesh)


def lamp(m, at, radius=0.13, mirror=True, mesh="body"):
    x, y, z = at
    m.add(lathe((x, y - 0.16, z), (0, 1, 0), [(0, radius * 0.55), (0.14, radius), (0.18, radius)], 8), "lamp", mesh, mirror=mirror, detail=("lamp", (x, y + 0.02, z), radius))


def crate(m, at, size, kind="armour", mesh="body", bevel=0.025, turn=0, mirror=False, detail="box", tint=None):
    m.add(moved(box(at, size), turn=turn, about=at), kind, mesh, bevel, drop=(0, 0, -1), mirror=mirror, detail=detail, tint=tint)


def can(m, at, mesh="body", turn=0):
    """A fuel can."""
    m.add(moved(box(at, (0.17, 0.36, 0.48)), turn=turn, about=at), "armour", mesh, 0.035, detail="can", tint="drab")


def roll(m, a, b, radius, mesh="body", kind="canvas"):
    """A rolled tarpaulin with its straps."""
    way = np.subtract(b, a)
    length = np.linalg.norm(way)
    m.add(lathe(a, way, [(0, radius * 0.75), (0.05, radius), (length - 0.05, radius), (length, radius * 0.75)], 8), kind, mesh, detail=("straps", tuple(a), tuple(b)))


def exhaust(m, a, b, radius=0.1, mirror=True):
    way = np.subtract(b, a)
    length = np.linalg.norm(way)
    m.add(lathe(a, way, [(0, radius), (length, radius), (length, radius * 0.7), (length - 0.1, radius * 0.6)], 8), "rust", mirror=mirror)


def cable(m, points, mesh="body", radius=0.035, mirror=False):
    """A tow cable lying on the plates, an eye at each end."""
    ends = [lathe(np.add(p, (0, 0, -0.03)), (0, 0, 1), [(0, 0.09), (0.06, 0.09)], 4) for p in (points[0], points[-1])]
    m.add(joined(tube(points, radius, 3), *ends), "metal", mesh, mirror=mirror, drop=(0, 0, -1), density=0.7)


def shovel(m, at, length=1.1, turn=0, mesh="body"):
    x, y, z = at
    m.add(moved(tube([(x, y, z), (x, y + length * 0.7, z)], 0.028, 4), turn=turn, about=at), "wood", mesh)
    m.add(moved(box((x, y + length * 0.85, z), (0.24, length * 0.32, 0.035)), turn=turn, about=at), "metal", mesh, drop=(0, 0, -1))


def aerial(m, at, height=1.9, mesh="turret", lean=-0.15):
    x, y, z = at
    m.add(cylinder((x, y, z), (x, y, z + 0.16), 0.05, 6), "metal", mesh, drop=(0, 0, -1))
    m.add(tube([(x, y, z + 0.12), (x, y + lean * 0.4, z + height * 0.6), (x, y + lean, z + height)], 0.014, 3), "metal", mesh, density=0.4)


def rail(m, points, mesh="turret", radius=0.022, mirror=False):
    m.add(tube(points, radius, 3), "armour", mesh, mirror=mirror, density=0.6)


def louvres(m, center, size, mesh="body", count=5, mirror=False):
    """Air slits in a frame."""
    x, y, z = center
    w, l = size
    m.add(box((x, y, z + 0.03), (w, l, 0.06)), mesh=mesh, bevel=0.02, drop=(0, 0, -1), mirror=mirror, detail=("slits", center, size, count))


def links(m, center, size, normal=(0, 1, 0), count=4, mesh="body", mirror=False):
    """Spare track links hung on a plate as more armour."""
    d, side, up = frame(normal)
    w, h = size
    parts = []
    for i in range(count):
        c = np.array(center, float) + side * (w * ((i + 0.5) / count - 0.5))
        corners = [c + side * (w / count * 0.46 * a) + up * (h / 2 * b) for a, b in ((-1, -1), (1, -1), (1, 1), (-1, 1))]
        parts.append(prism_between(corners, d, 0.09))
    m.add(joined(*parts), "link", mesh, mirror=mirror)


def prism_between(corners, normal, thickness):
    from shapes import loft
    return loft([[tuple(p) for p in corners], [tuple(np.array(p) + np.array(normal) * thickness) for p in corners]])


def launchers(m, at, turn, mesh="turret", count=3, mirror=True):
    """Smoke launchers."""
    x, y, z = at
    parts = []
    for i in range(count):
        a = np.radians(turn + 12 * i)
        direction = (np.sin(a) * 0.8, np.cos(a) * 0.8, 0.55)
        parts.append(cylinder((x + 0.02 * i, y - 0.17 * i, z), np.add((x + 0.02 * i, y - 0.17 * i, z), np.multiply(direction, 0.34)), 0.07, 6))
    m.add(joined(*parts), "metal", mesh, mirror=mirror)


def machine_gun(m, at, mesh="turret", length=1.1, up=0.1, post=0.3):
    x, y, z = at
    m.add(joined(box((x, y, z), (0.1, 0.5, 0.14)), box((x + 0.13, y + 0.05, z - 0.02), (0.14, 0.2, 0.16)), cylinder((x, y, z - post), (x, y, z), 0.035, 5),
                 cylinder((x, y + 0.2, z + 0.01), (x, y + length, z + 0.01 + up), 0.028, 5)), "metal", mesh)


def plan(points):
    """The right half of an outline in plan, completed by its mirror image."""
    return [(x, y) for x, y in points] + [(-x, y) for x, y in points[::-1] if abs(x) > 1e-6]


def smaller(outline, x=1.0, y=1.0, by=(0, 0)):
    """An outline scaled about its middle, then shifted."""
    c = np.mean(outline, 0)
    return [((a - c[0]) * x + c[0] + by[0], (b - c[1]) * y + c[1] + by[1]) for a, b in outline]


__all__ = [n for n in dir() if not n.startswith("_")]
