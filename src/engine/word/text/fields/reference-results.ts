import { translate } from '../../../common/base/translate'
import { CInlineContainer } from '../containers/inline-container'
import { CSimpleField, getSimpleFieldInstruction } from '../containers/simple-field'
import { RunElementKind, type ParagraphItem } from '../item-contract'
import type { Bookmark } from '../marks/bookmark-manager'
import type { CListInstance } from '../numbering/list-instance'
import { formatListNumber } from '../numbering/list-number-text'
import { isFormatWithoutNumber, NumberingFormat } from '../numbering/numbering-format'
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import { isTextRun } from '../cursor/content-pos'
import type { CDocElementBase } from '../paragraph/doc-element-base'
import { CParagraph } from '../paragraph/paragraph'
import { textOfItem } from '../paragraph/paragraph-text'
import { isItemParent, isPlainRun } from '../paragraph/paragraph-content'
import { copyWithoutChange, ReviewType } from '../props/review-info'
import { isNear } from '../props/text-constants'
import { CRunProps, VertAlign } from '../props/run-props'
import type { CRunElement } from '../run/run-element'
import { isMarkedRemoved } from '../run/run-review'
import { CTextRun } from '../run/text-run'
import type { FieldDocument } from './field-document'
import { instructionReader, readToken } from './field-instruction'
import { lastRunOf, type TextField } from './field-manager'
import { createTextRun, textOfResult, type FieldResult, type ResultParagraph } from './field-result'
import { neighbourRun } from '../cursor/text-walk'
import { layoutPlaceOf, type LayoutPlace } from './layout-places'
import { parseRefInstruction } from './ref-instruction'
import { formatFieldNumber, formatFieldText, formatFieldValue } from './result-formats'

export const noBookmarkText = (): string => translate('Error! Bookmark not defined.')

/**
 * Returns the number that is shown on the page on which the bookmark begins. Undefined without a bookmark, and before
 * the first layout.
 */
export function pageNumberOf(
  bookmark: Bookmark | undefined,
  document: FieldDocument,
  formats: readonly string[] = [],
): string | undefined {
  const place = placeOfBookmark(bookmark)
  return place && formatFieldNumber(document.getPageNumberInfo(place.page).pageNumber, formats)
}

/** Returns the place where the text in the bookmark begins. It can be on the page after the bookmark's own mark. */
function placeOfBookmark(bookmark: Bookmark | undefined): LayoutPlace | undefined {
  const { start } = bookmark ?? {}
  return start?.paragraph && layoutPlaceOf(neighbourRun(start, 1) ?? start, start.paragraph)
}

/**
 * Returns the number of the page on which the bookmark begins. With the switch "p", returns its position relative to
 * the field, such as "above".
 */
export function calcPageRefResult(field: TextField, document: FieldDocument): string {
  const { instruction } = field
  const bookmark = document.bookmarks.find(instruction.args[0] ?? '')
  const place = placeOfBookmark(bookmark)
  if (!bookmark || !place) return noBookmarkText()
  const pageNumber = pageNumberOf(bookmark, document, instruction.argumentsOf('*')) ?? ''
  if (!instruction.has('p')) return pageNumber
  const run = lastRunOf(field)
  const fieldPlace = run?.paragraph && layoutPlaceOf(run, run.paragraph)
  if (!run || fieldPlace?.page !== place.page) return translate('on page ') + pageNumber
  const isOnOneLine = isNear(fieldPlace.y, place.y)
  const isAbove = isOnOneLine
    ? place.x < fieldPlace.x || (place.x === fieldPlace.x && document.fields.compare(bookmark.start, run) < 0)
    : place.y < fieldPlace.y
  return translate(isAbove ? 'above' : 'below')
}

/** Returns "above" or "below" in the user's language, or "" if the field and the bookmark are in different texts. */
function calcRefAboveBelow(field: TextField, bookmark: Bookmark | undefined, document: FieldDocument): string {
  const run = lastRunOf(field)
  const { start } = bookmark ?? {}
  if (!start?.paragraph || !run?.paragraph) return ''
  if (document.getPart(start.paragraph) !== document.getPart(run.paragraph)) return ''
  return translate(document.fields.compare(start, run) <= 0 ? 'above' : 'below')
}

/** Returns the number of a note, or its position relative to the field, as the content of a paragraph. */
export function calcNoteRefResult(field: TextField, document: FieldDocument): ResultParagraph {
  const { instruction } = field
  const bookmark = document.bookmarks.find(instruction.args[0] ?? '')
  const reference = bookmark && findNoteReference(bookmark, document)
  if (!bookmark || !reference || !field.paragraph) return resultOf(noBookmarkText())
  const isNear = instruction.has('p') ? calcRefAboveBelow(field, bookmark, document) : undefined
  if (isNear !== undefined && isInSamePart(field, bookmark, document)) return resultOf(isNear)
  return resultOf(document.getNoteNumber(reference), instruction.has('f') ? superscript : undefined)
}

