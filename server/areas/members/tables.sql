-- What their names and numbers consist of, by which a part of one is found.
CREATE VIRTUAL TABLE member_pieces USING fts5 (pieces, content = '', contentless_delete = 1, detail = none);

CREATE TABLE member_tags (
  member INTEGER NOT NULL REFERENCES members,
  tag INTEGER NOT NULL REFERENCES records ON DELETE CASCADE,
  PRIMARY KEY (member, tag)
) STRICT, WITHOUT ROWID;
CREATE INDEX members_with_tag ON member_tags (tag);
