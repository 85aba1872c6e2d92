"""Reads and writes the tables' text format: enough of it for the scripts beside this file."""
import re

WIDTH = 118


def scalar(value):
    if isinstance(value, str):
        text = value.replace("\\", "\\\\").replace('"', '\\"').replace("\n", "\\n")
        return f'"{text}"'
    if isinstance(value, float):
        text = f"{value:.6f}".rstrip("0").rstrip(".")
        return text or "0"
    return str(value)


def pieces(record):
    """The record's fields as texts, in order; a nested record is one piece."""
    for name, value in record.items():
        if value is None or value == []:
            continue
        if isinstance(value, dict):
            yield f"{name} {{ {' '.join(pieces(value))} }}" if value else f"{name} {{ }}"
        elif isinstance(value, list) and isinstance(value[0], dict):
            for item in value:
                yield f"{name} {{ {' '.join(pieces(item))} }}"
        elif isinstance(value, list):
            yield f"{name}: [{', '.join(scalar(v) for v in value)}]"
        else:
            yield f"{name}: {scalar(value)}"


def row(name, record):
    """One record: a single line where it fits, else wrapped between its fields."""
    parts = list(pieces(record))
    line = f"{name} {{ {' '.join(parts)} }}"
    if len(line) <= WIDTH:
        return line
    lines, current = [], " "
    for part in parts:
        if len(current) + 1 + len(part) > WIDTH and current.strip():
            lines.append(current)
            current = " "
        current += " " + part
    return "\n".join([f"{name} {{", *lines, current, "}"])


def write(path, rows_name, records, comment=None):
    lines = [f"# {line}" for line in (comment or "").splitlines()]
    if lines:
        lines.append("")
    lines += [row(rows_name, record) for record in records]
    path.write_text("\n".join(lines) + "\n", encoding="utf-8")


TOKEN = re.compile(r'#[^\n]*|"(?:\\.|[^"\\])*"|[{}\[\],:]|[^\s{}\[\],:"#]+')


def read(path):
    """A list of (row name, record). Fields that repeat become lists."""
    tokens = [t for t in TOKEN.findall(path.read_text(encoding="utf-8")) if not t.startswith("#")]
    position = 0

    def value():
        nonlocal position
        token = tokens[position]
        position += 1
        if token == "{":
            return message("}")
        if token == "[":
            items = []
            while tokens[position] != "]":
                if tokens[position] == ",":
                    position += 1
                else:
                    items.append(value())
            position += 1
            return items
        if token.startswith('"'):
            return re.sub(r"\\(.)", lambda m: "\n" if m[1] == "n" else m[1], token[1:-1])
        return float(token) if re.search(r"[.eE]", token) else int(token)

    def message(end):
        nonlocal position
        fields = {}
        while position < len(tokens) and tokens[position] != end:
            name = tokens[position]
            position += 1
            if tokens[position] == ":":
                position += 1
            item = value()
            if name not in fields:
                fields[name] = item
            else:
                before = fields[name] if isinstance(fields[name], list) else [fields[name]]
                fields[name] = before + (item if isinstance(item, list) else [item])
        position += 1
        return fields

    found = []
    while position < len(tokens):
        name = tokens[position]
        position += 1
        if tokens[position] == ":":
            position += 1
        found.append((name, value()))
    return found


def as_list(value):
    return [] if value is None else value if isinstance(value, list) else [value]
