"""A small synthesiser: arrays of samples in, arrays out."""

import subprocess
import tempfile
import wave
from pathlib import Path

import numpy as np
from scipy import ndimage, signal
from scipy.signal import butter, fftconvolve, sosfilt

RATE = 44100
random = np.random.default_rng(7)


def seconds(length):
    return np.arange(int(length * RATE)) / RATE


def noise(length):
    return random.standard_normal(int(length * RATE)) * 0.35


def tone(frequency, length, shape="sine", phase=0.0):
    """The frequency may be an array that changes with time."""
    turns = np.cumsum(np.broadcast_to(frequency, int(length * RATE))) / RATE + phase
    if shape == "sine":
        return np.sin(2 * np.pi * turns)
    if shape == "saw":
        return 2 * (turns % 1) - 1
    if shape == "square":
        return np.sign(np.sin(2 * np.pi * turns))
    return 4 * np.abs(turns % 1 - 0.5) - 1


def band(sound, low=None, high=None, order=2):
    if low and high:
        return sosfilt(butter(order, [low, min(high, RATE * 0.48)], "band", fs=RATE, output="sos"), sound)
    return sosfilt(butter(order, low or min(high, RATE * 0.48), "high" if low else "low", fs=RATE, output="sos"), sound)


def fall(length, half, attack=0.002):
    """Rises at once and halves every `half` seconds."""
    t = seconds(length)
    return np.minimum(t / attack, 1) * 0.5 ** (t / half) * np.minimum(1, (length - t) / 0.02)


def swell(length, attack, release):
    t = seconds(length)
    return np.clip(t / attack, 0, 1) ** 2 * np.clip((length - t) / release, 0, 1) ** 1.5


def slide(a, b, length, bend=1.0):
    return a * (b / a) ** ((seconds(length) / length) ** bend)


def bell(frequency, length, partials=(1, 2.0, 3.01, 4.2), half=0.25, bright=0.6):
    return sum(bright ** i * tone(frequency * p, length) * fall(length, half / (1 + 0.6 * i)) for i, p in enumerate(partials))


def metal(frequency, length, half=0.12, count=9, seed=1):
    """A struck plate: partials without harmony."""
    pick = np.random.default_rng(seed)
    return sum(tone(frequency * p, length, phase=pick.random()) * fall(length, half * (0.5 + pick.random())) * pick.uniform(0.3, 1)
               for p in np.sort(pick.uniform(1, 7.5, count))) / 3


def mixed(*sounds):
    """(sound, delay in seconds, strength), or only a sound."""
    parts = [s if isinstance(s, tuple) else (s, 0, 1) for s in sounds]
    out = np.zeros(max(int(d * RATE) + len(s) for s, d, *_ in parts))
    for s, d, *strength in parts:
        start = int(d * RATE)
        out[start:start + len(s)] += s * (strength[0] if strength else 1)
    return out


def room(sound, length=0.8, wet=0.25, dark=4500):
    """Echo of a hall or of open land."""
    tail = band(random.standard_normal(int(length * RATE)) * np.exp(-seconds(length) / length * 6), 120, dark)
    tail /= np.sqrt((tail ** 2).sum())
    return mixed((sound, 0, 1), (fftconvolve(sound, tail), 0.012, wet))


def drive(sound, strength=2.0):
    return np.tanh(sound * strength) / np.tanh(strength)


def looped(sound, overlap=0.4):
    """Lays the end over the beginning, so that it can go on for ever. It begins where it is quietest: MP3 blurs a cut."""
    n = int(overlap * RATE)
    fade = np.linspace(0, 1, n) ** 0.5
    body = sound[:-n].copy()
    body[:n] = body[:n] * fade + sound[-n:] * fade[::-1]
    return np.roll(body, -ndimage.uniform_filter1d(np.abs(body), 40, mode="wrap").argmin())


