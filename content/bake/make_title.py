"""blender -b -P make_title.py -- CONTENT OUT [title|night] [quick]: the pictures behind the main screen and the loading bar.

The game's own tanks on its own battlefield, but under real light. Sky, haze, smoke and lamps come afterwards, led by the depth of each pixel."""

import sys
import tempfile
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parent))

import bpy
import numpy as np
from mathutils import Vector
from PIL import Image
from scipy import ndimage

import picture
from light import clear, node
from paint import colour, step

EYE, TARGET, ANGLE = np.array((6.0, -40.0, 1.15)), np.array((-24.0, -33.5, 4.0)), 40
SUN = np.array((-0.95, 0.20, 0.23))  # the way to it
# Name, x, y, where the hull and the turret look
TANKS = [("boar", -4.6, -37.6, -62, -74), ("lynx", -14.5, -43.2, -72, -86)]

LOOKS = {
    "title": dict(sun=(1.0, 0.62, 0.34), strength=10.0, air=(0.30, 0.27, 0.36), air_strength=0.55, fill=(0.75, 0.80, 1.0), fill_strength=1.9, fire=1.7, top="3B3A52", middle="A65F4E", low="FFB35C",
                  glow="FFD9A0", haze=150, lamps=0.55, windows=2.2, gain=1.0),
    "night": dict(sun=(0.45, 0.62, 1.0), strength=1.5, air=(0.10, 0.15, 0.26), air_strength=0.40, fill=(0.5, 0.65, 1.0), fill_strength=0.7, fire=0.7, top="060A14", middle="14233A", low="3E5B77",
                  glow="9CC0DC", haze=170, lamps=1.15, windows=4.0, gain=1.0),
}


def lit(windows):
    """Surfaces that take light; what is painted into the map's textures as bright yellow shines by itself."""
    def surface(name, texture, lightmap, alpha, rim, twosided):
        material = bpy.data.materials.new(name)
        material.use_nodes = True
        tree = material.node_tree
        tree.nodes.clear()
        image = bpy.data.images.load(str(texture), check_existing=True)
        image.alpha_mode = "CHANNEL_PACKED"
        colour_ = node(tree, "ShaderNodeTexImage", {"Vector": node(tree, "ShaderNodeUVMap", uv_map="uv").outputs[0]}, image=image).outputs["Color"]
        if rim:  # has shade painted into it
            colour_ = node(tree, "ShaderNodeVectorMath", {0: colour_, 1: (1.6, 1.6, 1.6)}, operation="MULTIPLY").outputs[0]
        bump = node(tree, "ShaderNodeBump", {"Height": colour_, "Strength": 0.25 if rim else 0.5, "Distance": 0.03})
        skin = node(tree, "ShaderNodeBsdfPrincipled", {"Base Color": colour_, "Roughness": 0.5 if rim else 0.8, "Specular": 0.22, "Normal": bump.outputs[0]})
        if name in ("hall", "slag"):
            parts = node(tree, "ShaderNodeSeparateRGB", {"Image": colour_})
            warm = node(tree, "ShaderNodeMath", {0: parts.outputs["R"], 1: parts.outputs["B"]}, operation="SUBTRACT")
            bright = node(tree, "ShaderNodeMath", {0: node(tree, "ShaderNodeMath", {0: warm.outputs[0], 1: 0.42}, operation="SUBTRACT").outputs[0], 1: 5 * windows}, operation="MULTIPLY")
            shine = node(tree, "ShaderNodeMath", {0: bright.outputs[0], 1: 0.0}, operation="MAXIMUM")
            seen = node(tree, "ShaderNodeLightPath").outputs["Is Camera Ray"]  # as light it would only bring grain
            tree.links.new(colour_, skin.inputs["Emission"])
            tree.links.new(node(tree, "ShaderNodeMath", {0: shine.outputs[0], 1: seen}, operation="MULTIPLY").outputs[0], skin.inputs["Emission Strength"])
        node(tree, "ShaderNodeOutputMaterial", {"Surface": skin.outputs[0]})
        return material
    return surface


