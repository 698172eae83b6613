-- Amounts, points and quantities are whole hundredths, times Unix seconds.

CREATE TABLE IF NOT EXISTS accounts (
  id INTEGER PRIMARY KEY,
  username TEXT NOT NULL UNIQUE,
  password TEXT NOT NULL,
  name TEXT NOT NULL,
  -- the stores that the account may work in, as a JSON list
  stores TEXT NOT NULL,
  -- the quick menu and whatever else the app keeps for its user, as JSON
  extend TEXT NOT NULL DEFAULT '{}',
  picture INTEGER NOT NULL DEFAULT 0,
  -- the holder's own card, if she is a member
  member INTEGER REFERENCES members
) STRICT;

CREATE TABLE IF NOT EXISTS sessions (
  token TEXT PRIMARY KEY,
  account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
  expires INTEGER NOT NULL
) STRICT, WITHOUT ROWID;

CREATE TABLE IF NOT EXISTS stores (
  id INTEGER PRIMARY KEY,
  data TEXT NOT NULL
) STRICT;

CREATE TABLE IF NOT EXISTS settings (
  store INTEGER NOT NULL,
  name TEXT NOT NULL,
  value TEXT NOT NULL,
  PRIMARY KEY (store, name)
) STRICT, WITHOUT ROWID;

CREATE TABLE IF NOT EXISTS pictures (
  id INTEGER PRIMARY KEY,
  path TEXT NOT NULL UNIQUE,
  type TEXT NOT NULL,
  bytes BLOB NOT NULL
) STRICT;

-- Plain records of all kinds; a store of 0 means that all stores share them.
CREATE TABLE IF NOT EXISTS records (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  kind TEXT NOT NULL,
  store INTEGER NOT NULL,
  created INTEGER NOT NULL,
  data TEXT NOT NULL
) STRICT;
CREATE INDEX IF NOT EXISTS records_of_kind ON records (kind, store);

CREATE TABLE IF NOT EXISTS members (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  -- a member who was deleted for good keeps her row for the books, without card, phone and name
  card TEXT UNIQUE,
  phone TEXT UNIQUE,
  identity TEXT,
  name TEXT NOT NULL,
  real_name TEXT NOT NULL DEFAULT '',
  -- 1 normal, 2 recycle bin, 3 locked, -1 not activated, 0 deleted for good
  status INTEGER NOT NULL DEFAULT 1,
  -- the list that she is on: locked members stay with the normal ones
  listed INTEGER AS (iif(status = 3, 1, status)),
  level INTEGER NOT NULL DEFAULT 0,
  ends INTEGER NOT NULL,
  store INTEGER NOT NULL,
  created INTEGER NOT NULL,
  money INTEGER NOT NULL DEFAULT 0 CHECK (money >= 0),
  points INTEGER NOT NULL DEFAULT 0 CHECK (points >= 0),
  growth INTEGER NOT NULL DEFAULT 0 CHECK (growth >= 0),
  -- what else the pages keep of her, as JSON
  data TEXT NOT NULL DEFAULT '{}'
) STRICT;
CREATE INDEX IF NOT EXISTS members_listed ON members (listed);
CREATE INDEX IF NOT EXISTS members_of_level ON members (listed, level);
CREATE INDEX IF NOT EXISTS members_by_end ON members (listed, ends);
-- holds all that the home page counts
CREATE INDEX IF NOT EXISTS members_of_store ON members (store, status, created, money, points);
CREATE INDEX IF NOT EXISTS members_by_identity ON members (identity) WHERE identity IS NOT NULL;

-- How many there are, so that long lists need not be counted.
CREATE TABLE IF NOT EXISTS member_counts (
  listed INTEGER NOT NULL,
  level INTEGER NOT NULL,
  count INTEGER NOT NULL,
  PRIMARY KEY (listed, level)
) STRICT, WITHOUT ROWID;
CREATE TRIGGER IF NOT EXISTS member_added AFTER INSERT ON members BEGIN
  INSERT INTO member_counts VALUES (new.listed, new.level, 1) ON CONFLICT DO UPDATE SET count = count + 1;
