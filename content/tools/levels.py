#!/usr/bin/env python3
"""Writes the level documents that battles load from their plans:

    content/tools/levels.py

Every content/levels/NAME.plan becomes NAME.xml; never edit those by hand. A plan looks like this:

    stage 510101            the stage's id
    cloth teal              colour of the table: teal, moss, plum, wine, slate or blue
    cost 12 every 1000      deployment cost at the start, and milliseconds for one more
    crystal 10              how many monsters may get through
    heroes 6                how many may stand on the table
    level 1                 suggested level
    scene SC_Chapter01      optional: where it is played

    field                   top row first; the monsters come from the top
    . o + o .               . closed   + open ground, for heroes who block   o platform, for those who shoot
    . # + . .               # rock     C crystal (2 x 2)
    . . C C .
    . . C C .

    lanes                   corners from the gate to the crystal as x,y; y counts from the bottom row. The gate's own
                            cell may be closed: then nobody is placed on it
    1  2,3 2,2

    hints                   optional: cells where the player is asked to put somebody, and from when on
    3,5 4000

    waves                   milliseconds, lane, monster, its level, how many, milliseconds between them. Heroes gain by
                            quality and gear too, so later monsters are up to twice the suggested level. Whoever flies
                            doesn't come first: nobody who shoots stands there yet
    3000  1  201011  1  4  1800
    30000 1  209011  5  1  0  warning          more words: warning, manual, treasure=id/life, cost=n, range=n

    props                   optional: barricade or trap with cost, cooldown and how often; trap with its table row.
                            A barricade needs a second way: nobody can put it where it would close the only one
    barricade 5 20000 3
    trap 8 25000 2 1
"""
import pathlib
import sys
from xml.sax.saxutils import quoteattr

LEVELS = pathlib.Path(__file__).resolve().parent.parent / "levels"
# Each lane's colour on the editor's map.
COLOURS = ["RGBA(0.804, 0.635, 0.431, 1.000)", "RGBA(0.200, 0.463, 0.541, 1.000)", "RGBA(0.839, 0.243, 0.133, 1.000)"]
EXTENSION = "VelmorGames.TowerDefense.LevelExtension"


def element(name, attributes, close=True):
    def text(value):
        return ("true" if value else "false") if isinstance(value, bool) else str(value)
    line = f"<{name}" + "".join(f" {key}={quoteattr(text(value))}" for key, value in attributes.items())
    return line + ("/>" if close else ">")


def parse(path):
    head, sections, section = {}, {"field": [], "lanes": [], "hints": [], "waves": [], "props": []}, None
    for line in path.read_text(encoding="utf-8").splitlines():
        words = line.split("//")[0].split()
        if not words:
            continue
        if len(words) == 1 and words[0] in sections:
            section = sections[words[0]]
        elif section is None:
            head[words[0]] = words[1:]
        else:
            section.append(words)
    return head, sections


def cells_of(corners):
    """Every cell on the way: monsters walk from cell to cell."""
    points = [tuple(int(n) for n in corner.split(",")) for corner in corners]
    way = [points[0]]
    for goal in points[1:]:
        if goal[0] != way[-1][0] and goal[1] != way[-1][1]:
            raise ValueError(f"{way[-1]} to {goal} isn't straight")
        while way[-1] != goal:
            x, y = way[-1]
            way.append((x + (goal[0] > x) - (goal[0] < x), y + (goal[1] > y) - (goal[1] < y)))
    return way


