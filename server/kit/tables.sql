CREATE TABLE stores (
  id INTEGER PRIMARY KEY,
  data TEXT NOT NULL
) STRICT;

CREATE TABLE settings (
  store INTEGER NOT NULL,
  name TEXT NOT NULL,
  value TEXT NOT NULL,
  PRIMARY KEY (store, name)
) STRICT, WITHOUT ROWID;

CREATE TABLE pictures (
  id INTEGER PRIMARY KEY,
  path TEXT NOT NULL UNIQUE,
  type TEXT NOT NULL,
  bytes BLOB NOT NULL
) STRICT;

-- Plain records of all kinds; a store of 0 means that all stores share them.
CREATE TABLE records (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  kind TEXT NOT NULL,
  store INTEGER NOT NULL,
  created INTEGER NOT NULL,
  data TEXT NOT NULL
) STRICT;
CREATE INDEX records_of_kind ON records (kind, store);
