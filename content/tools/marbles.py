#!/usr/bin/env python3
"""Lays the path of the marble chain and draws its groove:

    content/tools/marbles.py

It writes content/data/Marble/Board.json (the level) and content/ui/Marble/Groove.xml; never edit those by hand.
One unit is one marble. The path is told as turns: a list of directions in degrees, each one marble long.
"""
import itertools
import json
import math
import pathlib

MARBLE = 96  # its width on the screen
BEND = 0.71  # radius of the two round segments, at which marbles just touch
GATE = (3.5, 5.9)  # from the middle of the tray
TO_THE_BEND = [270, 240, 210] + [180] * 6  # nine segments, the last ones to the left
TO_THE_WELL = ([0] * 7 + [330, 300] + [270] * 5 + [240, 210] + [180] * 6 + [150, 120] + [90] * 3 + [60, 30] + [0] * 3 +
               [330, 300, 270])

CONTENT = pathlib.Path(__file__).resolve().parent.parent


def walk(path, directions):
    for degrees in directions:
        x, y = path[-1]
        path.append((x + math.cos(math.radians(degrees)), y + math.sin(math.radians(degrees))))


def lay_path():
    path = [GATE]
    walk(path, TO_THE_BEND)
    x, y = path[-1]
    path += [(x - BEND, y - BEND), (x, y - 2 * BEND)]
    walk(path, TO_THE_WELL)
    return path


def place(path, position):
    """Where a marble at that position lies; the same rule as the game's."""
    i = int(position)
    t = position - i
    x, y = path[i]
    if i == 9:
        angle = math.radians(90 + 90 * t)
        return x + math.cos(angle) * BEND, y + (math.sin(angle) - 1) * BEND
    if i == 10:
        angle = math.radians(180 + 90 * t)
        return x + (math.cos(angle) + 1) * BEND, y + math.sin(angle) * BEND
    u, v = path[min(i + 1, len(path) - 1)]
    return x + (u - x) * t, y + (v - y) * t


def rounded(path):
    """The path without its corners, in as few pieces as still look round."""
    steps = [place(path, i + k / 6) for i in range(len(path) - 1) for k in range(6 if i in (9, 10) else 1)]
    line = steps + [path[-1]]
    for _ in range(3):
        cuts = [((x + (u - x) * t, y + (v - y) * t)) for (x, y), (u, v) in itertools.pairwise(line) for t in (0.25, 0.75)]
        line = [line[0]] + cuts + [line[-1]]
    kept = [line[0]]
    for point, after in zip(line[1:-1], line[2:]):
        before = kept[-1]
        turn = math.atan2(after[1] - point[1], after[0] - point[0]) - math.atan2(point[1] - before[1], point[0] - before[0])
        if abs(math.degrees(math.remainder(turn, 2 * math.pi))) > 5:
            kept.append(point)
    return kept + [line[-1]]


def draw_groove(path):
    layers = [  # width, how far down, colour: a lit edge, a dark one, the wall in shadow, the ground and its middle
        (MARBLE + 30, 5, "#4B93A4"), (MARBLE + 26, 0, "#2A1A14"), (MARBLE + 12, 0, "#7C4E2C"),
        (MARBLE + 4, 4, "#C08A54"), (MARBLE - 34, 4, "#CB975F")]
    lines = ["<!-- The groove of the marble chain. Written by content/tools/marbles.py. -->",
             '<Object name="groove" anchors="0.5,0.5" size="1060,1270"><Groove touch="false">']
    lines += [f'  <layers width="{width}" down="{down}" colour="{colour}"/>' for width, down, colour in layers]
    lines += [f"  <line>{x * MARBLE:.1f},{y * MARBLE:.1f}</line>" for x, y in rounded(path)]
    return "\n".join(lines + ["</Groove></Object>"]) + "\n"


def main():
    path = lay_path()
    signs = {"uncolored": "plain-circle", "blue": "gears", "red": "magic-palm", "green": "three-leaves",
             "purple": "evil-moon", "yellow": "sun"}
    level = {"ballWidth": MARBLE, "ballHeight": MARBLE, "pathRadius": BEND, "fallback": True, "rollByTrust": True,
             "MapInfo": [f"{x:.3f},{y:.3f}" for x, y in path],
             "mBallTypeSprite": [{"Type": colour, "Sprite": f"UI/Marble/{sign}"} for colour, sign in signs.items()]}
    (CONTENT / "data/Marble").mkdir(exist_ok=True)
    (CONTENT / "data/Marble/Board.json").write_text(json.dumps(level, indent=1) + "\n")
    (CONTENT / "ui/Marble/Groove.xml").write_text(draw_groove(path))


if __name__ == "__main__":
    main()
