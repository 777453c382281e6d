import { createGuid } from '../../common/base/guid'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { replaceItem } from '../../word/text/containers/item-rows'
import { CSimpleField } from '../../word/text/containers/simple-field'
import { getContentPos } from '../../word/text/cursor/paragraph-selection'
import { placeAt } from '../../word/text/cursor/text-walk'
import { createTextRun } from '../../word/text/fields/field-result'
import type { ItemParent } from '../../word/text/item-contract'
import { correctContent, moveCursorTo } from '../../word/text/paragraph/content-correction'
import type { CRunProps } from '../../word/text/props/run-props'
import { addText, clearRun } from '../../word/text/run/run-content'
import { isItemParent, runsOf } from '../../word/text/paragraph/paragraph-content'
import { dateTimeText } from './date-time-texts'

const slideNumber = 'slidenum'
const dateTime = 'datetime'

/** What is written while nobody knows on which slide the field stands. */
const unknownNumber = '‹#›'

/** A text that the program keeps up to date: the number of the slide ("slidenum"), or the date ("datetime1" to "datetime13"). */
export function createSlideField(kind: string, pr?: Readonly<CRunProps>): CSimpleField {
  const field = new CSimpleField()
  field.args = [kind, `{${createGuid()}}`]
  return field.fill([createTextRun(kind === slideNumber ? unknownNumber : dateTimeText(kind, pr?.Lang.Val), pr)])
}

/** Undefined for other fields. */
export function slideFieldKind({ args: [kind = ''] }: CSimpleField): string | undefined {
  return kind === slideNumber || kind.startsWith(dateTime) ? kind : undefined
}

/** Also those in links. */
function* slideFieldsIn({ content }: ItemParent): Generator<readonly [field: CSimpleField, kind: string]> {
  for (const item of content) {
    const kind = item instanceof CSimpleField ? slideFieldKind(item) : undefined
    if (kind !== undefined) yield [item as CSimpleField, kind]
    else if (isItemParent(item)) yield* slideFieldsIn(item)
  }
}

function* slideFieldsOf(
  drawings: Iterable<GraphicObjectBase>,
): Generator<readonly [field: CSimpleField, kind: string]> {
  for (const drawing of drawings) {
    for (const paragraph of drawing.getParagraphs?.() ?? []) yield* slideFieldsIn(paragraph)
  }
}

/** What the program has written into fields last. Where one says something else, somebody has edited it. */
const writtenTexts = new WeakMap<CSimpleField, string>()

function textIn(field: CSimpleField): string {
  const request = { text: '' as string | undefined }
  field.collectText(request)
  return request.text ?? ''
}

/**
 * Part of a step that has changed text. A field that has lost letters goes as a whole: what is left of it would be written anew.
 * One that has got others becomes ordinary text.
 */
export function settleEditedFields(drawings: Iterable<GraphicObjectBase>): void {
  for (const [field] of [...slideFieldsOf(drawings)]) {
    const written = writtenTexts.get(field)
    const text = textIn(field)
    if (written !== undefined && text !== written) replaceField(field, text.length < written.length ? '' : text)
  }
}

/** The text stands in a run of its own: that of the field says something else where others have it. */
function replaceField(field: CSimpleField, text: string): void {
  const { paragraph } = field
  const runs = [...runsOf(field)]
  const cursor = paragraph && placeAt(paragraph, getContentPos(paragraph))
  const index = cursor ? runs.indexOf(cursor.run) : -1
  const run = createTextRun(text, runs[0]?.pr)
  replaceItem(field, [run])
  if (!paragraph) return
  if (cursor && index >= 0) {
    const before = runs.slice(0, index).reduce((length, { elements }) => length + elements.length, 0)
    moveCursorTo(paragraph, { run, position: Math.min(before + cursor.position, run.elements.length) })
  }
  correctContent(paragraph)
}

/**
 * Writes what the fields in the drawings show now. That is no change of the document: it follows from the place of the slide and
 * the day. Answers whether some field shows the number.
 */
export function renewFields(drawings: Iterable<GraphicObjectBase>, number: number | undefined): boolean {
  let hasNumber = false
  for (const [field, kind] of slideFieldsOf(drawings)) {
    if (kind === slideNumber) hasNumber = true
    const [run, ...others] = runsOf(field)
    if (!run) continue
    const text =
      kind === slideNumber
        ? number === undefined
          ? unknownNumber
          : String(number)
        : dateTimeText(kind, run.pr.Lang.Val)
    writtenTexts.set(field, text)
    if (textIn(field) === text) continue
    runWithoutHistory(() => {
      for (const other of others) clearRun(other)
      clearRun(run)
      addText(run, text)
    })
  }
  return hasNumber
}
