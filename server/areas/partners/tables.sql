-- Members whose consumption earns a partner dividends, each for one partner at most.
CREATE TABLE partner_links (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  partner INTEGER NOT NULL REFERENCES records ON DELETE CASCADE,
  member INTEGER NOT NULL UNIQUE REFERENCES members,
  at INTEGER NOT NULL
) STRICT;
CREATE INDEX partner_links_of ON partner_links (partner);
