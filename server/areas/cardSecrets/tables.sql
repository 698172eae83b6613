-- Codes that somebody redeems for what their rule gives. One is used for as long as the bill stands by which it was redeemed.
CREATE TABLE card_secrets (
  id INTEGER PRIMARY KEY,
  code TEXT NOT NULL UNIQUE,
  -- stays when the rule is deleted
  rule INTEGER NOT NULL,
  bill INTEGER REFERENCES documents
) STRICT;
CREATE INDEX card_secrets_of_rule ON card_secrets (rule);

CREATE VIEW redeemed_secrets AS
  SELECT card_secrets.*, documents.member, documents.name, documents.at FROM card_secrets LEFT JOIN documents ON documents.id = bill AND state <> 3;
