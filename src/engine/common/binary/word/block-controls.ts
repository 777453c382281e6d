/** Content controls around whole blocks: their text is read and can be edited, what they ask for is only kept. */
import type { Document } from '../../../word/document/document'
import type { BlockElement } from '../../../word/text/block-element'

interface BlockControl {
  readonly props: Uint8Array
  /** The ids of the elements that it begins and ends with. */
  readonly first: string
  readonly last: string
}

/** By their first elements, the outermost one first. */
const controls = new WeakMap<Document, Map<string, BlockControl[]>>()

/** Inner controls are noted before those around them. */
export function noteControl(document: Document, props: Uint8Array, elements: readonly BlockElement[]): void {
  const [first, last] = [elements[0]?.id, elements.at(-1)?.id]
  if (first === undefined || last === undefined) return
  const noted = controls.get(document) ?? new Map<string, BlockControl[]>()
  noted.set(first, [{ props, first, last }, ...(noted.get(first) ?? [])])
  controls.set(document, noted)
}

/** A control around some of the elements that begins at `index`, and where it ends. */
export interface FoundControl {
  readonly props: Uint8Array
  readonly end: number
}

/** From the outermost on. Those whose ends are gone, or stand elsewhere, are no longer there. */
export function controlsAt(
  document: Document,
  elements: readonly BlockElement[],
  index: number,
  end: number,
): readonly FoundControl[] {
  const noted = controls.get(document)?.get(elements[index]!.id) ?? []
  let limit = end
  return noted.flatMap(({ props, last }) => {
    let found = index
    while (found < limit && elements[found]!.id !== last) found++
    if (found === limit) return []
    limit = found + 1
    return [{ props, end: limit }]
  })
}
