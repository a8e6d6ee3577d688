"""Paints a model's picture texel by texel: every texel knows its place in space, so seams do not show."""

import numpy as np
from PIL import Image
from scipy import ndimage
from scipy.spatial import cKDTree


class Noise:
    """Clouds in space that repeat after `period` units; their mean is 0.5 and most lies within 0 and 1."""

    def __init__(self, seed, slope=1.6, n=96, stretch=(1, 1, 1)):
        random = np.random.default_rng(seed)
        f = np.meshgrid(*[np.fft.fftfreq(n) * n * s for s in stretch], indexing="ij")
        distance = np.sqrt(sum(a * a for a in f))
        distance[0, 0, 0] = 1
        wave = np.fft.fftn(random.standard_normal((n, n, n))) * distance ** (-slope - 0.5) * (distance > 2.5)
        wave[0, 0, 0] = 0
        field = np.real(np.fft.ifftn(wave))
        self.field = (0.5 + field / field.std() * 0.2).astype(np.float32)
        self.n = n

    def __call__(self, points, period):
        at = (points * (self.n / period)).T % self.n
        return ndimage.map_coordinates(self.field, at, order=1, mode="grid-wrap", prefilter=False)


def step(low, high, x):
    t = np.clip((x - low) / (high - low), 0, 1)
    return t * t * (3 - 2 * t)


def mix(a, b, t):
    t = np.asarray(t)
    if np.ndim(a) == 2 or np.ndim(b) == 2 or np.shape(a) == (3,):
        t = t[..., None] if t.ndim == 1 else t
    return a + (b - a) * t


def colour(text):
    """A colour as it shows on the screen, 0 to 1 each."""
    return np.array([int(text[i:i + 2], 16) / 255 for i in (0, 2, 4)], np.float32)


class Texels:
    """The texels of a model's picture, with place, normal and triangle."""

    def __init__(self, model, size):
        self.model, self.size = model, size
        owner = np.full((size, size), -1, np.int32)
        place = np.zeros((size, size, 3), np.float32)
        normal = np.zeros((size, size, 3), np.float32)
        points = model.points[model.triangles]
        for t, uv in enumerate(model.uv * size):
            low = np.floor(uv.min(0) - 1).astype(int).clip(0, size - 1)
            high = np.ceil(uv.max(0) + 1).astype(int).clip(0, size - 1)
            (ax, ay), (bx, by), (cx, cy) = uv
            turn = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax)
            if abs(turn) < 1e-9:
                continue
            x = np.arange(low[0], high[0] + 1) + 0.5
            y = (np.arange(low[1], high[1] + 1) + 0.5)[:, None]
            b = ((x - ax) * (cy - ay) - (y - ay) * (cx - ax)) / turn
            c = ((bx - ax) * (y - ay) - (by - ay) * (x - ax)) / turn
            a = 1 - b - c
            # A texel beside the edge belongs to the piece where nothing else does.
            slack = 1.2 * np.abs(uv - np.roll(uv, 1, 0)).max() / abs(turn)
            outside = np.minimum(np.minimum(a, b), c)
            window = (slice(low[1], high[1] + 1), slice(low[0], high[0] + 1))
            wanted = (outside >= 0) | ((outside > -slack) & (owner[window] < 0))
            if not wanted.any():
                continue
            weights = np.stack([a, b, c], -1)[wanted]
            owner[window][wanted] = t
            place[window][wanted] = weights @ points[t]
            normal[window][wanted] = weights @ model.corner_normal[t]
        self.covered = owner >= 0
        self.triangle = owner[self.covered]
        self.place = place[self.covered]
        n = normal[self.covered]
        self.normal = n / np.maximum(np.linalg.norm(n, axis=1, keepdims=True), 1e-6)
        self.flat = model.normal[self.triangle].astype(np.float32)
        self.part = model.part[self.triangle]
        self.slope = np.zeros_like(self.place)  # of what stands out from the surface
        self.dark = np.zeros(len(self.place), np.float32)  # of grooves and gaps

    def of(self, picture):
        """Values of a smaller picture at these texels; its blue says where there are any."""
        factor = self.size // len(picture)
        big = np.asarray(picture, np.float32)
        known = big[..., 2] > 0
        index = ndimage.distance_transform_edt(~known, return_distances=False, return_indices=True)
        big = big[tuple(index)]
        if factor > 1:
            big = ndimage.zoom(big, (factor, factor, 1), order=1, grid_mode=True, mode="nearest")
        return big[self.covered]

    def emboss(self, where, height, across):
        """Tilts the surface: `height` is the slope along the unit vectors `across`."""
        self.slope[where] += across * height[:, None]

    def bolts(self, where, centers, radius, height=0.9):
        """Round heads on the chosen texels."""
        if len(centers) == 0 or len(where) == 0:
            return
        distance, nearest = cKDTree(centers).query(self.place[where], distance_upper_bound=radius * 1.8)
        near = np.isfinite(distance)
        chosen, distance = where[near], distance[near]
        away = self.place[chosen] - np.asarray(centers)[nearest[near]]
        away /= np.maximum(np.linalg.norm(away, axis=1, keepdims=True), 1e-5)
        t = distance / radius
        self.emboss(chosen, np.where(t < 1, height * t ** 1.5, 0).astype(np.float32), away)
        self.dark[chosen] += 0.55 * np.exp(-((t - 1.15) / 0.22) ** 2)

    def groove(self, where, distance, across, width, depth=0.8):
        """A gap between plates; `distance` is signed, `across` points to its positive side."""
        t = distance / width
        self.emboss(where, (depth * t * np.exp(-t * t) * 2).astype(np.float32), across)
        self.dark[where] += 0.75 * np.exp(-(t * 1.4) ** 2)

    def ridge(self, where, distance, across, width, height=0.8):
        t = distance / width
        self.emboss(where, (-height * t * np.exp(-t * t) * 2).astype(np.float32), across * -1)

    def plates(self, minimum=0.1):
        """Every large flat plate: its number, its texels and its corners."""
        polygon = self.model.polygon[self.triangle]
        order = np.argsort(polygon, kind="stable")
        ends = np.searchsorted(polygon[order], np.arange(len(self.model.plates) + 1))
        for p, corners in enumerate(self.model.plates):
            where = order[ends[p]:ends[p + 1]]
            if len(where) * self.texel ** 2 < minimum:
                continue
            yield p, where, corners

    @property
    def texel(self):
        return 1 / (self.model.texels_per_metre * self.size / 1024)

    def save(self, path, rgb, alpha=None, size=1024):
        channels = rgb if alpha is None else np.concatenate([rgb, alpha[:, None]], 1)
        picture = np.zeros((self.size, self.size, channels.shape[1]), np.float32)
        picture[self.covered] = channels
        # Whatever lies beside a piece takes its colour, for the smaller copies that the game makes.
        index = ndimage.distance_transform_edt(~self.covered, return_distances=False, return_indices=True)
        picture = picture[tuple(index)]
        k = self.size // size
        picture = picture.reshape(size, k, size, k, -1).mean((1, 3))
        save(path, picture)


def save(path, picture):
    """Straight alpha, 0 to 1."""
    values = np.clip(picture, 0, 1) * 255
    if values.shape[-1] == 4:  # what nobody sees would fill half the file
        values = np.concatenate([np.round(values[..., :3] / 2) * 2, np.round(values[..., 3:] / 17) * 17], -1)
    image = Image.fromarray((values + 0.5).clip(0, 255).astype(np.uint8))
    if str(path).endswith(".jpg"):
        image.save(path, quality=88, optimize=True)
    else:
        image.save(path, optimize=True)
