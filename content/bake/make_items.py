"""blender -b -P make_items.py -- OUT: pickups, mines, marks, shadows and the wreck."""

import sys
from math import cos, pi, sin
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parent))

import numpy as np

from fittings import *
from model import Model, shift
from paint import Noise, Texels, colour, mix, save, step
from shapes import loft, round_outline
from skin import edges, openings, paint_tank
from tanks import boar

AMBER, STEEL, DARK, GREEN, RED, GOLD, BLUE, KHAKI, WHITE = "E8A31C", "9AA0A3", "3A3F42", "5F7A3A", "B23A26", "E2B43A", "3E9FD0", "7A7450", "DAD6C6"


def items():
    """All pickups in one model: each is a mesh of its own, and all share one picture."""
    m = Model()

    def part(solid, tint, mesh, bevel=0.03, **more):
        m.add(solid, "armour", mesh, bevel, tint=tint, **more)

    def shell(x, turn, mesh):
        body = [(0, 0.3), (0.06, 0.3), (0.08, 0.25), (1.0, 0.25)]
        tip = [(1.0, 0.23), (1.35, 0.17), (1.6, 0.02)]
        for profile, tint in ((body, GOLD), (tip, RED)):
            part(moved(lathe((x, 0, -0.8), (0, 0, 1), profile, 10), turn=turn, axis="y"), tint, mesh, 0)

    shell(0.0, 28, "Attack"), shell(0.0, -28, "Attack")
    plate = [(-0.75, 0.8), (0, 1.0), (0.75, 0.8), (0.7, -0.1), (0.4, -0.7), (0, -1.05), (-0.4, -0.7), (-0.7, -0.1)]
    part(prism(plate, -0.12, 0.12, "y"), STEEL, "Armor", 0.06)
    inner = [(x * 0.72, y * 0.72) for x, y in plate]
    part(prism(inner, -0.19, 0.19, "y"), BLUE, "Armor", 0.05)
    for z in (-0.75, -0.3, 0.15, 0.6):  # a barrel that cools
        part(lathe((0, 0, z), (0, 0, 1), [(0, 0.62), (0.16, 0.62)], 12), BLUE, "CoolDown", 0.03)
    part(lathe((0, 0, -0.95), (0, 0, 1), [(0, 0.42), (1.9, 0.42), (1.9, 0.25), (1.6, 0.2)], 12), STEEL, "CoolDown", 0)
    wheel = [(cos(2 * pi * i / 24) * (0.95 if i % 4 < 2 else 0.78), sin(2 * pi * i / 24) * (0.95 if i % 4 < 2 else 0.78)) for i in range(24)]
    part(prism(wheel, -0.18, 0.18, "y"), AMBER, "Movement", 0)
    part(lathe((0, -0.24, 0), (0, 1, 0), [(0, 0.36), (0.48, 0.36)], 12), STEEL, "Movement", 0.04), part(lathe((0, -0.27, 0), (0, 1, 0), [(0, 0.15), (0.54, 0.15)], 8), DARK, "Movement", 0)
    gem = [round_outline(r, r, 8) for r in (0.9, 1.6, 0.05)]
    part(tower([(0.62, gem[0]), (0.22, gem[1]), (-0.95, gem[2])][::-1]), "5CCBEF", "Diamond", 0)
    part(lathe((0, -0.12, 0), (0, 1, 0), [(0, 0.86), (0.24, 0.86)], 18), GOLD, "Fund", 0.05), part(lathe((0, -0.16, 0), (0, 1, 0), [(0, 0.62), (0.32, 0.62)], 18), "C98F1E", "Fund", 0.03)
    part(box((0, 0, 0), (0.2, 0.38, 0.7)), GOLD, "Fund", 0.03)
    star = [(sin(pi * i / 5) * (0.98 if i % 2 == 0 else 0.42), cos(pi * i / 5) * (0.98 if i % 2 == 0 else 0.42)) for i in range(10)]
    part(prism(star, -0.14, 0.14, "y"), GOLD, "Score", 0.04), part(lathe((0, -0.2, 0), (0, 1, 0), [(0, 0.26), (0.4, 0.26)], 10), RED, "Score", 0.03)
    part(box((0, 0, -0.08), (1.05, 0.5, 1.4)), GREEN, "Fuel", 0.09), part(joined(*[box((x, 0, 0.74), (0.1, 0.34, 0.2)) for x in (-0.3, 0, 0.3)], box((0, 0, 0.84), (0.74, 0.34, 0.08))), GREEN, "Fuel", 0.015)
    part(cylinder((-0.42, 0, 0.55), (-0.52, 0, 0.86), 0.12, 8), DARK, "Fuel", 0)
    for side in (-1, 1):
        part(moved(joined(box((0, 0, 0), (1.15, 0.05, 0.13))), (0, side * 0.25, -0.08), 45 * side, "y"), "4C6330", "Fuel", 0.01)

    def mine(mesh, z, k):
        part(lathe((0, 0, z), (0, 0, 1), [(0, 0.82 * k), (0.1 * k, 0.9 * k), (0.22 * k, 0.82 * k), (0.26 * k, 0.5 * k)], 14), KHAKI, mesh, 0)
        part(lathe((0, 0, z + 0.24 * k), (0, 0, 1), [(0, 0.3 * k), (0.13 * k, 0.24 * k)], 10), RED, mesh, 0)
        part(joined(*[cylinder((0.6 * k * cos(a), 0.6 * k * sin(a), z + 0.2 * k), (0.66 * k * cos(a), 0.66 * k * sin(a), z + 0.42 * k), 0.04 * k, 5) for a in np.arange(4) * pi / 2 + 0.4]), DARK, mesh, 0)

    mine("Mine", 0, 1.1), mine("ItemMine", -0.2, 1.05)
    part(lathe((0, 0, -0.42), (0, 0, 1), [(0, 0.5), (0.2, 0.6)], 12), DARK, "ItemMine", 0)
    arrow = [(-0.45, -1.4), (0.45, -1.4), (0.45, 0.1), (1.05, 0.1), (0, 1.5), (-1.05, 0.1), (-0.45, 0.1)]
    # The guide's arrow floats close before the camera: small, and pointing up
    part(prism([(p * 0.27, q * 0.27) for p, q in arrow], -0.045, 0.045, "y"), AMBER, "Arrow", 0.02, density=3)
    # Parachute: a crate under striped cloth
    part(box((0, 0, 0.75), (1.5, 1.5, 1.5)), "8A6A3E", "Parachute", 0.04)
    part(joined(*[box((x, y, 0.75), (0.16, 0.16, 1.56)) for x in (-0.72, 0.72) for y in (-0.72, 0.72)], box((0, 0, 0.75), (1.56, 0.2, 1.56))), DARK, "Parachute", 0)
    gores = 12
    for i in range(gores):
        a, b = 2 * pi * i / gores, 2 * pi * (i + 1) / gores
        rings = [(0.15, 6.9), (1.6, 6.6), (2.7, 5.8), (3.1, 4.9)]
        points = [(r * cos(t) * k, r * sin(t) * k, z) for r, z in rings for t, k in ((a, 1), (b, 1))]
        for inside in (False, True):
            faces = [[2 * j, 2 * j + 2, 2 * j + 3, 2 * j + 1] for j in range(3)]
            m.add((points, [f[::-1] if inside else f for f in faces]), "armour", "Parachute", tint=(WHITE if i % 2 else RED), is_open=True, density=0.4)
    part(joined(*[tube([(3.05 * cos(t), 3.05 * sin(t), 4.95), (0.5 * cos(t), 0.5 * sin(t), 1.5)], 0.025, 3) for t in np.arange(6) * pi / 3]), DARK, "Parachute", 0, density=0.2)
    return m


