"""The eight tanks. Each function builds one; sizes are those of tables/tank_model.txt."""

from fittings import *
from marks import mask, patches, saddle, slanted, spots, whitewash, zigzag
from model import Model
from shapes import round_outline, loft


def badger():
    """Light scout: small, riveted, upright, hung with boxes."""
    m = Model()
    m.paint = dict(base="3C4A3A", shade="333F33", rivets=True, seed=3, camouflage=(mask, "E4E0D2"), rings=[(2.05, 2.17, "E4E0D2"), (2.27, 2.39, "E4E0D2")])
    gear(m, 1.36, 0.42, [-1.65, -0.85, -0.05, 0.75, 1.55], 0.33, (2.2, 0.62, 0.3), (-2.25, 0.62, 0.29), [(-1.1, 0.8), (0.6, 0.8)], sides=12)
    belly(m, [(-2.55, 0.5), (-2.3, 0.32), (1.9, 0.32), (2.45, 0.62), (2.3, 0.95), (-2.6, 0.95)], 1.12, bevel=0.02, density=0.6)
    m.add(tower([(0.92, plan([(1.2, -2.6), (1.2, 1.1), (1.0, 2.3)])), (1.48, plan([(1.05, -2.35), (1.05, 0.95), (0.86, 1.35)]))]), bevel=0.035, drop=(0, 0, -1), detail="plate")
    fender(m, 1.1, 1.6, -2.3, 2.1, 1.08, front=0.3)
    # The driver's box with its flap
    m.add(box((-0.42, 1.2, 1.52), (0.72, 0.62, 0.34), top=(0.86, 0.8)), bevel=0.03, drop=(0, 0, -1), detail="plate")
    crate(m, (-0.42, 1.5, 1.55), (0.4, 0.06, 0.13), "glass", bevel=0.01)
    crate(m, (1.36, -1.5, 1.24), (0.4, 1.1, 0.3), tint="drab")
    crate(m, (1.36, -0.2, 1.2), (0.42, 0.7, 0.24))
    crate(m, (-1.36, -1.0, 1.22), (0.4, 1.5, 0.28))
    crate(m, (-1.36, 0.75, 1.2), (0.38, 0.6, 0.22), "wood")
    can(m, (1.36, 0.65, 1.33)), can(m, (1.36, 1.08, 1.33))
    crate(m, (0, -2.42, 1.2), (1.3, 0.32, 0.4), "canvas", bevel=0.06)
    roll(m, (-0.85, -2.2, 1.58), (0.85, -2.2, 1.58), 0.13)
    exhaust(m, (1.0, -2.65, 0.98), (1.0, -1.5, 1.16), 0.09, mirror=False)
    lamp(m, (0.85, 2.05, 1.2)), links(m, (0.25, 1.92, 1.13), (0.8, 0.26), (0, 0.55, 0.85), 3)
    louvres(m, (0, -1.5, 1.48), (1.2, 0.8))
    # Turret: a riveted drum with a hatch like a lid
    m.add(tower([(1.48, round_outline(1.62, 1.75, 12, center=(0, 0.15))), (2.2, round_outline(1.42, 1.5, 12, center=(0, 0.1)))]), mesh="turret", bevel=0.035, drop=(0, 0, -1), detail="plate")
    m.add(box((0, 0.95, 1.93), (0.66, 0.42, 0.46), top=(0.9, 0.8)), mesh="turret", bevel=0.04)
    hatch(m, (0.12, -0.12, 2.22), 0.42, height=0.2, sides=12)
    m.add(lathe((0.12, -0.56, 2.68), (0, -1, 0.25), [(0, 0.38), (0.07, 0.36)], 12), mesh="turret"), m.add(box((0.12, -0.6, 2.3), (0.3, 0.14, 0.14)), "metal", "turret")
    barrel(m, (0, 1.1, 1.95), (0, 3.0, 1.95), 0.055, "slim", 0.3, 1.25, 8)
    m.add(cylinder((0.24, 1.0, 1.95), (0.24, 1.6, 1.95), 0.035, 6), "metal", "turret")
    crate(m, (0, -0.82, 1.85), (0.9, 0.36, 0.44), mesh="turret", tint="drab")
    m.add(lathe((-0.6, 0.25, 2.36), (0, 1, 0), [(0, 0.12), (0.1, 0.24), (0.3, 0.26)], 10), "lamp", "turret", detail=("lamp", (-0.6, 0.53, 2.36), 0.26))  # searchlight
    aerial(m, (-0.5, -0.32, 2.18), 1.7)
    m.decals = [((3, -0.05, 1.85), (-1, 0, 0), 0.5, "turret"), ((0.45, 3, 1.22), (0, -1, 0), 0.26, "body")]
    return m


