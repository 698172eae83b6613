CREATE TABLE accounts (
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

CREATE TABLE sessions (
  token TEXT PRIMARY KEY,
  account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
  expires INTEGER NOT NULL
) STRICT, WITHOUT ROWID;

-- What was asked for with a number and done, with the answer, for whoever asks again.
CREATE TABLE requests (
  account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
  number TEXT NOT NULL,
  answer TEXT NOT NULL,
  -- when nobody will ask again
  due INTEGER NOT NULL,
  PRIMARY KEY (account, number)
) STRICT;
CREATE INDEX old_requests ON requests (due);