END;
CREATE TRIGGER IF NOT EXISTS member_moved AFTER UPDATE OF status, level ON members BEGIN
  UPDATE member_counts SET count = count - 1 WHERE listed = old.listed AND level = old.level;
  INSERT INTO member_counts VALUES (new.listed, new.level, 1) ON CONFLICT DO UPDATE SET count = count + 1;
END;

-- What their names and numbers consist of, by which a part of one is found.
CREATE VIRTUAL TABLE IF NOT EXISTS member_pieces USING fts5 (pieces, content = '', contentless_delete = 1, detail = none);
CREATE VIRTUAL TABLE IF NOT EXISTS member_piece_counts USING fts5vocab (member_pieces, row);

CREATE TABLE IF NOT EXISTS member_tags (
  member INTEGER NOT NULL REFERENCES members,
  tag INTEGER NOT NULL REFERENCES records ON DELETE CASCADE,
  PRIMARY KEY (member, tag)
) STRICT, WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS members_with_tag ON member_tags (tag);

CREATE TABLE IF NOT EXISTS bills (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code TEXT NOT NULL UNIQUE,
  kind TEXT NOT NULL,
  store INTEGER NOT NULL,
  member INTEGER REFERENCES members,
  -- card and name as they were
  card TEXT NOT NULL DEFAULT '',
  name TEXT NOT NULL DEFAULT '',
  operator INTEGER NOT NULL,
  staff INTEGER NOT NULL DEFAULT 0,
  at INTEGER NOT NULL,
  -- due = rule_discount + coupon_discount + day_discount + rounding + real, and real is what the payments add up to
  due INTEGER NOT NULL DEFAULT 0,
  rule_discount INTEGER NOT NULL DEFAULT 0,
  coupon_discount INTEGER NOT NULL DEFAULT 0,
  day_discount INTEGER NOT NULL DEFAULT 0,
  rounding INTEGER NOT NULL DEFAULT 0,
  real INTEGER NOT NULL DEFAULT 0,
  cash_received INTEGER NOT NULL DEFAULT 0,
  cash_returned INTEGER NOT NULL DEFAULT 0,
  -- 1 paid, 2 failed, 3 refunded, 4 unpaid
  state INTEGER NOT NULL DEFAULT 1,
  -- how a cancelled bill was paid back, 0 while it stands
  refund INTEGER NOT NULL DEFAULT 0,
  note TEXT NOT NULL DEFAULT '',
  -- what was paid for at the checkout; paid for once, booked once
  snapshot INTEGER UNIQUE REFERENCES snapshots,
  data TEXT NOT NULL DEFAULT '{}'
) STRICT;
CREATE INDEX IF NOT EXISTS bills_by_time ON bills (store, at);
CREATE INDEX IF NOT EXISTS bills_of_member ON bills (member, at);

CREATE TABLE IF NOT EXISTS bill_lines (
  id INTEGER PRIMARY KEY,
  bill INTEGER NOT NULL REFERENCES bills,
  goods INTEGER NOT NULL,
  specification INTEGER NOT NULL DEFAULT 0,
  name TEXT NOT NULL,
  specification_name TEXT NOT NULL DEFAULT '',
  code TEXT NOT NULL DEFAULT '',
  quantity INTEGER NOT NULL,
  list_price INTEGER NOT NULL,
  price INTEGER NOT NULL,
  cost INTEGER NOT NULL DEFAULT 0,
  total INTEGER NOT NULL,
  -- the goods package that the line is a part of
  package INTEGER NOT NULL DEFAULT 0,
  package_name TEXT NOT NULL DEFAULT '',
  package_price INTEGER NOT NULL DEFAULT 0,
  package_quantity INTEGER NOT NULL DEFAULT 0,
  note TEXT NOT NULL DEFAULT ''
) STRICT;
CREATE INDEX IF NOT EXISTS lines_of_bill ON bill_lines (bill);

CREATE TABLE IF NOT EXISTS payments (
  bill INTEGER NOT NULL REFERENCES bills,
  -- key of the payment method
  method TEXT NOT NULL,
  amount INTEGER NOT NULL CHECK (amount <> 0),
  -- points spent for it
  points INTEGER NOT NULL DEFAULT 0,
  -- number of the payment order at the payment service
  order_code TEXT NOT NULL DEFAULT '',
  PRIMARY KEY (bill, method)
) STRICT, WITHOUT ROWID;

