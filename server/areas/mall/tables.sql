-- What members pay in a mall, by level; money, points and stored value together. A specification of 0 stands for goods without any.
CREATE TABLE mall_prices (
  id INTEGER PRIMARY KEY,
  mall TEXT NOT NULL CHECK (mall IN ('jfmall', 'wxmall')),
  -- the article's
  goods INTEGER NOT NULL REFERENCES goods ON DELETE CASCADE,
  specification INTEGER NOT NULL DEFAULT 0,
  level INTEGER NOT NULL,
  kind TEXT NOT NULL CHECK (kind IN ('member', 'point', 'saving')),
  price INTEGER NOT NULL CHECK (price >= 0),
  UNIQUE (mall, goods, specification, level, kind)
) STRICT;

-- What members have ordered in a mall.
CREATE TABLE orders (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  mall TEXT NOT NULL CHECK (mall IN ('jfmall', 'wxmall')),
  store INTEGER NOT NULL,
  member INTEGER NOT NULL REFERENCES members,
  -- 1 to be paid, 2 paid, 3 confirmed, 4 shipped or packed, 5 received, 6 evaluated, 7 cancelled, -1 deleted
  state INTEGER NOT NULL CHECK (state IN (1, 2, 3, 4, 5, 6, 7, -1)),
  bill INTEGER UNIQUE REFERENCES documents,
  created INTEGER NOT NULL,
  data TEXT NOT NULL,
  CHECK (bill IS NOT NULL OR state IN (1, 7, -1))
) STRICT;
CREATE INDEX orders_of_mall ON orders (mall, store, state);
CREATE INDEX orders_of_member ON orders (member);