def photograph(folder, look, size, samples):
    """Colours in linear light, how much of each pixel is no sky, and its distance."""
    scene = clear()
    scene.cycles.samples, scene.cycles.max_bounces, scene.cycles.sample_clamp_indirect = samples, 2, 2
    place = "ironworks"
    picture.load(folder / f"maps/{place}/{place}.mesh", surface=lit(look["windows"]))
    for tank, x, y, heading, aim in TANKS:
        for mesh, turn in (("body", heading), ("turret", aim)):
            # Turrets turn about the hull's middle here, which is near enough to their pivots
            picture.load(folder / f"models/tank/{tank}/tank_{mesh}.mesh", True, (x, y, 0, turn), lit(0))

    def light(kind, name, **fields):
        lamp = bpy.data.lights.new(name, kind)
        for key, value in fields.items():
            setattr(lamp, key, value)
        item = bpy.data.objects.new(name, lamp)
        scene.collection.objects.link(item)
        return item

    light("SUN", "sun", energy=look["strength"], color=look["sun"], angle=0.02).rotation_euler = Vector(-SUN).to_track_quat("-Z", "Y").to_euler()
    # What the sky behind the camera gives
    light("SUN", "fill", energy=look["fill_strength"], color=look["fill"], angle=0.3).rotation_euler = Vector((-0.75, 0.5, -0.55)).to_track_quat("-Z", "Y").to_euler()
    # … and the burning works at the side
    light("SUN", "fire", energy=look["fire"], color=(1.0, 0.56, 0.28), angle=0.15).rotation_euler = Vector((0.30, 0.90, -0.32)).to_track_quat("-Z", "Y").to_euler()
    background = scene.world.node_tree.nodes["Background"]
    background.inputs[0].default_value, background.inputs[1].default_value = (*look["air"], 1), look["air_strength"]

    camera = bpy.data.cameras.new("eye")
    camera.angle = 2 * np.arctan(np.tan(np.radians(ANGLE) / 2) * size[0] / size[1])
    camera.clip_end = 3000
    item = bpy.data.objects.new("eye", camera)
    item.location = EYE
    item.rotation_euler = Vector(TARGET - EYE).to_track_quat("-Z", "Y").to_euler()
    scene.collection.objects.link(item)
    scene.camera = item
    scene.render.film_transparent = True
    scene.render.resolution_x, scene.render.resolution_y = size
    scene.view_layers[0].use_pass_z = True
    scene.use_nodes = True
    tree = scene.node_tree
    tree.nodes.clear()
    layers = tree.nodes.new("CompositorNodeRLayers")
    with tempfile.TemporaryDirectory() as temporary:
        found = []
        for name in ("Image", "Depth"):
            out = tree.nodes.new("CompositorNodeOutputFile")
            out.base_path, out.format.file_format, out.format.color_depth = temporary, "OPEN_EXR", "32"
            out.format.color_mode = "RGBA" if name == "Image" else "RGB"
            out.file_slots[0].path = name
            tree.links.new(layers.outputs[name], out.inputs[0])
        bpy.ops.render.render()
        for name in ("Image", "Depth"):
            image = bpy.data.images.load(str(next(Path(temporary).glob(name + "*"))))
            image.colorspace_settings.name = "Non-Color"
            pixels = np.empty(size[0] * size[1] * 4, np.float32)
            image.pixels.foreach_get(pixels)
            found.append(pixels.reshape(size[1], size[0], 4)[::-1])
    return found[0][..., :3], found[0][..., 3], found[1][..., 0]


class Lens:
    """Where things of the world lie in the picture."""

    def __init__(self, size):
        self.size = size
        self.ahead = (TARGET - EYE) / np.linalg.norm(TARGET - EYE)
        self.right = np.cross(self.ahead, (0, 0, 1))
        self.right /= np.linalg.norm(self.right)
        self.up = np.cross(self.right, self.ahead)
        self.zoom = size[1] / 2 / np.tan(np.radians(ANGLE) / 2)
        self.x, self.y = np.meshgrid(np.arange(size[0]) + 0.5, np.arange(size[1]) + 0.5)

    def __call__(self, place, is_way=False):
        way = np.array(place, float) - (0 if is_way else EYE)
        depth = way @ self.ahead
        return self.size[0] / 2 + way @ self.right / depth * self.zoom, self.size[1] / 2 - way @ self.up / depth * self.zoom, depth


