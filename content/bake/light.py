"""What Blender is asked for: light and shade on a model, and pictures of it."""

import os

import bpy
import numpy as np

from model import blender_mesh

THREADS = int(os.environ.get("THREADS", 4))


def clear():
    bpy.ops.wm.read_factory_settings(use_empty=True)
    scene = bpy.context.scene
    scene.render.engine = "CYCLES"
    scene.cycles.use_denoising = False
    scene.render.threads_mode = "FIXED"
    scene.render.threads = THREADS
    scene.world = bpy.data.worlds.new("world")
    scene.world.use_nodes = True
    return scene


def node(tree, kind, inputs=None, **fields):
    n = tree.nodes.new(kind)
    for key, value in fields.items():
        setattr(n, key, value)
    for key, value in (inputs or {}).items():
        if isinstance(value, bpy.types.NodeSocket):
            tree.links.new(value, n.inputs[key])
        else:
            n.inputs[key].default_value = value
    return n


def bake(item, material, size, kind, samples, **options):
    """The picture that a material makes on an object, as an array (row 0 on top)."""
    scene = bpy.context.scene
    scene.cycles.samples = samples
    image = bpy.data.images.new("bake", size, size, float_buffer=True)
    image.colorspace_settings.name = "Non-Color"
    target = node(material.node_tree, "ShaderNodeTexImage", image=image)
    material.node_tree.nodes.active = target
    item.data.materials.clear()
    item.data.materials.append(material)
    bpy.ops.object.select_all(action="DESELECT")
    item.select_set(True)
    bpy.context.view_layer.objects.active = item
    bpy.ops.object.bake(type=kind, margin=0, use_clear=True, **options)
    pixels = np.empty(size * size * 4, np.float32)
    image.pixels.foreach_get(pixels)
    bpy.data.images.remove(image)
    return pixels.reshape(size, size, 4)[::-1]


def openness(points, uv, others, size=1024, reach=(1.6, 0.22), inside=False, samples=14):
    """How open each place is, within two distances; from the inside, that shows where edges are."""
    clear()
    item = blender_mesh("own", points, uv)
    if len(others):
        blender_mesh("others", others)
    material = bpy.data.materials.new("open")
    material.use_nodes = True
    tree = material.node_tree
    tree.nodes.clear()
    looks = [node(tree, "ShaderNodeAmbientOcclusion", {"Distance": d}, samples=8, inside=inside) for d in reach]
    joined = node(tree, "ShaderNodeCombineRGB", {"R": looks[0].outputs["AO"], "G": looks[1].outputs["AO"], "B": 1.0})
    emission = node(tree, "ShaderNodeEmission", {"Color": joined.outputs[0]})
    node(tree, "ShaderNodeOutputMaterial", {"Surface": emission.outputs[0]})
    return bake(item, material, size, "EMIT", samples)[..., :3]
