"""blender -b -P make_posters.py -- CONTENT OUT [NAME...]: tanks on their battlefields, for loading screens and lists."""

import sys
import tempfile
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parent))

from PIL import Image

import picture
from light import clear

# Map, eye, target, and tanks: name, x, y, heading, where the turret looks
POSTERS = {
    "sandstone": ("sandstone", (4.5, -13.5, 2.4), (-1.5, -45, 4.8), [("boar", 1.5, -26, 32, 12), ("lynx", -9.5, -27, 25, 0), ("badger", 3, -43, -30, -10)]),
    "frostport": ("frostport", (15.5, -46.5, 2.3), (-9, -40, 5.0), [("bison", 4.5, -46.5, -52, -76), ("jackal", -8, -51.5, -60, -85)]),
    "ironworks": ("ironworks", (-42, -44, 2.3), (-21, -16, 6), [("rhino", -35.5, -33.5, 108, 138)]),
    "steel": ("ironworks", (21, 13, 2.2), (3, -12, 5), [("viper", 11.5, 2, 8, -22), ("mastodon", 4, -12, 12, -20)]),
    "clans": ("frostport", (0, -21.5, 2.7), (0, 8, 3.2), [("boar", -8.5, -5, -76, -82), ("rhino", -10, 5, -82, -84), ("jackal", -9, 15, -84, -86), ("viper", 8.5, -5, 76, 82), ("mastodon", 10.5, 5, 82, 84), ("bison", 8, 15, 84, 86)]),
}


def shadow(folder):
    path = Path(tempfile.mkdtemp()) / "shadow.mesh"
    (path.parent / "shadow.png").write_bytes((folder / "models/tank/common/TankShadowsA.png").read_bytes())
    corners = [(-1, -1, 0, 1), (1, -1, 1, 1), (1, 1, 1, 0), (-1, 1, 0, 0)]
    path.write_text("mesh shadow\ntexture shadow.png\nalpha\ntwosided\n" + "".join(f"v {x * 3.3} 0 {y * 5} 0 1 0 {u} {v}\n" for x, y, u, v in corners) + "f 0 1 2\nf 0 2 3\n")
    return path


if __name__ == "__main__":
    folder, out, *wanted = (Path(p) for p in sys.argv[sys.argv.index("--") + 1:])
    out.mkdir(parents=True, exist_ok=True)
    for name, (place, eye, target, tanks) in POSTERS.items():
        if wanted and Path(name) not in wanted:
            continue
        clear()
        picture.load(folder / f"maps/{place}/{place}.mesh")
        picture.load(folder / f"maps/{place}/{place}_sky.mesh")
        for tank, x, y, heading, aim in tanks:
            picture.load(folder / f"models/tank/{tank}/tank_body.mesh", True, (x, y, 0, heading))
            picture.load(folder / f"models/tank/{tank}/tank_turret.mesh", True, (x, y, 0, aim))
            picture.load(shadow(folder), False, (x, y, 0.04, heading))
        path = out / f"{name}.png"
        picture.render(path, eye, target, (1280, 720), 38, 24, False)
        Image.open(path).convert("RGB").save(out / f"{name}.jpg", quality=78, optimize=True)
        path.unlink()
