import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { addToContent, removeFromContent } from '../containers/container-items'
import { insertAtPlace } from '../containers/item-rows'
import { CSimpleField } from '../containers/simple-field'
import { RunElementKind, type ParagraphItem } from '../item-contract'
import { correctContent, setContentPos } from '../paragraph/content-correction'
import { isTextRun } from '../cursor/content-pos'
import type { CDocElementBase } from '../paragraph/doc-element-base'
import { CParagraph } from '../paragraph/paragraph'
import { paragraphProps } from '../paragraph/paragraph-changes'
import { endRunOf, insertContentItems, runsOf } from '../paragraph/paragraph-content'
import { appendParagraph, splitParagraph } from '../paragraph/split-join'
import { contentPosOf, elementBehind, type TextPlace } from '../cursor/text-walk'
import { ReviewType } from '../props/review-info'
import { runWithoutTrackedRevisions } from '../props/track-changes-state'
import type { CRunProps } from '../props/run-props'
import { Character } from '../run/character-classes'
import { runElements, runReviewInfo } from '../run/run-changes'
import { removeItems } from '../run/run-content'
import type { CRunElement } from '../run/run-element'
import { isMarkedRemoved } from '../run/run-review'
import { CTextRun } from '../run/text-run'
import type { CFieldCharGroup } from './complex-field'
import { CFieldChar, CFieldInstrText } from './field-char'
import { currentDocument, type FieldDocument } from './field-document'
import { collectFields, collectFieldsOf, type TextField } from './field-manager'
import { createTextRun, type FieldResult, type ResultParagraph } from './field-result'
import { calcFieldContent } from './field-results'
import { FieldKind } from './instruction-rows'
import { createPageResult, isShownByPage } from './page-results'

/**
 * Calculates the result of a field and replaces the old one. Returns false if there is nothing to calculate, or if the
 * old result can't be replaced. The change is never tracked, because it isn't a user's edit.
 */
export function updateField(field: TextField): boolean {
  return runWithoutTrackedRevisions(() => {
    const result = calcFieldContent(field)
    if (result === undefined) return false
    return field instanceof CSimpleField ? replaceSimpleResult(field, result) : replaceResult(field, result)
  })
}

/**
 * Updates fields one after the other and keeps the user's selection. Returns the number of fields that had a result.
 */
export function updateFields(fields: readonly TextField[]): number {
  const selection = currentDocument?.saveSelection()
  const updated = fields.filter(updateField).length
  currentDocument?.restoreSelection(selection)
  return updated
}

/**
 * Updates only the page numbers of a table of contents, which are only known after the layout. Returns how many of them
 * had a result.
 */
export function updateContentsPages(contents: TextField): number {
  const inner =
    contents instanceof CSimpleField
      ? collectFields(contents.content)
      : stretchesOfResult(contents).flatMap(({ run, position, count }) =>
          collectFieldsOf(run.elements.slice(position, position + count)),
        )
  return updateFields(inner.filter(({ instruction }) => instruction.kind === FieldKind.PageRef))
}

function replaceSimpleResult(field: CSimpleField, result: FieldResult): boolean {
  const [first] = runsOf(field)
  const items = isShownByPage(field)
    ? [createPageResult(field.kind, first?.pr)]
    : typeof result === 'string'
      ? formatText(result, field)
      : result.flatMap(({ items: inner }, i) => (i > 0 ? [createTextRun(' '), ...inner] : inner))
  if (showsAlready([...runsOf(field)], items)) return true
  removeFromContent(field, 0)
  addToContent(field, 0, items.length > 0 ? items : [createTextRun('', first?.pr)])
  return true
}