def lynx():
    """Cavalry tank: long and flat, five big wheels, a low cast turret far ahead."""
    m = Model()
    m.paint = dict(base="C2985A", shade="A37C46", seed=5, camouflage=(spots, "5A3A22"), number=("22", -0.35, 1.72, 0.4, "F2EBD8"))
    gear(m, 1.46, 0.46, [-2.25, -1.2, -0.15, 0.9, 1.95], 0.47, (2.92, 0.62, 0.27), (-2.95, 0.6, 0.31), sides=14)
    belly(m, [(-3.2, 0.6), (-2.9, 0.36), (2.6, 0.36), (3.1, 0.66), (2.4, 1.0), (-3.2, 1.0)], 1.2, density=0.6)
    m.add(tower([(0.88, plan([(1.24, -3.3), (1.24, 1.6), (1.1, 3.15)])), (0.98, plan([(1.24, -3.3), (1.24, 1.7), (1.12, 3.0)])), (1.38, plan([(1.0, -2.9), (1.06, 1.1), (0.8, 1.5)]))]),
          bevel=0.03, drop=(0, 0, -1), detail="plate")
    fender(m, 1.2, 1.7, -3.0, 2.75, 1.1, front=0.3)
    m.add(tower([(1.34, plan([(0.95, -2.9), (1.0, -0.9), (0.7, -0.65)])), (1.56, plan([(0.8, -2.65), (0.86, -1.15), (0.6, -0.95)]))]), bevel=0.025, drop=(0, 0, -1), detail="plate")
    louvres(m, (0.38, -1.9, 1.56), (0.6, 1.1), mirror=True)
    crate(m, (1.45, -2.1, 1.22), (0.4, 1.2, 0.24)), crate(m, (-1.45, -1.9, 1.24), (0.42, 1.7, 0.28))
    crate(m, (1.45, 0.1, 1.2), (0.4, 1.3, 0.2)), roll(m, (-1.46, -0.6, 1.24), (-1.46, 1.2, 1.24), 0.13)
    exhaust(m, (0.85, -3.45, 0.95), (0.85, -2.7, 1.16), 0.1)
    lamp(m, (0.9, 2.6, 1.22)), roll(m, (-0.95, -3.42, 1.12), (0.95, -3.42, 1.12), 0.17, kind="wood")
    # Turret: a flattened dome
    m.add(tower([(1.4, round_outline(1.9, 2.3, 14, 2.3, (0, 0.4), 0.9)), (1.62, round_outline(2.1, 2.5, 14, 2.3, (0, 0.4), 0.9)),
                 (1.95, round_outline(1.75, 2.05, 14, 2.2, (0, 0.3), 0.85)), (2.14, round_outline(1.15, 1.3, 14, 2, (0, 0.15)))]), mesh="turret", drop=(0, 0, -1), detail="cast")
    m.add(lathe((-0.42, 1.5, 1.86), (1, 0, 0), [(0, 0.24), (0.1, 0.3), (0.74, 0.3), (0.84, 0.24)], 10), mesh="turret", detail="cast")
    barrel(m, (0, 1.6, 1.9), (0, 4.3, 1.9), 0.07, "drum", 0.28, 1.2)
    hatch(m, (-0.3, 0.1, 2.13), 0.29, blocks=3), hatch(m, (0.36, 0.1, 2.11), 0.25)
    crate(m, (0, -0.98, 1.75), (1.3, 0.5, 0.36), "armour", "turret", 0.04, tint="drab")
    aerial(m, (0.52, -0.55, 1.9), 2.1), aerial(m, (-0.52, -0.55, 1.9), 1.6)
    for x, top, length in ((0.52, 3.95, 0.75), (-0.52, 3.45, 0.6)):  # pennants
        m.add(prism([(-0.68, top), (-0.68, top - 0.3), (-0.68 - length, top - 0.18)], x - 0.008, x + 0.008), mesh="turret", tint="red", density=0.6, detail="thin")
    m.decals = [((3, 0.35, 1.78), (-1, 0, 0), 0.42, "turret"), ((0.5, 5, 1.2), (0, -1, 0), 0.24, "body")]
    return m


