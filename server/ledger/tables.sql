CREATE TABLE members (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  -- a member who was deleted for good keeps her row for the books, without card, phone and name
  card TEXT UNIQUE,
  phone TEXT UNIQUE,
  identity TEXT,
  name TEXT NOT NULL,
  real_name TEXT NOT NULL DEFAULT '',
  -- what she is called: not everybody has a nickname
  called TEXT AS (coalesce(nullif(name, ''), real_name)),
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
CREATE INDEX members_listed ON members (listed);
CREATE INDEX members_of_level ON members (listed, level);
CREATE INDEX members_by_end ON members (listed, ends);
-- holds all that the home page counts
CREATE INDEX members_by_status ON members (status, created, money, points);
CREATE INDEX members_by_identity ON members (identity) WHERE identity IS NOT NULL;

-- Whatever changes money, points, cards, stock or debts: bills of customers, and business on account and of stock (erp…).
CREATE TABLE documents (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code TEXT NOT NULL UNIQUE,
  kind TEXT NOT NULL,
  store INTEGER NOT NULL,
  member INTEGER REFERENCES members,
  -- card and name as they were
  card TEXT NOT NULL DEFAULT '',
  name TEXT NOT NULL DEFAULT '',
  -- the supplier or customer of business on account
  party INTEGER REFERENCES records,
  -- what it goes on with: the sale whose goods come back, the recharge whose gift is credited
  origin INTEGER REFERENCES documents,
  operator INTEGER NOT NULL,
  staff INTEGER NOT NULL DEFAULT 0,
  at INTEGER NOT NULL,
  due INTEGER NOT NULL DEFAULT 0,
  rule_discount INTEGER NOT NULL DEFAULT 0,
  coupon_discount INTEGER NOT NULL DEFAULT 0,
  day_discount INTEGER NOT NULL DEFAULT 0,
  rounding INTEGER NOT NULL DEFAULT 0,
  -- paid with it, and paid later
  real INTEGER NOT NULL DEFAULT 0,
  settled INTEGER NOT NULL DEFAULT 0 CHECK (settled >= 0),
  -- still owed
  open INTEGER AS (due - rule_discount - coupon_discount - day_discount - rounding - real - settled),
  cash_received INTEGER NOT NULL DEFAULT 0,
  cash_returned INTEGER NOT NULL DEFAULT 0,
  -- 1 stands, 2 failed, 3 undone, 4 unpaid
  state INTEGER NOT NULL DEFAULT 1 CHECK (state BETWEEN 1 AND 4),
  note TEXT NOT NULL DEFAULT '',
  -- what was paid for at the checkout; paid for once, booked once
  snapshot INTEGER UNIQUE REFERENCES snapshots,
  -- a bill stands on one invoice at most
  invoice INTEGER REFERENCES records,
  data TEXT NOT NULL DEFAULT '{}',
  CHECK (party IS NULL OR member IS NULL),
  CHECK (party IS NOT NULL OR open = 0),
  CHECK (settled = 0 OR open >= 0)
) STRICT;
CREATE INDEX documents_by_time ON documents (store, at, kind, state);
CREATE INDEX documents_of_member ON documents (member, at);
-- what she has bought stands among thousands of gifts, if others buy through her
CREATE INDEX documents_by_kind ON documents (member, kind, state, real) WHERE member IS NOT NULL;
CREATE INDEX documents_of_party ON documents (party, kind, at) WHERE party IS NOT NULL;
CREATE INDEX documents_invoiced ON documents (invoice) WHERE invoice IS NOT NULL;
CREATE INDEX documents_after ON documents (origin) WHERE origin IS NOT NULL;

CREATE VIEW bills AS SELECT * FROM documents WHERE kind NOT GLOB 'erp*';

-- What a payment pays of earlier documents.
CREATE TABLE settlements (
  payment INTEGER NOT NULL REFERENCES documents,
  document INTEGER NOT NULL REFERENCES documents,
  -- owed until then
  before INTEGER NOT NULL,
  amount INTEGER NOT NULL CHECK (amount > 0 AND amount <= before),
  PRIMARY KEY (payment, document)
) STRICT, WITHOUT ROWID;
CREATE INDEX settlements_of_document ON settlements (document);

CREATE TABLE lines (
  id INTEGER PRIMARY KEY,
  document INTEGER NOT NULL REFERENCES documents,
  goods INTEGER NOT NULL,
  specification INTEGER NOT NULL DEFAULT 0,
  name TEXT NOT NULL,
  specification_name TEXT NOT NULL DEFAULT '',
  code TEXT NOT NULL DEFAULT '',
  -- where business on account and of stock takes the goods from or puts them, and where a transfer puts them
  depot INTEGER REFERENCES records,
  target INTEGER REFERENCES records CHECK (target <> depot),
  quantity INTEGER NOT NULL CHECK (quantity >= 0),
  -- what it changed on the shelf, in its depot; a transfer puts as much into the target
  moved INTEGER NOT NULL DEFAULT 0,
  list_price INTEGER NOT NULL,
  price INTEGER NOT NULL,
  cost INTEGER NOT NULL DEFAULT 0,
  total INTEGER NOT NULL,
  -- the goods package that the line is a part of
  package INTEGER NOT NULL DEFAULT 0,
  package_name TEXT NOT NULL DEFAULT '',
  package_price INTEGER NOT NULL DEFAULT 0,
  package_quantity INTEGER NOT NULL DEFAULT 0,
  -- the line whose goods come back
  origin INTEGER REFERENCES lines,
  note TEXT NOT NULL DEFAULT '',
  data TEXT NOT NULL DEFAULT '{}'
) STRICT;
CREATE INDEX lines_of_document ON lines (document);
CREATE INDEX lines_of_goods ON lines (goods);
CREATE INDEX lines_of_depot ON lines (depot) WHERE depot IS NOT NULL;
CREATE INDEX lines_to_depot ON lines (target) WHERE target IS NOT NULL;
CREATE INDEX lines_back ON lines (origin) WHERE origin IS NOT NULL;

CREATE TABLE payments (
  document INTEGER NOT NULL REFERENCES documents,
  -- key of the payment method
  method TEXT NOT NULL,
  amount INTEGER NOT NULL CHECK (amount <> 0),
  -- points spent for it
  points INTEGER NOT NULL DEFAULT 0,
  -- whose stored value or points they were, if another member's
  payer INTEGER REFERENCES members,
  -- number of the payment order at the payment service
  order_code TEXT NOT NULL DEFAULT '',
  PRIMARY KEY (document, method)
) STRICT, WITHOUT ROWID;
CREATE INDEX payments_of_payer ON payments (payer) WHERE payer IS NOT NULL;

-- Every change of what a member has. Her balance is the sum of its changes.
CREATE TABLE changes (
  id INTEGER PRIMARY KEY,
  member INTEGER NOT NULL REFERENCES members,
  account TEXT NOT NULL CHECK (account IN ('money', 'points', 'growth')),
  amount INTEGER NOT NULL CHECK (amount <> 0),
  -- after the change
  balance INTEGER NOT NULL CHECK (balance >= 0),
  -- 1 for what was given, not paid for
  gift INTEGER NOT NULL DEFAULT 0 CHECK (gift IN (0, 1)),
  bill INTEGER NOT NULL REFERENCES documents,
  source TEXT NOT NULL,
  note TEXT NOT NULL DEFAULT '',
  store INTEGER NOT NULL,
  operator INTEGER NOT NULL,
  at INTEGER NOT NULL
) STRICT;
CREATE INDEX changes_of_member ON changes (member, account, at);
CREATE INDEX changes_of_bill ON changes (bill);
CREATE INDEX changes_by_time ON changes (store, account, at);

-- Uses or minutes that a member has paid for.
CREATE TABLE cards (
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
  -- can't be used before
  starts INTEGER NOT NULL DEFAULT 0,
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
CREATE INDEX cards_of_member ON cards (member, unit);

CREATE TABLE card_changes (
  id INTEGER PRIMARY KEY,
  card INTEGER NOT NULL REFERENCES cards,
  -- 1 topped up, 2 topped up by a package, 3 used, 4 undone with its bill
  type INTEGER NOT NULL,
  amount INTEGER NOT NULL CHECK (amount <> 0),
  remaining INTEGER NOT NULL CHECK (remaining >= 0),
  bill INTEGER NOT NULL REFERENCES documents,
  note TEXT NOT NULL DEFAULT '',
  store INTEGER NOT NULL,
  operator INTEGER NOT NULL,
  at INTEGER NOT NULL
) STRICT;
CREATE INDEX changes_of_card ON card_changes (card, at);
CREATE INDEX card_changes_of_bill ON card_changes (bill);
CREATE INDEX card_changes_by_time ON card_changes (store, at);

CREATE TABLE stock (
  store INTEGER NOT NULL,
  goods INTEGER NOT NULL,
  specification INTEGER NOT NULL DEFAULT 0,
  depot INTEGER NOT NULL REFERENCES records,
  quantity INTEGER NOT NULL CHECK (quantity >= 0),
  PRIMARY KEY (store, goods, specification, depot)
) STRICT, WITHOUT ROWID;
CREATE INDEX stock_of_depot ON stock (depot);

-- What can be sold: nothing leaves a closed depot unless that is named.
CREATE VIEW shelves AS SELECT stock.* FROM stock JOIN records ON records.id = depot WHERE data ->> 'ed_status' IN (1, '1');

CREATE TABLE stock_changes (
  id INTEGER PRIMARY KEY,
  store INTEGER NOT NULL,
  goods INTEGER NOT NULL,
  specification INTEGER NOT NULL,
  depot INTEGER NOT NULL,
  amount INTEGER NOT NULL CHECK (amount <> 0),
  quantity INTEGER NOT NULL CHECK (quantity >= 0),
  document INTEGER NOT NULL REFERENCES documents,
  operator INTEGER NOT NULL,
  at INTEGER NOT NULL,
  FOREIGN KEY (store, goods, specification, depot) REFERENCES stock
) STRICT;
CREATE INDEX stock_changes_of_goods ON stock_changes (store, goods, specification, at);
CREATE INDEX stock_changes_of_document ON stock_changes (document);

-- Coupons that were given out, one row each.
CREATE TABLE held_coupons (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  coupon INTEGER NOT NULL,
  name TEXT NOT NULL,
  -- what it is good for, as a list; an empty one means everything
  goods TEXT NOT NULL,
  code TEXT NOT NULL UNIQUE,
  member INTEGER REFERENCES members,
  -- 1 not taken, 2 not used, 3 used
  state INTEGER NOT NULL,
  created INTEGER NOT NULL,
  received INTEGER NOT NULL DEFAULT 0,
  starts INTEGER NOT NULL,
  ends INTEGER NOT NULL,
  used INTEGER NOT NULL DEFAULT 0,
  -- the bills that it was used for and that gave it
  bill INTEGER REFERENCES documents,
  given_by INTEGER REFERENCES documents
) STRICT;
CREATE INDEX coupons_of_member ON held_coupons (member, state);
CREATE INDEX coupons_given ON held_coupons (given_by);

-- Gifts of a bill that are credited in parts, the first with the bill itself; a cancelled bill keeps none that waits.
CREATE TABLE instalments (
  id INTEGER PRIMARY KEY,
  bill INTEGER NOT NULL REFERENCES documents,
  account TEXT NOT NULL CHECK (account IN ('money', 'points')),
  amount INTEGER NOT NULL CHECK (amount > 0),
  -- which one, of how many
  number INTEGER NOT NULL,
  total INTEGER NOT NULL,
  due INTEGER NOT NULL,
  -- the bill that credited it
  credited INTEGER REFERENCES documents
) STRICT;
CREATE INDEX open_instalments ON instalments (due) WHERE credited IS NULL;
CREATE INDEX instalments_of_bill ON instalments (bill);

-- What somebody earns by what others buy. The earner is a record: a distributor, an agent, a partner or a staff member.
CREATE TABLE earnings (
  id INTEGER PRIMARY KEY,
  scheme TEXT NOT NULL CHECK (scheme IN ('fxzx', 'market', 'partner', 'card', 'consume', 'label')),
  earner INTEGER NOT NULL REFERENCES records,
  -- who was brought or has bought, and the bill
  member INTEGER REFERENCES members,
  document INTEGER REFERENCES documents,
  line INTEGER REFERENCES lines,
  -- the tier that she earned by, and how far above the buyer she stood: one who earns by what she buys herself takes the first tier
  tier INTEGER NOT NULL DEFAULT 0,
  above INTEGER NOT NULL DEFAULT 0,
  -- what it was worked out from
  base INTEGER NOT NULL DEFAULT 0,
  -- a card that was opened counts, also where it earns nothing
  amount INTEGER NOT NULL CHECK (amount > 0 OR (scheme = 'card' AND amount = 0)),
  -- 1 waits, 2 credited or settled, -1 void
  state INTEGER NOT NULL DEFAULT 1 CHECK (state IN (1, 2, -1)),
  at INTEGER NOT NULL,
  -- when it is credited; what staff has earned waits for its settlement instead
  due INTEGER,
  settlement INTEGER REFERENCES records,
  -- rate, level and occasion as they were
  data TEXT NOT NULL DEFAULT '{}',
  CHECK (member IS NOT NULL OR document IS NOT NULL),
  CHECK (settlement IS NULL OR state = 2)
) STRICT;
CREATE INDEX earnings_of ON earnings (earner, scheme, state);
CREATE INDEX earnings_by ON earnings (document);
CREATE INDEX earnings_due ON earnings (due) WHERE state = 1;
CREATE INDEX earnings_settled ON earnings (settlement) WHERE settlement IS NOT NULL;

-- The orders of others that somebody in a tree has earned by, as far as they stand, and those of whom she has brought herself.
-- A paid bill asks for them, and there may be tens of thousands.
CREATE TABLE earned_orders (
  earner INTEGER PRIMARY KEY REFERENCES records,
  quantity INTEGER NOT NULL DEFAULT 0,
  amount INTEGER NOT NULL DEFAULT 0,
  direct_quantity INTEGER NOT NULL DEFAULT 0,
  direct_amount INTEGER NOT NULL DEFAULT 0
) STRICT;

-- What earners have asked for.
CREATE TABLE withdrawals (
  id INTEGER PRIMARY KEY,
  scheme TEXT NOT NULL,
  earner INTEGER NOT NULL REFERENCES records,
  member INTEGER NOT NULL REFERENCES members,
  amount INTEGER NOT NULL CHECK (amount > 0),
  way TEXT NOT NULL CHECK (way IN ('balance', 'wxpay', 'alipay')),
  -- 1 asked for, 2 approved, 3 paid, 4 refused
  state INTEGER NOT NULL DEFAULT 1 CHECK (state BETWEEN 1 AND 4),
  asked INTEGER NOT NULL,
  checked INTEGER NOT NULL DEFAULT 0,
  ended INTEGER NOT NULL DEFAULT 0,
  -- by which it came to her stored value
  bill INTEGER UNIQUE REFERENCES documents,
  data TEXT NOT NULL DEFAULT '{}',
  CHECK ((bill IS NOT NULL) = (state = 3 AND way = 'balance'))
) STRICT;
CREATE INDEX withdrawals_of ON withdrawals (earner, scheme);
