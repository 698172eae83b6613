-- How many there are, so that long lists need not be counted.
CREATE TABLE member_counts (
  listed INTEGER NOT NULL,
  level INTEGER NOT NULL,
  count INTEGER NOT NULL,
  PRIMARY KEY (listed, level)
) STRICT, WITHOUT ROWID;
CREATE TRIGGER member_added AFTER INSERT ON members BEGIN
  INSERT INTO member_counts VALUES (new.listed, new.level, 1) ON CONFLICT DO UPDATE SET count = count + 1;
END;
CREATE TRIGGER member_moved AFTER UPDATE OF status, level ON members BEGIN
  UPDATE member_counts SET count = count - 1 WHERE listed = old.listed AND level = old.level;
  INSERT INTO member_counts VALUES (new.listed, new.level, 1) ON CONFLICT DO UPDATE SET count = count + 1;
END;

-- What their names and numbers consist of, by which a part of one is found.
CREATE VIRTUAL TABLE member_pieces USING fts5 (pieces, content = '', contentless_delete = 1, detail = none);
CREATE VIRTUAL TABLE member_piece_counts USING fts5vocab (member_pieces, row);

CREATE TABLE member_tags (
  member INTEGER NOT NULL REFERENCES members,
  tag INTEGER NOT NULL REFERENCES records ON DELETE CASCADE,
  PRIMARY KEY (member, tag)
) STRICT, WITHOUT ROWID;
CREATE INDEX members_with_tag ON member_tags (tag);