def bison():
    """Infantry tank: a tall box behind side skirts, with a short fat howitzer."""
    m = Model()
    m.paint = dict(base="6B4430", shade="54372A", rivets=True, seed=8, bands=[(2.62, 2.76, "E6DCC0")], number=("31", -0.42, 2.28, 0.5, "E6DCC0"))
    gear(m, 1.66, 0.5, [-2.3, -1.53, -0.77, 0, 0.77, 1.53, 2.3], 0.3, (2.95, 0.72, 0.3), (-2.95, 0.72, 0.3), sides=12)
    belly(m, [(-3.1, 0.6), (-2.8, 0.35), (2.7, 0.35), (3.15, 0.8), (3.0, 1.25), (-3.1, 1.25)], 1.4, bevel=0.03, density=0.8)
    m.add(tower([(1.16, plan([(1.42, -3.15), (1.42, 2.4)])), (1.8, plan([(1.34, -3.0), (1.34, 2.2)]))]), bevel=0.045, drop=(0, 0, -1), detail="plate")
    # Skirts of five plates, cut low in front and behind
    for y0, y1, z0, z1 in ((-3.05, -2.1, 0.72, 0.5), (-2.06, -0.72, 0.46, 0.46), (-0.68, 0.66, 0.46, 0.46), (0.7, 2.04, 0.46, 0.46), (2.08, 3.05, 0.5, 0.72)):
        m.add(prism([(y0, z0), (y1, z1), (y1, 1.24), (y0, 1.24)], 1.93, 1.99), bevel=0.012, mirror=True, detail="plate")
    fender(m, 1.38, 2.0, -3.0, 2.95, 1.27, front=0.3)
    crate(m, (1.68, -1.9, 1.46), (0.5, 1.8, 0.36), mirror=True), crate(m, (1.68, 0.2, 1.42), (0.46, 1.3, 0.28), mirror=True, tint="drab")
    m.add(box((0.55, 2.3, 1.5), (0.62, 0.2, 0.42)), bevel=0.03, detail="plate"), crate(m, (0.55, 2.42, 1.55), (0.4, 0.05, 0.12), "glass", bevel=0.01)
    m.add(lathe((-0.6, 2.25, 1.48), (0, 1, 0), [(0, 0.25), (0.12, 0.23), (0.2, 0.12)], 10)), m.add(cylinder((-0.6, 2.4, 1.48), (-0.6, 2.95, 1.5), 0.035, 6), "metal")
    lamp(m, (1.15, 2.85, 1.36)), links(m, (0, 3.05, 1.02), (1.9, 0.3), (0, 1, 0.1), 6)
    louvres(m, (0.55, -2.1, 1.8), (0.85, 1.3), mirror=True), exhaust(m, (1.1, -3.08, 1.35), (1.28, -3.2, 2.7), 0.13)
    roll(m, (-0.8, -2.87, 1.92), (0.8, -2.87, 1.92), 0.15)
    # Turret: a square house
    outline = plan([(0.85, -1.0), (1.12, -0.8), (1.12, 0.85), (0.8, 1.35)])
    m.add(tower([(1.82, outline), (2.85, smaller(outline, 0.9, 0.92, (0, -0.05)))]), mesh="turret", bevel=0.05, drop=(0, 0, -1), detail="plate")
    m.add(box((0, 1.42, 2.42), (1.15, 0.3, 0.78), top=(0.95, 0.85)), mesh="turret", bevel=0.05, detail="plate")
    m.add(lathe((0, 1.5, 2.5), (0, 1, 0), [(0, 0.32), (0.2, 0.3), (0.26, 0.22)], 12), mesh="turret")
    barrel(m, (0, 1.6, 2.5), (0, 3.2, 2.5), 0.15, "drum", 0.5, 1.0, 12)
    m.add(cylinder((0.42, 1.5, 2.35), (0.42, 1.95, 2.35), 0.04, 6), "metal", "turret")
    hatch(m, (-0.42, -0.25, 2.85), 0.36, height=0.24, blocks=4, sides=12), hatch(m, (0.45, 0.1, 2.85), 0.28)
    crate(m, (0, -1.2, 2.3), (1.5, 0.42, 0.62), "armour", "turret", 0.04, tint="drab")
    machine_gun(m, (0.45, 0.45, 3.2)), aerial(m, (-0.75, -0.75, 2.8), 1.7)
    m.decals = [((3, 0.57, 2.28), (-1, 0, 0), 0.46, "turret"), ((0, 5, 1.55), (0, -1, 0), 0.34, "body")]
    return m


