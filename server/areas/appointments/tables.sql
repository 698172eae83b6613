-- What customers have booked: a table, an appointment in the salon or a project.
CREATE TABLE bookings (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  kind TEXT NOT NULL CHECK (kind IN ('desk', 'salon', 'project')),
  store INTEGER NOT NULL,
  at INTEGER NOT NULL,
  -- 1 waits to be accepted, 2 accepted, 3 done, 4 cancelled, 5 never accepted
  state INTEGER NOT NULL CHECK (state BETWEEN 1 AND 5),
  -- when it expires, unless it is accepted before
  due INTEGER,
  -- the desk, staff member or project; 0 when it is given on arrival
  choice INTEGER NOT NULL,
  member INTEGER REFERENCES members,
  name TEXT NOT NULL,
  mobile TEXT NOT NULL,
  note TEXT NOT NULL,
  -- the goods that go with it and what else its pages show, as JSON
  data TEXT NOT NULL,
  -- the order that it has become at the till, and then its bill
  held INTEGER,
  bill INTEGER REFERENCES documents
) STRICT;
CREATE INDEX bookings_by_time ON bookings (store, at);
CREATE INDEX bookings_waiting ON bookings (due) WHERE state = 1;
CREATE INDEX bookings_at_till ON bookings (held) WHERE held IS NOT NULL;
