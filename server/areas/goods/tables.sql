-- All stores sell the same goods; what each has of them is its stock.
CREATE TABLE goods (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  -- 1 kept in stock, 2 a service, 3 a package of goods
  kind INTEGER NOT NULL CHECK (kind IN (1, 2, 3)),
  -- 1 on sale, 2 in the recycle bin, 0 deleted for good; such goods keep their row if they may still come back
  status INTEGER NOT NULL DEFAULT 1 CHECK (status IN (0, 1, 2)),
  sort INTEGER NOT NULL DEFAULT 0,
  name TEXT NOT NULL,
  nickname TEXT NOT NULL DEFAULT '',
  -- the first letters of its pinyin
  initials TEXT NOT NULL DEFAULT '',
  -- the bar code
  code TEXT NOT NULL DEFAULT '',
  type INTEGER REFERENCES records,
  unit INTEGER REFERENCES records,
  price INTEGER NOT NULL DEFAULT 0 CHECK (price >= 0),
  list_price INTEGER NOT NULL DEFAULT 0 CHECK (list_price >= 0),
  cost INTEGER NOT NULL DEFAULT 0 CHECK (cost >= 0),
  -- 1 sold in specifications only, which have codes, prices and stock of their own
  specified INTEGER NOT NULL DEFAULT 0 CHECK (specified IN (0, 1)),
  -- the groups of values that make the specifications, as JSON: [{ mainValue, layoutItem: [{ id, itemValue }] }]
  value_groups TEXT NOT NULL DEFAULT '[]',
  -- whose level prices count: 0 nobody's, 1 those of the goods, 2 those of each specification
  level_pricing INTEGER NOT NULL DEFAULT 0 CHECK (level_pricing IN (0, 1, 2)),
  created INTEGER NOT NULL,
  -- what else the pages keep, as JSON
  data TEXT NOT NULL DEFAULT '{}',
  searched TEXT AS (lower(concat_ws(char(10), name, code, initials, nickname)))
) STRICT;
-- holds all that lists are filtered by, in their order
CREATE INDEX goods_listed ON goods (status, sort, id DESC, kind, type, specified, searched);
CREATE INDEX goods_by_code ON goods (code);
CREATE INDEX goods_of_type ON goods (type);
CREATE INDEX goods_of_unit ON goods (unit);

-- What specified goods are sold in, such as a colour in a size.
CREATE TABLE specifications (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  -- none once it was removed: what was sold of it may still come back
  goods INTEGER REFERENCES goods ON DELETE CASCADE,
  -- the ids of its values, smallest first, joined by commas: a specification is the same as long as it has the same values. One that was removed has none any more
  value_ids TEXT NOT NULL,
  title TEXT NOT NULL,
  sort INTEGER NOT NULL DEFAULT 0,
  code TEXT NOT NULL DEFAULT '',
  unit INTEGER REFERENCES records,
  price INTEGER NOT NULL DEFAULT 0 CHECK (price >= 0),
  list_price INTEGER NOT NULL DEFAULT 0 CHECK (list_price >= 0),
  cost INTEGER NOT NULL DEFAULT 0 CHECK (cost >= 0),
  UNIQUE (goods, value_ids)
) STRICT;
CREATE INDEX specifications_by_code ON specifications (code);
CREATE INDEX specifications_in_unit ON specifications (unit);

-- The bar codes of what is on sale.
CREATE VIEW codes AS
  SELECT id goods, name, code FROM goods WHERE status = 1 AND code <> ''
  UNION ALL SELECT goods, name, specifications.code FROM specifications JOIN goods ON goods.id = goods WHERE status = 1 AND specified = 1 AND specifications.code <> '';

-- What members pay by their level. A specification of 0 stands for the goods as a whole.
CREATE TABLE level_prices (
  goods INTEGER NOT NULL REFERENCES goods ON DELETE CASCADE,
  specification INTEGER NOT NULL DEFAULT 0,
  level INTEGER NOT NULL,
  -- a percentage of the price, a price of its own, or both: the lower one counts, and 0 is none
  discount INTEGER NOT NULL DEFAULT 0 CHECK (discount BETWEEN 0 AND 10000),
  price INTEGER NOT NULL DEFAULT 0 CHECK (price >= 0),
  PRIMARY KEY (goods, specification, level)
) STRICT, WITHOUT ROWID;

-- What a package holds.
CREATE TABLE package_parts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  package INTEGER NOT NULL REFERENCES goods ON DELETE CASCADE,
  goods INTEGER NOT NULL REFERENCES goods,
  specification INTEGER NOT NULL DEFAULT 0,
  quantity INTEGER NOT NULL CHECK (quantity > 0)
) STRICT;
CREATE INDEX parts_of_package ON package_parts (package);
CREATE INDEX packages_with ON package_parts (goods, specification);

CREATE TABLE tagged_goods (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  tag INTEGER NOT NULL REFERENCES records ON DELETE CASCADE,
  goods INTEGER NOT NULL REFERENCES goods ON DELETE CASCADE,
  UNIQUE (tag, goods)
) STRICT;
CREATE INDEX tags_of_goods ON tagged_goods (goods);
