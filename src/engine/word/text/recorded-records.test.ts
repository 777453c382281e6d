import { describe, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { historyBytes, randomBytes } from '../../../../test/random-records'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { History, useHistory } from '../../common/base/history/history'
import type { RecordedField } from '../../common/base/records/recorded-fields'
import type { Field, FieldRecord } from '../../common/base/records/records'
import { CDrawingTheme, CThemeProps, themeFields } from '../../common/drawing/format/theme'
import { CListDefinition, CListDefinitionProps } from './numbering/list-definition'
import { CListInstance, CListInstanceProps } from './numbering/list-instance'
import { definitionFields, instanceFields } from './numbering/numbering-changes'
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
import { clearedRunProps, setRunProps } from './run/run-formatting'
import { CTextRun } from './run/text-run'
import { styleDefaultFields, styleFields } from './styles/style-changes'
import { CStyleCollection } from './styles/style-collection'
import { CStyleDefaults, CWordStyleProps } from './styles/style-props'
import { WordStyle } from './styles/word-style'

/** Values that an operation takes for none, or for another one, don't come up by chance. */
const givenValues = new Map<string, unknown>([
  ['NumPr', listRef('7', 2)],
  ['RFonts', allFonts('Arimo')],
  ['Shd', new CShading({ Value: ShdClear })],
])

/** A record of the class with some value in this field alone. */
function recordWith<Record extends FieldRecord>(type: new () => Record, { name, kind, set }: Field): Record {
  const random = new Random(1)
  for (;;) {
    const record = new type()
    set(record, givenValues.get(name) ?? kind.read(new BinaryStreamReader(randomBytes(random))))
    if (record.hasAny()) return record
  }
}

/** Each step is one that undo takes back exactly. Answers the record after each. */
function undoneSteps<Record extends FieldRecord>(read: () => Record, steps: readonly (() => void)[]): Record[] {
  const history = useHistory(new History())
  const states = [historyBytes(read())]
  const seen = steps.map(step => {
    history.createPoint()
    step()
    states.push(historyBytes(read()))
    return read()
  })
  for (const state of states.toReversed()) {
    expect(historyBytes(read())).toEqual(state)
    history.undo()
  }
  return seen
}

function isSameIn(field: Field, record: FieldRecord | undefined, other: FieldRecord): boolean {
  const [value, otherValue] = [record && field.get(record), field.get(other)]
  const isObject = typeof value === 'object' && typeof otherValue === 'object'
  return value === otherValue || (isObject && field.kind.isSame(value, otherValue, true))
}

describe('every property of a paragraph', () => {
  const container = new TestContainer()

  test.each(CParagraphProps.fields.map(field => [field.name, field] as const))('%s', (name, field) => {
    const given = recordWith(CParagraphProps, field)
    const isFormatting = formattingFields.includes(field)
    const paragraph = textParagraph('', { parent: container, isInDocument: name !== 'Bullet' })
    const [copied, set, again, cleared] = undoneSteps(
      () => paragraph.pr,
      [
        () => setFromRecord(paragraph, { ParaPr: given }),
        () => setPr(paragraph, given),
        () => setFromRecord(paragraph, { ParaPr: paragraph.pr }),
        () => clearParagraphFormatting(paragraph),
      ],
    )
    expect(isSameIn(field, copied, given)).toBe(isFormatting)
    expect([set, again].map(props => props?.isEqual(given, true))).toEqual([true, true])
    expect(isSameIn(field, cleared, given)).toBe(!isFormatting)

    const changed = given.copy()
    changed.PrChange = { before: new CParagraphProps(), info: new CReviewInfo() }
    const isReviewed = !field.kind.passedOverBy.some(operation => operation.startsWith('listing'))
    expect(changed.trackedChangeDifference().hasAny()).toBe(isReviewed)
  })
})

test.each(CRunProps.fields.map(field => [field.name, field] as const))('every property of a run: %s', (_, field) => {
  const given = recordWith(CRunProps, field)
  const run = new CTextRun()
  const [set, cleared] = undoneSteps(
    () => run.pr,
    [() => setRunProps(run, given), () => setRunProps(run, clearedRunProps(run.pr))],
  )
  expect(set?.isEqual(given, true)).toBe(true)
  expect(isSameIn(field, cleared, given)).toBe(!lookFields.includes(field))
})

interface Holder<Props> {
  readonly id: string
  props: Props
}
type Recorded = [
  name: string,
  type: { new (): FieldRecord; readonly fields: readonly Field[] },
  holder: Holder<FieldRecord>,
  fields: { readonly [name: string]: RecordedField<never, unknown> },
]

const recorded: Recorded[] = [
  ['style', CWordStyleProps, new WordStyle(), styleFields],
  ['default of all styles', CStyleDefaults, new CStyleCollection(), styleDefaultFields],
  ['list definition', CListDefinitionProps, new CListDefinition(), definitionFields],
  ['list', CListInstanceProps, new CListInstance(), instanceFields],
  ['theme', CThemeProps, new CDrawingTheme(), themeFields],
]
test.each(recorded)('every property of a %s can be set, cleared and undone', (_, type, holder, fields) => {
  for (const field of type.fields) {
    // Its levels change one by one.
    if (field.name === 'Levels') continue
    const setter: RecordedField<never, unknown> | undefined = fields[field.name]
    if (!setter) throw new Error(`${field.name} has no recorded setter`)
    const given = recordWith(type, field)
    const put = (value: unknown) => Reflect.apply(setter.set, setter, [holder, value])
    const [set, cleared] = undoneSteps(
      () => holder.props,
      [() => put(Reflect.get(given, field.name)), () => put(undefined)],
    )
    expect(field.kind.isSame(field.get(set!), field.get(given), true) || field.get(set!) === field.get(given)).toBe(
      true,
    )
    expect(field.get(cleared!)).toBeUndefined()
  }
})