def boar():
    """The all-rounder: sloped sides, a welded six-sided turret with a bustle, a gun with a muzzle brake."""
    m = Model()
    m.paint = dict(base="525A3A", shade="434A31", seed=1, camouflage=(slanted, "6A5638"), number=("45", -1.75, 2.16, 0.38, "F0EDE0"), rings=[(3.5, 3.62, "F0EDE0")])
    gear(m, 1.57, 0.58, [-2.3, -1.36, -0.42, 0.52, 1.46, 2.35], 0.41, (3.1, 0.72, 0.28), (-3.1, 0.72, 0.32), sides=12)
    belly(m, [(-3.3, 0.75), (-2.95, 0.4), (2.75, 0.4), (3.4, 0.85), (3.2, 1.1), (-3.3, 1.1)], 1.26, density=0.6)
    m.add(tower([(1.0, plan([(1.86, -3.35), (1.86, 2.3), (1.5, 3.42)])), (1.14, plan([(1.86, -3.4), (1.86, 2.3), (1.5, 3.3)])), (1.62, plan([(1.28, -3.0), (1.28, 1.5), (1.05, 2.0)]))]),
          bevel=0.035, drop=(0, 0, -1), detail="plate")
    fender(m, 1.3, 1.88, -3.3, 3.15, 1.07, front=0.34)
    hatch(m, (0.55, 1.35, 1.62), 0.26, "body"), crate(m, (0.55, 1.78, 1.66), (0.34, 0.16, 0.12), "glass", bevel=0.015)
    m.add(lathe((-0.62, 2.35, 1.38), (0, 0.8, 0.35), [(0, 0.22), (0.14, 0.18), (0.2, 0.08)], 10), detail="cast"), m.add(cylinder((-0.62, 2.5, 1.44), (-0.62, 3.0, 1.46), 0.032, 6), "metal")
    lamp(m, (1.3, 3.0, 1.32))
    for x in (0.3, 0.95):  # tusks that cut through hedges
        m.add(prism([(3.2, 0.95), (3.2, 0.6), (3.62, 0.5), (4.05, 0.78), (3.7, 0.76)], x - 0.06, x + 0.06), "metal", bevel=0.015, mirror=True)
    m.add(box((0, 3.34, 0.78), (2.3, 0.1, 0.16)), "metal", bevel=0.02)
    louvres(m, (0.55, -2.2, 1.62), (0.85, 1.15), mirror=True), louvres(m, (0, -1.25, 1.62), (1.0, 0.4), count=3)
    roll(m, (1.62, -2.6, 1.38), (1.62, -0.9, 1.38), 0.16), m.add(cylinder((-1.62, -2.7, 1.42), (-1.62, -1.3, 1.42), 0.2, 10), detail="drum", tint="drab")
    crate(m, (-1.64, -0.2, 1.33), (0.36, 1.3, 0.26)), crate(m, (1.64, 0.35, 1.33), (0.36, 1.2, 0.26), "wood")
    exhaust(m, (0.7, -3.6, 1.15), (0.7, -3.0, 1.38), 0.12), shovel(m, (1.12, 0.0, 1.64), 1.2)
    cable(m, [(-1.1, 1.2, 1.66), (-1.16, 0.2, 1.66), (-1.12, -1.2, 1.66), (-1.0, -2.6, 1.66)])
    # Turret
    low = plan([(0.78, -1.55), (1.12, -0.6), (1.14, 0.45), (0.6, 1.45)])
    m.add(tower([(1.66, smaller(low, 0.92, 0.9)), (1.95, low), (2.52, smaller(low, 0.76, 0.8, (0, -0.08)))]), mesh="turret", bevel=0.035, drop=(0, 0, -1), detail="plate")
    m.add(box((0, -1.75, 2.16), (1.35, 0.62, 0.5), top=(0.92, 0.9)), mesh="turret", bevel=0.045, detail="box")
    m.add(loft([[(x * 0.52, 1.2, 2.24 + z * 0.33) for x, z in ((-1, -1), (1, -1), (1, 1), (-1, 1))], [(x * 0.46, 1.55, 2.28 + z * 0.27) for x, z in ((-1, -1), (1, -1), (1, 1), (-1, 1))]]),
          mesh="turret", bevel=0.06, detail="cast")
    m.add(lathe((0, 1.5, 2.3), (0, 1, 0), [(0, 0.25), (0.24, 0.2)], 10), mesh="turret")
    barrel(m, (0, 1.6, 2.3), (0, 4.8, 2.3), 0.085, "double", 0.3, 1.1)
    hatch(m, (-0.36, -0.3, 2.52), 0.34, height=0.22, blocks=4, sides=12), hatch(m, (0.42, -0.15, 2.51), 0.26)
    machine_gun(m, (-0.36, 0.2, 2.95), up=0.08, post=0.45), aerial(m, (0.55, -1.0, 2.45), 2.0)
    m.decals = [((3, -0.08, 2.24), (-1, 0, 0), 0.58, "turret"), ((-0.35, 5, 1.27), (0, -1, 0), 0.3, "body")]
    return m


