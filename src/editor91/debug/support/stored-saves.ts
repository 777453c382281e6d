/** Documents that were saved on the debug page. They stay in this browser until they are deleted. */

interface StoredSave {
  /** Key of the document. If the document is saved again, its file is replaced. */
  key: string
  name: string
  documentType: string
  fileType: string
  file: Blob
}

const STORE = 'saves'

export async function storeSave(save: StoredSave): Promise<void> {
  await request('readwrite', store => store.put(save))
}

export function listSaves(): Promise<StoredSave[]> {
  return request('readonly', store => store.getAll())
}

export function readSave(key: string): Promise<StoredSave | undefined> {
  return request('readonly', store => store.get(key))
}

export async function deleteSave(key: string): Promise<void> {
  await request('readwrite', store => store.delete(key))
}

async function request<T>(mode: IDBTransactionMode, start: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const opening = indexedDB.open('editor-debug-page')
  opening.onupgradeneeded = () => opening.result.createObjectStore(STORE, { keyPath: 'key' })
  const database = await resultOf(opening)
  try {
    return await resultOf(start(database.transaction(STORE, mode).objectStore(STORE)))
  } finally {
    database.close()
  }
}

function resultOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error ?? new Error('The browser stores nothing'))
  })
}
