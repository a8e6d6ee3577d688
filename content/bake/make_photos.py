"""blender -b -P make_photos.py -- TANKS OUT: pictures of the finished tanks for the garage, on nothing."""

import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parent))

import numpy as np
from PIL import Image

import picture
from light import clear
from paint import save
from tanks import TANKS

tanks, out = (Path(p) for p in sys.argv[sys.argv.index("--") + 1:])
out.mkdir(parents=True, exist_ok=True)
size = (532, 300)
for number, build in TANKS.items():
    clear()
    for mesh in ("body", "turret"):
        picture.load(tanks / build.__name__ / f"tank_{mesh}.mesh", rim=True)
    path = out / f"TankPhoto_{number}.png"
    picture.render(path, *picture.fitted((0.72, 1, 0.42), size), size, 24, 24)
    image = np.asarray(Image.open(path)).astype(np.float32) / 255
    alpha = image[..., 3:]
    colour = image[..., :3]
    lively = colour.mean(-1, keepdims=True) + (colour - colour.mean(-1, keepdims=True)) * 1.12
    save(path, np.concatenate([np.clip(lively * 1.18, 0, 1) * (alpha > 0), alpha], -1))
