// Measures the app and the server, or only what is named: `npm run bench goods`. It fails nobody.
export {}

const names = process.argv.slice(2)
for (const name of names.length ? names : ['app', 'bills', 'goods', 'members']) await import(`./${name}.ts`)
