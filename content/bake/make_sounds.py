"""make_sounds.py OUT [NAME...]: every sound but the music."""

import subprocess
import sys
import tempfile
from pathlib import Path

import numpy as np

from synth import *


def boom(length=1.8, deep=55, body=1.0, crack=1.0, seed=0, tail=0.5):
    """An explosion: a crack, a falling thump, rolling noise and debris."""
    pick = np.random.default_rng(seed)
    rumble = band(noise(length), None, 420 + 120 * pick.random()) * fall(length, 0.22 * body) * 3.2
    roar = band(noise(length), 300, 2600) * fall(length, 0.11 * body) * 1.6
    thump = tone(slide(deep * 3, deep * 0.6, length, 0.35), length) * fall(length, 0.16 * body) * 1.5
    snap = band(noise(0.12), 1500) * fall(0.12, 0.014) * 2.2 * crack
    debris = [(band(noise(0.08), pick.uniform(900, 2500), 7000) * fall(0.08, 0.012), pick.uniform(0.25, length - 0.3), pick.uniform(0.1, 0.35)) for _ in range(14)]
    return room(drive(mixed(rumble, roar, thump, snap, *debris), 1.4), 1.2, tail, 2600)


def shot(seed, deep):
    flash = band(noise(0.5), 700, 6500) * fall(0.5, 0.03) * 2.4
    thump = tone(slide(deep * 4, deep, 0.7, 0.3), 0.7) * fall(0.7, 0.08) * 2
    body = band(noise(0.9), 90, 900) * fall(0.9, 0.1) * 2.6
    clank = metal(420 + 60 * seed, 0.5, 0.05, seed=seed)
    return room(drive(mixed(flash, thump, body, (clank, 0.22, 0.12)), 2.2), 1.3, 0.45, 3000)


def engine(firing, seed, length=2.6):
    """Idling: explosions in the cylinders through a long exhaust."""
    pick = np.random.default_rng(seed)
    n = int(length * RATE)
    strokes = np.zeros(n)
    t = 0.0
    k = 0
    while t < length:
        strokes[min(n - 1, int(t * RATE))] += (1.0, 0.7, 0.85, 0.62)[k % 4] * pick.uniform(0.85, 1.15)
        t += 1 / firing * pick.uniform(0.97, 1.03)
        k += 1
    pulse = band(noise(0.07), 50, 700) * fall(0.07, 0.012, 0.004) + tone(slide(130, 52, 0.07), 0.07) * fall(0.07, 0.02, 0.003)
    from scipy.signal import fftconvolve
    exhaust = fftconvolve(strokes, pulse)[:n]
    rattle = band(noise(length), 1800, 5200) * (0.05 + 0.2 * np.clip(fftconvolve(strokes, fall(0.06, 0.015))[:n], 0, 1.5))
    hum = 0.16 * tone(firing / 2, length, "saw") + 0.08 * tone(firing * 2, length, "saw")
    return looped(drive(exhaust * 1.3 + rattle * 0.5 + band(hum, None, 500), 1.2), 0.5)


def rising(sound):
    return sound * np.linspace(0.1, 1, len(sound))


def clank(frequency, seed, heavy=1.0):
    return mixed(metal(frequency, 0.9, 0.09 * heavy, 11, seed), (tone(slide(frequency * 0.4, 60, 0.3, 0.4), 0.3) * fall(0.3, 0.05), 0, heavy), (band(noise(0.08), 800, 6000) * fall(0.08, 0.01), 0, 0.7))


def scrape(seed):
    stone = band(noise(0.7), 300, 2400) * fall(0.7, 0.07) * (0.6 + 0.4 * np.abs(band(noise(0.7), None, 40) * 14).clip(0, 1))
    return room(mixed((stone, 0, 1.5), (tone(slide(150, 48, 0.35, 0.4), 0.35) * fall(0.35, 0.06), 0, 1.3), (clank(240, seed, 0.6), 0.015, 0.25)), 0.5, 0.2)


def chord(notes, length, gap=0.0, half=0.3, partials=(1, 2.0, 3.01, 4.2), bright=0.45):
    return mixed(*[(bell(440 * 2 ** ((n - 69) / 12), length, partials, half, bright), i * gap, 1) for i, n in enumerate(notes)])