def document(path):
    head, sections = parse(path)
    rows = list(reversed(sections["field"]))
    width, height = len(rows[0]), len(rows)
    field = {(x, y): rows[y][x] for y in range(height) for x in range(width)}
    stage = int(head["stage"][0])

    def cell(at):
        return f"({at[0]}, {at[1]})"

    lines = [element("level", {
        "type": "", "themePath": f"Levels/Themes/{head['cloth'][0]}", "number": stage % 100, "size": cell((width, height)),
        "path": f"Levels/{path.stem}", "growSpeed": int(head["cost"][2]), "initCost": int(head["cost"][0]), "maxCost": 99,
        "maxHero": int(head["heroes"][0]), "level": int(head["crystal"][0]), "duplicateID": stage,
        "sceneName": head.get("scene", ["SC_Chapter01"])[0], "isBaked": False, "recommendedLevel": int(head["level"][0])}, close=False),
        "  <parameters/>", "  <slots>"]
    crystals = sorted(at for at, kind in field.items() if kind == "C")
    contents = {"o": ("Platform", 2), "#": ("Rock", 1)}
    hints = {tuple(int(n) for n in at.split(",")): int(start) for at, start in sections["hints"]}
    for (x, y), kind in sorted(field.items(), key=lambda item: (-item[0][1], item[0][0])):
        if (x, y) in hints:
            if kind not in "+o":
                raise ValueError(f"nobody can stand on the hint at {x, y}")
            name = "HintPlatform" if kind == "o" else "Hint"
            lines.append(f'    <slot isActive="true" position="{cell((x, y))}"><c name="{name}" type="2">'
                         f'<p name="showTime" value="{hints[x, y]}.0" coord="(0, 0)"/></c></slot>')
        elif kind in contents:
            name, content = contents[kind]
            lines.append(f'    <slot isActive="true" position="{cell((x, y))}"><c name="{name}" type="{content}"/></slot>')
        elif kind == ".":
            lines.append(f'    <slot isActive="false" position="{cell((x, y))}"/>')
    lines += ["  </slots>", "  <bigObjects>"]
    if crystals:
        lines.append(f'    <bigObject position="{cell(crystals[0])}"><c name="Crystal" type="1"/></bigObject>')
    lines += ["  </bigObjects>", "  <lanes>"]
    for number, (lane, *corners) in enumerate(sections["lanes"]):
        way = cells_of(corners)
        closed = [at for at in way[1:] if field.get(at) != "+"]
        if closed:
            raise ValueError(f"lane {lane} leaves the open ground at {closed}")
        lines.append("    " + element("lane", {"id": int(lane), "start": 0, "end": len(way) - 1,
                                               "lineColor": COLOURS[number % len(COLOURS)],
                                               "enablePathfinding": False}, close=False))
        lines.append("      " + "".join(f'<p position="{cell(at)}"/>' for at in way))
        lines.append("    </lane>")
    lines += ["  </lanes>", "  <waves>"]
    lanes = {lane for lane, *_ in sections["lanes"]}
    for number, (start, lane, monster, level, count, interval, *more) in enumerate(sections["waves"], 1):
        if lane not in lanes:
            raise ValueError(f"wave {number} has no lane {lane}")
        words = dict(word.split("=") if "=" in word else (word, "") for word in more)
        unknown = words.keys() - {"warning", "manual", "treasure", "cost", "range"}
        if unknown:
            raise ValueError(f"wave {number}: {unknown}")
        treasure, life = words.get("treasure", "0/0").split("/")
        lines.append("    " + element("wave", {
            "id": number, "laneId": int(lane), "monsterId": int(monster), "monsterLevel": int(level),
            "monsterCount": int(count), "startTime": int(start), "spawnInterval": int(interval),
            "spawnManual": "manual" in words, "showWarning": "warning" in words, "rewardCost": int(words.get("cost", 0)),
            "treasureId": int(treasure), "treasureAliveTime": int(life), "skillRange": int(words.get("range", 0)),
            "useInternalProperty": False}))
    lines += ["  </waves>", "  <extensions>"]
    for kind, cost, cooldown, times, *row in sections["props"]:
        common = {"cost": int(cost), "cooltime": int(cooldown), "max": int(times)}
        if kind == "barricade":
            lines.append("    " + element("exten", {"type": EXTENSION + "Box", **common}))
        elif kind == "trap":
            lines.append("    " + element("exten", {
                "type": EXTENSION + "Trap", **common, "id": int(row[0]), "effectHolding": 0, "effectExplode": 0,
                "persistTime": 20000, "checkInterval": 1500, "impactRange": 6, "param1": 0, "param2": 0, "param3": 0,
                "param4": 0, "attackType": 4}))
        else:
            raise ValueError(f"no prop is called {kind}")
    return "\n".join([*lines, "  </extensions>", "</level>"]) + "\n"


def main():
    failed = False
    for path in sorted(LEVELS.glob("*.plan")):
        try:
            path.with_suffix(".xml").write_text(document(path), encoding="utf-8")
        except (ValueError, KeyError, IndexError) as problem:
            print(f"{path.name}: {problem}", file=sys.stderr)
            failed = True
    sys.exit(failed)


if __name__ == "__main__":
    main()
