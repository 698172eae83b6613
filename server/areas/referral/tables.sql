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
