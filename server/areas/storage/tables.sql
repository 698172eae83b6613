-- What members have stored of their goods since they left them, and taken out.
CREATE TABLE storage_changes (
  id INTEGER PRIMARY KEY,
  record INTEGER NOT NULL REFERENCES records ON DELETE CASCADE,
  -- held until then
  before INTEGER NOT NULL,
  amount INTEGER NOT NULL CHECK (amount <> 0),
  after INTEGER AS (before + amount) CHECK (after >= 0),
  note TEXT NOT NULL DEFAULT '',
  at INTEGER NOT NULL
) STRICT;
CREATE INDEX storage_changes_of ON storage_changes (record);
