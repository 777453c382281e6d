import { translate } from '../../../common/base/translate'
import { surroundingsOf } from '../paragraph/compiled-props'
import { isContinuation, joinedParagraphs } from '../paragraph/joined-paragraphs'
import type { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { getText } from '../paragraph/paragraph-text'
import { outermostParagraph } from '../run/drawn-texts'
import { StyleType } from '../styles/style-props'
import { registerMarginResult } from './complex-field'
import { currentDocument, type FieldDocument } from './field-document'
import type { TextField } from './field-manager'
import { FieldKind } from './instruction-rows'
import { paragraphNumberText } from './reference-results'
import { formatFieldText } from './result-formats'

/** Text in the style that a field names, with its paragraph. */
interface StyledText {
  readonly paragraph: CParagraph
  readonly text: string
}

/**
 * Returns the text of the nearest paragraph or run in a style. The search goes backwards from the field first, then
 * forwards.
 */
export function calcStyleRefResult(field: TextField, document: FieldDocument): string {
  const { paragraph } = field
  if (!paragraph) return ''
  const { paragraphs, fields } = document
  const find = styleSearch(field)
  const index = fields.indexOf(outermostParagraph(paragraph))
  const found = findLast(paragraphs.slice(0, index + 1), find) ?? findFirst(paragraphs.slice(index + 1), find)
  return resultOf(field, found, document, index)
}

/**
 * Returns the text of a style for a header or footer: the first one on the page or, with the switch "l", the last one.
 * If the page has none, returns the nearest one before it.
 */
function calcStyleRefOfPage(field: TextField, page: number, document: FieldDocument): string {
  const { paragraphs } = document
  const find = styleSearch(field)
  const start = firstOnPage(paragraphs, page)
  const onPage = paragraphs.slice(start, firstOnPage(paragraphs, page + 1))
  const found = (field.instruction.has('l') ? findLast : findFirst)(onPage, find)
  return resultOf(field, found ?? findLast(paragraphs.slice(0, start), find), document, start)
}

registerMarginResult(FieldKind.StyleRef, (field, { page }) =>
  currentDocument ? calcStyleRefOfPage(field, page, currentDocument) : '',
)

/** Returns the index of the first paragraph that begins on the page or after it. */
function firstOnPage(paragraphs: readonly CParagraph[], page: number): number {
  let first = 0
  let last = paragraphs.length
  while (first < last) {
    const middle = (first + last) >> 1
    // Paragraphs without a layout count as being after the page.
    if ((paragraphs[middle]?.parts[0]?.page ?? Infinity) < page) first = middle + 1
    else last = middle
  }
  return first
}

type StyleSearch = (paragraph: CParagraph) => StyledText | undefined

function styleSearch({ instruction, paragraph }: TextField): StyleSearch {
  const [name = ''] = instruction.args
  const { styles } = surroundingsOf(paragraph)
  const id = styles.findIdByName(/^[1-9]$/.test(name) ? `heading ${name}` : name)
  const isOfText = styles.get(id)?.type === StyleType.Character
  return searched => {
    if (id === undefined) return undefined
    if (!isOfText) return searched.pr.PStyle === id ? wholeText(searched, paragraph) : undefined
    const request = { text: '', lineBreakText: ' ' }
    for (const run of runsOf(searched)) if (run.pr.RStyle === id) run.collectText(request)
    return request.text === '' ? undefined : { paragraph: searched, text: request.text }
  }
}

/**
 * Returns the text of a paragraph and those that a tracked deletion joins to it. Returns undefined if there is none, or
 * if it contains the field, whose result would get longer with each update.
 */
function wholeText(first: CParagraph, ofField: CParagraph | undefined): StyledText | undefined {
  const parts = isContinuation(first) || first.isEmpty({ removed: true }) ? [] : [...joinedParagraphs(first)]
  if (ofField && parts.includes(ofField)) return undefined
  const separators = { paragraphSeparator: '', cellSeparator: '', rowSeparator: '', lineBreakText: ' ' }
  const text = parts.map(part => getText(part, { ...separators, includeNumbering: false })).join('')
  return text === '' ? undefined : { paragraph: first, text }
}

function findFirst(paragraphs: readonly CParagraph[], find: StyleSearch): StyledText | undefined {
  for (const paragraph of paragraphs) {
    const found = find(paragraph)
    if (found) return found
  }
  return undefined
}

function findLast(paragraphs: readonly CParagraph[], find: StyleSearch): StyledText | undefined {
  return findFirst(paragraphs.toReversed(), find)
}

function resultOf(
  { instruction, paragraph }: TextField,
  found: StyledText | undefined,
  document: FieldDocument,
  index: number,
): string {
  if (!found) return translate('Error! No text of specified style in document.')
  const isAbove = document.fields.indexOf(found.paragraph) <= index
  const where = instruction.has('p') ? translate(isAbove ? 'above' : 'below') : ''
  const mode = instruction.has('n')
    ? 'own'
    : instruction.has('w')
      ? 'full'
      : instruction.has('r')
        ? 'relative'
        : undefined
  const text = mode ? paragraphNumberText(found.paragraph, mode, paragraph) : instruction.has('p') ? '' : found.text
  return formatFieldText([text, where].filter(Boolean).join(' '), instruction.argumentsOf('*'))
}
