#!/usr/bin/env python3
"""How a fortnight goes for players who pay nothing and play 20 to 30 minutes a day:

    tests/balance/growth.py [--players 24] [--days 14] [--forge 0.33] [--dare 0.75]

All that comes in and all that things cost is read from the tables, and every battle is fought. A day: what came in within
12 hours, letters, free goods and bounties; calls with every scroll and with gems; training for the six who matter, evenly;
then the campaign, raids and floors until one is lost twice, from --dare of its suggested level on; supplies of what is
lacking; survival once; tasks. --forge is the share of the coins that goes into gear each morning.
Left out: maze, rewards of the arena, borrowed heroes, artifacts, traps and barricades.
"""
import argparse
import collections
import concurrent.futures as futures
import functools
import json
import random
import re

import lab
from lab import HEROES, STAGES, many, rows

COINS, GEMS, PLAYER_EXP, BADGES, ENERGY = 601001, 601002, 601003, 601008, 601011
BOOKS, CRYSTALS, DUST, STAR_IRON, SCROLL, LETTER, BOX_OF_BOOKS = 602001, 602002, 602003, 602007, 602004, 602006, 604003
IDLE_MINUTES, QUICK_MINUTES = 12 * 60, 120
MAIN = 6  # heroes who are trained

GLOBAL = collections.defaultdict(list)
for key, value in lab.textproto.read(lab.ROOT / "content/tables/GlobalConfig.txtpb"):
    GLOBAL[key].append(value)
LEVELS = {r["Level"]: r for r in rows("HeroLevelsConfig")}
PLAYER = {r["Level"]: r for r in rows("PlayerLevelsConfig")}
QUALITIES = {r["Id"]: r for r in rows("HeroClasssConfig")}
ITEMS = {r["Id"]: r for r in rows("ItemsConfig")}
GROUPS = {r["Id"]: r for r in rows("DrawGroupsConfig")}
CHAPTERS = {r["ID"]: r for r in rows("ChaptersConfig")}
UNLOCK = {r["Id"]: r for r in rows("UnlockFunctionsConfig")}
GEAR = {r["Id"]: r for r in rows("EquipLevelsConfig")}
MELTED = {r["Class"]: r["Energy"] for r in GLOBAL["EquipmentEnergys"]}
IDLE, TASKS, BOXES, TRADER = (rows(t) for t in ("HangUpsConfig", "TasksConfig", "TaskPointRewardsConfig",
                                                "ExchangeStoreDrawsConfig"))
SURVIVAL, BOUNTIES, VIP = rows("SurvivalDulicateTasksConfig"), rows("BountyQuestsConfig"), rows("VIPLevelsConfig")[0]
TREASURES = {r["TreasureId"]: r for r in rows("DuplicateTreasuresConfig")}
CHECK_INS = {r["FinishCondition"]["Param"]: r for r in rows("ActivitysConfig") if r["ChapterId"] == 1003}
SHOPS = {r["Id"]: r for r in rows("ShopsConfig")}
GIFTS = [({11: 1, 12: 7, 13: 30}.get(SHOPS[g["ShopId"]]["Group"]), c) for g in rows("GoodssConfig") if not g.get("Price")
         for c in rows("GoodsContentsConfig") if c["GoodsId"] == g["GoodsId"]]
CAMPAIGN = [s for s, r in STAGES.items() if r["Type"] in (1, 2)]
RAIDS, TOWER = ([s for s, r in STAGES.items() if r["Type"] == kind] for kind in (4, 10))
SUPPLIES = collections.defaultdict(list)
for stage, record in STAGES.items():
    SUPPLIES[record["Chapter"]].append(stage)


@functools.cache
def treasures(stage):
    """What runs past in this battle for whoever catches it."""
    ids = re.findall(r'treasureId="([1-9]\d*)"', (lab.ROOT / f"content/levels/{stage}.xml").read_text())
    return [reward for id in ids for reward in many(TREASURES[int(id)], "Rewards") if reward["Type"] != 10]


class Hero:
    def __init__(self, id):
        self.id, self.quality, self.level = id, HEROES[id]["DefaultClass"], 1
        self.profession, self.element = HEROES[id]["Profession"], HEROES[id]["Elemental"]


