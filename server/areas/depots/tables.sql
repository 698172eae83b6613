-- When to warn of goods: as soon as there are fewer than the floor, or once they are due. 0 is no limit.
CREATE TABLE stock_limits (
  store INTEGER NOT NULL REFERENCES stores,
  goods INTEGER NOT NULL REFERENCES goods ON DELETE CASCADE,
  specification INTEGER NOT NULL DEFAULT 0,
  floor INTEGER NOT NULL CHECK (floor >= 0),
  due INTEGER NOT NULL CHECK (due >= 0),
  PRIMARY KEY (store, goods, specification)
) STRICT, WITHOUT ROWID;
CREATE INDEX limits_of_goods ON stock_limits (goods);

-- All that a store keeps in stock, each specification for itself, with what there is of it: whatever is on sale, and what is left of the rest.
CREATE VIEW stocked AS
  SELECT stores.id store, goods.id goods, coalesce(specifications.id, 0) specification, name, coalesce(title, '') title, nickname, initials, searched,
    coalesce(specifications.code, goods.code) code, coalesce(specifications.price, goods.price) price, coalesce(specifications.cost, goods.cost) cost,
    type, goods.sort, coalesce(floor, 0) floor, coalesce(due, 0) due,
    (SELECT coalesce(sum(quantity), 0) FROM stock
      WHERE stock.store = stores.id AND stock.goods = goods.id AND stock.specification = coalesce(specifications.id, 0)) held
  FROM goods JOIN stores LEFT JOIN specifications ON specified = 1 AND specifications.goods = goods.id
    LEFT JOIN stock_limits ON stock_limits.store = stores.id AND stock_limits.goods = goods.id AND stock_limits.specification = coalesce(specifications.id, 0)
  WHERE kind = 1 AND (specified = 0 OR specifications.id IS NOT NULL)
    AND (status = 1 OR EXISTS (SELECT 1 FROM stock WHERE stock.store = stores.id AND stock.goods = goods.id AND quantity > 0));
