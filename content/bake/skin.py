"""The paint, dirt, wear and light of tanks and of whatever is made like them."""

import numpy as np
from scipy.spatial import cKDTree

from light import openness
from marks import add_marks
from paint import Noise, Texels, colour, mix, step

MATERIALS = {
    "track": "35322D", "link": "3B3833", "metal": "34373A", "rust": "5B4131", "wood": "786144", "canvas": "7A7153", "net": "4C5330",
    "glass": "1B272C", "lamp": "6A6C66",
}
PAINTED = ("armour", "wheel", "sprocket", "gun")
KEY = np.array([0, 0.5, 0.866], np.float32)


def is_decal(part):
    return isinstance(part["detail"], tuple) and part["detail"][0] == "decal"


def openings(model, size=1024):
    """Light that reaches each mesh, in the large and in corners. A turret turns, so the hull is shaded without it."""
    whole = np.zeros((size, size, 3), np.float32)
    for mesh in sorted({p["mesh"] for p in model.parts}):
        own, numbers, _ = model.instances(lambda p: p["mesh"] == mesh and not is_decal(p), others=False)
        others = [model.instances(lambda p: p["mesh"] == mesh and not is_decal(p), first=False)[0]]
        if mesh == "turret":
            others.append(model.instances(lambda p: p["mesh"] == "body" and not is_decal(p))[0])
        whole = np.maximum(whole, openness(own, model.uv[numbers], np.concatenate(others), size))
    return whole


