#!/usr/bin/env python3
"""Writes the tables whose rows follow a curve or follow from other tables:

    content/tools/curves.py

Growth, costs and rewards by level, equipment values, the strength of every monster at every level, and the
waves of the stages as the level documents have them. Change a curve here and run it again; never edit these
tables by hand. Run it also after adding a hero or a monster or after changing a level's waves.
"""
import math
import pathlib
import xml.etree.ElementTree as xml

import textproto

CONTENT = pathlib.Path(__file__).resolve().parent.parent
TABLES = CONTENT / "tables"
NOTE = "Written by content/tools/curves.py: change the curve there, not the rows here."

GOLD, CRYSTAL, HERO_EXP, MAGIC_CRYSTAL = 601001, 601002, 602001, 602002
IRON_DUST, SUMMON_SCROLL = 602003, 602004

HERO_LEVELS = 120
PLAYER_LEVELS = 80
MONSTER_LEVELS = 60
PROFESSIONS = range(1, 7)
EQUIP_CLASSES = range(1, 9)
EQUIP_STARS = range(0, 6)
BEST_FOUND = 4  # the highest class of pieces that raids and the market bring; forging leads to no other


def write(asset, rows, records):
    textproto.write(TABLES / f"{asset}.txtpb", rows, records, NOTE)


def neat(value):
    """Rounded to two leading digits, so that prices look chosen."""
    if value < 100:
        return int(round(value / 5) * 5) or 5
    step = 10 ** (len(str(int(value))) - 2)
    return int(round(value / step) * step)


def growth(level):
    """How often a unit's growth columns are added at a level: 0 at level 1, a little more with every level."""
    return round((level - 1) * (1 + (level - 1) / 100), 2)


def hero_growths():
    return [{"LevelRange": {"MinLevel": level, "MaxLevel": level}, "HeroGrowthRate": round(1 + 0.02 * (level - 1), 2),
             "LevelRate": growth(level)} for level in range(1, HERO_LEVELS + 31)]


# Skill slots upgraded at a level: the active skill is there from the start, the passives follow.
SKILL_UPGRADES = {1: 1, 10: 2, 20: 3, 30: 1, 40: 2, 50: 3, 60: 1, 70: 2, 80: 3, 90: 1, 100: 2, 110: 3}


# Prices rise faster than income, so that six heroes gain about a level a day: 9 after the first evening, 20 on the tenth day.
# Magic crystals follow what idle rewards and the tower bring by then.
def hero_levels():
    gear = [(c, s) for c in EQUIP_CLASSES if c <= BEST_FOUND for s in EQUIP_STARS]
    for level in range(1, HERO_LEVELS + 1):
        # What players wear at that level, which a piece's strength is shown by: a star for each level.
        equip_class, star = gear[min(level, len(gear)) - 1]
        slot = SKILL_UPGRADES.get(level)
        yield {"Level": level, "Equipment": {"ClassId": equip_class, "Star": star},
               "GoldCost": neat(60 * (level - 1) ** 2.25) if level > 1 else None,
               "ExpCost": neat(45 * (level - 1) ** 2.3) if level > 1 else None,
               # Every tenth step is a threshold that asks for magic crystal.
               "LevelCrystalCost": (level - 1) ** 2 // 10 if level > 1 and level % 10 == 1 else None,
               # Green heroes have no second passive: at their last level the active skill grows.
               "GreenSkillUpgrade": {1: 1, 10: 2, 20: 1}.get(level), "BlueSkillUpgrade": slot if level <= 90 else None,
               "PurpleSkillUpgrade": slot}


def player_levels():
    for level in range(1, PLAYER_LEVELS + 1):
        rewards = [{"Type": 6, "Id": CRYSTAL, "Num": 50 if level % 5 else 150},
                   {"Type": 6, "Id": GOLD, "Num": neat(800 * level)}]
        if level % 10 == 0:
            rewards.append({"Type": 4, "Id": SUMMON_SCROLL, "Num": 2})
        yield {"Level": level, "EXP": float(neat(60 * (level - 1) ** 1.5)) if level > 1 else None,
               "Rewards": rewards if level > 1 else None, "EnergyLimits": [100 + 2 * (level - 1)]}