-- Every change of what a member has. Her balance is the sum of its changes.
CREATE TABLE IF NOT EXISTS changes (
  id INTEGER PRIMARY KEY,
  member INTEGER NOT NULL REFERENCES members,
  account TEXT NOT NULL CHECK (account IN ('money', 'points', 'growth')),
  amount INTEGER NOT NULL CHECK (amount <> 0),
  -- after the change
  balance INTEGER NOT NULL CHECK (balance >= 0),
  bill INTEGER NOT NULL REFERENCES bills,
  source TEXT NOT NULL,
  note TEXT NOT NULL DEFAULT '',
  store INTEGER NOT NULL,
  operator INTEGER NOT NULL,
  at INTEGER NOT NULL
) STRICT;
CREATE INDEX IF NOT EXISTS changes_of_member ON changes (member, account, at);
CREATE INDEX IF NOT EXISTS changes_of_bill ON changes (bill);
CREATE INDEX IF NOT EXISTS changes_by_time ON changes (store, account, at);

-- Gifts of a bill that are credited later; a cancelled bill keeps none of them.
CREATE TABLE IF NOT EXISTS instalments (
  id INTEGER PRIMARY KEY,
  bill INTEGER NOT NULL REFERENCES bills,
  account TEXT NOT NULL CHECK (account IN ('money', 'points')),
  amount INTEGER NOT NULL CHECK (amount > 0),
  -- which one, of how many
  number INTEGER NOT NULL,
  total INTEGER NOT NULL,
  due INTEGER NOT NULL,
  -- the bill that credited it
  credited INTEGER REFERENCES bills
) STRICT;
CREATE INDEX IF NOT EXISTS open_instalments ON instalments (due) WHERE credited IS NULL;
CREATE INDEX IF NOT EXISTS instalments_of_bill ON instalments (bill);

-- Uses or minutes that a member has paid for.
CREATE TABLE IF NOT EXISTS cards (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  member INTEGER NOT NULL REFERENCES members,
  unit TEXT NOT NULL CHECK (unit IN ('count', 'minute')),
  goods INTEGER NOT NULL,
  specification INTEGER NOT NULL DEFAULT 0,
  name TEXT NOT NULL,
  specification_name TEXT NOT NULL DEFAULT '',
  -- uses or minutes left, as whole numbers
  remaining INTEGER NOT NULL CHECK (remaining >= 0),
  -- of one use or minute
  price INTEGER NOT NULL DEFAULT 0,
  ends INTEGER NOT NULL,
  -- at most limit_count uses in a period: 1 no limit, 2 year, 3 quarter, 4 month, 5 week, 6 day
  limit_period INTEGER NOT NULL DEFAULT 1,
  limit_count INTEGER NOT NULL DEFAULT 0,
  -- for checking off without the member's card
  code TEXT NOT NULL UNIQUE,
  timer_start INTEGER NOT NULL DEFAULT 0,
  timer_end INTEGER NOT NULL DEFAULT 0,
  -- minutes that were used and neither taken from a card nor paid for yet
  overtime INTEGER NOT NULL DEFAULT 0 CHECK (overtime BETWEEN 0 AND 100000000),
  store INTEGER NOT NULL,
  created INTEGER NOT NULL
) STRICT;
CREATE INDEX IF NOT EXISTS cards_of_member ON cards (member, unit);

CREATE TABLE IF NOT EXISTS card_changes (
  id INTEGER PRIMARY KEY,
  card INTEGER NOT NULL REFERENCES cards,
  -- 1 topped up, 2 topped up by a package, 3 used
  type INTEGER NOT NULL,
  amount INTEGER NOT NULL CHECK (amount <> 0),
  remaining INTEGER NOT NULL CHECK (remaining >= 0),
  bill INTEGER NOT NULL REFERENCES bills,
  note TEXT NOT NULL DEFAULT '',
  store INTEGER NOT NULL,
  operator INTEGER NOT NULL,
  at INTEGER NOT NULL
) STRICT;
CREATE INDEX IF NOT EXISTS changes_of_card ON card_changes (card, at);
CREATE INDEX IF NOT EXISTS card_changes_of_bill ON card_changes (bill);

