/*
 * Tests recorded setters on a bare model object, whose state is one record and two counters of
 * callbacks. Setters reach the record through an accessor, so every recorded change, its undo and
 * its redo end in a `put` that replaces the block's record. The random test compares the record's
 * bytes at each undo point, first backwards and then forwards, and finally replays the written
 * history on a fresh block. Change numbers are registered once, when the module loads, while each
 * test gets its own history.
 */
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { BinaryStreamReader } from '../binary-stream-reader'
import { History, useHistory } from '../history/history'
import { createChange } from '../history/zyl-dfh'
import { MemoryStream } from '../memory-stream'
import { changeFields, recordedFields, recordedValue } from './recorded-fields'
import { bool, clearable, double, list, nested, part, record, string, type FieldRecord } from './records'

class Indent extends record({ Left: double, Right: double }) {}
class Props extends record({
  KeepNext: bool,
  Indent: part(Indent),
  Own: nested(Indent),
  Tabs: list(double),
  Style: clearable(string),
  Note: string.aside,
}) {}

class Block {
  readonly id = 'block'
  props = new Props()
  layouts = 0
  paints = 0
}

const fields = recordedFields(
  Props,
  {
    get: (block: Block) => block.props,
    put(block, props) {
      block.props = props
    },
    after(block) {
      block.layouts++
    },
  },
  { KeepNext: 901, Indent: 902, Own: 903, Tabs: [904, block => block.paints++], Style: 905 },
)
/**
 * This setter writes through `fields.Indent.put`, which copies the props and already calls
 * `after`. `fields.Indent` has no `after` of its own, so one change of Left counts as one layout,
 * not two.
 */
const indentFields = recordedFields(Indent, fields.Indent, { Left: 906 })
const wholeProps = recordedValue(907, nested(Props), {
  get: (block: Block): Readonly<Props> => block.props,
  put(block, props) {
    // The history holds on to the assigned record, which `set` has made read-only, so the block
    // takes its own copy.
    block.props = props.copy()
  },
})

let history: History
beforeEach(() => {
  history = useHistory(new History())
})

function bytesOf(record: FieldRecord): string {
  const stream = new MemoryStream()
  record.write(stream)
  return stream.toBase64()
}

test('a change, its undo and its redo call `after` of the accessor, unless the field has its own function', () => {
  const block = new Block()
  history.createPoint()
  fields.KeepNext.set(block, true)
  indentFields.Left.set(block, 12.7)
  fields.Tabs.set(block, [25])
  expect([block.props.KeepNext, block.props.Indent.Left, block.layouts, block.paints]).toEqual([true, 12.7, 2, 1])
  // Undo puts back three fields: KeepNext and Left add two layouts (2 + 2 = 4), and Tabs adds one
  // paint.
  history.undo()
  expect([block.props.isEmpty(), block.layouts, block.paints]).toEqual([true, 4, 2])
  history.redo()
  expect([block.props.Tabs, block.layouts, block.paints]).toEqual([[25], 6, 3])
})

test('rejects a change whose target has a different kind of record', () => {
  const other = { id: 'other', props: new Indent({ Left: 1 }).share() }
  expect(createChange(901, other)).toBeUndefined()
})

test('records only real changes', () => {
  const block = new Block()
  history.createPoint()
  fields.Own.set(block, new Indent({ Left: 1 }))
  // An equal but distinct record: `isSame` stops it before a change is made.
  fields.Own.set(block, new Indent({ Left: 1 }))
  fields.KeepNext.set(block, undefined)
  expect(history.undo()).toHaveLength(1)
  history.createPoint()
  wholeProps.set(block, new Props({ Note: 'a' }))
  // Note is marked "aside", yet `set` passes true to `isSame`, so going from 'a' to 'b' is a
  // second change.
  wholeProps.set(block, new Props({ Note: 'b' }))
  expect([block.props.Note, history.undo()?.length]).toEqual(['b', 2])
})

test('changeFields changes the given fields and removes those that are null', () => {
  const block = new Block()
  history.createPoint()
  changeFields(fields, block, { KeepNext: false, Tabs: [1], Style: 'a' })
  // Null is turned into undefined, so even the clearable Style ends up unset, not null. Tabs isn't
  // in this request and keeps [1].
  changeFields(fields, block, { KeepNext: null, Style: null, Indent: new Indent({ Right: 2 }) })
  expect(block.props.toObject()).toEqual({ Tabs: [1], Indent: { Right: 2 } })
})

test('random edits can be undone, redone and repeated from their bytes exactly', () => {
  const random = new Random(3)
  const pick = random.pick.bind(random)
  const block = new Block()
  const states = [bytesOf(block.props)]
  for (let point = 0; point < 300; point++) {
    history.createPoint()
    for (let edits = pick(1, 2, 3); edits > 0; edits--) {
      const indent = new Indent({ Left: pick(1, 2, undefined), Right: pick(3, undefined) })
      pick(
        () => fields.KeepNext.set(block, pick(true, false, undefined)),
        () => fields.Indent.set(block, indent),
        () => fields.Own.set(block, pick(indent, undefined)),
        () => fields.Tabs.set(block, pick([], [1], [1, 2], undefined)),
        () => fields.Style.set(block, pick('a', '', null, undefined)),
        () => indentFields.Left.set(block, pick(4, 5, undefined)),
        () => wholeProps.set(block, new Props({ Indent: indent, Note: pick('a', undefined) })),
      )()
    }
    states.push(bytesOf(block.props))
  }
  // There are 301 states for 300 points, so the last undo has no point left and must change
  // nothing. The next loop begins by checking that.
  for (const state of states.toReversed()) {
    expect(bytesOf(block.props)).toBe(state)
    history.undo()
  }
  for (const state of states) {
    expect(bytesOf(block.props)).toBe(state)
    history.redo()
  }

  const copy = new Block()
  const reader = new BinaryStreamReader(history.stream.getData())
  while (reader.bytesLeft > 0) {
    reader.readString()
    // The change has no values until `readBody` fills them in, and the next change in the stream
    // follows directly after that body.
    const change = createChange(reader.readInt32(), copy)
    change?.readBody(reader)
    change?.redo()
  }
  expect(bytesOf(copy.props)).toBe(states.at(-1))
  expect(reader.damaged).toBe(false)
})
