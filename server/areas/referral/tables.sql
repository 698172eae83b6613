-- Who has brought whom, in distribution and in commission. Who is nobody's any more keeps her row: her binding has been paid for.
CREATE TABLE referrals (
  id INTEGER PRIMARY KEY,
  scheme TEXT NOT NULL CHECK (scheme IN ('fxzx', 'market')),
  member INTEGER NOT NULL REFERENCES members,
  parent INTEGER REFERENCES members CHECK (parent <> member),
  UNIQUE (scheme, member)
) STRICT;
CREATE INDEX referrals_by ON referrals (scheme, parent);

-- Whom somebody has above her in up to three tiers. To be asked for by scheme and above: the joins are in the order for that.
CREATE VIEW downlines AS
  SELECT id, scheme, member, parent above, 1 tier FROM referrals
  UNION ALL SELECT one.id, one.scheme, one.member, two.parent, 2 FROM referrals two
    CROSS JOIN referrals one ON one.scheme = two.scheme AND one.parent = two.member
  UNION ALL SELECT one.id, one.scheme, one.member, three.parent, 3 FROM referrals three
    CROSS JOIN referrals two ON two.scheme = three.scheme AND two.parent = three.member
    CROSS JOIN referrals one ON one.scheme = two.scheme AND one.parent = two.member;

-- A member is a distributor once, and an agent once.
CREATE UNIQUE INDEX people_by_member ON records (kind, data ->> 'pfm_member_id') WHERE data ->> 'pfm_member_id' IS NOT NULL;

CREATE INDEX earnings_by_time ON earnings (scheme, at);
CREATE INDEX withdrawals_asked ON withdrawals (scheme, asked);
CREATE INDEX withdrawals_ended ON withdrawals (scheme, ended);

-- What was last counted of somebody's downline, until something changes there: a paid bill asks for it, and can't count ten thousand.
CREATE TABLE downline_counts (
  scheme TEXT NOT NULL,
  member INTEGER NOT NULL REFERENCES members,
  counts TEXT NOT NULL,
  PRIMARY KEY (scheme, member)
) STRICT, WITHOUT ROWID;

-- Who may have reached a higher level, where a store lets that wait.
CREATE TABLE level_tests (
  scheme TEXT NOT NULL,
  member INTEGER NOT NULL REFERENCES members,
  store INTEGER NOT NULL,
  due INTEGER NOT NULL,
  PRIMARY KEY (scheme, member, store)
) STRICT;
CREATE INDEX level_tests_due ON level_tests (due);