def jackal():
    """Tank hunter: a low hull, an open wedge of a turret at the rear, a very long gun, a net."""
    m = Model()
    m.paint = dict(base="8F6542", shade="6B4C34", seed=11, camouflage=(saddle, "35312C"), rings=[(3.3, 3.45, "EFE6D0"), (3.6, 3.75, "EFE6D0")])
    gear(m, 1.56, 0.5, [-2.35, -1.4, -0.45, 0.5, 1.45, 2.3], 0.38, (3.1, 0.68, 0.28), (-3.1, 0.68, 0.3), sides=12)
    belly(m, [(-3.4, 0.7), (-3.0, 0.38), (2.8, 0.38), (3.45, 0.85), (3.1, 1.05), (-3.4, 1.05)], 1.28, density=0.6)
    m.add(tower([(0.98, plan([(1.34, -3.45), (1.34, 2.0), (1.1, 3.45)])), (1.1, plan([(1.34, -3.45), (1.34, 2.0), (1.1, 3.3)])), (1.36, plan([(1.22, -3.3), (1.22, 0.9), (0.95, 1.3)]))]),
          bevel=0.03, drop=(0, 0, -1), detail="plate")
    fender(m, 1.3, 1.82, -3.3, 3.1, 1.08, front=0.32)
    hatch(m, (0.6, 0.95, 1.36), 0.27, "body"), hatch(m, (-0.6, 0.95, 1.36), 0.27, "body")
    louvres(m, (0, 0.25, 1.36), (1.3, 0.6), count=4)
    crate(m, (1.56, -0.5, 1.26), (0.42, 1.9, 0.32), mirror=True), crate(m, (1.56, 1.25, 1.2), (0.4, 0.9, 0.2), "wood")
    roll(m, (-1.56, 0.9, 1.24), (-1.56, 2.4, 1.24), 0.14), lamp(m, (1.0, 2.9, 1.28))
    # A cradle holds the long barrel on the march
    m.add(joined(tube([(0.35, 2.5, 1.2), (0.07, 2.65, 1.9)], 0.035, 4), tube([(-0.35, 2.5, 1.2), (-0.07, 2.65, 1.9)], 0.035, 4)), "armour")
    # Turret: leaning shields without a roof
    base = plan([(1.0, -3.2), (1.3, -1.6), (1.18, -0.35), (0.55, 0.35)])
    top = plan([(0.86, -3.25), (1.0, -1.7), (0.86, -0.75), (0.42, -0.35)])
    inner = smaller(top, 0.88, 0.93)
    m.add(tower([(1.4, smaller(base, 0.94, 0.94)), (1.62, base), (2.72, top), (2.72, inner), (1.72, smaller(base, 0.86, 0.88))]), mesh="turret", bevel=0.018, drop=(0, 0, -1), detail="plate")
    m.add(joined(box((0, -1.15, 2.25), (0.42, 1.9, 0.42)), box((0.31, -1.7, 2.05), (0.24, 0.5, 0.5))), "metal", "turret", 0.03)
    m.add(joined(box((0.62, -2.75, 2.0), (0.35, 0.5, 0.55)), box((-0.62, -2.6, 1.95), (0.35, 0.7, 0.45))), "wood", "turret")
    m.add(loft([[(x * 0.42, -0.3, 2.24 + z * 0.36) for x, z in ((-1, -1), (1, -1), (1, 1), (-1, 1))], [(x * 0.3, 0.5, 2.28 + z * 0.24) for x, z in ((-1, -1), (1, -1), (1, 1), (-1, 1))]]),
          mesh="turret", bevel=0.05, detail="cast")
    barrel(m, (0, 0.5, 2.3), (0, 4.9, 2.3), 0.085, "double", 0.25, 1.15)
    # The net hangs in folds over the shield's edge
    folds = []
    for i, (*places, length) in enumerate((((0.97, -1.5, 2.74), (1.28, -1.35, 1.62), (0.99, 0.1, 0), 0.42), ((0.92, -1.15, 2.74), (1.23, -0.88, 1.62), (0.99, 0.1, 0), 0.66),
                                           ((0.86, -0.75, 2.74), (1.18, -0.35, 1.62), (0.92, 0.4, 0), 0.5), ((0.67, -0.58, 2.74), (0.9, -0.04, 1.62), (0.74, 0.67, 0), 0.74),
                                           ((0.53, -0.45, 2.74), (0.7, 0.18, 1.62), (0.74, 0.67, 0), 0.46))):
        rim, foot, outward = np.array(places)
        hem = rim + (foot - rim) * length
        folds.append([tuple(p + outward * d) for p, d in ((rim, 0.03 + 0.03 * (i % 2)), (hem, 0.04 + 0.05 * (i % 2)), (hem, -0.03), (rim, -0.1))])
    m.add(loft(folds), "net", "turret", mirror=True)
    roll(m, (-0.85, -3.4, 2.4), (0.85, -3.4, 2.4), 0.2, "turret", "net")
    aerial(m, (0.95, -2.9, 2.5), 1.9), rail(m, [(0.9, -3.1, 2.72), (0.95, -3.0, 2.92), (1.05, -1.9, 2.92), (1.0, -1.8, 2.7)], mirror=True)
    m.decals = [((3, -2.3, 2.18), (-1, 0, 0), 0.8, "turret"), ((0.0, 5, 1.15), (0, -1, 0), 0.16, "body")]
    return m