/** Replaces the result of a field. Returns false if that isn't possible. */
export function replaceResult(field: CFieldCharGroup, result: FieldResult): boolean {
  const { end } = field
  if (!end?.run) return false
  if (!field.separator) runElements.insert(end.run, indexOf(end.run, end), [new CFieldChar('separator')])
  // The field shows a different text on each page, so its stored result can stay.
  if (field.hidesResult && stretchesOfResult(field).length > 0) return true
  const parts = typeof result === 'string' ? [{ items: formatText(result, field) }] : result
  const [only] = parts.length === 1 && elementsOfResult(field).length === 1 ? parts : []
  if (only && showsAlready(stretchesOfResult(field).map(elementsOf), only.items)) return true
  if (!clearResult(field)) return false
  const { run } = field.separator ?? {}
  const paragraph = run?.paragraph
  const [first, ...others] = parts
  if (!run || !paragraph || !first) return false
  // If the field is a tracked insertion that can still be rejected, its result becomes part of the insertion.
  const { reviewInfo } = run
  if (reviewInfo?.Type === ReviewType.Added) {
    for (const added of runsOf({ content: parts.flatMap(({ items }) => items) })) added.reviewInfo = reviewInfo
  }
  const start = { run, position: run.elements.findIndex(element => element === field.separator) + 1 }
  if (others.length === 0) insertAtPlace(start, first.items)
  else if (currentDocument) insertParagraphs(start, paragraph, parts, currentDocument)
  else return false
  if (first.pr) paragraphProps.set(paragraph, first.pr)
  correctContent(paragraph)
  return true
}

function elementsOf({ run, position, count }: TextStretch): FormattedText {
  return { pr: run.pr, elements: run.elements.slice(position, position + count) }
}

type FormattedText = Pick<CTextRun, 'pr' | 'elements'>

/**
 * Whether the text already has these characters and formatting. Nothing is changed then, so there is nothing to undo.
 */
function showsAlready(shown: readonly FormattedText[], items: readonly ParagraphItem[]): boolean {
  const [old, next] = [shown, items.filter(isTextRun)].map(charactersOf)
  return (
    items.every(isTextRun) &&
    old?.length === next?.length &&
    old?.every(({ code, pr }, i) => {
      const other = next?.[i]
      return code !== undefined && code === other?.code && (pr === other.pr || pr.isEqual(other.pr))
    }) === true
  )
}

function charactersOf(texts: readonly FormattedText[]) {
  return texts.flatMap(({ pr, elements }) => elements.map(element => ({ code: codeOf(element), pr })))
}

/** Returns the code of a character. Page numbers get negative codes, which no character has. */
function codeOf({ codePoint, kind }: CRunElement): number | undefined {
  return kind === RunElementKind.PageNumber || kind === RunElementKind.PageCount ? -kind : codePoint
}

/**
 * Inserts a result with several paragraphs. The first part follows the separator, and the last part is followed by the
 * end of the field.
 */
function insertParagraphs(
  start: TextPlace,
  paragraph: CParagraph,
  parts: readonly ResultParagraph[],
  document: FieldDocument,
): void {
  const { isInDocument, parent } = paragraph
  const create = (): CParagraph => new CParagraph(parent, { isInDocument })
  const position = contentPosOf(start)
  if (position) setContentPos(paragraph, position, { isExact: true })
  const last = create()
  splitParagraph(paragraph, last, { isExact: true })
  const between = parts.slice(1, -1).map(({ items, pr }) => {
    const added = create()
    runWithoutHistory(() => {
      added.pr = pr ?? paragraph.pr
      added.fill(items)
      correctContent(added)
    })
    return added
  })
  insertContentItems(paragraph, paragraph.content.length - 1, parts[0]?.items ?? [])
  insertContentItems(last, 0, parts.at(-1)?.items ?? [])
  const { pr } = parts.at(-1) ?? {}
  if (pr) paragraphProps.set(last, pr)
  correctContent(last)
  const { reviewInfo } = start.run
  if (reviewInfo?.Type === ReviewType.Added) {
    for (const mark of [paragraph, ...between].flatMap(added => endRunOf(added) ?? [])) {
      runReviewInfo.set(mark, reviewInfo)
    }
  }
  document.insertParagraphs(paragraph, [...between, last])
}