def level(sound, loudness):
    """Brings the loudest third of a second to so many decibels below full, as the ear weighs it."""
    channels = sound if sound.ndim == 2 else sound[:, None]
    heard = sum(band(c, 250, 9000, 1) ** 2 for c in channels.T) / channels.shape[1]
    window = min(len(heard), RATE // 3)
    power = np.convolve(heard, np.ones(window) / window, "valid").max() if len(heard) < RATE * 20 else heard.mean()
    sound = sound * 10 ** (loudness / 20) / np.sqrt(power + 1e-12)
    peak = np.abs(sound).max()
    if peak > 0.9:  # what stands out is rounded, not cut
        sound = np.where(np.abs(sound) > 0.6, np.sign(sound) * (0.6 + 0.35 * np.tanh((np.abs(sound) - 0.6) / 0.35)), sound)
    return sound


def loudness(sound):
    """In LUFS, as broadcasters measure it (ITU-R BS.1770)."""
    def weighed(sound, f, q, gain=None):
        k = np.tan(np.pi * f / RATE)
        if gain is None:  # high pass
            b = [1, -2, 1]
        else:  # high shelf
            v = 10 ** (gain / 20)
            w = v ** 0.4996667741545416
            b = [(v + w * k / q + k * k), 2 * (k * k - v), (v - w * k / q + k * k)]
        a = [1 + k / q + k * k, 2 * (k * k - 1), 1 - k / q + k * k]
        if gain is None:
            b = [x * a[0] for x in b]
        return signal.lfilter(np.array(b) / a[0], np.array(a) / a[0], sound, axis=0)

    heard = weighed(weighed(sound, 1681.974450955533, 0.7071752369554196, 3.999843853973347), 38.13547087602444, 0.5003270373238773)
    total = np.concatenate([[0], np.cumsum((heard ** 2).sum(1))])
    starts = np.arange(0, len(heard) - int(0.4 * RATE), int(0.1 * RATE))
    power = (total[starts + int(0.4 * RATE)] - total[starts]) / int(0.4 * RATE)
    scale = lambda x: -0.691 + 10 * np.log10(x + 1e-12)
    power = power[scale(power) > -70]
    return scale(power[scale(power) > scale(power.mean()) - 10].mean())


def master(piece, wanted, ceiling=0.86):
    """Brings a looped piece to so many LUFS. A limiter that looks ahead, around the loop's end too, holds its peaks."""
    gain = 1.0
    for _ in range(8):
        loud = piece * gain
        need = np.minimum(1, ceiling / np.maximum(np.abs(loud).max(1), 1e-9))
        window = int(0.06 * RATE)
        held = ndimage.uniform_filter1d(ndimage.minimum_filter1d(need, 2 * window + 1, mode="wrap"), window + 1, mode="wrap")
        loud = loud * held[:, None]
        gain *= 10 ** ((wanted - loudness(loud)) / 20)
    return loud


def write(path, sound, kbps=64):
    path = Path(path)
    path.parent.mkdir(parents=True, exist_ok=True)
    channels = sound if sound.ndim == 2 else sound[:, None]
    with tempfile.NamedTemporaryFile(suffix=".wav") as file:
        with wave.open(file.name, "wb") as out:
            out.setnchannels(channels.shape[1])
            out.setsampwidth(2)
            out.setframerate(RATE)
            out.writeframes((np.clip(channels * 0.94, -1, 1) * 32767).astype("<i2").tobytes())
        # LAME notes where the sound begins and ends, so that loops have no gap. Left to itself it might lower the rate, and
        # the game plays other rates with a rasp.
        subprocess.run(["lame", "--silent", "-q", "2", "--cbr", "-b", str(kbps), "--resample", str(RATE / 1000), file.name, path], check=True)


def read(path):
    with wave.open(str(path)) as file:
        data = np.frombuffer(file.readframes(file.getnframes()), "<i2").astype(float) / 32768
        data = data.reshape(-1, file.getnchannels())
        rate = file.getframerate()
    if rate != RATE:
        at = np.arange(int(len(data) * RATE / rate)) * rate / RATE
        data = np.stack([np.interp(at, np.arange(len(data)), c) for c in data.T], -1)
    return data
