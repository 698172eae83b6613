import { existsSync, mkdirSync, renameSync } from 'node:fs'
import { dirname } from 'node:path'
import { database, stop } from './environment.ts'
import { openDatabase, Unusable } from './kit/database.ts'

/** Opens the file that keeps the shop. One that can't be used is set aside, not lost. */
export function openShopFile() {
  try {
    mkdirSync(dirname(database), { recursive: true })
    return openDatabase(database)
  } catch (error) {
    if (!(error instanceof Unusable)) stop(`DATABASE=${database} can't be opened: ${(error as Error).message}.`)
    let aside = 1
    while (existsSync(`${database}.${aside}`)) aside++
    for (const part of ['', '-wal', '-shm']) if (existsSync(database + part)) renameSync(database + part, `${database}.${aside}${part}`)
    console.log(`${database} ${error.message}. It is now ${database}.${aside}, and a new shop begins.`)
    return openDatabase(database)
  }
}