# What is melted down brings all levels of the qualities below, also where it was found as it is. So the first
# two cost next to nothing: a blue piece brings fewer coins than the stage that gave it.
def equip_levels():
    for c in EQUIP_CLASSES:
        for level in EQUIP_STARS:
            if level:
                cost = max(1, c ** 3 * level // 6)
                yield {"Id": c * 100 + level, "Class": c, "Level": level, "MaterialCost": cost, "GoldenCost": cost * 100}


# What each slot raises, in ten-thousandths of the hero's own value, per class and per star. The properties are
# 1 life, 2 attack, 3 defence, 14 magic defence; each profession leans towards what it lives by.
SLOTS = {1: [(2, 400, 80)], 2: [(3, 400, 80)], 3: [(1, 400, 80)], 4: [(1, 150, 30), (2, 150, 30)]}
LEANING = {1: {1: 1.2, 3: 1.2, 2: 0.7}, 2: {3: 1.1}, 3: {2: 1.2, 3: 0.7}, 4: {2: 1.2, 1: 0.8}, 5: {2: 1.1}, 6: {2: 1.1}}


def equip_values():
    for profession in PROFESSIONS:
        for c in EQUIP_CLASSES:
            for level in EQUIP_STARS:
                for slot, bonuses in SLOTS.items():
                    yield {"LevelId": 300000 + profession * 10000 + c * 100 + level * 10 + slot, "Class": c,
                           "Level": level or None, "Professional": profession, "Position": slot,
                           "EquipmentRate": round(c + level / 10, 1),
                           "Attributes": [{"Id": p, "Value": int((base * c + star * level)
                                                                 * LEANING[profession].get(p, 1))}
                                          for p, base, star in bonuses]}


# In iron dust as much as the better piece is worth as material: who takes gear back gains nothing by it.
def equip_upgrates():
    for profession in PROFESSIONS:
        for c in EQUIP_CLASSES:
            if c > 1:
                yield {"Id": c * 100 + profession, "Class": c, "Profession": profession, "HeroClassCondition": c,
                       "TextIds": [{"Id": IRON_DUST, "Num": c * (c - 1) // 2}]}


def equips(heroes):
    """The plain gear that a hero's page shows before the player owns any."""
    for hero in heroes:
        if hero.get("IsExpose"):
            for part, (bonus, *_) in SLOTS.items():
                yield {"Id": hero["Id"] * 100 + part, "HeroId": hero["Id"], "Part": part, "Class": 1,
                       "Attributes": [{"Id": bonus[0], "Num": 10 * part}]}


def monster_levels(monsters):
    for monster in monsters:
        for level in range(1, MONSTER_LEVELS + 1):
            def at(base, step):
                return math.ceil(monster.get(base, 0) + monster.get(step, 0) * growth(level))
            yield {"Id": monster["Id"] * 1000 + level, "MonsterId": monster["Id"], "Level": level,
                   "MonsterClass": monster.get("MonsterClass"), "HP": at("BaseHP", "GrowthHP"),
                   "Attack": at("BaseAttack", "GrowthAttack") or None,
                   "Defence": at("BaseDefence", "GrowthDefence") or None,
                   "MagicDefence": at("BaseMagicDefence", "GrowthMagicDefence") or None}


def waves():
    for path in sorted((CONTENT / "levels").glob("*.xml")):
        root = xml.parse(path).getroot()
        stage = int(root.get("duplicateID", 0))
        if not stage:
            continue
        for order, wave in enumerate(root.iterfind("waves/wave"), 1):
            count = int(wave.get("monsterCount"))
            yield {"ID": stage * 100 + order, "Duplicate": stage, "Order": order,
                   "Type": 2 if wave.get("showWarning") == "true" else 1, "MonsterId": int(wave.get("monsterId")),
                   "WaveTimeInterval": int(wave.get("spawnInterval")) or None,
                   "WaveEnterTime": int(wave.get("startTime")) or None, "TotalMonster": count, "MonsterNum": count,
                   "MonsterLevel": int(wave.get("monsterLevel"))}


def rows(asset):
    path = TABLES / f"{asset}.txtpb"
    return [record for _, record in textproto.read(path)] if path.exists() else []


def main():
    write("HeroGrowthsConfig", "HeroGrowths", hero_growths())
    write("HeroLevelsConfig", "HeroLevels", hero_levels())
    write("PlayerLevelsConfig", "PlayerLevels", player_levels())
    write("EquipLevelsConfig", "EquipLevels", equip_levels())
    write("EquipValuesConfig", "EquipValues", equip_values())
    write("EquipUpgratesConfig", "EquipUpgrates", equip_upgrates())
    write("EquipsConfig", "Equips", equips(rows("HerosConfig")))
    write("MonsterLevelsConfig", "MonsterLevels", monster_levels(rows("MonstersConfig")))
    write("WaveConfig", "Waves", waves())


if __name__ == "__main__":
    main()
