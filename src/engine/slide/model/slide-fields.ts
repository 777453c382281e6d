import { createGuid } from '../../common/base/guid'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { replaceItem } from '../../word/text/containers/item-rows'
import { CSimpleField } from '../../word/text/containers/simple-field'
import { cursorPlace } from '../../word/text/cursor/text-walk'
import { createTextRun } from '../../word/text/fields/field-result'
import type { ItemParent } from '../../word/text/item-contract'
import { correctContent, moveCursorTo } from '../../word/text/paragraph/content-correction'
import type { CRunProps } from '../../word/text/props/run-props'
import { addText, clearRun } from '../../word/text/run/run-content'
import { isItemParent, runsOf } from '../../word/text/paragraph/paragraph-content'
import { dateTimeText } from './date-time-texts'

const slideNumber = 'slidenum'
const dateTime = 'datetime'

/** Text of a slide number field while its slide is not known. */
const unknownNumber = '‹#›'

/** Creates a field with the number of the slide ("slidenum") or the current date ("datetime1" to "datetime13"). */
export function createSlideField(kind: string, pr?: Readonly<CRunProps>): CSimpleField {
  const field = new CSimpleField()
  field.args = [kind, `{${createGuid()}}`]
  return field.fill([createTextRun(kind === slideNumber ? unknownNumber : dateTimeText(kind, pr?.Lang.Val), pr)])
}

/** Returns the kind of a slide field, such as "slidenum" or "datetime1", or undefined for other fields. */
export function slideFieldKind({ args: [kind = ''] }: CSimpleField): string | undefined {
  return kind === slideNumber || kind.startsWith(dateTime) ? kind : undefined
}

/** Finds all slide fields in a paragraph, also inside links. */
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

/**
 * The text that was last written into each field automatically. If a field contains a different text, the user has
 * edited it.
 */
const writtenTexts = new WeakMap<CSimpleField, string>()

function textIn(field: CSimpleField): string {
  const request = { text: '' as string | undefined }
  field.collectText(request)
  return request.text ?? ''
}

/**
 * Replaces fields whose text the user has edited with ordinary text. A field that has become shorter is removed
 * completely, because the rest of it would be updated again. Must be called within the undo step that has changed the
 * text.
 */
export function settleEditedFields(drawings: Iterable<GraphicObjectBase>): void {
  for (const [field] of [...slideFieldsOf(drawings)]) {
    const written = writtenTexts.get(field)
    const text = textIn(field)
    if (written !== undefined && text !== written) replaceField(field, text.length < written.length ? '' : text)
  }
}

/**
 * Replaces a field with a new run of text. The run of the field can't be kept, because other users can have a different
 * text in it.
 */
function replaceField(field: CSimpleField, text: string): void {
  const { paragraph } = field
  const runs = [...runsOf(field)]
  const cursor = paragraph && cursorPlace(paragraph)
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
 * Updates the slide numbers and dates in drawings. This is not a change of the document, because it only depends on the
 * position of the slide and the date. Returns whether any field shows the slide number.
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
