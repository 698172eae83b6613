-- Numbers of guests who wait for a table.
CREATE TABLE queue_numbers (
  id INTEGER PRIMARY KEY,
  store INTEGER NOT NULL,
  -- such as 2026-05-01
  day TEXT NOT NULL,
  -- such as 11:00-14:00, or nothing where the day isn't divided
  period TEXT NOT NULL,
  -- the queue's key, and its title at that time
  queue TEXT NOT NULL,
  title TEXT NOT NULL,
  prefix TEXT NOT NULL,
  number INTEGER NOT NULL,
  -- 1 waits, 2 has been seated, 3 has left
  state INTEGER NOT NULL DEFAULT 1,
  member INTEGER NOT NULL DEFAULT 0,
  created INTEGER NOT NULL,
  UNIQUE (store, day, period, queue, number)
) STRICT;
