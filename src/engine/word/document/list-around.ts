import { paragraphsOf } from '../blocks/container-selection'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { type CListDefinition, listKeyText } from '../text/numbering/list-definition'
import type { CListInstance } from '../text/numbering/list-instance'
import { NumberingFormat } from '../text/numbering/numbering-format'
import { compiledProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { Document } from './document'
import { currentText } from './position-types'

/**
 * Returns the nearest list that has the same levels as `definition`, or undefined. For chapters, and for clauses whose
 * numbers include those of all levels above, the whole text is searched, because there can be other text in between.
 * For other lists, `ofHeadings` decides: if it is true, all headings are searched. Otherwise only the paragraph and its
 * two neighbours are searched, without headings if it is false.
 */
export function findListAround(
  document: Document,
  paragraph: CParagraph,
  definition: CListDefinition,
  ofHeadings?: boolean,
): CListInstance | undefined {
  const key = listKeyText(definition)
  const { Format: second, LvlText: text = [] } = definition.getLevel(1)
  const isOfDocument = second === NumberingFormat.none || text.includes(0)
  const matches = (candidate: CParagraph): boolean =>
    isOfDocument || ofHeadings === undefined || isHeading(candidate) === ofHeadings
  const neighbours = [paragraph, paragraph.previous, paragraph.next].filter(isParagraph)
  const around = isOfDocument || ofHeadings ? nearestFirst(document, paragraph) : neighbours
  return around
    .filter(matches)
    .map(candidate => document.numbering.findList(candidate.numPr))
    .find(list => list?.definition && listKeyText(list.definition) === key)
}

export function isHeading(paragraph: CParagraph): boolean {
  return compiledProps(paragraph).ParaPr.outlineLevel !== undefined
}

/** Returns the paragraph and those before it in reverse order, then those after it. */
function nearestFirst(document: Document, paragraph: CParagraph): readonly CParagraph[] {
  const all = paragraphsOf(currentText(document))
  const index = all.indexOf(paragraph)
  if (index < 0) return [paragraph]
  return [...all.slice(0, index + 1).reverse(), ...all.slice(index + 1)]
}