const superscript = new CRunProps({ VertAlign: VertAlign.SuperScript }).share()

function isInSamePart(field: TextField, { start }: Bookmark, document: FieldDocument): boolean {
  const { paragraph } = field
  const isInMargin = (other: CParagraph | undefined): boolean =>
    other !== undefined && ['header', 'footer'].includes(document.getPart(other).kind)
  return isInMargin(paragraph) === isInMargin(start.paragraph)
}

function resultOf(text: string, pr?: Readonly<CRunProps>): ResultParagraph {
  return { items: text === '' ? [] : [createTextRun(text, pr)] }
}

function findNoteReference(bookmark: Bookmark, document: FieldDocument): CRunElement | undefined {
  const range = { ...bookmark, isInside: false }
  for (const { content } of paragraphsBetween(bookmark, document)) {
    for (const run of runsInside(content, range)) {
      const reference = isMarkedRemoved(run) ? undefined : run.elements.find(({ kind }) => noteReferences.has(kind))
      if (reference) return reference
    }
  }
  return undefined
}

const noteReferences: ReadonlySet<number> = new Set([RunElementKind.FootnoteReference, RunElementKind.EndnoteReference])

/** Returns the paragraphs from the one with the start mark to the one with the end mark. */
function paragraphsBetween({ start, end }: Bookmark, document: FieldDocument): readonly CParagraph[] {
  if (!start.paragraph || !end.paragraph) return []
  if (start.paragraph === end.paragraph) return [start.paragraph]
  if (start.paragraph.parent?.holder) return paragraphsOfBox(start.paragraph, end.paragraph)
  const { paragraphs, otherParagraphs, fields } = document
  const isInBody = fields.indexOf(start.paragraph) >= 0
  const texts = isInBody ? paragraphs : otherParagraphs
  const first = isInBody ? fields.indexOf(start.paragraph) : texts.indexOf(start.paragraph)
  return texts.slice(first, (isInBody ? fields.indexOf(end.paragraph) : texts.indexOf(end.paragraph)) + 1)
}

/**
 * Returns the paragraphs from `first` to `last` in the text of a drawing. The document's lists of paragraphs don't
 * contain them.
 */
function paragraphsOfBox(first: CParagraph, last: CParagraph): readonly CParagraph[] {
  const found: CParagraph[] = []
  for (let next: CDocElementBase | undefined = first; next; next = next.next) {
    if (next instanceof CParagraph) found.push(next)
    if (next === last) return found
  }
  return []
}

/** State of a walk from one mark of a bookmark to the other, across paragraphs. */
interface MarkedRange extends Bookmark {
  isInside: boolean
}

function pass(range: MarkedRange, item: ParagraphItem): void {
  if (item === range.start) range.isInside = true
  else if (item === range.end) range.isInside = false
}

function* runsInside(items: readonly ParagraphItem[], range: MarkedRange): Generator<CTextRun> {
  for (const item of items) {
    pass(range, item)
    if (isTextRun(item)) {
      if (range.isInside) yield item
    } else if (isItemParent(item)) {
      yield* runsInside(item.content, range)
    }
  }
}

/**
 * Returns copies of the content of a bookmark, for use in other paragraphs. Marks, notes and removed text are left out.
 * Fields are replaced by the text of their results, because they would be counted twice otherwise.
 */
function copyMarked(bookmark: Bookmark, document: FieldDocument): readonly ResultParagraph[] {
  const range = { ...bookmark, isInside: false }
  const paragraphs = paragraphsBetween(bookmark, document)
  const copies: ResultParagraph[] = []
  let joined: readonly ParagraphItem[] = []
  for (const { content, pr, reviewInfo } of paragraphs) {
    const items = [...joined, ...copyItems(content, range)]
    const isLast = !range.isInside
    // A paragraph whose mark is removed continues in the next one.
    joined = reviewInfo?.Type === ReviewType.Removed && !isLast ? items : []
    if (joined === items) continue
    copies.push(copies.length === 0 || isLast ? { items } : { items, pr: copyWithoutChange(pr).share() })
  }
  return copies
}

function copyItems(items: readonly ParagraphItem[], range: MarkedRange): readonly ParagraphItem[] {
  return items.flatMap((item): readonly ParagraphItem[] => {
    pass(range, item)
    const { hasOwnText } = item
    if (item instanceof CInlineContainer && !hasOwnText) {
      const inner = copyItems(item.content, range)
      return item instanceof CSimpleField || inner.length === 0 ? inner : [item.createAlike().fill(inner)]
    }
    if (!range.isInside) return []
    if (!isTextRun(item)) {
      const copy = textOfItem(item) === '' ? undefined : item.copy({ withoutRemoved: true })
      return copy ? [copy] : []
    }
    if (isMarkedRemoved(item)) return []
    const copy = new CTextRun()
    copy.pr = copyWithoutChange(item.pr).share()
    copy.fill(item.elements.filter(({ kind }) => !leftOut.has(kind)).map(element => element.copy()))
    return copy.isEmpty() ? [] : [copy]
  })
}

