"""Pictures of finished models, lit as the game lights them: by their textures alone."""

from pathlib import Path

import bpy
import numpy as np
from mathutils import Vector

from light import clear, node


def surface(name, texture, lightmap, alpha, rim, twosided):
    material = bpy.data.materials.new(name)
    material.use_nodes = True
    tree = material.node_tree
    tree.nodes.clear()

    def picture(path, uv):
        image = bpy.data.images.load(str(path), check_existing=True)
        image.colorspace_settings.name = "Non-Color"
        image.alpha_mode = "CHANNEL_PACKED"
        return node(tree, "ShaderNodeTexImage", {"Vector": node(tree, "ShaderNodeUVMap", uv_map=uv).outputs[0]}, image=image)

    base = picture(texture, "uv")
    colour = base.outputs["Color"]
    if lightmap:
        twice = node(tree, "ShaderNodeVectorMath", {0: picture(lightmap, "st").outputs["Color"], 1: (2, 2, 2)}, operation="MULTIPLY")
        colour = node(tree, "ShaderNodeVectorMath", {0: colour, 1: twice.outputs[0]}, operation="MULTIPLY").outputs[0]
    if rim:  # the game's light from behind
        facing = node(tree, "ShaderNodeLayerWeight", {"Blend": 0.5}).outputs["Facing"]
        edge = node(tree, "ShaderNodeMath", {0: node(tree, "ShaderNodeMath", {0: facing, 1: 2.85}, operation="POWER").outputs[0], 1: 0.4}, operation="MULTIPLY")
        edge = node(tree, "ShaderNodeMath", {0: edge.outputs[0], 1: base.outputs["Alpha"]}, operation="MULTIPLY")
        colour = node(tree, "ShaderNodeVectorMath", {0: colour, 1: edge.outputs[0]}, operation="ADD").outputs[0]
    out = node(tree, "ShaderNodeEmission", {"Color": colour})
    if alpha:
        clear_ = node(tree, "ShaderNodeBsdfTransparent")
        out = node(tree, "ShaderNodeMixShader", {0: base.outputs["Alpha"], 1: clear_.outputs[0], 2: out.outputs[0]})
    if not twosided:  # the game leaves out what is seen from behind
        behind = node(tree, "ShaderNodeNewGeometry").outputs["Backfacing"]
        out = node(tree, "ShaderNodeMixShader", {0: behind, 1: out.outputs[0], 2: node(tree, "ShaderNodeBsdfTransparent").outputs[0]})
    node(tree, "ShaderNodeOutputMaterial", {"Surface": out.outputs[0]})
    return material


def load(path, rim=False, place=(0, 0, 0, 0), surface=surface):
    """Puts the meshes of a file into the scene, at x, y, z and turned by degrees."""
    path = Path(path)
    meshes = []
    for line in path.read_text().splitlines():
        word, _, rest = line.partition(" ")
        if word == "mesh":
            meshes.append(dict(name=rest, v=[], f=[], lightmap=None, alpha=False, twosided=False))
        elif word in "vf":
            meshes[-1][word].append(rest)
        else:
            meshes[-1][word] = path.parent / rest if rest else True
    for m in meshes:
        v = np.array([line.split() for line in m["v"]], float)
        f = np.array([line.split() for line in m["f"]], int)
        mesh = bpy.data.meshes.new(m["name"])
        mesh.from_pydata(v[:, [0, 2, 1]].tolist(), [], f.tolist())
        for name, column in (("uv", 6), ("st", 8)):
            layer = mesh.uv_layers.new(name=name)
            if v.shape[1] > column:
                uv = v[f.reshape(-1), column:column + 2]
                layer.data.foreach_set("uv", np.stack([uv[:, 0], 1 - uv[:, 1]], -1).reshape(-1))
        mesh.normals_split_custom_set_from_vertices(v[:, [3, 5, 4]].tolist())
        mesh.use_auto_smooth = True
        mesh.materials.append(surface(m["name"], m["texture"], m["lightmap"], m["alpha"], rim, m["twosided"]))
        item = bpy.data.objects.new(m["name"], mesh)
        item.location, item.rotation_euler = place[:3], (0, 0, np.radians(place[3]))
        bpy.context.scene.collection.objects.link(item)


def fitted(direction, size, angle=24, margin=1.03):
    """Where to stand so that everything loaded just fills the picture: (eye, target)."""
    points = np.concatenate([np.array([v.co[:] for v in item.data.vertices]) for item in bpy.context.scene.objects if item.type == "MESH"])
    points = points[points[:, 2] <= np.percentile(points[:, 2], 99.5)]  # aerials may reach out of the picture
    away = np.array(direction, float) / np.linalg.norm(direction)
    right = np.cross((0, 0, 1), away)
    right /= np.linalg.norm(right)
    up = np.cross(away, right)
    target, distance = points.mean(0), 20.0
    high = np.tan(np.radians(angle) / 2)
    wide = high * size[0] / size[1]
    for _ in range(12):
        seen = points - (target + away * distance)
        depth = -(seen @ away)
        x, y = (seen @ right) / depth, (seen @ up) / depth
        target = target + (right * (x.max() + x.min()) + up * (y.max() + y.min())) / 2 * distance
        distance *= max((x.max() - x.min()) / 2 / wide, (y.max() - y.min()) / 2 / high) * margin
    return target + away * distance, target


def render(out, eye, target, size=(960, 540), angle=35, samples=16, clear_ground=True):
    scene = bpy.context.scene
    scene.cycles.samples = samples
    scene.cycles.max_bounces = 0
    scene.cycles.transparent_max_bounces = 32
    scene.view_settings.view_transform = "Raw"
    scene.render.film_transparent = clear_ground
    scene.render.resolution_x, scene.render.resolution_y = size
    camera = bpy.data.cameras.new("eye")
    camera.angle = 2 * np.arctan(np.tan(np.radians(angle) / 2) * size[0] / size[1])
    camera.clip_end = 3000
    item = bpy.data.objects.new("eye", camera)
    item.location = eye
    item.rotation_euler = (Vector(target) - Vector(eye)).to_track_quat("-Z", "Y").to_euler()
    scene.collection.objects.link(item)
    scene.camera = item
    scene.render.image_settings.color_mode = "RGBA" if clear_ground else "RGB"
    scene.render.image_settings.file_format = "PNG"
    scene.render.filepath = str(out)
    bpy.ops.render.render(write_still=True)