class Player:
    def __init__(self, seed, options):
        self.options, self.dice, self.fights, self.calls = options, random.Random(seed), lab.Fights(), lab.Calls(seed)
        self.items, self.income, self.source = collections.Counter(), collections.Counter(), "beginning"
        self.heroes, self.level, self.day, self.minutes = [], 1, 0, 0
        self.idle_time = 0  # ms that have brought something
        self.gear = collections.defaultdict(int)  # (profession, slot) -> quality
        self.stars_of_gear = collections.defaultdict(int)  # by profession
        self.material = 0  # what gear is worth that nobody wears
        self.stars, self.tries, self.firsts = {}, collections.Counter(), []
        self.failed = {}  # stage -> (the team's level, how often)
        self.done, self.counts, self.survived = set(), collections.Counter(), collections.Counter()
        self.lacking = ""
        for gift in GLOBAL["PlayerDefaultItems"]:
            self.give(gift["Type"], gift["ItemId"], gift["Num"])
        for item, count in ((GEMS, 300), (SCROLL, 5)):  # the first letter
            self.give(4, item, count)
        self.win(510000, 3)
        self.win(510001, 3)

    # --- What comes in and goes out

    def once(self, *mark):
        """True the first time."""
        is_new = mark not in self.done
        self.done.add(mark)
        return is_new

    def give(self, kind, item, count):
        if kind == 1:
            self.heroes += [Hero(item) for _ in range(count)]
            if self.once("met", item):
                self.give_all(GLOBAL, "HeroArchiveRewards")
        elif kind == 2:
            place, quality = (item // 10000 % 10, item % 10), item // 100 % 100
            before, stars = self.gear_of(place[0])
            self.material += MELTED.get(min(self.gear[place], quality), 0)
            self.gear[place] = max(self.gear[place], quality)
            if self.gear_of(place[0])[0] > before:  # the old pieces feed the new ones
                self.material += 4 * sum(GEAR[before * 100 + star]["MaterialCost"] for star in range(1, stars + 1))
                self.stars_of_gear[place[0]] = 0
        elif kind == 8:
            rewards = GROUPS[item]["Rewards"]
            for reward in self.dice.choices(rewards, [r["Weight"] for r in rewards], k=count * GROUPS[item]["DropNum"]):
                self.give(reward["Type"], reward["Id"], reward["Num"])
        elif kind != 9:
            effect = (many(ITEMS[item], "ItemEffects") or [{}])[0]
            if effect.get("Type") == 1 and ITEMS[item]["Type"] == 2:
                return self.give(6, effect["Param1"], effect["Num"] * count)
            if effect.get("Type") == 2:  # as much as comes in within so many minutes
                rate = next((d["Num"] for d in self.idle_row()["ItemDraws"] if d["Id"] == effect["Param1"]), 0)
                return self.give(6, effect["Param1"], rate * effect["Num"] * count)
            self.items[item] += count
            self.income[self.source, item] += count
            while effect.get("Type") == 4 and self.pay({item: effect["Param1"]}):
                self.give(8, effect["Param2"], 1)
            while item == PLAYER_EXP and self.level + 1 in PLAYER and \
                    self.items[item] > sum(PLAYER[n]["EXP"] for n in range(2, self.level + 2)):
                self.level += 1
                self.give_all(PLAYER[self.level], "Rewards")

    def give_all(self, record, name):
        for reward in many(record, name):
            self.give(reward.get("Type", 4), reward.get("Id") or reward["ItemId"], reward["Num"])

    def pay(self, prices):
        if any(self.items[item] < count for item, count in prices.items()):
            return False
        self.items.subtract(prices)
        return True

    def idle_row(self):
        reached = max([510101] + [s for s in CAMPAIGN if s in self.stars])
        return [row for row in IDLE if row["ID"] <= reached][-1]

    def idle(self, minutes):
        self.source = "while away"
        row, start = self.idle_row(), self.idle_time
        self.idle_time += minutes * 60000
        for draw in many(row, "ItemDraws"):
            before, now = (time * draw["Num"] // draw["Time"] * draw["Rate"] // 10000 for time in (start, self.idle_time))
            self.give(6, draw["Id"], now - before)
        for drop in many(row, "DropTimes"):
            for _ in range(self.idle_time // drop["Time"] - start // drop["Time"]):
                profession, slot = self.dice.randint(1, 6), self.dice.randint(1, 4)
                self.give(2, 300000 + profession * 10000 + drop["ClassId"] * 100 + slot, 1)

    def is_open(self, function):
        row = UNLOCK.get(function)
        return not row or self.level >= row.get("UnlockLevel", 999) or row.get("UnlockStage") in self.stars

    # --- Heroes

    def team(self):
        best = {}
        for hero in sorted(self.heroes, key=lambda h: (h.quality, h.level)):
            best[hero.id] = hero
        return [best[id] for id in lab.lineup({id: hero.quality for id, hero in best.items()})]

    def gear_of(self, profession):
        """Quality and stars."""
        quality = sum(self.gear[profession, slot] for slot in range(1, 5)) // 4
        return quality, self.stars_of_gear[profession] if quality else 0

    def fighters(self):
        team = self.team()
        linked = min(h.level for h in team[:MAIN]) if self.is_open(1) else 0
        return [f"{h.id}:{max(h.level, linked)}:{h.quality}:{'%d%d' % self.gear_of(h.profession)}" for h in team]

    def strength(self):
        return sum(h.level for h in self.team()[:MAIN]) / MAIN

    def train(self):
        def price(level):
            row = LEVELS[level]
            return {COINS: row["GoldCost"], BOOKS: row["ExpCost"], CRYSTALS: row.get("LevelCrystalCost", 0)}

        main = self.team()[:MAIN]
        for hero in self.heroes:  # whoever lost his place to a better one gives his levels back
            if hero not in main and hero.level > max(5, min(m.level for m in main)) and self.pay({GEMS: 50}):
                for level in range(2, hero.level + 1):
                    self.items.update(price(level))
                hero.level = 1
        self.lacking = "quality"
        while able := [h for h in main if h.level < QUALITIES[h.quality]["LevelLimit"]]:
            hero = min(able, key=lambda h: h.level)
            cost = price(hero.level + 1)
            self.lacking = " and ".join(name for name, item in (("coins", COINS), ("books", BOOKS), ("crystals", CRYSTALS))
                                        if self.items[item] < cost[item])
            if not self.pay(cost):
                return
            hero.level += 1

    def advance(self):
        team = self.team()
        for hero in team if self.is_open(35) else []:
            base, given = HEROES[hero.id]["DefaultClass"], []
            if base <= 2 or (base <= 4 and hero.quality >= 8):
                continue
            costs = many(QUALITIES.get(hero.quality + 1, {}), "BaseUpdateClassCosts")
            for cost in (c for c in costs for _ in range(c["Num"])):
                same = {1: "id", 2: "element", 4: "profession"}.get(cost["Type"])
                fits = [h for h in self.heroes if h.quality == cost["Id"] and h not in team + given
                        and (not same or getattr(h, same) == getattr(hero, same))]
                given += sorted(fits, key=lambda h: h.level)[:1] or [None]
            if given and None not in given:
                hero.quality += 1
                self.heroes = [h for h in self.heroes if h not in given]

    def dismiss(self):
        """Plain ones who are in the way; some are kept for bounties."""
        self.source, team = "farewells", self.team()
        plain = [h for h in self.heroes if h.quality <= 2 and h.level == 1 and h not in team]
        for hero in plain[5:]:
            self.heroes.remove(hero)
            self.give_all(GLOBAL, "HeroDismissedRewards")

    def call(self, count, column="BaseWeight"):
        self.source = "calls"
        for _ in range(count):
            self.give(1, self.calls.one(column), 1)
        self.counts["calls"] += count
        self.counts["calls", self.day] += count
        phases = GLOBAL["DrawRewardPhaseCounts"][0]
        while self.counts["calls"] >= self.counts["next chest"] + phases[self.counts["chests"] % 4]:
            chest = GLOBAL["DrawRewardPhaseContents"][self.counts["chests"] % 4]
            self.counts["next chest"] += phases[self.counts["chests"] % 4]
            self.counts["chests"] += 1
            self.give(4, chest["ItemId"], chest["Num"])

    def look_after_heroes(self):
        if self.is_open(8):
            while self.pay({SCROLL: 1}):
                self.call(1)
            while self.pay({GEMS: GLOBAL["DrawBaseGroupDiamondPrice"][0]["TenShootPrice"]}):
                self.call(10)
            while self.pay({LETTER: 1}):
                self.call(1, "WizardSniperWeight")
        self.advance()
        self.dismiss()
        self.train()

    def forge(self):
        budget = self.items[COINS] * self.options.forge
        worth = {item: many(ITEMS[item], "ItemEffects")[0]["Num"] for item in (DUST, STAR_IRON)}
        for hero in self.team()[:MAIN]:
            quality, stars = self.gear_of(hero.profession)
            row = GEAR.get(quality * 100 + stars + 1)
            if not row or 4 * row["GoldenCost"] > budget:
                continue
            needed = 4 * row["MaterialCost"]
            if self.material + sum(worth[item] * self.items[item] for item in worth) < needed:
                continue
            budget -= 4 * row["GoldenCost"]
            self.pay({COINS: 4 * row["GoldenCost"]})
            for item in worth:
                while self.material < needed and self.pay({item: 1}):
                    self.material += worth[item]
            self.material -= needed
            self.stars_of_gear[hero.profession] += 1

    # --- Battles

    def win(self, stage, stars):
        row, before = STAGES[stage], self.stars.get(stage, 0)
        self.source = "supplies" if row["Type"] == 5 else "stages"
        if before == 0 or row["Type"] == 5:
            self.give_all(row, "Bonuss")
            for reward in many(row, "RandomRewardss"):
                if self.dice.random() * 10000 < reward["Rate"]:
                    self.give(reward["Type"], reward["Id"], reward["Num"])
        if before < 3 <= stars:
            self.give_all(row, "AdditionalBonuss")
        for reward in treasures(stage):
            self.give(reward["Type"], reward["Id"], reward["Num"])
        self.stars[stage] = max(before, stars)
        total = sum(count for other, count in self.stars.items() if STAGES[other]["Chapter"] == row["Chapter"])
        for box in many(CHAPTERS[row["Chapter"]], "Bonuss"):
            if total >= box["Star"] and self.once("chest", row["Chapter"], box["Star"]):
                self.give(4, box["Id"], box["Num"])

    def fight(self, stage, speed=1.5):
        level, row = self.strength(), STAGES[stage]
        result = self.fights.battle(stage, self.dice.randint(1, 999999), self.fighters())
        self.minutes -= (result["seconds"] / speed + 20) / 60
        self.tries[stage] += 1
        if not result["won"]:
            at, times = self.failed.get(stage, (0, 0))
            self.failed[stage] = (level, times + 1 if at == level else 1)
            return
        if stage not in self.stars and row["Type"] != 5:
            price = LEVELS[int(level) + 1]["GoldCost"]
            pays = sum(b["Num"] for b in many(row, "Bonuss") if b["Id"] == COINS) / price
            self.firsts.append((stage, self.day, level, self.tries[stage], result["stars"], 100 * pays))
        self.counts["won", self.day] += 1
        self.win(stage, 1 if row["Type"] == 4 else result["stars"])

    def is_lost(self, stage, times):
        return self.failed.get(stage, (0, 0)) >= (self.strength(), times)

    def is_ready(self, stage):
        return all(before in self.stars for before in many(STAGES[stage], "PreDuplicates"))

    def go_on(self, road, times=2):
        while self.minutes > 1:
            stage = next((s for s in road if s not in self.stars and self.is_ready(s)), None)
            if not stage or self.is_lost(stage, times) or self.strength() < self.options.dare * lab.level_of(stage):
                return
            self.fight(stage)
            self.look_after_heroes()

    def survive(self):
        stage = 550201 if self.survived[550101] >= 100 else 550101
        steps = [s for s in SURVIVAL if s["DulicateId"] == stage]
        if not self.is_open(25) or self.survived[stage] >= max(s["Wipe"] for s in steps) or self.minutes < 4:
            return
        result = self.fights.battle(stage, self.dice.randint(1, 999999), self.fighters())
        self.minutes -= (result["seconds"] / 1.5 + 20) / 60
        self.survived[stage] = max(self.survived[stage], result["beaten"])
        self.source = "survival"
        for step in steps:
            if step["Wipe"] <= self.survived[stage] and self.once("survived", step["Id"]):
                self.give_all(step, "Rewardss")
                self.counts["steps", self.day] += 1

    def fetch_supplies(self, minutes):
        end = self.minutes - minutes
        while self.minutes > max(end, 0.75) and self.items[ENERGY] >= 10:
            chapter = 5303 if self.lacking == "quality" else 5301 if self.lacking == "coins" else 5302
            able = [s for s in SUPPLIES[chapter] if self.is_ready(s) and not self.is_lost(s, 2)
                    and self.strength() >= 0.85 * lab.level_of(s)]
            if not able:
                return
            before = self.counts["won", self.day]
            self.fight(able[-1], 3)
            if self.counts["won", self.day] > before:
                self.pay({ENERGY: 10})
                self.train()

    # --- A day

    def collect(self):
        self.source = "gifts, events"
        for every, content in GIFTS:
            if every and (self.day - 1) % every == 0:
                self.give(content["Type"], content["ItemId"], content["Num"])
        self.give_all(CHECK_INS.get(self.day, {}), "Rewards")
        if self.is_open(16):
            self.source = "bounties"
            for kind, count in ((1, VIP["SingleBountyLimit"]), (2, VIP["TeamBountyLimit"])):
                for quest in self.dice.sample([b for b in BOUNTIES if b["Type"] == kind and b["Star"] <= 3], count):
                    self.give_all(quest, "Rewards")
        if self.level >= 3:
            self.call(1, "FriendshipWeight")

    def trade(self):
        self.source = "trader"
        for offer in TRADER:
            store, goods, price = offer["Store"], offer["Goods"], offer["Price"]
            helps = (goods["Id"] == BOX_OF_BOOKS and "books" in self.lacking and self.items[COINS] > 3 * price) or \
                    (goods["Id"] == CRYSTALS and "crystals" in self.lacking)
            if (store == 1 and 510102 in self.stars and helps and self.pay({COINS: price})) or \
                    (store == 4 and 510103 in self.stars and goods["Id"] == BOX_OF_BOOKS and self.pay({BADGES: price})):
                self.give(goods["Type"], goods["Id"], goods["Num"])

    def is_done(self, task):
        kind, param, first = task["Condition"], task["ConditionParam"], (self.day - 1) // 7 * 7 + 1
        days = {1: range(1, self.day + 1), 2: [self.day]}.get(task["Type"], range(first, self.day + 1))
        return {1: lambda: task["Type"] != 1 and sum(self.counts["won", day] for day in days) >= param,
                2: lambda: 2 * len(days) >= param,
                3: lambda: sum(self.counts["calls", day] for day in days) >= param,
                4: lambda: True,
                5: lambda: self.level >= 3 and (task["Type"] != 3 or len(days) >= 5),
                6: lambda: self.is_open(16) and (task["Type"] != 3 or len(days) >= 3),
                7: lambda: True,
                13: lambda: param in self.stars,
                15: lambda: len(self.heroes) >= param,
                16: lambda: max(h.level for h in self.heroes) >= param}.get(kind, lambda: False)()

    def finish_tasks(self):
        self.source, points = "tasks", collections.Counter()
        period = {1: 0, 2: self.day, 3: -((self.day - 1) // 7) - 1}
        for task in TASKS:
            if task["Type"] == 1 and (task["Phase"] > self.day or self.day > 7):
                continue
            mark = ("task", task["ID"], period.get(task["Type"], 0))
            if mark not in self.done and self.is_done(task):
                self.once(*mark)
                self.give_all(task, "TaskRewards")
            if mark in self.done:
                points[task["Type"]] += task.get("Point", 0)
        for box in BOXES:
            if points[box["Type"] + 1] >= box["Point"] and self.once("box", box["ID"], period[box["Type"] + 1]):
                self.give_all(box, "PhaseRewards")

    def play(self):
        self.day += 1
        self.minutes = self.dice.uniform(20, 30) - 4  # four go into looking after heroes
        if self.day > 1:
            self.idle(IDLE_MINUTES)
        limit = PLAYER[self.level]["EnergyLimits"][0]
        self.items[ENERGY] = max(self.items[ENERGY], min(limit, self.items[ENERGY] + 276))
        self.collect()
        self.forge()
        self.idle(QUICK_MINUTES)
        for part in range(3):
            self.look_after_heroes()
            self.trade()
            self.train()
            self.go_on(CAMPAIGN)
            if self.is_open(7):
                self.go_on(RAIDS, 1)
            if self.is_open(9):
                self.go_on(TOWER)
            if part == 1:
                self.survive()
            self.finish_tasks()
            self.train()
            self.fetch_supplies(self.minutes / 2 if part == 0 else self.minutes)
        self.finish_tasks()
        self.look_after_heroes()
        return self.evening()

    def evening(self):
        team = self.team()[:MAIN]
        worn = [quality + stars / 6 for quality, stars in (self.gear_of(h.profession) for h in team)]
        usual = [LEVELS[h.level]["Equipment"] for h in team]
        new = sum(first[1] == self.day for first in self.firsts) + self.counts["steps", self.day]
        return {"level": self.strength(), "own": self.level, "stages": sum(s in self.stars for s in CAMPAIGN),
                "raids": sum(s in self.stars for s in RAIDS), "floors": sum(s in self.stars for s in TOWER),
                "new": new, "stuck": new == 0, "duels": self.fights.duels(self.level, self.fighters()),
                "gear": sum(worn) / MAIN, "usual": sum(u["ClassId"] + u.get("Star", 0) / 6 for u in usual) / MAIN,
                "coins": self.items[COINS], "books": self.items[BOOKS], "gems": self.items[GEMS],
                "team": self.fighters(), "lacking": self.lacking}


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    for name, default in (("players", 24), ("days", 14), ("forge", 0.33), ("dare", 0.75)):
        parser.add_argument(f"--{name}", type=type(default), default=default)
    options = parser.parse_args()

    def live(seed):
        player = Player(seed, options)
        return player, [player.play() for _ in range(options.days)]

    with futures.ThreadPoolExecutor(3) as pool:
        lives = list(pool.map(live, range(1, options.players + 1)))
    lab.TEAMS.write_text(json.dumps([days for _, days in lives]))

    def mean(values):
        values = list(values)
        return sum(values) / len(values)

    columns = ("level", "own", "stages", "raids", "floors", "new", "duels", "gear", "usual", "coins", "books", "gems")
    print("Evenings: the team's level, the player's own; what is won; of 12 duels; gear worn, and usual at that level")
    print("day" + "".join(f"{c:>8}" for c in columns) + "  nothing new for, lacking")
    for day in range(options.days):
        at = [days[day] for _, days in lives]
        lacking = collections.Counter(a["lacking"] for a in at).most_common(1)[0][0]
        print(f"{day + 1:>3}" + "".join(f"{mean(a[c] for a in at):>8.{0 if c in columns[-3:] else 1}f}" for c in columns)
              + f"  {sum(a['stuck'] for a in at)}, {lacking}")

    print("\nFirst victories: the level suggested; day, team's level, tries, stars; coins in % of that team's next level")
    firsts = collections.defaultdict(list)
    for player, _ in lives:
        for stage, *rest in player.firsts:
            firsts[stage].append(rest)
    for stage in (s for s in CAMPAIGN + RAIDS + TOWER if firsts[s]):
        day, level, tries, stars, pays = (mean(c) for c in zip(*firsts[stage]))
        print(f"{stage} {lab.level_of(stage):>3} |{day:>5.1f}{level:>6.1f}{tries:>5.1f}{stars:>5.1f}{pays:>6.0f} %")

    print("\nWhere it came from, in thousands: coins, books, gems")
    for source in sorted({source for player, _ in lives for source, _ in player.income}):
        sums = [mean(player.income[source, item] for player, _ in lives) / 1000 for item in (COINS, BOOKS, GEMS)]
        print(f"{source:14}" + "".join(f"{s:>8.1f}" for s in sums))


if __name__ == "__main__":
    main()
