/*
 * Checks, one field at a time, that setting, copying and clearing the formatting of paragraphs and
 * runs can be undone and touches the right fields. Each case builds a record around one field,
 * runs the recorded steps and compares the properties obtained for each step. The field lists
 * `formattingFields` and `lookFields` decide which outcome is expected.
 */
import { describe, expect, test } from 'vitest'
import { recordWith, undoneSteps } from '../../../../test/random-records'
import type { Field, FieldRecord } from '../../common/base/records/records'
import { TestContainer } from './paragraph/container.test-model'
import { textParagraph } from './paragraph/paragraph.test-model'
import { setPr } from './paragraph/paragraph-setters'
import { clearParagraphFormatting, setFromRecord } from './paragraph/paragraph-style'
import { listRef } from './props/list-ref'
import { CParagraphProps, formattingFields } from './props/paragraph-props'
import { CReviewInfo } from './props/review-info'
import { allFonts } from './props/run-fonts'
import { CRunProps, lookFields } from './props/run-props'
import { CShading, ShdClear } from './props/shading-border-measure'
import { changedRunProps, clearedLook, setRunProps } from './run/run-formatting'
import { CTextRun } from './run/text-run'

/** Fixed values for properties whose random values some operations would treat as missing or as another value. */
const givenValues = new Map<string, unknown>([
  ['NumPr', listRef('7', 2)],
  ['RFonts', allFonts('Arimo')],
  ['Shd', new CShading({ Value: ShdClear })],
])

/**
 * Compares a single field. Identity settles primitives and two missing values; objects are left to
 * the kind of the field. A value missing on one side only counts as different.
 */
function isSameIn(field: Field, record: FieldRecord | undefined, other: FieldRecord): boolean {
  const [value, otherValue] = [record && field.get(record), field.get(other)]
  const isObject = typeof value === 'object' && typeof otherValue === 'object'
  return value === otherValue || (isObject && field.kind.isSame(value, otherValue, true))
}

describe('sets, copies and clears a paragraph property, with undo', () => {
  const container = new TestContainer()

  test.each(CParagraphProps.fields.map(field => [field.name, field] as const))('%s', (name, field) => {
    const record = recordWith(CParagraphProps, field, givenValues)
    const isFormatting = formattingFields.includes(field)
    const paragraph = textParagraph('', { parent: container, isInDocument: name !== 'Bullet' })
    // The order matters: copying transfers only formatting fields, so `setPr` must then set the
    // whole record before the last two steps. Applying the paragraph's own properties must lose
    // nothing, and clearing must leave the other fields. A formatting field thus gives true, true,
    // true, false, and another one false, true, true, true.
    const [copied, set, again, cleared] = undoneSteps(
      () => paragraph.pr,
      [
        () => setFromRecord(paragraph, { ParaPr: record }),
        () => setPr(paragraph, record),
        () => setFromRecord(paragraph, { ParaPr: paragraph.pr }),
        () => clearParagraphFormatting(paragraph),
      ],
    )
    expect(isSameIn(field, copied, record)).toBe(isFormatting)
    expect([set, again].map(props => props?.isEqual(record, true))).toEqual([true, true])
    expect(isSameIn(field, cleared, record)).toBe(!isFormatting)

    const changed = record.copy()
    // Against an empty earlier state, the field itself is the whole difference, unless its kind is
    // passed over when changes are listed.
    changed.PrChange = { before: new CParagraphProps(), info: new CReviewInfo() }
    const isReviewed = !field.kind.passedOverBy.some(operation => operation.startsWith('listing'))
    expect(changed.trackedChangeDifference().hasAny()).toBe(isReviewed)
  })
})

test.each(CRunProps.fields.map(field => [field.name, field] as const))(
  'sets and clears a run property, with undo: %s',
  (_, field) => {
    const record = recordWith(CRunProps, field, givenValues)
    const run = new CTextRun()
    const [set, cleared] = undoneSteps(
      () => run.pr,
      [() => setRunProps(run, record), () => setRunProps(run, changedRunProps(run.pr, clearedLook))],
    )
    expect(set?.isEqual(record, true)).toBe(true)
    // `Bold` is gone after clearing, whereas `RTL`, declared with `notFor(Clear)`, keeps its
    // value.
    expect(isSameIn(field, cleared, record)).toBe(!lookFields.includes(field))
  },
)
