import { createGuid } from '../base/guid'
import type { PlainObject } from '../base/records/records'
import { CJsonWriter } from './json-writer'

/** Random names for the lists of each open document. A document gets a new name each time it is opened. */
const collectionNames = new WeakMap<object, string>()

/** Returns the random name under which JSON refers to the lists of an open document. */
export function nameOfLists(collection: object): string {
  let name = collectionNames.get(collection)
  if (name === undefined) collectionNames.set(collection, (name = createGuid()))
  return name
}

/**
 * Returns an object as JSON text. If its styles and lists aren't written with it, the text contains the names of the
 * styles and the document that the lists belong to. Without these, the same ids could mean something else in another
 * document.
 */
export function writeJson(write: (writer: CJsonWriter) => PlainObject | undefined): string {
  const writer = new CJsonWriter()
  const plain = write(writer) ?? {}
  const { styleTable, lists } = writer
  const names = [...styleTable.values()].map(({ id, props }) => [id, props.Name ?? ''])
  const collection = [...lists.values()].find(list => list.collection)?.collection
  return JSON.stringify({
    ...plain,
    styleNames: names.length > 0 && !plain.styles ? Object.fromEntries(names) : undefined,
    listsOf: collection && !plain.numbering ? nameOfLists(collection) : undefined,
  })
}
