"""Pages with known structure, and how well a layout agrees with one."""
import collections, json, re
import xml.etree.ElementTree as ET


def box_of(element):
    found = re.search(r'bbox (-?\d+) (-?\d+) (-?\d+) (-?\d+)', element.get('title') or '')
    return tuple(map(int, found.groups())) if found else None


def area(b):
    return max(b[2] - b[0], 0) * max(b[3] - b[1], 0)


def common(a, b):
    return area((max(a[0], b[0]), max(a[1], b[1]), min(a[2], b[2]), min(a[3], b[3])))


class Layout:
    """What the program wrote: words in order with their blocks, tables as lists of cells, pictures."""

    def __init__(self, text):
        self.words, self.tables, self.pictures, self.blocks = {}, [], [], 0
        self.walk(ET.fromstring(re.sub(r'<!DOCTYPE[^>]*>', '', text)), None, None)

    def walk(self, element, block, table):
        kind = (element.get('class') or '').split(' ')[0]
        tag = element.tag.rsplit('}', 1)[-1]
        if kind == 'ocrx_word':
            self.words.setdefault(box_of(element), (len(self.words), block))
            return
        if kind in ('ocr_photo', 'ocr_linedrawing', 'ocr_image'):
            self.pictures.append(box_of(element))
        if kind == 'ocr_table':
            table = dict(row=-1, taken=set(), cells=[])
            self.tables.append(table['cells'])
        if tag == 'tr' and table:
            table['row'] += 1
        is_cell = tag in ('td', 'th') and table
        if is_cell or (kind in ('ocr_carea', 'ocr_par') and block is None):
            self.blocks += 1
            block = self.blocks
        if is_cell:
            row, column = table['row'], 0
            while (row, column) in table['taken']:
                column += 1
            places = {(row + i, column + j) for i in range(int(element.get('rowspan', 1))) for j in range(int(element.get('colspan', 1)))}
            table['taken'] |= places
            table['cells'].append((places, block))
        for child in element:
            self.walk(child, block, table)


def neighbours(cells):
    """Cells with words side by side or one below the other. A cell is a set of places and the set of its words."""
    grid = {place: words for places, words in cells if words for place in places}
    lines = collections.defaultdict(list)
    for (row, column), words in sorted(grid.items()):
        lines['row', row].append(words)
        lines['column', column].append(words)
    return {(key[0], a, b) for key, line in lines.items() for a, b in zip(line, line[1:]) if a != b}


class Page:
    def __init__(self, path):
        truth = json.load(open(path, encoding='utf-8'))
        self.words, self.blocks = truth['words'], truth['blocks']
        self.tables = [[({(c['row'] + i, c['column'] + j) for i in range(c['rows']) for j in range(c['columns'])}, frozenset(c['words']))
                        for c in table['cells']] for table in truth['tables'] if table['sure']]
        self.vague_tables = [table['box'] for table in truth['tables'] if not table['sure']]
        self.pictures = [picture['box'] for picture in truth['pictures'] if picture.get('sure', True)]

    def is_text(self, word):
        block = self.blocks[self.words[word]['block']]
        return block['picture'] is None and block.get('mark') is None

    def zone(self, word):
        block = self.blocks[self.words[word]['block']]
        return ('table', block['table']) if block['table'] is not None else (block['zone'], self.words[word]['column'])

    def score(self, layout):
        """0 to 1: order of reading, what belongs together and what doesn't, tables, pictures; all words count."""
        place = {i: layout.words[tuple(w['box'])] for i, w in enumerate(self.words) if tuple(w['box']) in layout.words}
        text = [i for i in range(len(self.words)) if self.is_text(i)]
        found = [i for i in text if i in place]
        if not text:
            return 1.0 if not place else 0.5
        rank = {i: n for n, i in enumerate(sorted(found, key=lambda i: place[i][0]))}
        pairs = [(a, b) for a, b in zip(text, text[1:])
                 if (flow := self.blocks[self.words[a]['block']]['flow']) is not None and flow == self.blocks[self.words[b]['block']]['flow']]
        parts = [(sum(a in rank and rank.get(b) == rank[a] + 1 for a, b in pairs) / len(pairs), 2)] if pairs else []

        members = collections.defaultdict(collections.Counter)
        for i in found:
            members[place[i][1]][self.zone(i)] += 1
        parts.append((sum(max(zones.values()) for zones in members.values()) / max(len(found), 1), 1))

        units = collections.defaultdict(set)
        for i in found:
            units[place[i][1]].add(i)
        have = set().union(*(neighbours([(places, frozenset(units[block])) for places, block in table]) for table in layout.tables))
        want = set().union(*map(neighbours, self.tables))
        if want or (have and not self.vague_tables):
            parts.append((2 * len(have & want) / (len(have) + len(want)), 2))
        if self.pictures or layout.pictures:
            alike = sum(any(2 * common(a, b) > area(a) + area(b) - common(a, b) for b in layout.pictures) for a in self.pictures)
            parts.append((2 * alike / (len(self.pictures) + len(layout.pictures)), 1))
        return sum(value * weight for value, weight in parts) / sum(weight for _, weight in parts) * len(found) / len(text)