const leftOut: ReadonlySet<number> = new Set([
  ...noteReferences,
  RunElementKind.FootnoteMark,
  RunElementKind.EndnoteMark,
  RunElementKind.ParagraphEnd,
  RunElementKind.MoveMark,
  RunElementKind.FieldChar,
  RunElementKind.InstructionText,
])

/** Returns the result of a reference to a bookmark: the bookmark's text, its paragraph number or its position. */
export function calcRefResult(field: TextField, document: FieldDocument): FieldResult {
  const reader = instructionReader(
    field instanceof CSimpleField ? getSimpleFieldInstruction(field) : field.instructionText,
  )
  readToken(reader)
  const ref = parseRefInstruction(reader)
  const bookmark = document.bookmarks.find(ref.bookmark)
  if (!bookmark?.start.paragraph || isInside(field, bookmark, document)) return noBookmarkText()
  const where = ref.withAboveBelow ? calcRefAboveBelow(field, bookmark, document) : ''
  if (ref.paragraphNumber) {
    const number = paragraphNumberText(bookmark.start.paragraph, ref.paragraphNumber, field.paragraph, ref.separator)
    return formatFieldText([number, where].filter(Boolean).join(' '), ref.formats)
  }
  if (ref.withAboveBelow) return formatFieldText(where, ref.formats)
  const copies = copyMarked(bookmark, document)
  // Only plain text can have a different format from the original.
  return ref.formats.length > 0 && isPlainText(copies) ? formatFieldValue(textOfResult(copies), ref.formats) : copies
}

function isPlainText([first, ...others]: readonly ResultParagraph[]): boolean {
  return first !== undefined && others.length === 0 && first.items.every(isPlainRun)
}

function isInside(field: TextField, { start, end }: Bookmark, document: FieldDocument): boolean {
  const run = lastRunOf(field)
  return run !== undefined && document.fields.compare(start, run) < 0 && document.fields.compare(end, run) > 0
}

/**
 * Returns the number of a paragraph in its list, or "0" if it has none. `full` adds the numbers of the levels above,
 * `relative` only those that the paragraph doesn't have in common with `from`. `separator` replaces the dots between
 * the numbers.
 */
export function paragraphNumberText(
  paragraph: CParagraph,
  mode: 'own' | 'full' | 'relative',
  from?: CParagraph,
  separator?: string,
): string {
  const number = listNumberOf(paragraph)
  if (!number) return '0'
  const first = mode === 'relative' && from ? sharedLevels(number, listNumberOf(from)) : 0
  const parts: string[] = []
  for (let level = number.level; level >= first;) {
    const { text, lowest } = levelNumberText(number, level, first)
    parts.unshift(text)
    if (mode === 'own') break
    level = lowest - 1
  }
  if (separator === undefined) return parts.join('').replace(/\.$/, '')
  return parts.map(part => part.replace(/\.$/, '').replaceAll('.', separator)).join(separator)
}

interface ListNumber {
  readonly list: CListInstance
  readonly level: number
  readonly numbers: readonly number[]
}

function listNumberOf(paragraph: CParagraph): ListNumber | undefined {
  const { NumPr: reference } = compiledProps(paragraph).ParaPr
  const list = surroundingsOf(paragraph).numbering?.findList(reference)
  const numbers = paragraph.parent?.getNumbers?.(paragraph)
  const level = reference?.Lvl ?? 0
  const { Format: format } = list?.getLevel(level) ?? {}
  if (!list || !numbers || format === undefined || isFormatWithoutNumber(format)) return undefined
  return { list, level, numbers }
}

/**
 * Returns the number of levels, from the highest one on, whose numbers are the same in both paragraphs. The first
 * paragraph's own level never counts.
 */
function sharedLevels({ list, level, numbers }: ListNumber, other: ListNumber | undefined): number {
  if (other?.list !== list) return 0
  let count = 0
  while (count < level && count <= other.level && numbers[count] === other.numbers[count]) count++
  return count
}

/**
 * Returns the marker of a level, without the numbers of levels before `first`. `lowest` is the smallest index of a
 * level whose number the marker contains.
 */
function levelNumberText(
  { list, numbers }: ListNumber,
  level: number,
  first: number,
): { readonly text: string; readonly lowest: number } {
  const { LvlText: items = [] } = list.getLevel(level)
  const shown = items.filter(item => typeof item === 'number')
  const isCut = shown.some(item => item < first)
  const start = isCut ? items.findIndex(item => typeof item === 'number' && item >= first) : 0
  const text = items.slice(Math.max(start, 0)).map(item => {
    const { Format: format } = typeof item === 'number' ? list.getLevel(item) : {}
    return typeof item === 'number' ? formatListNumber(numbers[item] ?? 0, format ?? NumberingFormat.decimal) : item
  })
  return { text: text.join(''), lowest: Math.min(level, ...shown) }
}