def rhino():
    """Heavy tank: a pike nose, a huge round mantlet, a thick cast turret on wide tracks."""
    m = Model()
    m.paint = dict(base="5B6870", shade="465158", seed=14, number=("66", -0.27, 2.32, 0.44, "F2F2EC"), bands=[(2.66, 2.74, "D9A21E")])
    gear(m, 1.84, 0.7, [-2.75, -1.85, -0.95, -0.05, 0.85, 1.75, 2.65], 0.38, (3.4, 0.74, 0.3), (-3.5, 0.76, 0.34), [(-1.5, 0.9), (0.9, 0.9)], sides=12)
    belly(m, [(-3.7, 0.8), (-3.3, 0.42), (3.0, 0.42), (3.5, 0.8), (3.3, 1.2), (-3.7, 1.2)], 1.46, density=0.6)
    # Two plates meet in an edge ahead
    m.add(tower([(0.86, plan([(1.5, -3.85), (1.5, 2.5), (0, 3.95)])), (1.2, plan([(2.18, -3.85), (2.18, 1.9), (0, 3.7)])), (1.3, plan([(2.18, -3.85), (2.18, 1.7), (0, 3.45)])),
                 (1.76, plan([(1.5, -3.4), (1.5, 1.1), (0, 2.05)]))]), bevel=0.045, drop=(0, 0, -1), detail="plate")
    fender(m, 1.5, 2.2, -3.75, 2.6, 1.2, front=0.36)
    hatch(m, (0, 1.35, 1.76), 0.3, "body"), crate(m, (0, 1.78, 1.8), (0.34, 0.16, 0.12), "glass", bevel=0.015)
    louvres(m, (0.65, -2.55, 1.76), (1.0, 1.2), mirror=True), exhaust(m, (0.95, -3.95, 1.25), (0.95, -3.3, 1.5), 0.13)
    m.add(cylinder((1.9, -3.3, 1.6), (1.9, -1.9, 1.6), 0.24, 10), detail="drum", mirror=True, tint="drab")
    crate(m, (1.9, -0.7, 1.5), (0.46, 1.6, 0.34), mirror=True), lamp(m, (1.45, 1.95, 1.54))
    for s in (1, -1):  # a plough ahead, its two halves as steep as the nose
        m.add(loft([[(0, 4.5 + d, 0.25), (s * 2.15, 4.12 + d, 0.25), (s * 2.15, 4.0 + d, 0.66), (s * 2.15, 4.12 + d, 0.92), (0, 4.5 + d, 0.92), (0, 4.38 + d, 0.66)] for d in (0, -0.1)]), bevel=0.015, tint="hazard")
    m.add(tube([(1.2, 3.1, 0.62), (1.2, 4.1, 0.6)], 0.09, 6), "metal", mirror=True)
    cable(m, [(1.55, 0.5, 1.7), (1.42, -0.4, 1.8), (1.42, -1.6, 1.8), (1.3, -3.1, 1.8)], mirror=True)
    rail(m, [(1.1, -3.62, 1.5), (0.5, -3.95, 1.42), (-0.5, -3.95, 1.42), (-1.1, -3.62, 1.5)], "body", 0.035)
    # Turret: a cast bowl
    m.add(tower([(1.78, round_outline(2.3, 2.8, 16, 2.3, (0, 0.45), 0.92)), (2.1, round_outline(2.7, 3.15, 16, 2.35, (0, 0.4), 0.9)), (2.5, round_outline(2.4, 2.8, 16, 2.3, (0, 0.25), 0.85)),
                 (2.86, round_outline(1.6, 1.8, 16, 2.1, (0, 0)))]), mesh="turret", drop=(0, 0, -1), detail="cast")
    m.add(lathe((0, 1.75, 2.5), (0, 1, 0), [(-0.3, 0.74), (0.08, 0.74), (0.22, 0.62), (0.34, 0.36)], 16, flat=0.82), mesh="turret", detail="cast")
    barrel(m, (0, 2.0, 2.6), (0, 5.6, 2.6), 0.125, "double", 0.3, 1.15, 12)
    hatch(m, (-0.46, -0.25, 2.84), 0.38, height=0.2, blocks=5, sides=12), hatch(m, (0.48, -0.1, 2.82), 0.3)
    machine_gun(m, (0.48, 0.35, 3.25), length=1.3, up=0.12, post=0.42)
    crate(m, (0, -1.35, 2.3), (1.5, 0.5, 0.42), "armour", "turret", 0.05, tint="drab"), aerial(m, (-0.8, -0.7, 2.6), 2.0)
    m.decals = [((3, 0.3, 2.3), (-1, 0, 0), 0.54, "turret"), ((0.75, 5, 1.52), (0, -1, 0), 0.3, "body")]
    return m


