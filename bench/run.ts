// Measures the app and the server, or only what is named: `npm run bench goods`. It fails nobody.
export {}

const all = ['app', 'bills', 'goods', 'members']
const names = process.argv.slice(2)
const unknown = names.find((name) => !all.includes(name))
if (unknown) {
  console.error(`Nothing is called ${unknown}; there are ${all.join(', ')}.`)
  process.exit(1)
}
for (const name of names.length ? names : all) await import(`./${name}.ts`)