def coins(count, seed, low=2300, high=4200):
    pick = np.random.default_rng(seed)
    return room(mixed(*[(metal(pick.uniform(low, high), 0.4, 0.05, 6, seed + i), i * 0.055 + pick.uniform(0, 0.02), pick.uniform(0.5, 1)) for i in range(count)]), 0.4, 0.15, 9000)


def whoosh(length, low, high, peak=0.5):
    t = seconds(length) / length
    lift = np.exp(-((t - peak) / 0.22) ** 2)
    layers = sum(band(noise(length), f * 0.8, f * 1.3) * np.exp(-((t - peak - (i - 2) * 0.1) / 0.2) ** 2) for i, f in enumerate(np.geomspace(low, high, 5)))
    return layers * 2 * lift ** 0.5


def ratchet(times, frequency=900, seed=3):
    return mixed(*[(mixed(metal(frequency, 0.12, 0.018, 7, seed + i), (band(noise(0.03), 1500, 8000) * fall(0.03, 0.005), 0, 0.8)), t, 1) for i, t in enumerate(times)])


def brass(notes, length, attack=0.03, release=0.35):
    """A short synthetic fanfare chord."""
    out = 0
    for n in notes:
        f = 440 * 2 ** ((n - 69) / 12)
        wobble = 1 + 0.004 * np.sin(2 * np.pi * 5.3 * seconds(length)) * np.clip(seconds(length) * 2, 0, 1)
        out = out + tone(f * wobble, length, "saw") + tone(f * 1.004 * wobble, length, "saw", 0.3)
    return band(out, 80, 2600) * swell(length, attack, release) / len(notes)


def radio(text, voice="rms", pitch=88, speed=0.92):
    """A commander's voice over the radio."""
    with tempfile.NamedTemporaryFile(suffix=".wav") as file:
        subprocess.run(["flite", "-voice", voice, "--setf", f"duration_stretch={speed}", "--setf", f"int_f0_target_mean={pitch}", "-t", text, "-o", file.name], check=True)
        voice = read(file.name)[:, 0]
    voice = voice / np.abs(voice).max()
    deep = np.interp(np.arange(0, len(voice), 0.94), np.arange(len(voice)), voice)
    heard = drive(band(deep, 320, 3300, 3), 3.2)
    hiss = band(noise(len(heard) / RATE + 0.16), 700, 3500) * 0.05
    click = band(noise(0.03), 900, 4000) * fall(0.03, 0.006)
    return mixed((click, 0, 0.6), (hiss, 0.02, 1), (heard, 0.07, 0.8), (click, len(heard) / RATE + 0.16, 0.7))


def streak(text, step):
    """The voice, and below it a hit that grows with the streak."""
    root = 50 + step
    return room(mixed((radio(text), 0.12, 1), (brass([root - 12, root, root + 7, root + 12], 0.9), 0, 0.42 + 0.02 * step),
                      (tone(slide(140, 45, 0.6, 0.4), 0.6) * fall(0.6, 0.1), 0, 0.8)), 0.9, 0.2)


def beeps(frequencies, each=0.07, gap=0.03, shape="sine"):
    return mixed(*[(tone(f, each, shape) * swell(each, 0.004, 0.03), i * (each + gap), 1) for i, f in enumerate(frequencies) if f])


UI, SOFT = -19, -23

