"""What growth.py and stages.py share: the tables, the battles, and whom somebody would take along."""
import pathlib
import random
import subprocess
import sys

ROOT = pathlib.Path(__file__).resolve().parents[2]
PROGRAM = ROOT / "build/game/tests/balance/balance"
TEAMS = PROGRAM.parent / "teams.json"  # growth.py leaves it, stages.py needs it
sys.path.insert(0, str(ROOT / "content/tools"))
import textproto  # noqa: E402


def rows(name):
    return [record for _, record in textproto.read(ROOT / f"content/tables/{name}.txtpb")]


def many(record, name):
    """A repeated field stands alone when it has one value."""
    value = record.get(name, [])
    return value if isinstance(value, list) else [value]


HEROES = {h["Id"]: h for h in rows("HerosConfig") if 100000 < h["Id"] < 200000}
STAGES = {s["ID"]: s for s in rows("DuplicatesConfig")}
TEXTS = {t["Id"]: t["English"] for t in rows("TextsConfig")}
DRAWS = rows("DrawsConfig")


def level_of(stage):
    return STAGES[stage]["RecommendPower"]["Level"]


def lineup(owned):
    """The best first, where owned says each hero's quality: three who block, four who shoot, one who heals."""
    def role(hero):
        return {3: "shoots", 4: "shoots", 5: "heals"}.get(HEROES[hero]["Profession"], "blocks")

    best = sorted(owned, key=lambda h: (-owned[h], -HEROES[h]["DefaultClass"], h))
    chosen = []
    for wanted, count in (("blocks", 2), ("shoots", 3), ("heals", 1), ("blocks", 3), ("shoots", 4)):
        for hero in best:
            if role(hero) == wanted and hero not in chosen and sum(role(c) == wanted for c in chosen) < count:
                chosen.append(hero)
    return (chosen + [h for h in best if h not in chosen])[:8]


class Calls:
    """Draws heroes as the server does: by weight, and a purple one after 29 without."""

    def __init__(self, seed):
        self.dice, self.without = random.Random(seed), 0

    def one(self, column):
        is_sure = column != "FriendshipWeight" and self.without + 1 >= 30
        able = [d for d in DRAWS if d.get(column) and (d["DrawClass"] >= 5 or not is_sure)]
        row = self.dice.choices(able, [d[column] for d in able])[0]
        self.without = 0 if row["DrawClass"] >= 5 else self.without + 1
        return row["HeroId"]


class Fights:
    """Each line is a battle of its own; Main.cpp explains them."""

    def __init__(self):
        if not PROGRAM.exists():
            sys.exit("First: cmake --build --preset game --target balance")
        self.run = subprocess.Popen([PROGRAM], stdin=subprocess.PIPE, stdout=subprocess.PIPE,
                                    stderr=subprocess.DEVNULL, text=True)

    def ask(self, *words):
        print(*words, file=self.run.stdin, flush=True)
        while answer := self.run.stdout.readline():
            if answer.startswith("= "):
                return [int(word) for word in answer[2:].split()]
        raise RuntimeError(f"The fights ended with {words}")

    def battle(self, stage, seed, team):
        return dict(zip(("won", "lost", "stars", "seconds", "beaten"), self.ask(stage, seed, *team)))

    def duels(self, level, team):
        """How many of the twelve neighbours this team beats."""
        return self.ask("duels", level, *team[:6])[0]