def viper():
    """Modern: flat armour modules, an angular turret, a sight mast, a long smooth gun."""
    m = Model()
    m.paint = dict(base="3B4F49", shade="30413F", seed=17, camouflage=(zigzag, "AEB79C"), rings=[(4.3, 4.42, "AEB79C")])
    gear(m, 1.7, 0.56, [-2.7, -1.65, -0.6, 0.45, 1.5, 2.55], 0.39, (3.5, 0.72, 0.28), (-3.5, 0.74, 0.32), sides=12)
    belly(m, [(-3.75, 0.8), (-3.3, 0.42), (3.1, 0.42), (3.7, 0.85), (3.3, 1.15), (-3.75, 1.15)], 1.4, density=0.6)
    m.add(tower([(1.0, plan([(1.42, -3.9), (1.42, 2.9), (1.3, 3.85)])), (1.1, plan([(1.95, -3.9), (1.95, 2.9), (1.6, 3.75)])), (1.5, plan([(1.9, -3.7), (1.9, 1.2), (1.5, 1.6)]))]),
          bevel=0.04, drop=(0, 0, -1), detail="plate")
    for y0, y1 in ((-3.7, -2.5), (-2.45, -1.25), (-1.2, 0.0), (0.05, 1.25), (1.3, 2.5), (2.55, 3.5)):
        m.add(tower([(0.62, [(1.9, y0), (1.99, y0 + 0.03), (1.99, y1 - 0.03), (1.9, y1)]), (1.3, [(1.88, y0), (2.0, y0 + 0.03), (2.0, y1 - 0.03), (1.88, y1)])]), bevel=0.015, mirror=True, detail="module")
    hatch(m, (0, 1.15, 1.5), 0.3, "body"), lamp(m, (1.25, 3.4, 1.25), 0.1)
    louvres(m, (0.75, -2.7, 1.5), (1.2, 1.3), count=6, mirror=True), louvres(m, (0, -3.85, 1.3), (1.6, 0.12), count=2)
    # Turret of wedges
    low = plan([(1.1, -2.3), (1.5, -1.6), (1.62, 0.3), (0.62, 2.0)])
    m.add(tower([(1.54, smaller(low, 0.86, 0.9)), (1.8, low), (2.36, smaller(low, 0.84, 0.8, (0, -0.25)))]), mesh="turret", bevel=0.035, drop=(0, 0, -1), detail="module")
    for s in (1, -1):
        m.add(loft([[(s * 0.3, 2.65, 1.78), (s * 1.72, 0.35, 1.74), (s * 1.66, -0.2, 2.26), (s * 0.3, 1.95, 2.34)], [(s * 0.3, 1.8, 1.7), (s * 1.3, 0.2, 1.7), (s * 1.3, 0.0, 2.2), (s * 0.3, 1.2, 2.3)]]),
              mesh="turret", bevel=0.025, detail="module")
    m.add(box((0, 1.75, 2.1), (0.52, 0.9, 0.42), top=(0.85, 0.8)), mesh="turret", bevel=0.04)
    m.add(lathe((0, 2.0, 2.15), (0, 1, 0), [(0, 0.16), (1.5, 0.14), (1.52, 0.17), (2.0, 0.17), (2.02, 0.11), (3.9, 0.1), (3.9, 0.065), (3.7, 0.05)], 12), "gun", "turret", detail=("bore", (0, 5.9, 2.15), 0.07))
    m.add(joined(box((0.62, 0.35, 2.52), (0.34, 0.42, 0.34)), box((-0.62, -0.3, 2.72), (0.3, 0.34, 0.3)), cylinder((-0.62, -0.3, 2.3), (-0.62, -0.3, 2.6), 0.1, 8)), mesh="turret", bevel=0.02)
    m.add(joined(box((0.62, 0.57, 2.54), (0.24, 0.02, 0.2)), box((-0.62, -0.12, 2.74), (0.2, 0.02, 0.18))), "glass", "turret")
    hatch(m, (0.55, -0.7, 2.36), 0.32), hatch(m, (-0.5, -0.95, 2.36), 0.3, blocks=4)
    launchers(m, (1.5, 0.2, 2.2), 35), cable(m, [(-1.2, 1.0, 1.54), (-1.68, 0.3, 1.54), (-1.7, -1.8, 1.54)])
    for z in (1.82, 2.3):  # the basket behind
        m.add(tube([(1.0, -2.0, z), (1.0, -2.85, z), (-1.0, -2.85, z), (-1.0, -2.0, z)], 0.025, 3), "metal", "turret", density=0.5)
    m.add(joined(box((0.45, -2.5, 2.02), (0.8, 0.55, 0.4)), box((-0.5, -2.5, 1.98), (0.8, 0.5, 0.32))), "canvas", "turret", 0.06)
    aerial(m, (1.05, -1.9, 2.3), 2.0), machine_gun(m, (0.55, -0.25, 2.8), length=1.2, post=0.46)
    m.decals = [((3, -0.8, 2.08), (-1, 0, 0), 0.54, "turret"), ((0, 6, 1.32), (0, -1, 0), 0.3, "body")]
    return m


