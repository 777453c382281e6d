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
import { insertContentItems, runsOf } from '../paragraph/paragraph-content'
import { appendParagraph, splitParagraph } from '../paragraph/split-join'
import { contentPosOf, elementBehind, type TextPlace } from '../cursor/text-walk'
import { ReviewType } from '../props/review-info'
import { runWithoutTrackedRevisions } from '../props/track-changes-state'
import type { CRunProps } from '../props/run-props'
import { Character } from '../run/character-classes'
import { runElements } from '../run/run-changes'
import { removeItems } from '../run/run-content'
import type { CRunElement } from '../run/run-element'
import { CTextRun } from '../run/text-run'
import type { CFieldCharGroup } from './complex-field'
import { CFieldChar, CFieldInstrText } from './field-char'
import { fieldDocument, type FieldDocument } from './field-document'
import { collectFields, collectFieldsOf, type TextField } from './field-manager'
import { createTextRun, type FieldResult, type ResultParagraph } from './field-result'
import { calcFieldContent } from './field-results'
import { FieldKind } from './instruction-rows'
import { createPageResult, isShownByPage } from './page-results'

/**
 * Computes what the field shows, and puts it in the place of the old result. False: there was nothing to compute, and the old
 * one stays. A result is nobody's edit, so that it is never tracked.
 */
export function updateField(field: TextField): boolean {
  return runWithoutTrackedRevisions(() => {
    const result = calcFieldContent(field)
    if (result === undefined) return false
    return field instanceof CSimpleField ? replaceSimpleResult(field, result) : replaceResult(field, result)
  })
}

/** Updates fields one after the other. What the user has selected stays selected. Answers how many had a result. */
export function updateFields(fields: readonly TextField[]): number {
  const selection = fieldDocument?.saveSelection()
  const updated = fields.filter(updateField).length
  fieldDocument?.restoreSelection(selection)
  return updated
}

/** Updates only the page numbers of a table of contents, which are right after the layout. Answers how many there are. */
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

/** Changes what the field shows. False where that can't be done. */
export function replaceResult(field: CFieldCharGroup, result: FieldResult): boolean {
  const { end } = field
  if (!end?.run) return false
  if (!field.separator) runElements.insert(end.run, indexOf(end.run, end), [new CFieldChar('separator')])
  // What is shown is another on each page.
  if (field.hidesResult && stretchesOfResult(field).length > 0) return true
  const parts = typeof result === 'string' ? [{ items: formatText(result, field) }] : result
  const [only] = parts.length === 1 && elementsOfResult(field).length === 1 ? parts : []
  if (only && showsAlready(stretchesOfResult(field).map(elementsOf), only.items)) return true
  if (!clearResult(field)) return false
  const { run } = field.separator ?? {}
  const paragraph = run?.paragraph
  const [first, ...others] = parts
  if (!run || !paragraph || !first) return false
  // A field that may still be rejected takes its result along.
  const { reviewInfo } = run
  if (reviewInfo?.Type === ReviewType.Added) {
    for (const added of runsOf({ content: parts.flatMap(({ items }) => items) })) added.reviewInfo = reviewInfo
  }
  const start = { run, position: run.elements.findIndex(element => element === field.separator) + 1 }
  if (others.length === 0) insertAtPlace(start, first.items)
  else if (fieldDocument) insertParagraphs(start, paragraph, parts, fieldDocument)
  else return false
  if (first.pr) paragraphProps.set(paragraph, first.pr)
  correctContent(paragraph)
  return true
}

function elementsOf({ run, position, count }: TextStretch): FormattedText {
  return { pr: run.pr, elements: run.elements.slice(position, position + count) }
}

type FormattedText = Pick<CTextRun, 'pr' | 'elements'>

/** The text is the same, and looks the same: then nothing changes, and there is nothing to undo. */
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

/** Numbers of pages are told apart from all characters. */
function codeOf({ codePoint, kind }: CRunElement): number | undefined {
  return kind === RunElementKind.PageNumber || kind === RunElementKind.PageCount ? -kind : codePoint
}

/** The first part goes on behind the separator, the last one is followed by the end of the field. */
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
  splitParagraph(paragraph, last)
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
  document.insertParagraphs(paragraph, [...between, last])
}

/** What stands between the separator and the end of a field, run by run. */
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

interface TextStretch extends TextPlace {
  readonly count: number
}

function indexOf({ elements }: CTextRun, wanted: CFieldChar): number {
  return elements.findIndex(element => element === wanted)
}

/** Paragraphs and tables, from that with the separator to that with the end. */
function elementsOfResult({ separator, end }: CFieldCharGroup): readonly CDocElementBase[] {
  const last = end?.run?.paragraph
  const elements: CDocElementBase[] = []
  for (let next: CDocElementBase | undefined = separator?.run?.paragraph; next; next = next.next) {
    elements.push(next)
    if (next === last) return elements
  }
  return []
}

/** False when the field reaches over elements that nobody can take out. */
function clearResult(field: CFieldCharGroup): boolean {
  const [first, ...others] = elementsOfResult(field)
  const last = others.at(-1)
  if (others.length > 0 && !fieldDocument) return false
  for (const { run, position, count } of stretchesOfResult(field)) removeItems(run, position, count)
  if (first instanceof CParagraph && last instanceof CParagraph) {
    appendParagraph(first, last)
    fieldDocument?.removeElements(others)
  }
  return true
}

/** Text in the formatting that the field asks for. */
function formatText(text: string, field: TextField): readonly ParagraphItem[] {
  const formats = field.instruction.allGiven('*').map(format => format.toUpperCase())
  const ofField = field instanceof CSimpleField ? [...runsOf(field)][0]?.pr : field.begin.run?.pr
  if (text === '') return []
  if (formats.includes('CHARFORMAT')) return [createTextRun(text, formatOfKeyword(field) ?? ofField)]
  const old = formats.includes('MERGEFORMAT') ? formatOfWords(field) : []
  if (old.length === 0) return [createTextRun(text, ofField)]
  // Each word looks like the one that stood in its place.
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