CREATE TABLE IF NOT EXISTS stock (
  store INTEGER NOT NULL,
  goods INTEGER NOT NULL,
  specification INTEGER NOT NULL DEFAULT 0,
  depot INTEGER NOT NULL DEFAULT 0,
  quantity INTEGER NOT NULL CHECK (quantity >= 0),
  PRIMARY KEY (store, goods, specification, depot)
) STRICT, WITHOUT ROWID;

CREATE TABLE IF NOT EXISTS stock_changes (
  id INTEGER PRIMARY KEY,
  store INTEGER NOT NULL,
  goods INTEGER NOT NULL,
  specification INTEGER NOT NULL,
  depot INTEGER NOT NULL,
  amount INTEGER NOT NULL CHECK (amount <> 0),
  quantity INTEGER NOT NULL CHECK (quantity >= 0),
  bill INTEGER NOT NULL REFERENCES bills,
  source TEXT NOT NULL,
  operator INTEGER NOT NULL,
  at INTEGER NOT NULL
) STRICT;
CREATE INDEX IF NOT EXISTS stock_changes_of_goods ON stock_changes (store, goods, specification, at);
CREATE INDEX IF NOT EXISTS stock_changes_of_bill ON stock_changes (bill);

-- Coupons that were given out, one row each.
CREATE TABLE IF NOT EXISTS held_coupons (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  coupon INTEGER NOT NULL,
  name TEXT NOT NULL,
  code TEXT NOT NULL UNIQUE,
  member INTEGER REFERENCES members,
  -- 1 not taken, 2 not used, 3 used
  state INTEGER NOT NULL,
  created INTEGER NOT NULL,
  received INTEGER NOT NULL DEFAULT 0,
  ends INTEGER NOT NULL,
  used INTEGER NOT NULL DEFAULT 0,
  -- the bills that it was used for and that gave it
  bill INTEGER REFERENCES bills,
  given_by INTEGER REFERENCES bills
) STRICT;
CREATE INDEX IF NOT EXISTS coupons_of_member ON held_coupons (member, state);
CREATE INDEX IF NOT EXISTS coupons_given ON held_coupons (given_by);

-- What lies in the counter's carts.
CREATE TABLE IF NOT EXISTS cart_rows (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  -- in which it will be paid
  scene TEXT NOT NULL,
  store INTEGER NOT NULL,
  -- 0 for a guest, whose cart is the till's own
  member INTEGER NOT NULL,
  session TEXT REFERENCES sessions ON DELETE CASCADE,
  held_order INTEGER NOT NULL DEFAULT 0,
  data TEXT NOT NULL
) STRICT;
CREATE INDEX IF NOT EXISTS rows_of_cart ON cart_rows (store, scene, held_order, member);
CREATE INDEX IF NOT EXISTS rows_of_session ON cart_rows (session) WHERE session IS NOT NULL;

-- The checkout's state when the customer pays.
CREATE TABLE IF NOT EXISTS snapshots (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  store INTEGER NOT NULL,
  account INTEGER NOT NULL,
  -- the till
  session TEXT NOT NULL,
  scene TEXT NOT NULL,
  data TEXT NOT NULL,
  at INTEGER NOT NULL
) STRICT;
CREATE INDEX IF NOT EXISTS snapshots_by_time ON snapshots (at);

-- Payments by the customer's code, as the payment service sees them.
CREATE TABLE IF NOT EXISTS pay_orders (
  code TEXT PRIMARY KEY,
  snapshot INTEGER NOT NULL REFERENCES snapshots,
  -- how it was paid in the end
  method TEXT NOT NULL,
  amount INTEGER NOT NULL,
  -- promised: the service confirms it later by a notice
  state TEXT NOT NULL CHECK (state IN ('pending', 'promised', 'paid', 'closed')),
  -- inquiries until a pending order is paid, or the second of a promised order's notice
  due INTEGER NOT NULL DEFAULT 0,
  at INTEGER NOT NULL
) STRICT, WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS orders_of_snapshot ON pay_orders (snapshot);
CREATE INDEX IF NOT EXISTS promised_orders ON pay_orders (due) WHERE state = 'promised';
