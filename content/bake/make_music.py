"""make_music.py OUT: the three pieces, written here as scores and played by fluidsynth."""

import struct
import subprocess
import sys
import tempfile
from pathlib import Path

import numpy as np

from synth import RATE, master, read, write

TICKS = 480
STEPS = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}
SOUNDFONT = "/usr/share/sounds/sf2/FluidR3_GM.sf2"


def pitch(name):
    return STEPS[name[0]] + name.count("#") - name.count("b") + 12 * (int(name[-1]) + 1)


class Score:
    """Beats and notes; one channel for each instrument."""

    def __init__(self, tempo, beats):
        self.tempo, self.beats, self.events, self.channels = tempo, beats, [], {}

    def channel(self, program, volume=90, pan=64, room=60):
        number = len(self.channels)
        number += number >= 9  # the tenth is the drums'
        self.channels[number] = program
        self.events += [(0, 0, bytes([0xC0 | number, program]))] + [(0, 0, bytes([0xB0 | number, c, v])) for c, v in ((7, volume), (10, pan), (91, room), (93, 10))]
        return number

    def note(self, channel, key, start, length, force=80):
        self.events.append((start, 2, bytes([0x90 | channel, key, max(1, min(127, int(force)))])))
        self.events.append((start + length * 0.97, 1, bytes([0x80 | channel, key, 0])))

    def line(self, channel, text, start=0.0, force=80, shift=0, tight=1.0):
        """"D4:2 A4 -:1": names with their beats; "-" rests, "+" joins a chord."""
        for word in text.replace("|", " ").split():
            name, _, length = word.partition(":")
            length = float(length or 1)
            for key in name.split("+") if name != "-" else []:
                self.note(channel, pitch(key) + shift, start, length * tight, force + 5 * (start % 4 == 0))
            start += length
        return start

    def drum(self, key, start, force):
        self.note(9, key, start, 0.2, force)

    def play(self):
        """One round as it sounds when it goes on for ever: the second of two."""
        events = [(0, 0, b"\xff\x51\x03" + struct.pack(">I", int(60e6 / self.tempo))[1:]), (0, 0, bytes([0xB9, 91, 50]))]
        for round_ in (0, 1, 2):
            events += [(t + round_ * self.beats, o, e) for t, o, e in self.events if round_ == 0 or o > 0]
        events.sort(key=lambda e: (e[0], e[1]))
        track, last = b"", 0
        for t, _, event in events:
            now = round(t * TICKS)
            delta, last = now - last, now
            size = [delta & 127]
            while delta := delta >> 7:
                size.insert(0, delta & 127 | 128)
            track += bytes(size) + event
        track += b"\x00\xff\x2f\x00"
        with tempfile.TemporaryDirectory() as folder:
            score, sound = Path(folder) / "score.mid", Path(folder) / "sound.wav"
            score.write_bytes(b"MThd" + struct.pack(">IHHH", 6, 0, 1, TICKS) + b"MTrk" + struct.pack(">I", len(track)) + track)
            subprocess.run(["fluidsynth", "-ni", "-g", "0.5", "-r", str(RATE), "-R", "1", "-C", "1", "-F", sound, SOUNDFONT, score], check=True, stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
            whole = read(sound)
        n = round(self.beats * 60 / self.tempo * RATE)
        return whole[:, :2], n


CHORDS = {"Dm": "D3 A3 D4 F4", "Bb": "Bb2 Bb3 D4 F4", "F": "F3 A3 C4 F4", "C": "C3 G3 C4 E4", "Gm": "G2 G3 Bb3 D4", "A4": "A2 A3 D4 E4", "A": "A2 A3 C#4 E4", "Am": "A2 A3 C4 E4"}
VERSE = "Dm Bb F C Gm Dm A4 A".split()
CHORUS = "F C Dm Bb Gm F Bb A".split()
THEME = "D4:2 A4:2 | Bb4:1.5 A4:.5 F4:2 | A4 C5 A4:2 | G4:3 E4 | G4:1.5 Bb4:.5 D5:2 | A4:2 F4:2 | E4 A4 G4 E4 | E4:2 C#4:2"
ANSWER = "C5:2 A4 F4 | G4:3 G4 | A4:2 F4 D4 | F4:3 F4 | G4 A4 Bb4:2 | A4:2 C5:2 | D5:2 C5 Bb4 | A4:4"


def pads(score, channel, chords, start, force, low=True):
    for i, name in enumerate(chords):
        for key in CHORDS[name].split()[0 if low else 1:]:
            score.note(channel, pitch(key), start + i * 4, 4.1, force)


def lobby():
    """Wide and calm: horn and strings over a slow pulse."""
    s = Score(76, 144)
    strings, horn, cello = s.channel(48, 80, 50, 80), s.channel(60, 92, 74, 90), s.channel(42, 84, 40, 70)
    piano, choir, harp, drum = s.channel(0, 66, 60, 80), s.channel(52, 62, 64, 100), s.channel(46, 60, 84, 90), s.channel(47, 78, 56, 90)
    pads(s, strings, ["Dm", "Bb", "Gm", "A4"], 0, 42)
    s.line(piano, "A5:1.5 F5:.5 D5:2 | D5:1.5 Bb4:.5 F4:2 | Bb4:1.5 G4:.5 D4:2 | E5:2 A4:2", 0, 46)
    s.line(horn, THEME, 16, 58)
    pads(s, strings, VERSE, 16, 46)
    s.line(horn, THEME, 48, 66)
    s.line(cello, "F3:2 D3:2 | D3:2 F3:2 | C4:2 A3:2 | G3:2 C4:2 | Bb3:2 G3:2 | D4:2 A3:2 | A3:4 | A3:2 E3:2", 48, 66)
    pads(s, strings, VERSE, 48, 54)
    s.line(horn, ANSWER, 80, 74)
    s.line(cello, ANSWER, 80, 66, -12)
    pads(s, strings, CHORUS, 80, 62)
    pads(s, choir, CHORUS, 80, 52, low=False)
    s.line(piano, THEME, 112, 54, 12)
    s.line(cello, "D3:4 | Bb2:4 | F3:4 | C3:4 | G3:2 Bb3:2 | A3:4 | A3:2 G3:2 | E3:2 A2:2", 112, 56)
    pads(s, strings, VERSE, 112, 42)
    for bar, name in enumerate(["Dm", "Bb", "Gm", "A4"] + VERSE + VERSE + CHORUS + VERSE):
        keys = [pitch(k) for k in CHORDS[name].split()]
        full = 12 <= bar < 28
        for i, k in enumerate([0, 2, 3, 2] if not full else [0, 1, 2, 3, 2, 1, 2, 3]):
            s.note(harp, keys[k] + (12 if k else 0), bar * 4 + i * (0.5 if full else 1), 1, 40 if full else 34)
        if bar % 4 == 0 and bar >= 4:
            s.note(drum, keys[0] - 12, bar * 4, 2, 52 + 14 * full)
        if 20 <= bar < 28:  # a march from far away
            for t, f in ((0, 40), (1, 26), (1.5, 26), (2, 36), (3, 26), (3.25, 22), (3.5, 28)):
                s.drum(38, bar * 4 + t, f)
    return s


def battle():
    """Driving, yet it leaves the foreground to the guns."""
    s = Score(116, 176)
    low, high, brass_ = s.channel(48, 92, 44, 45), s.channel(44, 66, 84, 60), s.channel(61, 82, 64, 60)
    taiko, bass, horn, choir = s.channel(116, 104, 64, 50), s.channel(43, 92, 58, 40), s.channel(60, 84, 76, 70), s.channel(52, 62, 60, 80)
    form = [("intro", "Dm Dm Bb C".split()), ("verse", VERSE), ("verse2", VERSE), ("chorus", CHORUS), ("break", "Dm Dm Gm Gm Bb Bb A4 A".split()), ("chorus2", CHORUS)]
    bar = 0
    for name, chords in form:
        calm = name in ("intro", "break")
        start = bar * 4
        if name == "verse2":
            s.line(horn, THEME, start, 76)
        if name.startswith("chorus"):
            s.line(brass_, ANSWER, start, 78), s.line(horn, ANSWER, start, 78, -12)
            pads(s, choir, chords, start, 58, low=False)
        if name == "break":
            s.line(horn, "D4:3 F4 | A4:4 | G4:3 Bb4 | D5:4 | D5:3 C5 | Bb4:4 | A4:3 G4 | E4:2 C#4:2", start, 66)
        for chord in chords:
            keys = [pitch(k) for k in CHORDS[chord].split()]
            root = keys[0]
            for i in range(8):
                k = [0, 0, 12, 0, 0, 7, 0, 10 if chord in ("Dm", "Gm") else 12][i]
                s.note(low, root + k, bar * 4 + i * 0.5, 0.3, (74 if i % 4 == 0 else 56) - 10 * calm)
            s.note(bass, root - 12, bar * 4, 1.6, 74), s.note(bass, root - 12, bar * 4 + 2.5, 1.2, 64)
            if not calm:
                for k in keys[2:]:
                    s.note(high, k + 12, bar * 4, 4, 44)
            for t, f in ((0, 92), (0.75, 52), (1.5, 66), (2, 84), (2.75, 48), (3, 60), (3.5, 66)) if not calm else ((0, 80), (1.5, 50), (2.5, 58)):
                s.note(taiko, 50 if t in (0, 2) else 57, bar * 4 + t, 0.5, f)
            if name.startswith("chorus") or name == "verse2":
                for t, f in ((1, 58), (2.75, 30), (3, 60), (3.5, 34), (3.75, 38)):
                    s.drum(38, bar * 4 + t, f)
            bar += 1
        if not calm:
            s.drum(49, start, 62)
    return s


def end():
    """After the battle: one breath out."""
    s = Score(80, 40)
    strings, horn, brass_, choir, drum = s.channel(48, 86, 50, 80), s.channel(60, 92, 74, 80), s.channel(61, 78, 60, 80), s.channel(52, 66, 64, 90), s.channel(47, 90, 56, 80)
    chords = "Dm Bb F C Gm A4 A Dm".split()
    pads(s, strings, chords, 0, 62), pads(s, choir, chords, 0, 52, low=False)
    s.line(horn, "D4 A4:3 | Bb4:1.5 A4:.5 F4:2 | A4 C5:3 | G4:4 | Bb4:2 D5:2 | E5:2 D5:2 | C#5:4 | D5:7", 0, 78)
    s.line(brass_, "-:16 | G4+Bb4:4 | A4+D5:4 | A4+C#5:4 | F4+A4+D5:7", 0, 64)
    for b in range(8):
        s.note(drum, [38, 34, 41, 36, 43, 45, 45, 38][b], b * 4, 2, 62 + 3 * b)
    return s


def steady(piece):
    """Brings loud and soft passages halfway together, too slowly to be heard."""
    window = 6 * RATE
    power = (piece ** 2).sum(1)
    around = np.concatenate([power[-window:], power, power[:window]])
    total = np.cumsum(around)
    near = (total[window + window // 2:][:len(power)] - total[window // 2:][:len(power)]) / window
    return piece * (np.maximum(near, near.mean() / 60) / near.mean())[:, None] ** -0.28


if __name__ == "__main__":
    out = Path(sys.argv[1])
    # The beat where the theme begins, and how loud: a battle's music lies under the engine. Writing takes a decibel.
    for name, make, first, loud in (("main_ui_sound/main_bgm", lobby, 16, -11.0), ("BGM", battle, 48, -15.0)):
        score = make()
        whole, n = score.play()
        piece = np.roll(steady(whole[n:2 * n]), -round(first * 60 / score.tempo * RATE), 0)
        write(out / f"{name}.mp3", master(piece, loud), 96)
    whole, n = end().play()
    fading = whole[:n] * np.minimum(1, (n - np.arange(n)) / RATE / 2.5)[:, None]
    write(out / "End_Battle.mp3", master(fading, -12.0), 96)