/** Returns the elements between the separator and the end of a field, as one range for each run. */
export function stretchesOfResult(field: CFieldCharGroup): readonly TextStretch[] {
  const { separator, end } = field
  const stretches: TextStretch[] = []
  let isInside = false
  for (const element of elementsOfResult(field)) {
    if (!(element instanceof CParagraph)) continue
    for (const run of runsOf(element)) {
      const start = run === separator?.run ? indexOf(run, separator) + 1 : 0
      isInside ||= run === separator?.run
      const last = run === end?.run ? indexOf(run, end) : run.lastPosition
      if (isInside && last > start) stretches.push({ run, position: start, count: last - start })
      if (run === end?.run) return stretches
    }
  }
  return stretches
}

/** Returns the characters in the result of a field, without those that are marked as removed. */
export function shownTextOf(field: CFieldCharGroup): string {
  return stretchesOfResult(field)
    .filter(({ run }) => !isMarkedRemoved(run))
    .flatMap(({ run, position, count }) => run.elements.slice(position, position + count))
    .map(({ codePoint }) => (codePoint === undefined ? '' : String.fromCodePoint(codePoint)))
    .join('')
}

interface TextStretch extends TextPlace {
  readonly count: number
}

function indexOf({ elements }: CTextRun, character: CFieldChar): number {
  return elements.findIndex(element => element === character)
}

/** Returns the paragraphs and tables from the one with the separator to the one with the end. */
function elementsOfResult({ separator, end }: CFieldCharGroup): readonly CDocElementBase[] {
  const last = end?.run?.paragraph
  const elements: CDocElementBase[] = []
  for (let next: CDocElementBase | undefined = separator?.run?.paragraph; next; next = next.next) {
    elements.push(next)
    if (next === last) return elements
  }
  return []
}

/**
 * Removes the result of a field. Returns false if the result has several paragraphs but there is no document that can
 * remove them.
 */
function clearResult(field: CFieldCharGroup): boolean {
  const [first, ...others] = elementsOfResult(field)
  const last = others.at(-1)
  if (others.length > 0 && !currentDocument) return false
  for (const { run, position, count } of stretchesOfResult(field)) removeItems(run, position, count)
  if (first instanceof CParagraph && last instanceof CParagraph) {
    appendParagraph(first, last)
    currentDocument?.removeElements(others)
  }
  return true
}

/** Creates runs for a text with the formatting that the field defines. */
function formatText(text: string, field: TextField): readonly ParagraphItem[] {
  const formats = field.instruction.argumentsOf('*').map(format => format.toUpperCase())
  const ofField = field instanceof CSimpleField ? [...runsOf(field)][0]?.pr : field.begin.run?.pr
  if (text === '') return []
  if (formats.includes('CHARFORMAT')) return [createTextRun(text, formatOfKeyword(field) ?? ofField)]
  const old = formats.includes('MERGEFORMAT') ? formatOfWords(field) : []
  if (old.length === 0) return [createTextRun(text, ofField)]
  // Each word gets the formatting of the old word at the same position.
  const words = text.match(/\s*\S+\s*$|\s*\S+/g) ?? [text]
  return words.map((word, i) => createTextRun(word, old[i] ?? old.at(-1)))
}

function formatOfKeyword(field: TextField): Readonly<CRunProps> | undefined {
  if (field instanceof CSimpleField || !field.begin.run) return undefined
  const { run } = field.begin
  for (let next = elementBehind({ run, position: indexOf(run, field.begin) + 1 }); next;) {
    if (next.element instanceof CFieldInstrText && next.element.instructionCode !== Character.Space) return next.run.pr
    next = elementBehind({ run: next.run, position: next.position + 1 })
  }
  return undefined
}

function formatOfWords(field: TextField): readonly Readonly<CRunProps>[] {
  const stretches =
    field instanceof CSimpleField
      ? [...runsOf(field)].map(run => ({ run, position: 0, count: run.elements.length }))
      : stretchesOfResult(field)
  const formats: Readonly<CRunProps>[] = []
  let isInWord = false
  for (const { run, position, count } of stretches) {
    for (const element of run.elements.slice(position, position + count)) {
      const isLetter = element.kind === RunElementKind.Text
      if (isLetter && !isInWord) formats.push(run.pr)
      isInWord = isLetter
    }
  }
  return formats
}
