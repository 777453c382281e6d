import { createGuid } from '../../common/base/guid'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CSimpleField } from '../../word/text/containers/simple-field'
import { createTextRun } from '../../word/text/fields/field-result'
import type { CRunProps } from '../../word/text/props/run-props'
import { addText, clearRun } from '../../word/text/run/run-content'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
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

function* slideFieldsOf(
  drawings: Iterable<GraphicObjectBase>,
): Generator<readonly [field: CSimpleField, kind: string]> {
  for (const drawing of drawings) {
    for (const { content } of drawing.getParagraphs?.() ?? []) {
      for (const item of content) {
        const kind = item instanceof CSimpleField ? slideFieldKind(item) : undefined
        if (kind !== undefined) yield [item as CSimpleField, kind]
      }
    }
  }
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
    const request = { text: '' as string | undefined }
    field.collectText(request)
    if (request.text === text) continue
    runWithoutHistory(() => {
      for (const other of others) clearRun(other)
      clearRun(run)
      addText(run, text)
    })
  }
  return hasNumber
}
