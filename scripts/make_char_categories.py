#!/usr/bin/env python3
"""Writes src/foundation/text/char_categories.inc from Python's copy of the Unicode character database."""
import unicodedata

assert unicodedata.unidata_version == "14.0.0", "the case tables in char_classes.cpp are of this version"
CODES = dict(Cn=0x00, Cs=0x20, Mn=0x81, Mc=0x82, Me=0x83, Nd=0x91, Nl=0x92, No=0x93, Zs=0xA1, Zl=0xA2, Zp=0xA3, Lu=0xB1,
             Ll=0xB2, Lt=0xB3, Lm=0xB4, Lo=0xB5, Pd=0xC1, Ps=0xC2, Pe=0xC3, Pc=0xC4, Pi=0xC5, Pf=0xC6, Po=0xC7, Sm=0xD1,
             Sc=0xD2, Sk=0xD3, So=0xD4, Cc=0xF1, Cf=0xF2)
BLOCKS = [(0x4E00, 0x9FA5, 0xB5), (0xAC00, 0xD7A3, 0xB5), (0xF900, 0xFA2D, 0xB5), (0xDB80, 0xDBFF, 0xE0),
          (0xD800, 0xF8FF, 0x20)]


def category(unit):
    if unit < 0x3400 or unit >= 0xFB00:
        return CODES[unicodedata.category(chr(unit))]
    return next((code for first, last, code in BLOCKS if first <= unit <= last), 0)


runs = [f"0x{u:04X}{category(u):02X}," for u in range(0x10000) if u == 0 or category(u) != category(u - 1)]
with open("src/foundation/text/char_categories.inc", "w") as out:
    out.write("// Made by scripts/make_char_categories.py. Each number is the first unit of a run, then its category.\n")
    out.writelines(" ".join(runs[i:i + 12]) + "\n" for i in range(0, len(runs), 12))