def paint_items(m, path):
    m.unwrap(1024)
    x = Texels(m, 2048)
    far, near, _ = x.of(openings(m)).T.copy()
    edge = edges(x, m)
    rgb = np.array([colour(p["tint"]) for p in m.parts])[x.part]
    fine, broad = Noise(3, slope=0.9)(x.place, 1.2), Noise(4)(x.place, 2)
    rgb = rgb * (1 + (fine - 0.5) * 0.14 + (broad - 0.5) * 0.22)[:, None]
    rgb = mix(rgb, rgb * 0.5 + colour("F2EEDC") * 0.55, step(0.25, 0.6, edge + (fine - 0.5) * 0.5) * 0.75)
    # They hover and turn: light from above, and never too dark
    light = (0.55 + 0.45 * (0.5 + 0.5 * x.normal[:, 2]) + 0.25 * np.clip(x.normal @ np.array([0.3, 0.3, 0.9]), 0, 1)) * (0.45 + 0.55 * far) * (0.6 + 0.4 * near)
    x.save(path, rgb * 1.08 * light[:, None])


def wreck():
    """What is left of a tank: burnt, bent, and without some of its wheels."""
    m = boar()
    random = np.random.default_rng(12)
    gone = {i for i, p in enumerate(m.parts) if p["kind"] in ("glass", "wood", "canvas", "link", "lamp") or (p["kind"] == "metal" and p["mesh"] == "turret")}
    keep = [t for t in range(len(m.triangles)) if m.part[t] not in gone]
    m.triangles, m.part, m.polygon = ([list_[t] for t in keep] for list_ in (m.triangles, m.part, m.polygon))
    points = np.array(m.points)
    for i, p in enumerate(m.parts):
        own = np.unique([c for t, corners in enumerate(m.triangles) if m.part[t] == i for c in corners])
        if not len(own):
            continue
        if p["kind"] == "gun":  # the barrel hangs
            points[own] = moved((points[own], []), turn=-11, axis="x", about=(0, 1.5, 2.3))[0]
        if p["mesh"] == "turret":
            points[own] = moved((points[own], []), (0.1, -0.1, -0.1), 7, "y", (0, 0, 1.7))[0]
        elif p["kind"] == "wheel":
            places = p["copies"][1:]
            p["copies"] = p["copies"][:1] + [q @ shift(x=random.uniform(-0.08, 0.04), z=random.uniform(-0.03, 0.03)) for q in places if random.random() > 0.3]
        elif p["kind"] == "armour" and np.ptp(points[own], 0).max() < 2:  # hull and fenders stay, or what they carry would hang in the air
            points[own] = moved((points[own], []), tuple(random.uniform(-0.06, 0.04, 3)), random.uniform(-12, 12), "xyz"[random.integers(3)], points[own].mean(0))[0]
    points += 0.05 * np.sin(points[:, [1, 2, 0]] * 3.1 + 1) * np.cos(points[:, [2, 0, 1]] * 2.3)
    m.points = [tuple(p) for p in points]
    m.paint = dict(base="4A4038", shade="3A332D", seed=30, burnt=True)
    return m