def mastodon():
    """Superheavy: a stepped hull, two guns side by side, a cupola with a machine gun."""
    m = Model()
    m.paint = dict(base="5F5D50", shade="8B897F", rivets=True, seed=21, camouflage=(whitewash, "ABADA8"), number=("88", 0.5, 2.85, 0.62, "A8281C"), bands=[(3.12, 3.24, "A8281C")])
    gear(m, 2.08, 0.82, [-3.0, -2.0, -1.0, 0.0, 1.0, 2.0, 3.0], 0.5, (3.85, 0.88, 0.34), (-3.85, 0.9, 0.38), [(-2, 1.1), (0, 1.1), (2, 1.1)], sides=12, overlap=True)
    belly(m, [(-4.2, 0.9), (-3.7, 0.45), (3.5, 0.45), (4.25, 1.0), (4.0, 1.45), (-4.2, 1.45)], 1.64, bevel=0.03, density=0.6)
    m.add(tower([(1.38, plan([(2.48, -4.3), (2.48, 2.8), (1.9, 4.2)])), (1.5, plan([(2.48, -4.3), (2.48, 2.7), (1.9, 4.05)])), (1.9, plan([(2.2, -4.1), (2.2, 2.1), (1.6, 2.8)]))]),
          bevel=0.05, drop=(0, 0, -1), detail="plate")
    m.add(tower([(1.86, plan([(1.95, -4.0), (1.95, -1.9)])), (2.3, plan([(1.8, -3.85), (1.8, -2.1)]))]), bevel=0.05, drop=(0, 0, -1), detail="plate")
    fender(m, 1.66, 2.5, -4.1, 3.7, 1.4, front=0.42)
    for y0, y1 in ((-3.9, -2.4), (-2.34, -0.84), (-0.78, 0.72), (0.78, 2.28), (2.34, 3.6)):
        m.add(prism([(y0, 0.85), (y1, 0.85), (y1, 1.38), (y0, 1.38)], 2.48, 2.55), bevel=0.015, mirror=True, detail="plate")
    louvres(m, (0.85, -3.0, 2.3), (1.3, 1.2), count=6, mirror=True), exhaust(m, (1.35, -4.05, 1.68), (1.35, -3.9, 2.53), 0.15)
    hatch(m, (0.8, 2.0, 1.9), 0.32, "body"), m.add(box((-0.8, 2.35, 2.0), (0.85, 0.7, 0.5), top=(0.8, 0.7)), bevel=0.04, drop=(0, 0, -1), detail="plate")
    m.add(cylinder((-0.8, 2.6, 2.08), (-0.8, 3.25, 2.1), 0.045, 6), "metal"), lamp(m, (1.75, 3.65, 1.75), 0.16), links(m, (0.3, 3.5, 1.72), (1.5, 0.34), (0, 0.4, 0.9), 5)
    crate(m, (2.12, -0.6, 1.75), (0.5, 2.2, 0.4), mirror=True)
    # Turret
    low = plan([(1.35, -2.6), (1.75, -1.4), (1.75, 0.6), (1.3, 1.5)])
    m.add(tower([(1.94, smaller(low, 0.92, 0.94)), (2.3, low), (3.4, smaller(low, 0.82, 0.84, (0, -0.12)))]), mesh="turret", bevel=0.055, drop=(0, 0, -1), detail="plate")
    m.add(lathe((-1.0, 1.45, 2.98), (1, 0, 0), [(0, 0.42), (0.12, 0.5), (1.88, 0.5), (2.0, 0.42)], 10), mesh="turret", detail="cast")
    for x in (0.42, -0.42):
        m.add(lathe((x, 1.85, 3.0), (0, 1, 0), [(0, 0.27), (0.35, 0.22)], 10), mesh="turret")
        barrel(m, (x, 2.0, 3.0), (x, 5.8, 3.0), 0.11, "double", 0.3, 1.1, 8)
    m.add(lathe((-0.75, -0.5, 3.38), (0, 0, 1), [(0, 0.56), (0.4, 0.5), (0.5, 0.32)], 12), mesh="turret", detail="cast", drop=(0, 0, -1))
    m.add(box((-0.75, -0.05, 3.62), (0.26, 0.2, 0.2)), "glass", "turret"), machine_gun(m, (-0.75, -0.2, 4.1), length=1.4)
    hatch(m, (0.7, -0.6, 3.4), 0.36, blocks=4), crate(m, (0, -2.75, 2.75), (2.0, 0.5, 0.7), "armour", "turret", 0.05, tint="drab")
    aerial(m, (1.1, -1.8, 3.3), 2.3)
    rail(m, [(1.3, 0.9, 3.0), (1.55, 0.85, 3.12), (1.6, 0.3, 3.12), (1.45, 0.25, 3.0)], mirror=True, radius=0.03)
    m.decals = [((3, -0.6, 2.85), (-1, 0, 0), 0.9, "turret"), ((-0.9, 6, 1.72), (0, -1, 0), 0.3, "body")]
    return m


TANKS = {1: badger, 2: lynx, 3: bison, 4: boar, 5: jackal, 6: rhino, 7: viper, 8: mastodon}
