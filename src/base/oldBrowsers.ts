// What older web views lack of the functions that the app and its framework call. What is supplied here is named under `lib` in tsconfig.json.
function supply<Owner extends object>(owner: Owner, name: keyof Owner, value: unknown) {
  // What the browser has itself stays. A property defined this way isn't enumerable, so `for...in`
  // over a list doesn't come upon the supplied names.
  if (!(name in owner)) Object.defineProperty(owner, name, { value, writable: true, configurable: true })
}

supply(Object, 'hasOwn', (record: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(record, key))
supply(Promise, 'withResolvers', () => {
  const functions = {}
  // The promise calls this function at once, so `functions` holds both before the next line adds
  // the promise.
  const promise = new Promise((resolve, reject) => Object.assign(functions, { resolve, reject }))
  return Object.assign(functions, { promise })
})

type Test = (value: unknown, index: number, list: unknown[]) => unknown
const list = Array.prototype as unknown[]
supply(list, 'at', function at(this: unknown[], index: number) {
  return this[index < 0 ? this.length + index : index]
})
supply(list, 'findLastIndex', function findLastIndex(this: unknown[], test: Test) {
  let index = this.length - 1
  // Without a match the index runs down to -1, which is also the answer for an empty list.
  while (index >= 0 && !test(this[index], index, this)) index--
  return index
})
supply(list, 'findLast', function findLast(this: unknown[], test: Test) {
  // For -1 this reads a property that a list doesn't have, which gives undefined.
  return this[this.findLastIndex(test)]
})
supply(list, 'toReversed', function toReversed(this: unknown[]) {
  // `reverse`, `sort` and `splice` change the list they are called on, hence the copy here and in
  // the next two.
  return [...this].reverse()
})
supply(list, 'toSorted', function toSorted(this: unknown[], compare?: (a: unknown, b: unknown) => number) {
  return [...this].sort(compare)
})
supply(list, 'toSpliced', function toSpliced(this: unknown[], ...change: [start: number, count: number, ...added: unknown[]]) {
  const copy = [...this]
  // Spreading keeps the number of arguments: `toSpliced(1)` takes away all from index 1 on, while
  // a count passed as undefined would take away nothing.
  copy.splice(...change)
  return copy
})
supply(list, 'with', function replaced(this: unknown[], index: number, value: unknown) {
  return Object.assign([...this], { [index < 0 ? this.length + index : index]: value })
})

/** Enough for records of plain values. */
supply(globalThis, 'structuredClone', function copy(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(copy)
  // Null is of type 'object', too; the second condition hands it back as it is.
  return typeof value === 'object' && value ? Object.fromEntries(Object.entries(value).map(([key, each]) => [key, copy(each)])) : value
})
