#!/usr/bin/env python3
"""How hard each stage is at 80, 100 and 120 % of its suggested level:

    tests/balance/stages.py [NUMBER...]

where 5102 stands for all whose numbers begin so. Those who fight are growth.py's players, which has to run first, with
whom and what each had when his team was nearest to that level.
"""
import concurrent.futures as futures
import json
import sys

import lab

SHARES = (0.8, 1, 1.2)


def measure(stage, share, lives):
    fights, results, level = lab.Fights(), [], lab.level_of(stage)
    for seed, days in enumerate(lives, 1):
        team = min(days, key=lambda day: abs(day["level"] - level))["team"]
        heroes = [hero.split(":") for hero in team]
        own = max(1, round(level * share))
        results.append(fights.battle(stage, seed, [f"{id}:{own}:{quality}:{gear}" for id, _, quality, gear in heroes]))
    mean = {key: sum(result[key] for result in results) / len(results) for key in results[0]}
    return f"{100 * mean['won']:>4.0f} {mean['lost']:>5.1f} {mean['seconds']:>4.0f}"


def main():
    lives = json.loads(lab.TEAMS.read_text())
    plans = sorted(int(path.stem) for path in (lab.ROOT / "content/levels").glob("*.plan"))
    wanted = [s for s in plans if s > 510001 and any(str(s).startswith(n) for n in sys.argv[1:] or [""])]
    print(f"{'won %, lives lost, seconds at':36}" + "".join(f"|{100 * share:>13.0f} % " for share in SHARES))
    with futures.ThreadPoolExecutor(3) as pool:
        cells = list(pool.map(lambda job: measure(*job, lives), [(s, share) for s in wanted for share in SHARES]))
    for place, stage in enumerate(wanted):
        name = lab.TEXTS[lab.STAGES[stage]["NameText"]]
        row = cells[place * len(SHARES):][:len(SHARES)]
        print(f"{stage} {name[:24]:24} {lab.level_of(stage):>3} " + "".join(f"| {cell} " for cell in row))


if __name__ == "__main__":
    main()
