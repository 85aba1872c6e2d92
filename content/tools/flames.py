#!/usr/bin/env python3
"""Draws content/fx/flames.png: a flame in eight pictures, which lead back to the first.

    content/tools/flames.py
"""
import math
import pathlib
import struct
import zlib

COLUMNS, ROWS, WIDTH, HEIGHT = 4, 2, 64, 96
FINE = 3  # points a side for each pixel
LAYERS = [  # from behind: size, how far behind in its dance, colour
    (1.0, 0.0, (0xE8, 0x4A, 0x22)),
    (0.7, 0.12, (0xFF, 0x96, 0x3C)),
    (0.42, 0.24, (0xFF, 0xE0, 0x8A)),
]


def is_in_flame(x, y, time):
    """x from -1 to 1, y from 0 at the bottom to 1."""
    tip = 0.86 + 0.1 * math.sin(2 * math.pi * time)
    up = y / tip
    if not 0 <= up <= 1:
        return False
    sway = 0.3 * up * up * math.sin(2 * math.pi * (time - up))
    return abs(x - sway) < 1.75 * math.sqrt(up) * (1 - up) ** 0.95


def colour_at(x, y, time):
    for size, late, colour in reversed(LAYERS):
        if is_in_flame(x / size, (y - 0.04) / size, (time - late) % 1):
            return colour
    return None


def pixel(column, row):
    frame = row // HEIGHT * COLUMNS + column // WIDTH
    found = []
    for i in range(FINE * FINE):
        x = (column % WIDTH + (i % FINE + 0.5) / FINE) / WIDTH * 2 - 1
        y = 1 - (row % HEIGHT + (i // FINE + 0.5) / FINE) / HEIGHT
        colour = colour_at(x, y, frame / (COLUMNS * ROWS))
        if colour:
            found.append(colour)
    if not found:
        return bytes(4)
    return bytes([sum(c[i] for c in found) // len(found) for i in range(3)] + [255 * len(found) // FINE**2])


def chunk(kind, data):
    return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))


width, height = COLUMNS * WIDTH, ROWS * HEIGHT
lines = b"".join(b"\0" + b"".join(pixel(x, y) for x in range(width)) for y in range(height))
png = b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", struct.pack(">IIBBBBB", width, height, 8, 6, 0, 0, 0))
png += chunk(b"IDAT", zlib.compress(lines, 9)) + chunk(b"IEND", b"")
pathlib.Path(__file__).resolve().parent.parent.joinpath("fx/flames.png").write_bytes(png)
