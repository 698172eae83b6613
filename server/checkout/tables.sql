-- What lies in the counter's carts.
CREATE TABLE cart_rows (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  store INTEGER NOT NULL,
  -- in which it will be paid for or booked
  scene TEXT NOT NULL,
  -- a kind and an id, such as 'member 5'
  owner TEXT NOT NULL,
  -- the till that has guests for this cart
  session TEXT AS (iif(owner GLOB 'till *', substr(owner, 6), NULL)),
  data TEXT NOT NULL,
  -- when nobody pays for it any more
  due INTEGER
) STRICT;
CREATE INDEX rows_of_cart ON cart_rows (store, scene, owner);
CREATE INDEX rows_left ON cart_rows (due) WHERE due IS NOT NULL;

-- The checkout's state when the customer pays.
CREATE TABLE snapshots (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  store INTEGER NOT NULL,
  account INTEGER NOT NULL,
  -- the till
  session TEXT NOT NULL,
  scene TEXT NOT NULL,
  data TEXT NOT NULL,
  -- since when what it takes is held
  at INTEGER NOT NULL,
  -- when nobody waits for a bill any more
  due INTEGER
) STRICT;
CREATE INDEX snapshots_by_time ON snapshots (at);
CREATE INDEX old_snapshots ON snapshots (due) WHERE due IS NOT NULL;

-- Payments by the customer's code, as the payment service sees them.
CREATE TABLE pay_orders (
  code TEXT PRIMARY KEY NOT NULL,
  snapshot INTEGER NOT NULL REFERENCES snapshots,
  -- how it was paid in the end
  method TEXT NOT NULL,
  amount INTEGER NOT NULL,
  -- promised: the service confirms it later by a notice
  state TEXT NOT NULL CHECK (state IN ('pending', 'promised', 'paid', 'closed')),
  -- inquiries until a pending order is paid
  inquiries INTEGER NOT NULL DEFAULT 0,
  at INTEGER NOT NULL,
  -- when nobody waits for a pending order any more, or the notice of a promised one comes
  due INTEGER NOT NULL
) STRICT;
CREATE INDEX orders_of_snapshot ON pay_orders (snapshot);
CREATE INDEX open_orders ON pay_orders (due) WHERE state IN ('pending', 'promised');
