// What older web views lack of the functions that the app and its framework call.
function supply<Owner extends object>(owner: Owner, name: keyof Owner, value: unknown) {
  if (!(name in owner)) Object.defineProperty(owner, name, { value, writable: true, configurable: true })
}

supply(Object, 'hasOwn', (record: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(record, key))
supply(Array.prototype, 'at', function at(this: unknown[], index: number) {
  return this[index < 0 ? this.length + index : index]
})