def edges(x, model):
    """Where each part has its edges, 0 to 1; the parts stand apart for it."""
    own, numbers, _ = model.instances(lambda p: not is_decal(p), others=False)
    part = model.part[numbers]
    apart = own + np.stack([part % 20, part // 20, part * 0], -1)[:, None] * 30
    thin = 1 - x.of(openness(apart, model.uv[numbers], [], reach=(0.07, 0.07), inside=True))[:, 0]
    # Thin plates see through themselves everywhere: what counts is more than that.
    for i in range(len(model.parts)):
        where = x.part == i
        if where.any():
            usual = np.median(thin[where])
            thin[where] = np.clip((thin[where] - usual) / (1 - min(usual, 0.6)), 0, 1) * (0.25 if model.parts[i]["detail"] == "thin" else 1)
    return thin


def details(x, model, rivets):
    """Bolts, welds, slits and lids, pressed into the surface."""
    for _, where, corners in x.plates(0.03):
        part = model.parts[x.part[where[0]]]
        detail = part["detail"]
        kind = detail[0] if isinstance(detail, tuple) else detail
        place = x.place[where]
        normal = np.cross(corners[1] - corners[0], corners[2] - corners[0])
        if np.linalg.norm(normal) < 1e-6:
            continue
        normal /= np.linalg.norm(normal)
        middle = corners.mean(0)
        if kind in ("plate", "module"):
            centers = []
            for a, b in zip(corners, np.roll(corners, -1, 0)):
                way = b - a
                length = np.linalg.norm(way)
                if length < 0.4:
                    continue
                way /= length
                inward = np.cross(normal, way)
                if (middle - a) @ inward < 0.12:
                    continue
                if kind == "module" or not rivets:
                    d = (place - a) @ inward
                    along = (place - a) @ way
                    if kind == "module":
                        x.groove(where, d - 0.07, np.tile(inward, (len(where), 1)), 0.018, 0.6)
                    else:
                        x.ridge(where, d - 0.035 - 0.006 * np.sin(along * 90), np.tile(inward, (len(where), 1)), 0.022, 0.55)
                if rivets or kind == "module":
                    gap = 0.26 if rivets else 0.9
                    count = max(1, round((length - 0.24) / gap))
                    for i in range(count + 1):
                        centers.append(a + way * (0.12 + (length - 0.24) * i / count) + inward * (0.1 if rivets else 0.14))
            if centers:
                x.bolts(where, np.array(centers), 0.036 if rivets else 0.03)
        elif kind == "slits" and normal[2] > 0.9:
            _, center, (w, l), count = detail
            t = (place[:, 1] - center[1]) / l * (count + 0.6)
            inside = (np.abs(place[:, 0] - center[0]) < w * 0.42) & (np.abs(t) < count / 2)
            wave = np.abs((t + count / 2) % 1 - 0.5)
            x.dark[where] += np.where(inside, 0.95 * step(0.12, 0.24, 0.5 - wave), 0)
            x.emboss(where, np.where(inside, 0.6 * np.sign((t + count / 2) % 1 - 0.5) * (wave > 0.3), 0).astype(np.float32), np.tile([0, 1.0, 0], (len(where), 1)))
        elif kind == "box" and abs(normal[2]) < 0.6:
            top = corners[:, 2].max()
            down = np.tile([0, 0, 1.0], (len(where), 1))
            x.groove(where, place[:, 2] - top + 0.1, down, 0.016)
            side = np.cross([0, 0, 1], normal)
            across = (place - middle) @ side
            reach = np.abs((corners - middle) @ side).max()
            for s in (-0.55, 0.55):
                clasp = np.maximum(np.abs(across - s * reach) / 0.045, np.abs(place[:, 2] - top + 0.11) / 0.06)
                x.dark[where] += 0.5 * np.exp(-((clasp - 1.1) / 0.25) ** 2)
        elif kind == "can" and abs(normal[0]) > 0.8:
            y, z = place[:, 1] - middle[1], place[:, 2] - middle[2]
            for s in (-1, 1):
                x.groove(where, (y * 0.42 + s * z * 0.3) / 0.5, np.tile([0, 0.7, 0.7 * s], (len(where), 1)), 0.014)
        elif kind == "hatch" and normal[2] > 0.8:
            x.bolts(where, np.array([middle + [0.5 * r * np.cos(a), 0.5 * r * np.sin(a), 0] for r in [np.abs(corners[:, 0] - middle[0]).max()] for a in np.arange(4) * np.pi / 2 + 0.4]), 0.03)


def tracks(x, model):
    """Links, by the way along the belt."""
    where = np.nonzero([model.parts[p]["kind"] == "track" for p in range(len(model.parts))])[0]
    chosen = np.nonzero(np.isin(x.part, where))[0]
    circles, center, width, thickness = model.tracks[0]
    from shapes import belt
    points, _ = belt(circles, width, thickness, 4)
    ring = np.array(points)[::4, 1:]
    ring = np.concatenate([ring, ring[:1]])
    length = np.concatenate([[0], np.cumsum(np.linalg.norm(np.diff(ring, axis=0), axis=1))])
    dense = np.linspace(0, length[-1], 3000)
    line = np.stack([np.interp(dense, length, ring[:, a]) for a in (0, 1)], -1)
    _, nearest = cKDTree(line).query(x.place[chosen][:, 1:])
    ahead = np.roll(line, -3, 0) - np.roll(line, 3, 0)
    ahead /= np.linalg.norm(ahead, axis=1, keepdims=True)
    links = round(length[-1] / 0.19)
    t = dense[nearest] / length[-1] * links % 1
    way = np.concatenate([np.zeros((len(chosen), 1)), ahead[nearest]], 1)
    across = np.abs(x.place[chosen, 0] - center) / width * 2
    x.dark[chosen] += 0.95 * np.exp(-((t - 0.5) / 0.09) ** 2) + 0.35 * np.exp(-((across - 0.55) / 0.05) ** 2)
    pad = np.exp(-((np.abs(t - 0.5) - 0.32) / 0.11) ** 2)
    x.emboss(chosen, (pad * np.sign(t - 0.5) * 0.5).astype(np.float32), way)
    shine = np.zeros(len(x.place), np.float32)
    shine[chosen] = step(0.30, 0.45, np.abs(t - 0.5)) * (across < 0.93)
    return shine


def paint_tank(model, path, size=2048, final=1024, preview=None):
    look = model.paint
    model.unwrap()
    x = Texels(model, size)
    open_far, open_near, _ = x.of(openings(model)).T.copy()
    edge = edges(x, model)
    details(x, model, look.get("rivets", False))
    shine = tracks(x, model) if getattr(model, "tracks", None) else np.zeros(len(x.place), np.float32)
    seed = look["seed"]
    cloud, grain, streak = Noise(seed), Noise(seed + 50, slope=0.9), Noise(seed + 90, stretch=(1, 1, 9))
    p = x.place
    broad, fine, small = cloud(p, 7), grain(p, 1.6), cloud(p, 1.3)
    runs = streak(p * [1, 1, 1], 2.6)

    kinds = np.array([q["kind"] for q in model.parts])[x.part]
    painted = np.isin(kinds, PAINTED)
    rgb = np.zeros((len(p), 3), np.float32)
    rgb[painted] = colour(look["base"])
    second = colour(look["shade"])
    drab = np.array([q["tint"] == "drab" for q in model.parts])[x.part]
    rgb[drab] = mix(colour(look["base"]), second, np.float32(0.75))
    add_marks(x, model, rgb, painted & np.isin(kinds, ["armour", "gun"]) & ~drab, cloud)
    for kind, value in MATERIALS.items():
        rgb[kinds == kind] = colour(value)
    coat = painted.astype(np.float32)

    rubber = np.zeros(len(p), np.float32)

    # Parts with a look of their own
    for i, part in enumerate(model.parts):
        detail = part["detail"]
        if not isinstance(detail, tuple):
            continue
        where = np.nonzero(x.part == i)[0]
        q = p[where]
        if detail[0] == "wheel":
            _, (y, z), r = detail
            away = np.hypot(q[:, 1] - y, q[:, 2] - z) / r
            tyre = np.maximum(step(0.76, 0.79, away), np.abs(x.flat[where, 0]) < 0.3)
            rubber[where] = tyre
            rgb[where] = mix(rgb[where], colour("2A2A28" if part["kind"] == "wheel" else "3A3733"), tyre)
            coat[where] *= 1 - tyre
            count = 8 if part["kind"] == "wheel" else 10
            ring = [[q[:, 0].max() if len(q) else 0, y + r * 0.55 * np.cos(a), z + r * 0.55 * np.sin(a)] for a in np.arange(count) * 2 * np.pi / count]
            flat = np.hypot(np.hypot(q[:, 1, None] - [c[1] for c in ring], q[:, 2, None] - [c[2] for c in ring]).min(1) / (0.1 * r), 0)
            x.dark[where] += 0.7 * step(1.25, 0.8, flat) * (away < 0.75)
            x.dark[where] += 0.5 * np.exp(-((away - 0.76) / 0.03) ** 2)
        elif detail[0] == "bore":
            _, end, r = detail
            inside = step(1.1, 0.9, np.hypot(q[:, 0] - end[0], q[:, 2] - end[2]) / r) * (q[:, 1] > end[1] - 0.4)
            x.dark[where] += 2 * inside
            soot = step(0.55, 0.0, end[1] - q[:, 1])
            rgb[where] = mix(rgb[where], colour("24241F"), 0.7 * soot)
            coat[where] *= 1 - 0.8 * soot
        elif detail[0] == "straps":
            a, b = np.array(detail[1]), np.array(detail[2])
            t = ((q - a) @ (b - a)) / ((b - a) @ (b - a))
            strap = np.exp(-((np.abs(t - 0.5) - 0.27) * np.linalg.norm(b - a) / 0.035) ** 4)
            rgb[where] = mix(rgb[where], colour("3E3524"), strap)
        elif detail[0] == "lamp":
            _, at, r = detail
            glass = step(0.85, 0.75, np.hypot(q[:, 0] - at[0], q[:, 2] - at[2]) / r) * (q[:, 1] > at[1] - 0.01)
            rgb[where] = mix(rgb[where], colour("E9E3C4"), glass)
    drum = np.array([q["detail"] == "drum" for q in model.parts])[x.part]
    x.dark[drum] += 0.5 * np.exp(-((np.abs(p[drum, 1] % 0.45 - 0.225)) / 0.025) ** 2)
    cast = np.array([q["detail"] == "cast" for q in model.parts])[x.part]

    # Sun-bleached and darker patches, then what time has done to them
    rgb *= (1 + (broad - 0.5) * 0.30 + (small - 0.5) * 0.10 + (fine - 0.5) * np.where(cast, 0.34, 0.12))[:, None]
    wood = kinds == "wood"
    rgb[wood] *= (0.8 + 0.5 * streak(p[wood][:, [0, 2, 1]], 1.2))[:, None]
    net = np.isin(kinds, ["net"])
    rgb[net] = mix(rgb[net], colour("8A7C4A"), step(0.5, 0.6, cloud(p[net], 0.9)))
    rgb[net] *= (0.55 + 0.6 * step(0.35, 0.6, grain(p[net], 0.55)))[:, None]

    worn = step(0.30, 0.52, edge * 1.05 + (fine - 0.5) * 0.8 + (small - 0.5) * 0.3 - 0.04) * coat
    chips = step(0.80, 0.88, fine + (small - 0.5) * 0.5) * coat * 0.8
    rgb = mix(rgb, rgb * 0.55 + 0.02, np.clip(chips, 0, 1))
    rgb = mix(rgb, rgb * 0.7 + colour("C9C4B0") * 0.45, worn)
    rgb *= (1 + 0.38 * step(0.15, 0.6, edge) * coat * open_near)[:, None]  # edges catch the light
    rgb = mix(rgb, colour("A19B8C") * 0.8, shine * 0.55 * step(0.35, 0.6, small + 0.1))

    body = np.array([q["mesh"] == "body" for q in model.parts])[x.part]
    upright = 1 - np.abs(x.flat[:, 2])
    rain = step(0.52, 0.72, runs) * upright * 0.4 * coat
    rgb = mix(rgb, rgb * 0.62, rain)
    dust = colour("8D7B59")
    mud = np.where(body, step(1.05, 0.05, p[:, 2] + (small - 0.5) * 1.3 + (fine - 0.5) * 0.5), 0)
    mud = np.clip(mud * 0.6, 0, 1) * np.where(kinds == "track", 0.55, 1)
    settled = step(0.5, 1.0, x.normal[:, 2]) * step(0.4, 0.9, broad * 0.6 + fine * 0.5) * 0.22 + (1 - open_near) * 0.5 * step(0.2, 0.7, fine)
    dirt = np.clip(np.maximum(mud, settled), 0, 1)
    dirt[kinds == "glass"] *= 0.2
    dirt *= 1 - 0.8 * rubber
    rgb = mix(rgb, dust * (0.72 + 0.5 * fine)[:, None], dirt)

    # Light from above and ahead, the same on both sides
    normal = x.normal - x.slope * 0.9
    normal /= np.maximum(np.linalg.norm(normal, axis=1, keepdims=True), 1e-5)
    sky = 1 / 3 + 2 / 3 * (0.5 + 0.5 * normal[:, 2]) ** 1.3  # the ground throws back a third
    light = 0.12 + 0.80 * sky + 0.5 * np.clip(normal @ KEY, 0, 1) ** 1.5
    light *= 0.12 + 0.88 * open_far ** 1.25
    light *= 0.40 + 0.60 * open_near
    light *= np.clip(1 - 0.85 * x.dark, 0.08, 1)
    light = mix(light, np.minimum(light, 0.7), rubber)  # treads lie in the shade of their tracks and fenders
    rgb = rgb * light[:, None]
    # Shade is a little cooler than light.
    rgb *= 1 + (light[:, None] - 0.8) * np.array([0.08, 0.04, -0.06])
    cover = coat * np.clip(0.18 + 0.62 * light, 0, 0.86) * (1 - 0.85 * worn) * (1 - 0.75 * dirt) * (1 - 0.5 * np.clip(chips, 0, 1)) * np.clip(1 - x.dark, 0, 1)
    if look.get("burnt"):
        grey = rgb.mean(1, keepdims=True)
        rust = step(0.45, 0.85, broad * 0.5 + small * 0.25 + fine * 0.25)
        rgb = mix(grey * colour("5C554F") * 1.7, grey * colour("9A5F3E") * 2.3, rust * 0.8)
        rgb = mix(rgb, grey * colour("C2BBB0") * 1.8, step(0.66, 0.8, fine * 0.6 + broad * 0.4) * 0.6)
        cover *= 0
    x.save(path, rgb, None if str(path).endswith(".jpg") else cover, final)
    return x