# Name, loudness below full, and how it is made. Numbered files are variants.
SOUNDS = {
    "Tank_Engine1": (-21, lambda: engine(23, 1)), "Tank_Engine2": (-21, lambda: engine(27, 2)), "Tank_Engine3": (-21, lambda: engine(19, 3)),
    "Tank_Fire1": (-16, lambda: shot(1, 46)), "Tank_Fire2": (-16, lambda: shot(2, 40)), "Tank_Fire3": (-16, lambda: shot(3, 52)),
    "Explosion1": (-17, lambda: boom(seed=1)), "Explosion2": (-17, lambda: boom(1.6, 62, 0.8, seed=2)), "Explosion3": (-17, lambda: boom(2.0, 48, 1.1, seed=3)),
    "High_Injury_Explosion": (-15, lambda: mixed(boom(2.3, 42, 1.4, 1.5, 9, 0.7), (clank(190, 5, 2), 0.05, 0.5))),
    "Tank_Crush1": (-16, lambda: mixed(boom(2.4, 44, 1.3, 1, 11, 0.6), (clank(210, 7, 2), 0.3, 0.5), (clank(330, 8), 0.75, 0.3))),
    "Tank_Crush2": (-16, lambda: mixed(boom(2.6, 40, 1.4, 1, 12, 0.6), (clank(180, 9, 2), 0.42, 0.5), (clank(290, 10), 0.95, 0.25))),
    "Tank_Crush3": (-16, lambda: mixed(boom(2.2, 50, 1.2, 1, 13, 0.6), (clank(240, 11, 2), 0.22, 0.5), (clank(400, 12), 0.6, 0.3))),
    "Tank_Impact1": (-17, lambda: room(clank(260, 21, 1.3), 0.5, 0.2)), "Tank_Impact2": (-17, lambda: room(clank(310, 22, 1.2), 0.5, 0.2)), "Tank_Impact3": (-17, lambda: room(clank(220, 23, 1.4), 0.5, 0.2)),
    "Wall_Impact1": (-18, lambda: scrape(31)), "Wall_Impact2": (-18, lambda: scrape(32)), "Wall_Impact3": (-18, lambda: scrape(33)),
    "Burn": (-22, lambda: looped(mixed(band(noise(3), 120, 900) * (0.7 + 0.3 * np.sin(seconds(3) * 9)), *[(band(noise(0.03), 1200, 7000) * fall(0.03, 0.004), t, 1.3) for t in random.uniform(0, 2.9, 46)]), 0.5)),
    "Nitro_Boost": (-18, lambda: room(mixed((whoosh(1.7, 250, 4200, 0.3), 0, 1.4), (band(tone(slide(70, 260, 1.5), 1.5, "saw"), None, 1200) * swell(1.5, 0.1, 1.0), 0, 0.5)), 0.6, 0.2)),
    "Bomber": (-15, lambda: mixed((tone(slide(1500, 420, 1.1), 1.1) * swell(1.1, 0.5, 0.05), 0, 0.25), (boom(2.4, 40, 1.5, 1.3, 41, 0.8), 1.05, 1), (boom(2.2, 46, 1.3, 1, 42, 0.8), 1.4, 0.9), (boom(2.4, 38, 1.5, 1, 43, 0.8), 1.8, 1))),
    "Bomber_Prepare": (-19, lambda: looped(mixed((band(tone(82, 3.2, "saw") + tone(84.5, 3.2, "saw") + tone(123, 3.2, "saw") * 0.6, 60, 900), 0, 0.5), *[(tone(920, 0.09) * swell(0.09, 0.005, 0.03), t, 0.35) for t in np.arange(0.1, 2.7, 0.4)]), 0.4)),
    "Hunter_Mark": (UI, lambda: room(mixed((beeps([880, 1175, 880, 1175], 0.06, 0.02), 0, 0.7), (tone(slide(300, 900, 0.5), 0.5, "triangle") * fall(0.5, 0.2), 0.1, 0.3)), 0.5, 0.25)),
    "Electromagnetic": (-17, lambda: room(mixed((band(tone(110 + 6 * np.sin(seconds(1.6) * 40), 1.6, "saw"), 200, 3000) * swell(1.6, 0.15, 1.0), 0, 0.7), (band(noise(1.6), 2500, 9000) * swell(1.6, 0.05, 1.3) * (np.sin(seconds(1.6) * 170) > 0.3), 0, 0.4), (chord([62, 69, 74], 1.4, 0.05, 0.4), 0.1, 0.25)), 0.8, 0.3)),
    "Radar_Jamming": (-17, lambda: room(mixed((tone(900 + 500 * np.sin(seconds(1.4) * 32) * np.sin(seconds(1.4) * 5), 1.4) * swell(1.4, 0.05, 0.8), 0, 0.6), (band(noise(1.4), 900, 5000) * swell(1.4, 0.1, 0.9) * np.abs(np.sin(seconds(1.4) * 60)), 0, 0.6)), 0.6, 0.25)),
    "Jamming_Receiver": (-18, lambda: mixed((band(noise(0.9), 700, 4500) * swell(0.9, 0.01, 0.5) * (random.random(int(0.9 * 60)).repeat(RATE // 60 + 1)[:int(0.9 * RATE)] > 0.4), 0, 1), (beeps([620, 0, 620, 0, 620], 0.08, 0.05), 0.1, 0.5))),
    "CD_Ready": (UI, lambda: room(mixed((ratchet([0], 1100, 61), 0, 0.6), (chord([76, 83], 0.5, 0.07, 0.14), 0.05, 0.6)), 0.4, 0.2)),
    "Tank_Reload": (-19, lambda: room(mixed((ratchet([0], 500, 71), 0, 0.9), (band(noise(0.22), 400, 2500) * swell(0.22, 0.12, 0.05), 0.12, 0.7), (clank(340, 72, 0.5), 0.38, 0.9), (ratchet([0], 760, 73), 0.56, 0.8)), 0.3, 0.12)),
    "Repair_Package": (-18, lambda: room(mixed((ratchet(np.arange(6) * 0.07, 1300, 81), 0, 0.6), (ratchet(np.arange(6) * 0.07, 1400, 91), 0.55, 0.6), (chord([67, 71, 74, 79], 0.9, 0.06, 0.3), 1.0, 0.5)), 0.4, 0.18)),
    "Get_Item": (-18, lambda: room(mixed((ratchet([0], 700, 95), 0, 0.5), (chord([69, 74, 81], 0.6, 0.055, 0.18), 0.03, 0.8)), 0.4, 0.2)),
    "Bottom": (SOFT, lambda: whoosh(0.28, 400, 3000, 0.4)), "Bottom_Button": (SOFT, lambda: mixed((ratchet([0], 1500, 97), 0, 1), (tone(520, 0.05) * fall(0.05, 0.01), 0, 0.5))),
    "ShowVS": (-17, lambda: room(mixed((whoosh(0.6, 300, 5000, 0.75), 0, 1), (clank(170, 99, 2), 0.45, 1), (boom(1.3, 50, 0.8, 0.6, 98, 0.3), 0.45, 0.8), (brass([38, 45, 50, 57], 1.2), 0.45, 0.7)), 1.1, 0.3)),

    "main_ui_sound/clicked": (-28, lambda: mixed((ratchet([0], 1250, 101), 0, 0.9), (tone(slide(420, 240, 0.06), 0.06) * fall(0.06, 0.012), 0, 0.9))),
    "main_ui_sound/skill_clicked": (-20, lambda: room(mixed((ratchet([0, 0.05], 900, 103), 0, 0.8), (tone(slide(320, 880, 0.16), 0.16, "triangle") * fall(0.16, 0.06), 0.02, 0.4)), 0.3, 0.15)),
    "main_ui_sound/attention": (UI - 6, lambda: room(chord([74, 69], 0.7, 0.13, 0.2, (1, 2, 3, 4), 0.5), 0.5, 0.2)),
    "main_ui_sound/attention_not_alert": (-21, lambda: room(chord([69, 76], 0.7, 0.09, 0.2, (1, 2, 4), 0.35), 0.5, 0.22)),
    "main_ui_sound/change": (-21, lambda: mixed((whoosh(0.32, 500, 4200, 0.45), 0, 0.7), (ratchet([0.2], 1000, 105), 0, 0.7))),
    "main_ui_sound/fund": (-18, lambda: coins(7, 200)),
    "main_ui_sound/diamond": (-18, lambda: room(chord([88, 93, 95, 100], 1.0, 0.06, 0.3, (1, 2.76, 5.4), 0.4), 0.9, 0.3, 9000)),
    "main_ui_sound/pattern": (-20, lambda: mixed((band(noise(0.55), 2200, 9000) * swell(0.55, 0.05, 0.3), 0, 1), (ratchet(np.arange(3) * 0.06, 1900, 107), 0.56, 0.6))),
    "main_ui_sound/decal": (-19, lambda: mixed((whoosh(0.18, 800, 5000, 0.7), 0, 0.6), (tone(slide(260, 90, 0.14), 0.14) * fall(0.14, 0.025), 0.14, 1.2), (band(noise(0.06), 500, 3500) * fall(0.06, 0.012), 0.14, 0.9))),
    "main_ui_sound/level_up": (-18, lambda: room(mixed((brass([50, 57, 62], 0.2), 0, 0.8), (brass([50, 57, 62], 0.2), 0.2, 0.8), (brass([53, 60, 65, 69], 0.3), 0.4, 0.9), (brass([50, 57, 62, 66, 74], 1.6, 0.03, 1.1), 0.72, 1.1), (chord([74, 78, 81, 86], 1.4, 0.07, 0.4), 0.75, 0.35)), 1.4, 0.35)),
    "main_ui_sound/rank_level_up": (-17, lambda: room(mixed(*[(band(noise(0.08), 250, 6000) * fall(0.08, 0.016), t, 0.5) for t in np.arange(0, 0.6, 0.067)], (brass([50, 57, 62], 0.25), 0.6, 0.8), (brass([55, 62, 67], 0.25), 0.88, 0.8), (brass([57, 61, 64, 69], 0.4), 1.16, 0.9), (brass([50, 57, 62, 66, 69, 74], 2.0, 0.03, 1.4), 1.6, 1.2), (tone(slide(120, 50, 0.9, 0.4), 0.9) * fall(0.9, 0.16), 1.6, 0.9)), 1.6, 0.35)),
    "main_ui_sound/energy_fill": (-19, lambda: room(mixed((tone(slide(180, 900, 0.6, 1.4), 0.6, "triangle") * swell(0.6, 0.2, 0.1), 0, 0.5), (band(noise(0.6), 1500, 8000) * swell(0.6, 0.5, 0.05), 0, 0.2), (chord([81, 88], 0.6, 0.04, 0.2), 0.58, 0.6)), 0.5, 0.2)),
    "main_ui_sound/enter_battle": (-17, lambda: room(mixed((ratchet([0, 0.09], 420, 109), 0, 0.8), (rising(engine(31, 5, 1.9)), 0.12, 0.9), (brass([38, 45, 50, 57, 62], 1.5, 0.04, 1.0), 0.3, 0.8), (tone(slide(130, 42, 1, 0.4), 1) * fall(1, 0.18), 0.3, 1.1)), 1.4, 0.3)),
    "main_ui_sound/score": (-21, lambda: mixed((ratchet([0], 2100, 111), 0, 0.5), (bell(1320, 0.25, half=0.05), 0, 0.6))),
    "main_ui_sound/exp": (-21, lambda: room(chord([76, 81, 83, 88], 0.5, 0.045, 0.1, (1, 2), 0.3), 0.3, 0.15)),
    "main_ui_sound/buy_succeed": (-17, lambda: room(mixed((ratchet([0], 600, 113), 0, 0.7), (coins(4, 230), 0.08, 0.5), (chord([74, 78, 81, 86], 1.0, 0.05, 0.3), 0.2, 0.6)), 0.7, 0.25)),
    "main_ui_sound/camera": (-20, lambda: mixed((ratchet([0, 0.075], 2400, 115), 0, 1), (band(noise(0.07), 900, 5000) * swell(0.07, 0.02, 0.03), 0.01, 0.5))),
    "main_ui_sound/technology": (-18, lambda: room(mixed((beeps([440, 554, 659, 880, 1109], 0.05, 0.02, "triangle"), 0, 0.5), (chord([69, 76, 81], 0.9, 0.04, 0.3), 0.36, 0.6), (band(noise(0.35), 2000, 7000) * swell(0.35, 0.3, 0.04), 0, 0.15)), 0.6, 0.25)),
}
for step, (name, text) in enumerate({"FirstBlood": "First blood!", "DoubleKill": "Double kill!", "TripleKill": "Triple kill!", "UltraKill": "Ultra kill!", "Rampage": "Rampage!", "MegaKill": "Mega kill!",
                                     "Ownage": "Ownage!", "Unstoppable": "Unstoppable!", "WhickedSick": "Wicked sick!", "GodLike": "Godlike!"}.items()):
    SOUNDS["special_event/" + name] = (-16, lambda text=text, step=step: streak(text, step))

if __name__ == "__main__":
    out, *wanted = sys.argv[1:]
    for name, (loudness, make) in SOUNDS.items():
        if not wanted or name in wanted:
            sound = level(make(), loudness)
            write(Path(out) / f"{name}.mp3", sound, 64 if len(sound) > RATE else 80)
