-- Gifts of a bill that are credited later; a cancelled bill keeps none of them.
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
