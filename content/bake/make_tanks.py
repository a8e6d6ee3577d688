"""blender -b -P make_tanks.py -- OUT [NAME...]: models and pictures of the tanks."""

import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parent))

from decals import add_decals, decal_coordinates, lay_decals
from skin import paint_tank
from tanks import TANKS

out, *wanted = sys.argv[sys.argv.index("--") + 1:]
for build in TANKS.values():
    if wanted and build.__name__ not in wanted:
        continue
    folder = Path(out) / build.__name__
    folder.mkdir(parents=True, exist_ok=True)
    model = build()
    model.freeze()
    add_decals(model)
    model.freeze()
    paint_tank(model, folder / "diffuse.png")
    lay_decals(model)
    for mesh in ("body", "turret"):
        model.write(folder / f"tank_{mesh}.mesh", {f"tank_{mesh}": mesh}, decals=decal_coordinates)