def clouds(size, seed, slope=1.7, stretch=(1, 3)):
    random = np.random.default_rng(seed)
    h, w = 600, 960
    f = np.hypot(np.fft.fftfreq(h)[:, None] * h * stretch[0], np.fft.fftfreq(w) * w * stretch[1] * h / w)
    f[0, 0] = 1
    wave = np.fft.fft2(random.standard_normal((h, w))) * f ** -slope * (f > 1.2)
    wave[0, 0] = 0
    field = np.real(np.fft.ifft2(wave))
    return spread(ndimage.zoom(0.5 + field / field.std() * 0.2, size[1] / h, order=1, grid_mode=True, mode="grid-wrap").astype(np.float32), size)


def spread(field, size):
    """Repeats it at both sides of a wide picture, whose middle stays as it is."""
    return field[:, (np.arange(size[0]) - (size[0] - field.shape[1]) // 2) % field.shape[1]]


def develop(rgb, alpha, depth, look, size):
    """Puts sky, haze, smoke, dust and lamps into the picture. Values are light, 1 is paper white."""
    lens = Lens(size)
    linear = lambda text: colour(text) ** 2.2
    sx, sy, _ = lens(SUN, True)
    _, horizon, _ = lens((TARGET - EYE) * (1, 1, 0), True)
    high = np.clip((horizon - lens.y) / horizon, 0, 1)[..., None]
    away = np.hypot(lens.x - sx, (lens.y - sy) * 1.25) / size[1]
    sky = linear(look["low"]) + (linear(look["middle"]) - linear(look["low"])) * step(0, 0.42, high)
    sky = sky + (linear(look["top"]) - sky) * step(0.3, 1.05, high)
    glow = linear(look["glow"])
    sky = sky + glow * (1.5 * np.exp(-(away / 0.045) ** 2) + 0.75 * np.exp(-away / 0.16) + 0.3 * np.exp(-away / 0.5))[..., None]
    field, thin = clouds(size, 4), clouds(size, 9, 1.5, (1, 4))
    cover = step(0.46, 0.72, field * 0.75 + thin * 0.25) * step(0, 0.15, high[..., 0])
    edge = np.clip((ndimage.gaussian_filter(field, size[1] / 60) - field) * 5 + 0.35, 0, 1) * np.exp(-away / 0.55)
    sky = sky * (1 - 0.62 * cover[..., None]) + (glow * edge[..., None] * 0.8 + linear(look["middle"]) * 0.14) * cover[..., None]

    air = (linear(look["low"]) + linear(look["middle"])) * 0.24 + glow * (0.7 * np.exp(-away / 0.3))[..., None]  # what haze adds
    depth = np.where(alpha > 0.02, depth, 1e4)
    haze = 1 - np.exp(-np.clip(depth - 14, 0, 400) / look["haze"])
    low = clouds(size, 21, 1.6, (1, 2.5))
    haze = np.clip(haze * (0.75 + 0.5 * low), 0, 0.93)[..., None]
    rgb = rgb * look["gain"] * (1 - haze) + air * haze * alpha[..., None]
    rgb = rgb + sky * (1 - alpha[..., None])

    billows = clouds(size, 33, 1.55, (1, 1)) * 0.65 + clouds(size, 35, 1.3, (1, 1)) * 0.35

    def puff(place, radius, density, tint, flat=1.0, rough=3.4):
        x, y, z = lens(place)
        r = radius / z * lens.zoom
        near = tuple(slice(int(np.clip(c - 2.6 * r, 0, n)), int(np.clip(c + 2.6 * r, 0, n))) for c, n in ((y, size[1]), (x, size[0])))
        shape = np.exp(-(((lens.x[near] - x) / r) ** 2 + ((lens.y[near] - y) / r / flat) ** 2))
        cover = np.clip(density * shape * np.clip(0.65 + (billows[near] - 0.5) * rough, 0, 1.6), 0, 0.95) * step(-radius * 0.4, radius * 0.6, depth[near] - z)
        lit_ = tint + air[near] * 0.35 * np.clip(1.6 - billows[near] * 1.7, 0, 1)[..., None]
        rgb[near] += (lit_ - rgb[near]) * cover[..., None]

    # Smoke columns over the works, then dust behind the tracks
    dark = linear(look["middle"]) * 0.22
    for x, y, lean, wide in ((-70, -20, 0.30, 4.5), (-52, -62, 0.24, 4.0), (-110, 22, 0.34, 7)):
        for i in range(16):
            puff((x, y + i * i * lean, 5 + i * 3.1), wide + i * 1.15, 0.8 * (1 - i / 19), dark)
    for tank, x, y, heading, _ in TANKS[::-1]:
        a = np.radians(heading)
        back = np.array((np.sin(a), -np.cos(a)))
        for i in range(5):
            for s in (-1.6, 1.6):
                at = np.array((x, y)) + back * (3.5 + i * 1.7) + np.array((np.cos(a), np.sin(a))) * s
                puff((*at, 0.5 + i * 0.35), 1.1 + i * 0.5, 0.34 * (1 - i / 7), linear(look["low"]) * 0.3, 0.75, 1.2)

    # Lamps
    for tank, x, y, heading, _ in TANKS:
        side, ahead, up = {"boar": (1.3, 3.05, 1.32), "lynx": (0.9, 2.65, 1.22)}[tank]
        a = np.radians(heading)
        for s in (-side, side):
            px, py, z = lens((x + s * np.cos(a) - ahead * np.sin(a), y + s * np.sin(a) + ahead * np.cos(a), up))
            d = np.hypot(lens.x - px, lens.y - py) / lens.zoom * z
            streak = np.exp(-np.abs(lens.y - py) / lens.zoom * z / 0.035) * np.exp(-np.abs(lens.x - px) / lens.zoom * z / 1.3)
            shine = 3.0 * np.exp(-(d / 0.10) ** 2) + 0.45 * np.exp(-d / 0.22) + 0.04 * np.exp(-d / 1.0) + 0.22 * streak
            near = depth[int(np.clip(py, 0, size[1] - 1)), int(np.clip(px, 0, size[0] - 1))]
            if near < z - 1:  # something stands before it
                continue
            rgb = rgb + (look["lamps"] * shine)[..., None] * np.array([1.0, 0.86, 0.60], np.float32)

    # Bright things bloom; then the eye's curve, a little warmth, and darker corners
    bright = np.clip(rgb - 0.8, 0, 4)
    rgb = rgb + sum(ndimage.gaussian_filter(bright, (size[1] * r, size[1] * r, 0)) * k for r, k in ((0.008, 0.25), (0.03, 0.2)))
    rgb = np.clip(rgb, 0, None) * 1.1
    rgb = (rgb * (2.51 * rgb + 0.03)) / (rgb * (2.43 * rgb + 0.59) + 0.14)
    rgb = np.clip(rgb, 0, 1) ** (1 / 2.2)
    corner = np.hypot((lens.x - size[0] / 2) / size[1] * 0.6875, lens.y / size[1] - 0.52)
    rgb *= (1 - 0.55 * step(0.42, 0.85, corner))[..., None]
    grain = spread(np.random.default_rng(1).standard_normal((size[1], size[1] * 8 // 5, 1)).astype(np.float32), size)
    return np.clip(rgb + grain * 0.006, 0, 1)


if __name__ == "__main__":
    folder, out, *words = sys.argv[sys.argv.index("--") + 1:]
    quick = "quick" in words
    size = (1260, 600) if quick else (2520, 1200)
    for name, look in LOOKS.items():
        if set(words) & set(LOOKS) and name not in words:
            continue
        kept = Path(out) / f"{name}.npz"  # "keep" leaves what came from Blender, "again" only develops it anew
        if "again" in words:
            layers = list(np.load(kept).values())
        else:
            layers = photograph(Path(folder), look, size, 16 if quick else 48)
            if "keep" in words:
                np.savez(kept, *layers)
        Image.fromarray((develop(*layers, look, size) * 255 + 0.5).astype(np.uint8)).save(Path(out) / f"{name}.jpg", quality=86)
