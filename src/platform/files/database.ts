/** So long a tap waits. A browser whose database has broken may never answer. */
export const PATIENCE = 4000

/** A database of the browser's with one table of the same name, whose rows lie under keys of the caller's. */
export function openDatabase(name: string, patience = PATIENCE): Promise<IDBDatabase> {
  const open = indexedDB.open(name, 1)
  open.onupgradeneeded = () => open.result.createObjectStore(name)
  return inTime(answer(open), patience)
}

export const answer = <T>(request: IDBRequest<T>) => new Promise<T>((resolve, reject) => {
  request.onsuccess = () => resolve(request.result)
  request.onerror = () => reject(request.error!)
})

export const inTime = <T>(work: Promise<T>, patience: number) =>
  Promise.race([work, new Promise<never>((_, reject) => setTimeout(reject, patience, new Error('no answer')))])