def marks(out):
    """Flat things with clear parts, and the shadows."""
    n = 256
    x, y = np.meshgrid((np.arange(n) + 0.5) / n * 2 - 1, 1 - (np.arange(n) + 0.5) / n * 2)
    r, a = np.hypot(x, y), np.degrees(np.arctan2(y, x))

    def picture(name, rgb, alpha):
        save(out / name, np.dstack([np.broadcast_to(colour(rgb) if isinstance(rgb, str) else rgb, (n, n, 3)), alpha]))

    ring = lambda at, width: np.exp(-((r - at) / width) ** 2)
    cross = step(0.03, 0.015, np.minimum(np.abs(x), np.abs(y))) * (r > 0.28) * (r < 0.98)
    picture("hunter_mark.png", "FF3A1E", np.clip(step(0.035, 0.02, np.abs(r - 0.78)) + step(0.02, 0.01, np.abs(r - 0.5)) * ((a + 22.5) % 45 < 30) + cross + step(0.07, 0.05, r) + 0.25 * step(0.8, 0.3, r), 0, 1))
    u, v = x * 9, y * 9 / 0.866  # hexagons
    cells = []
    for shift_ in (0, 0.5):
        dx, dy = (u + shift_) % 1 - 0.5, ((v + shift_ * 2) / 2 % 1 - 0.5) * 1.732
        cells.append(np.maximum(np.abs(dx), np.abs(dx) * 0.5 + np.abs(dy) * 0.866))
    line = step(0.40, 0.47, np.minimum(*cells))
    picture("shield.png", mix(colour("2FA8E0"), colour("D8F6FF"), line[..., None] * np.ones(3)), np.clip(0.35 + 0.65 * line, 0, 1))
    picture("shield_halo.png", "8FE0FF", np.clip(ring(0.80, 0.05) + 0.5 * ring(0.82, 0.12), 0, 1) * step(1.0, 0.93, r))
    (out.parent / "tank" / "common").mkdir(parents=True, exist_ok=True), (out.parent / "effect").mkdir(exist_ok=True)
    # The game lays it over 1.5 times the hull's width and 1.2 times its length: here in metres, for a hull of 4 by 7.2
    across, along = np.abs(x) * 3.0, np.abs(y) * 4.32
    outside = np.hypot(np.maximum(across - 1.86, 0), np.maximum(along - 3.46, 0))
    track = step(0.62, 0.2, np.abs(across - 1.55)) * step(3.7, 2.7, along)
    save(out.parent / "tank" / "common" / "TankShadowsA.png", np.dstack([np.zeros((n, n, 3)), (0.8 + 0.16 * track) * step(0.62, 0.0, outside)])[::2, ::2])
    save(out / "ItemShadowA.png", np.dstack([np.zeros((n, n, 3)), 0.6 * step(0.95, 0.1, r)])[::2, ::2])
    streak = np.exp(-(x / 0.16) ** 2) * step(-1, 0.7, y) * step(1.0, 0.85, y)
    save(out.parent / "effect" / "impact_spark.png", np.clip(streak[..., None] * np.array([1.0, 0.62, 0.22]) + (np.exp(-(x / 0.06) ** 2) * step(-0.7, 0.8, y) * step(1.0, 0.85, y))[..., None] * 0.9, 0, 1)[::2, ::2])

    def flat(name, texture, points, uv, faces):
        lines = [f"mesh {name}", f"texture {texture}", "alpha", "twosided"]
        lines += [f"v {p[0]:.3f} {p[1]:.3f} {p[2]:.3f} {q[0]:.3f} {q[1]:.3f} {q[2]:.3f} {t[0]:.3f} {t[1]:.3f}" for p, q, t in zip(points, [np.array(p) / max(np.linalg.norm(p), 1e-6) if name == "Shield" else (0, 1, 0) for p in points], uv)]
        (out / f"{name}.mesh").write_text("\n".join(lines + ["f %d %d %d" % tuple(f) for f in faces]) + "\n")

    square = [(-1, -1), (1, -1), (1, 1), (-1, 1)]
    flat("Hunter_Mark", "hunter_mark.png", [(p * 4.5, 0, q * 4.5) for p, q in square], [((p + 1) / 2, (1 - q) / 2) for p, q in square], [(0, 1, 2), (0, 2, 3)])
    flat("Shield_Halo", "shield_halo.png", [(-6.25, 0, 0), (6.25, 0, 0), (6.25, 6.25, 0), (-6.25, 6.25, 0)], [(0, 0.5), (1, 0.5), (1, 0), (0, 0)], [(0, 1, 2), (0, 2, 3)])
    points, uv, faces = [], [], []  # the half of a dome that faces the camera
    for i in range(9):
        for j in range(13):
            tilt, turn = i / 8 * pi / 2, j / 12 * pi
            p = (5 * sin(tilt) * cos(turn), 5 * sin(tilt) * sin(turn), -5 * cos(tilt))
            points.append(p), uv.append((0.5 + p[0] / 10, 0.5 - p[1] / 10))
            if i < 8 and j < 12:
                k = i * 13 + j
                faces += [(k, k + 13, k + 14), (k, k + 14, k + 1)]
    flat("Shield", "shield.png", points, uv, faces)


if __name__ == "__main__":
    out = Path(sys.argv[sys.argv.index("--") + 1])
    (out / "item").mkdir(parents=True, exist_ok=True)
    marks(out / "item")
    m = items()
    m.freeze()
    paint_items(m, out / "item" / "items.jpg")
    for mesh in sorted({p["mesh"] for p in m.parts}):
        m.write(out / "item" / f"{mesh}.mesh", {mesh: mesh}, "items.jpg")
    m = wreck()
    m.freeze()
    common = out / "tank" / "common"
    paint_tank(m, common / "crush.jpg", final=512)
    m.write(common / "tank_body_crush.mesh", {"tank_body_crush": "body"}, "crush.jpg")
    m.write(common / "tank_turret_crush.mesh", {"tank_turret_crush": "turret"}, "crush.jpg")
    m.write(common / "tank_crush.mesh", {"tank_body_crush": "body", "tank_turret_crush": "turret"}, "crush.jpg")
