// Browsers write the local storage some seconds late. What must survive the end of the browser itself is kept here, too.
let opened: Promise<IDBDatabase> | undefined

async function texts(mode: IDBTransactionMode) {
  opened ??= new Promise((resolve, reject) => {
    const request = indexedDB.open('lasting', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('texts')
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
  return (await opened).transaction('texts', mode, { durability: 'strict' }).objectStore('texts')
}

/** Where this fails, the local storage has to do. */
export const keepText = (key: string, text: string) => texts('readwrite').then((store) => {
  store.put(text, key)
  // Else it is lost with a page that is left before the browser has answered.
  store.transaction.commit()
}, () => {})

export async function keptText(key: string) {
  const request = (await texts('readonly')).get(key)
  return new Promise<string | undefined>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}
